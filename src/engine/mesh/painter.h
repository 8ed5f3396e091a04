#pragma once

#include <functional>
#include <vector>

#include "engine/mesh/image.h"
#include "engine/mesh/outline.h"

namespace Engine {

/// Draws smooth-edged figures into an image. Positions and sizes are fractions of the painted area: (0, 0) is its top
/// left corner and (1, 1) its bottom right, so a drawing does not depend on the resolution.
///
///     Image sign(128, 128);
///     Painter(sign).Use(red).Disc({0.5f, 0.5f}, 0.45f).Erase().Line({{0.2f, 0.5f}, {0.8f, 0.5f}}, 0.15f);
class Painter {
public:
    /// The image must outlive the painter.
    explicit Painter(Image& image);

    /// Returns a painter for one cell of this painter's area. Cells are numbered along the rows from the top left.
    Painter Cell(int index, int columns, int rows) const;

    /// Sets the colour in which the next figures are drawn over the image. It starts as white.
    Painter& Use(Color color);
    /// Makes the next figures cut holes, until the next Use.
    Painter& Erase();

    Painter& Disc(Vec2 center, float radius);
    Painter& Ring(Vec2 center, float radius, float width);
    Painter& Rectangle(Vec2 corner, Vec2 opposite, float cornerRadius = 0);
    Painter& Polygon(const Outline& outline);
    /// A line through all the points, with round ends and joints.
    Painter& Line(const std::vector<Vec2>& points, float width);
    /// Any figure within `bounds`, given by the distance from its edge: negative inside.
    Painter& Figure(Rect bounds, const std::function<float(Vec2)>& distanceAt);

    /// Lays over each pixel the colour that `colorAt` gives for it.
    Painter& Shade(const std::function<Color(Vec2)>& colorAt);
    /// Stretches a picture over `target`, tinted by the colour in use and averaged where it shrinks.
    Painter& Picture(const Image& picture, Rect target = {{0, 0}, {1, 1}});

private:
    /// Calls `visit` with each pixel that `bounds` touches and the position of its centre.
    void ForPixels(Rect bounds, const std::function<void(Color32&, Vec2)>& visit);

    Image* image;
    glm::ivec2 origin{0};  ///< pixels
    glm::ivec2 size;       ///< pixels
    Color color;
    bool erases = false;
};

/// Pictures of one size side by side in rows of `columns`, on a plain background.
Image ContactSheet(const std::vector<Image>& pictures, int columns, Color ground = Color::Hex(0x7C8791));

}  // namespace Engine
