#pragma once

#include <optional>

#include "engine/ui/graphic.h"
#include "engine/ui/picture.h"

namespace Engine::Ui {

struct BoxStyle;

/// The side from which a partly filled image grows. Radial ones begin at the top.
enum class FillFrom { Left, Right, Bottom, Top, Clockwise, Anticlockwise };

/// How a picture fills a rectangle of another shape.
enum class Scaling {
    Stretch,
    Contain,  ///< All of it shows.
    Cover     ///< It fills the rectangle, and its sides are cut off.
};

/// A rounded rectangle in a colour, which may show a picture tinted by that colour.
class Image final : public Graphic {
public:
    const Picture& GetPicture() const { return picture; }
    /// An icon that the font lacks is a logged error.
    void SetPicture(Picture value);
    /// Sizes the element to the picture, a unit for each pixel.
    void SetNativeSize();

    float Fill() const { return fill; }
    /// Clamped to 0..1.
    void SetFill(float amount) { fill = amount > 0 ? Clamp01(amount) : 0; }

    FillFrom fillFrom = FillFrom::Left;
    Scaling scaling = Scaling::Stretch;
    /// The part of the picture that shows. Outside 0..1 the texture repeats, so moving it scrolls a strip.
    Rect window{{0, 0}, {1, 1}};
    /// Without a picture, draws nothing instead of a plain shape.
    bool needsPicture = false;

    float radius = 0;  ///< FullyRound for a circle
    float border = 0;
    Color borderColor;
    bool hollow = false;  ///< Only the border is drawn, in the image's own colour.
    float softness = 0;   ///< Units over which the edge fades, for glows and shadows.
    /// The colour at the bottom (or at the right) of a gradient that starts from the image's own.
    std::optional<Color> fadeTo;
    bool fadesSideways = false;

    void Draw(DrawList& list, const Pen& pen, const Element& element) override;

private:
    BoxStyle Style() const;
    void DrawFilled(DrawList& list, const Pen& pen, const Rect& rect, const BoxStyle& style) const;

    Picture picture;
    float fill = 1;
};

}  // namespace Engine::Ui
