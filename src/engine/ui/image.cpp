/*
 * Turns an image's settings into boxes and glyphs on a draw list. Draw first drops what could not
 * be seen, and sends an icon off as a glyph. Otherwise it takes the box from Style, fits the
 * picture by narrowing either the rectangle or the texture region, and ends in one of three ways:
 * a partial outline, nine slices or one plain box.
 */
#include "engine/ui/image.h"

#include <cmath>

#include "engine/core/log.h"
#include "engine/render/texture.h"
#include "engine/ui/draw_list.h"
#include "engine/ui/element.h"
#include "engine/ui/system.h"

namespace Engine::Ui {
namespace {

/// The directions of a square's corners from its centre, in turns clockwise from the top.
constexpr std::array CornerTurns{0.125f, 0.375f, 0.625f, 0.875f};

// The centre stays in place, and a factor of 1 leaves that axis as it was.
Rect Shrunk(const Rect& rect, Vec2 factor) {
    const Vec2 half = rect.Size() * factor / 2.0f;
    return {rect.Center() - half, rect.Center() + half};
}

/// Returns the point on the edge of the unit square that is `turns` clockwise from the top, as seen from its centre.
Vec2 EdgeAt(float turns) {
    const Vec2 direction{std::sin(turns * 2 * Pi), std::cos(turns * 2 * Pi)};
    // Dividing by the larger component pushes the direction out to the square's edge: 0.125 turns
    // gives the corner (1, 1), and 0.25 gives (1, 0.5).
    return 0.5f + 0.5f * direction / std::max(std::abs(direction.x), std::abs(direction.y));
}

void DrawSliced(DrawList& list, const Pen& pen, const Rect& rect, BoxStyle style, const Picture& picture) {
    const Edges& slices = picture.slices;
    const Rect inner = slices.Inside(rect);
    const Rect whole = style.region;
    // The share of the texture that one unit of the picture covers. For a picture 64 wide that
    // shows its whole texture this is 1/64, so a slice of 16 spans 0.25.
    const Vec2 texel = whole.Size() / picture.size;
    const Vec2 places[] = {rect.min, inner.min, inner.max, rect.max};
    // Places run upwards from the bottom left while texture coordinates run downwards, so the
    // first entry pairs the lowest place with the largest v.
    const Vec2 uvs[] = {{whole.min.x, whole.max.y},
                        {whole.min.x + slices.left * texel.x, whole.max.y - slices.bottom * texel.y},
                        {whole.max.x - slices.right * texel.x, whole.min.y + slices.top * texel.y},
                        {whole.max.x, whole.min.y}};
    // The nine pieces are separate boxes, and each would otherwise get rounded corners and a
    // border of its own.
    style.radius = style.border = 0;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            style.region = {{uvs[column].x, uvs[row + 1].y}, {uvs[column + 1].x, uvs[row].y}};
            list.AddBox(pen, {{places[column].x, places[row].y}, {places[column + 1].x, places[row + 1].y}}, style);
        }
    }
}

}  // namespace

Picture Picture::Icon(std::string name) {
    Picture picture;
    picture.icon = std::move(name);
    return picture;
}

Picture Picture::Of(std::shared_ptr<const Texture> texture, Rect region) {
    Picture picture;
    if (texture) {
        // The size is read before the texture is moved away below. The absolute value keeps it
        // positive for a region that is flipped.
        picture.size = Vec2(texture->Size()) * glm::abs(region.Size());
    }
    picture.texture = std::move(texture);
    picture.region = region;
    return picture;
}

void Image::SetPicture(Picture value) {
    picture = std::move(value);
    // An unknown icon is still stored. Draw looks it up again, finds nothing and leaves the
    // rectangle empty.
    if (!picture.icon.empty() && !System::Of(GetApp()).GetFonts().FindIcon(picture.icon)) {
        Log::Error("There is no icon \"{}\"", picture.icon);
    }
}

void Image::SetNativeSize() {
    GetElement().SetSize(picture.size);
}

BoxStyle Image::Style() const {
    const Color start = hollow ? Colors::Clear : GetColor();
    const Color end = fadeTo.value_or(start);
    // Corners run from the bottom left through bottom right and top right to the top left. The
    // window is taken as a fraction of the region: a region of 0..0.5 with a window of 0.5..1
    // shows 0.25..0.5.
    return {.corners = fadesSideways ? std::array{start, end, end, start} : std::array{end, end, start, start},
            .borderColor = hollow ? GetColor() : borderColor,
            .border = border,
            .radius = radius,
            .softness = softness,
            .texture = picture.texture,
            .region = {PointAt(picture.region, window.min), PointAt(picture.region, window.max)}};
}

void Image::Draw(DrawList& list, const Pen& pen, const Element& element) {
    Rect rect = element.LaidOutRect();
    // A transparent colour alone is not enough to skip the image, since a gradient or a border may
    // still show.
    const bool isClear = GetColor().a <= 0 && !fadeTo && (border <= 0 || borderColor.a <= 0);
    if (isClear || fill <= 0 || IsEmpty(rect) || (needsPicture && !picture)) {
        return;
    }

    if (!picture.icon.empty()) {
        if (const std::optional<GlyphId> glyph = System::Of(GetApp()).GetFonts().FindIcon(picture.icon)) {
            // The glyph is as large as the shorter side allows: in 40 by 20 it is 20 units and
            // begins 10 left of the centre.
            const float side = std::min(rect.Size().x, rect.Size().y);
            list.AddGlyph(pen, *glyph, rect.Center() + Vec2(-0.5f, Fonts::IconDescent - 0.5f) * side, side, GetColor());
        }
        return;
    }
    BoxStyle style = Style();
    if (picture.texture && scaling != Scaling::Stretch) {
        // For a 100 by 100 picture in 200 by 100 the stretch is (2, 1). Contain narrows the
        // rectangle by (0.5, 1) to 100 by 100; Cover keeps it and shows half the region's height.
        const Vec2 stretch = rect.Size() / picture.size;
        if (scaling == Scaling::Contain) {
            rect = Shrunk(rect, std::min(stretch.x, stretch.y) / stretch);
        } else {
            style.region = Shrunk(style.region, stretch / std::max(stretch.x, stretch.y));
        }
    }
    if (fill < 1) {
        DrawFilled(list, pen, rect, style);
    } else if (picture.slices.Total() != Vec2(0)) {
        DrawSliced(list, pen, rect, style, picture);
    } else {
        list.AddBox(pen, rect, style);
    }
}

void Image::DrawFilled(DrawList& list, const Pen& pen, const Rect& rect, const BoxStyle& style) const {
    std::array<Vec2, CornerTurns.size() + 3> outline;  // with the centre and both ends of the arc
    std::size_t count = 0;
    if (fillFrom == FillFrom::Clockwise || fillFrom == FillFrom::Anticlockwise) {
        const float direction = fillFrom == FillFrom::Clockwise ? 1 : -1;
        outline[count++] = Vec2(0.5f);
        outline[count++] = EdgeAt(0);
        for (const float corner : CornerTurns) {
            // A corner exactly at the fill is left out, because the end of the arc supplies that
            // point. A clockwise fill of 0.5 gives five points: centre, top, two corners and the
            // middle of the bottom edge.
            if (corner < fill) {
                outline[count++] = EdgeAt(corner * direction);
            }
        }
        outline[count++] = EdgeAt(fill * direction);
    } else {
        Rect part{{0, 0}, {1, 1}};
        const int axis = fillFrom == FillFrom::Left || fillFrom == FillFrom::Right ? 0 : 1;
        if (fillFrom == FillFrom::Left || fillFrom == FillFrom::Bottom) {
            part.max[axis] = fill;
        } else {
            // Growing from the far side moves the near edge: a fill of 0.25 from the right covers
            // 0.75..1.
            part.min[axis] = 1 - fill;
        }
        outline = {part.min, Vec2(part.max.x, part.min.y), part.max, Vec2(part.min.x, part.max.y)};
        count = 4;
    }
    list.AddPartOfBox(pen, rect, style, std::span(outline).first(count));
}

}  // namespace Engine::Ui
