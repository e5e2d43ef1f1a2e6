#include "Shapes.h"

#include <algorithm>

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentParamEditor.h"
#include "Effects.h"
#include "VideoEffect.h"

using namespace BE;

namespace {

using Point = VideoEffect::Point;

constexpr VideoEffect::Param kParams[] = {
    {u"Shape", 0, 0, 99}, {u"Middle", Point{0.5, 0.5}}, {u"Scale", 100.0f, 0, 600},
    {u"Top", 0.0f, 0, 1}, {u"Bottom", 1.0f, 0, 1},
};
constexpr VideoEffect::Definition kFraming{"Room.Framing", u"Framing", kParams};

// No black is seen beside a picture that is large enough.
double GetStart(double inMiddle, double inLength, double inArea)
{
    const double start = inArea / 2 - inMiddle * inLength;
    return inLength < inArea ? start : std::clamp(start, inArea - inLength, 0.0);
}

} // namespace

// It has no mark of a look, so a new grade leaves it alone.
IComponentRef AddFraming(Document& ioDocument, const ITrackItemRef& inClip, ORX::SInt32 inShape)
{
    const IComponentRef framing = ComponentFactory::CreateVideoFilterComponent(ORX::NewInstance<VideoEffect>(kFraming));
    MF::Keyframe<ORX::SInt32> shape;
    shape.SetValue(inShape);
    const IComponentParamEditorRef editor(framing->GetParam(ORX::UInt32(Framing::kShape)));
    ExecuteActionWithoutUndoOrNotification(editor->CreateSetValueAction(shape, false));
    ioDocument.Do(IComponentChainEditorRef(ChainOf(inClip))->CreateAppendAction(framing));
    return framing;
}

std::vector<Framed> GetFramed(const DrawnClip& inClip, ORX::SInt32 inShape, const ORX::ParamRect& inFilm,
                              const ORX::ParamRect& inFrame)
{
    const double filmWidth = inFilm.right - inFilm.left, filmHeight = inFilm.bottom - inFilm.top;
    const double width = inFrame.right - inFrame.left, height = inFrame.bottom - inFrame.top;
    const auto lay = [&](const Point& middle, double scale, double top, double bottom) {
        const double area = height * (bottom - top);
        const double size = std::max(width / filmWidth, area / filmHeight) * scale / 100;
        return Framed{GetStart(middle.x, filmWidth * size, width),
                      height * top + GetStart(middle.y, filmHeight * size, area), filmWidth * size, height * top,
                      height * bottom};
    };
    std::vector<Framed> framed;
    for (const DrawnEffect& effect : inClip.effects) {
        const auto get = [&]<class T>(T, Framing param) { return effect.Get<T>(std::size_t(param)); };
        if (effect.name != kFraming.matchName || get(ORX::SInt32(), Framing::kShape) != inShape) continue;
        framed.push_back(lay(get(Point(), Framing::kMiddle), get(0.0f, Framing::kScale), get(0.0f, Framing::kTop),
                             get(0.0f, Framing::kBottom)));
    }
    if (!framed.empty() || inClip.scene) return framed;
    const bool isTitle = inClip.file && !Deprecated::IMediaFileRef(inClip.file);
    const double fill = width / filmWidth, cover = std::max(fill, height / filmHeight);
    return {lay({0.5, 0.5}, isTitle ? std::min(fill, height / filmHeight) / cover * 100 : 100, 0, 1)};
}
