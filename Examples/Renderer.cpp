#include "Renderer.h"

#include <cmath>

using namespace Recipes;

std::string Draw(const std::vector<Layer>& inLayers)
{
    std::string picture;
    const auto draw = [&](const DrawnClip& clip) {
        const std::string file = clip.file ? ORX::MakeStdString(clip.file->GetTitle(0)) : "Nothing";
        const std::string title(clip.settings.begin(), clip.settings.end());
        picture += clip.scene ? "(" + Draw(*clip.scene) + ")" : title.empty() ? file : title;
        picture += " " + std::to_string(int(clip.time.ToSeconds()));
        picture += " at " + std::to_string(std::lround(clip.effects.front().Get<float>(0))) + " %";
    };
    for (const Layer& layer : inLayers) {
        if (!picture.empty()) picture += ", ";
        if (layer.clip) draw(*layer.clip);
        if (layer.next) picture += " -> ", draw(*layer.next);
    }
    return picture;
}
