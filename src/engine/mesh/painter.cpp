/*
 * Paints into a rectangular area of an image by describing each figure as a signed distance,
 * negative inside, and turning that distance into soft pixel coverage. Disc, Ring, Rectangle,
 * Polygon and Line all end in Figure, while Shade and Picture supply colours pixel by pixel.
 * Drawing goes through ForPixels, which keeps it within both the area and the image. Colours are
 * blended premultiplied but stored straight. What Use and Erase set stays in force for later
 * figures, and Cell copies it into the painter it returns.
 */
#include "engine/mesh/painter.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

constexpr Rect WholeArea{{0, 0}, {1, 1}};

Vec4 Premultiplied(Color color) {
    return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

Color Straight(Vec4 premultiplied) {
    // Full transparency gives black, which avoids dividing by zero.
    const Vec3 rgb = premultiplied.a > 0 ? Vec3(premultiplied) / premultiplied.a : Vec3(0);
    return {rgb.r, rgb.g, rgb.b, premultiplied.a};
}

void LayOver(Color32& pixel, Color color) {
    if (color.a > 0) {
        pixel = Color32::From(Straight(Premultiplied(color) + Premultiplied(pixel.ToColor()) * (1 - color.a)));
    }
}

float DistanceToSegment(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 along = to - from;
    const float squaredLength = glm::dot(along, along);
    // A segment of no length gets the fraction 0, so the distance is measured to `from`.
    return glm::distance(point, Lerp(from, to, squaredLength > 0 ? glm::dot(point - from, along) / squaredLength : 0));
}

// Without points the bounds stay inverted, and ForPixels then visits nothing.
Rect Around(const std::vector<Vec2>& points, float margin) {
    Rect bounds{Vec2(Infinity), Vec2(-Infinity)};
    for (const Vec2& point : points) {
        bounds = {glm::min(bounds.min, point - margin), glm::max(bounds.max, point + margin)};
    }
    return bounds;
}

}  // namespace

Painter::Painter(Image& image) : image(&image), size(image.width, image.height) {}

Painter Painter::Cell(int index, int columns, int rows) const {
    Painter cell = *this;
    // Whole-number division: 100 pixels in 3 columns give cells of 33, and the last pixel stays
    // unused.
    cell.size = size / glm::ivec2(columns, rows);
    cell.origin = origin + cell.size * glm::ivec2(index % columns, index / columns);
    return cell;
}

Painter& Painter::Use(Color value) {
    color = value;
    erases = false;
    return *this;
}

Painter& Painter::Erase() {
    erases = true;
    return *this;
}

Painter& Painter::Disc(Vec2 center, float radius) {
    return Figure(Around({center}, radius), [&](Vec2 at) { return glm::distance(at, center) - radius; });
}

Painter& Painter::Ring(Vec2 center, float radius, float width) {
    return Figure(Around({center}, radius + width),
                  [&](Vec2 at) { return std::abs(glm::distance(at, center) - radius) - width / 2; });
}

Painter& Painter::Rectangle(Vec2 corner, Vec2 opposite, float cornerRadius) {
    const Rect bounds = Around({corner, opposite}, 0);
    return Figure(bounds, [&](Vec2 at) {
        // Measured from a core that is smaller by `cornerRadius`. With half size 0.5 and radius
        // 0.1, the middle of a side gives 0.1 + 0 - 0.1 = 0, and the centre gives 0 - 0.4 - 0.1 =
        // -0.5.
        const Vec2 beyond = glm::abs(at - bounds.Center()) - bounds.Size() / 2.0f + cornerRadius;
        return glm::length(glm::max(beyond, 0.0f)) + std::min(std::max(beyond.x, beyond.y), 0.0f) - cornerRadius;
    });
}

Painter& Painter::Polygon(const Outline& outline) {
    return Figure(Around(outline, 0), [&](Vec2 at) {
        float nearest = Infinity;
        bool inside = false;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const Vec2& from = outline[i];
            const Vec2& to = outline[(i + 1) % outline.size()];
            nearest = std::min(nearest, DistanceToSegment(at, from, to));
            // Counts the sides crossed by a ray toward +x; an odd count means inside, whichever
            // the winding. Comparing the two ends this way counts a shared corner once and skips
            // level sides, which would divide by zero.
            if ((from.y > at.y) != (to.y > at.y) && at.x < Lerp(from.x, to.x, InverseLerp(from.y, to.y, at.y))) {
                inside = !inside;
            }
        }
        return inside ? -nearest : nearest;
    });
}

Painter& Painter::Line(const std::vector<Vec2>& points, float width) {
    return Figure(Around(points, width), [&](Vec2 at) {
        float nearest = Infinity;
        for (std::size_t i = 1; i < points.size(); ++i) {
            nearest = std::min(nearest, DistanceToSegment(at, points[i - 1], points[i]));
        }
        // Taking the nearest segment first keeps a translucent line from being laid twice at its
        // joints. A single point draws nothing.
        return nearest - width / 2;
    });
}

Painter& Painter::Figure(Rect bounds, const std::function<float(Vec2)>& distanceAt) {
    const auto pixelsAcross = static_cast<float>(std::max(size.x, size.y));
    ForPixels(bounds, [&](Color32& pixel, Vec2 at) {
        // The edge is one pixel wide: coverage is 1 from half a pixel inside, 0.5 on the edge and
        // 0 from half a pixel outside.
        const float coverage = Clamp01(0.5f - distanceAt(at) * pixelsAcross);
        if (erases) {
            pixel.a = static_cast<std::uint8_t>(std::lround(static_cast<float>(pixel.a) * (1 - coverage)));
        } else {
            LayOver(pixel, color.WithAlpha(color.a * coverage));
        }
    });
    return *this;
}

Painter& Painter::Shade(const std::function<Color(Vec2)>& colorAt) {
    ForPixels(WholeArea, [&](Color32& pixel, Vec2 at) { LayOver(pixel, colorAt(at)); });
    return *this;
}

Painter& Painter::Picture(const Image& picture, Rect target) {
    // The part of the target that one painted pixel covers. A picture 256 wide on 64 pixels has 4
    // source pixels for each, hence 2 samples.
    const Vec2 pixelSpan = 1.0f / (target.Size() * Vec2(size));
    // One filtered sample covers two source pixels on each axis.
    const glm::ivec2 samples = glm::max(glm::ceil(pixelSpan * Vec2(picture.width, picture.height) / 2.0f), 1.0f);
    ForPixels(target, [&](Color32& pixel, Vec2 at) {
        // ForPixels also visits a margin around the target.
        if (!target.Contains(at)) {
            return;
        }
        const Vec2 corner = (at - target.min) / target.Size() - pixelSpan / 2.0f;
        Vec4 sum{0};
        for (int y = 0; y < samples.y; ++y) {
            for (int x = 0; x < samples.x; ++x) {
                // Summed premultiplied, so that transparent source pixels do not tint the average.
                sum += Premultiplied(picture.Sample(corner + pixelSpan * (Vec2(x, y) + 0.5f) / Vec2(samples)));
            }
        }
        LayOver(pixel, Straight(sum / static_cast<float>(samples.x * samples.y)) * color);
    });
    return *this;
}

void Painter::ForPixels(Rect bounds, const std::function<void(Color32&, Vec2)>& visit) {
    const Vec2 extent(size);
    const Vec2 inImage = Vec2(image->width, image->height) - Vec2(origin);
    // The margin leaves room for soft edges: bounds from 0.25 to 0.5 of 64 pixels visit pixels 15
    // to 33. Clamping comes before the conversion to integers, so infinite bounds are allowed.
    const glm::ivec2 first = glm::clamp(bounds.min * extent - 1.0f, Vec2(0), extent);
    const glm::ivec2 end = glm::min(glm::clamp(bounds.max * extent + 2.0f, Vec2(0), extent), inImage);
    for (int y = first.y; y < end.y; ++y) {
        for (int x = first.x; x < end.x; ++x) {
            visit(image->At(origin.x + x, origin.y + y), (Vec2(x, y) + 0.5f) / extent);
        }
    }
}

Image ContactSheet(const std::vector<Image>& pictures, int columns, Color ground) {
    if (pictures.empty()) {
        return {};
    }
    const int count = static_cast<int>(pictures.size());
    // Rounds up: 7 pictures in 3 columns need 3 rows. The first picture sets the cell size, and
    // others are stretched to it.
    const int rows = (count + columns - 1) / columns;
    Image sheet(pictures[0].width * columns, pictures[0].height * rows, Color32::From(ground));
    for (int index = 0; index < count; ++index) {
        Painter(sheet).Cell(index, columns, rows).Picture(pictures[index]);
    }
    return sheet;
}

}  // namespace Engine
