#pragma once
#include "BE/Component/IComponent.h"
#include "Document.h"
#include "Drawing.h"

// One film in several frames: wide, upright, square. How a clip lies in another frame is an effect of the clip, so it
// goes along with every edit.

// The parameters of this effect, in their order. A clip has one for each shape, or several: a face above, and the game
// below. The user changes and animates them like all others.
enum class Framing {
    kShape,  // a number of yours for the frame, such as 1 for the upright one
    kMiddle, // the point of the film that comes to the middle, in fractions of the film
    kScale,  // 100 covers the area
    kTop,    // of the area that the picture fills, in fractions of the new frame
    kBottom,
};
BE::IComponentRef AddFraming(Document& ioDocument, const BE::ITrackItemRef& inClip, ORX::SInt32 inShape);

// Where to lay a layer in the new frame, in its pixels. First draw the layer into a picture as large as the film. That
// goes to `left` and `top`, with the new width, and is seen between `areaTop` and `areaBottom`. Footage that is larger
// than the film stays sharp if you draw it with that width at once, also in a 4K version of an HD film.
struct Framed {
    double left, top, width, areaTop, areaBottom;
};
// A clip without this effect covers the frame, from its middle. A title is shown whole.
//
// For a nested scene without this effect the answer is empty. Then lay each layer of the scene in this way, with
// DrawnClip::frame as `inFilm`, into a picture as large as the new frame. Apply the effects of the scene to that, and
// lay it over the rest: where the scene fills the film, it fills the new frame. So each camera, shot and title in it
// has a framing of its own. A scene with this effect lies like a shot, and its titles are cropped.
std::vector<Framed> GetFramed(const DrawnClip& inClip, ORX::SInt32 inShape, const ORX::ParamRect& inFilm,
                              const ORX::ParamRect& inFrame);
