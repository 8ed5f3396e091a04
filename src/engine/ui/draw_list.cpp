/*
 * Turns boxes and glyphs into triangles whose vertices carry the shape, clip, colours and sampling
 * mode, so that unlike shapes can share a batch. BeginPlane must come before anything is added,
 * because the other methods work on the last batch. A box is first cut to the clip, then laid out
 * in pixels around its centre, while a glyph becomes a quad that shows its place in the atlas.
 * Both end in AddFan, which appends the triangles and brings the batch's vertex count up to date.
 */
#include "engine/ui/draw_list.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/text/glyph_atlas.h"

namespace Engine::Ui {
namespace {

constexpr std::array<Vec2, 4> WholeBox = {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)};
// A box has four points, and each of the four cuts in CutTo adds at most one to a convex outline.
constexpr std::size_t MostFanPoints = 8;
constexpr float PressedLightening = 0.2f;
constexpr float DisabledAlpha = 0.4f;
constexpr float DisabledGreying = 0.8f;
constexpr Vec3 BrightnessOfChannels{0.3f, 0.59f, 0.11f};
constexpr float LargestGlyph = 256;  ///< pixels to the em; larger text is magnified
constexpr float NoEdge = 1e4f;       ///< half the size of a glyph's box, so large that the box's edge cuts nothing off

Vec4 Channels(Color color) {
    return {color.r, color.g, color.b, color.a};
}

Color32 Shade(Vec4 color, const Pen& pen) {
    Vec3 rgb = color;
    float alpha = color.a * pen.alpha;
    if (pen.pressed) {
        rgb = glm::mix(rgb, Vec3(1), PressedLightening);
    }
    if (pen.disabled) {
        rgb = glm::mix(rgb, Vec3(glm::dot(rgb, BrightnessOfChannels)), DisabledGreying);
        alpha *= DisabledAlpha;
    }
    return Color32::From({rgb.r, rgb.g, rgb.b, alpha});
}

OverlayVertex ClippedVertex(const Pen& pen) {
    const Vec2 half = pen.clip.rect.Size() / 2.0f;
    OverlayVertex vertex{};
    vertex.clip = Vec4(pen.clip.rect.Center(), half);
    vertex.clipRadius = std::min({pen.clip.radius, half.x, half.y});
    return vertex;
}

OverlaySampling SamplingOf(const BoxStyle& style) {
    if (!style.texture) {
        return OverlaySampling::None;
    }
    // A region that reaches outside the texture, such as one from (0, 0) to (2, 1), is changed by
    // the intersection and therefore repeats the picture.
    const bool staysInside = Intersection(style.region, {{0, 0}, {1, 1}}) == style.region;
    return staysInside ? OverlaySampling::Clamped : OverlaySampling::Repeated;
}

/// Returns the outline of the part of a box that lies inside `window`, as fractions of the box.
std::vector<Vec2> CutTo(const Rect& window, const Mapping& toPixels, const Rect& box) {
    // Each pass cuts the outline along one side of the window and hands the rest to the next. Once
    // nothing is left, the later passes have no points to visit and the result stays empty.
    std::vector<Vec2> outline(WholeBox.begin(), WholeBox.end());
    for (const int axis : {0, 1}) {
        for (const bool fromBelow : {true, false}) {
            // Tells how many pixels a point lies inside the current side; negative means outside.
            const auto depth = [&](Vec2 fraction) {
                const float place = toPixels.Apply(PointAt(box, fraction))[axis];
                return fromBelow ? place - window.min[axis] : window.max[axis] - place;
            };
            std::vector<Vec2> kept;
            for (std::size_t index = 0; index < outline.size(); ++index) {
                const Vec2& point = outline[index];
                const Vec2& next = outline[(index + 1) % outline.size()];
                const float here = depth(point);
                const float there = depth(next);
                if (here >= 0) {
                    kept.push_back(point);
                }
                if ((here >= 0) != (there >= 0)) {
                    // The depth is linear along the edge, so depths of 3 and -1 put the crossing
                    // at 3 / 4 of the way. The signs differ here, so the divisor is not 0.
                    kept.push_back(glm::mix(point, next, here / (here - there)));
                }
            }
            outline = std::move(kept);
        }
    }
    return outline;
}

}  // namespace

void DrawList::Clear() {
    vertices.clear();
    batches.clear();
}

void DrawList::BeginPlane(const Mat4& toClipSpace) {
    // An unused batch goes first, so that the comparison below sees the last batch that has
    // triangles and can continue it if the plane is the same.
    if (!batches.empty() && batches.back().vertexCount == 0) {
        batches.pop_back();
    }
    if (!batches.empty() && batches.back().toClipSpace == toClipSpace) {
        return;
    }
    batches.push_back({.firstVertex = vertices.size(), .texture = nullptr, .toClipSpace = toClipSpace});
}

void DrawList::UseTexture(const std::shared_ptr<const Texture>& texture, bool usesAtlas) {
    const OverlayBatch& last = batches.back();
    if (last.texture == texture && last.usesAtlas == usesAtlas) {
        return;
    }
    // A batch that has only plain shapes so far can still take a picture or the atlas, because
    // each vertex says for itself whether it samples.
    if (last.texture || last.usesAtlas) {
        batches.push_back({.firstVertex = vertices.size(), .texture = nullptr, .toClipSpace = last.toClipSpace});
    }
    // Adding a batch may have moved the others in memory, so `last` must not be used from here on.
    batches.back().texture = texture;
    batches.back().usesAtlas = usesAtlas;
}

void DrawList::AddFan(std::span<const OverlayVertex> fan) {
    // The points must form a convex outline in order. Eight of them make 6 triangles, and fewer
    // than three make none.
    for (std::size_t index = 2; index < fan.size(); ++index) {
        vertices.insert(vertices.end(), {fan[0], fan[index - 1], fan[index]});
    }
    batches.back().vertexCount = vertices.size() - batches.back().firstVertex;
}

void DrawList::AddBox(const Pen& pen, const Rect& rect, const BoxStyle& style) {
    // Cuts the box to the clip, because the shader works even on pixels that the clip hides: a minimap would cost as
    // much as its whole map.
    constexpr float Margin = 2;  // pixels; for smooth edges, and for boxes that move to whole pixels
    const Rect window = Grown(pen.clip.rect, Margin);
    const Rect covered = pen.toPixels.Apply(rect);
    if (Intersection(covered, window) == covered) {
        AddPartOfBox(pen, rect, style, WholeBox);
    } else if (const std::vector<Vec2> outline = CutTo(window, pen.toPixels, rect); !outline.empty()) {
        AddPartOfBox(pen, rect, style, outline);
    }
}

void DrawList::AddPartOfBox(const Pen& pen, const Rect& rect, const BoxStyle& style, std::span<const Vec2> outline) {
    const Rect covered = pen.toPixels.Apply(rect);
    const Vec2 scale = pen.toPixels.Scale();
    // Leaving before UseTexture keeps a picture that cannot be seen from starting a batch.
    if (IsEmpty(rect) || scale.x <= 0 || scale.y <= 0 || IsEmpty(Intersection(covered, pen.clip.rect))) {
        return;
    }
    if (style.texture) {
        UseTexture(style.texture, false);
    }

    // An upright box is put on whole pixels, which keeps thin lines crisp. Any other needs room for its smooth edge.
    Mapping fromCentre{pen.toPixels.x / scale.x, pen.toPixels.y / scale.y, covered.Center()};
    Vec2 size = rect.Size() * scale;
    float fringe = 1;
    if (pen.toPixels.IsUpright()) {
        const Vec2 corner = glm::round(covered.min);
        // A box from 10.4 to 12.6 covers the pixels 10 to 13. One from 10.1 to 10.3 would round to
        // nothing, so it gets one pixel.
        size = glm::max(glm::round(covered.max) - corner, Vec2(1));
        fromCentre.origin = corner + size / 2.0f;
        fringe = 0;
    }

    OverlayVertex shared = ClippedVertex(pen);
    // A border of 0.3 pixels is drawn one pixel wide instead of vanishing; only a border of 0 or
    // less is left out.
    const float border = style.border > 0 ? std::max(std::round(style.border * scale.y), 1.0f) : 0;
    shared.shape = Vec4(size / 2.0f, std::min({style.radius * scale.y, size.x / 2, size.y / 2}), border);
    shared.softness = style.softness * scale.y;
    shared.sampling = static_cast<float>(SamplingOf(style));
    shared.borderColor = Shade(Channels(style.borderColor), pen);

    std::array<OverlayVertex, MostFanPoints> fan;
    const std::size_t count = std::min(outline.size(), fan.size());
    for (std::size_t index = 0; index < count; ++index) {
        const Vec2& fraction = outline[index];
        OverlayVertex& vertex = fan[index] = shared;
        // A fringe of 1 moves every side out by a pixel, while `shape` keeps the true size.
        vertex.fromCentre = (fraction - 0.5f) * (size + 2 * fringe);
        vertex.position = fromCentre.Apply(vertex.fromCentre);
        // Fractions go up and the region's y goes down, so the bottom of the box takes the
        // region's larger y.
        vertex.uv = PointAt(style.region, {fraction.x, 1 - fraction.y});
        const Vec4 bottom = glm::mix(Channels(style.corners[0]), Channels(style.corners[1]), fraction.x);
        const Vec4 top = glm::mix(Channels(style.corners[3]), Channels(style.corners[2]), fraction.x);
        vertex.color = Shade(glm::mix(bottom, top, fraction.y), pen);
    }
    AddFan(std::span(fan).first(count));
}

void DrawList::AddGlyph(const Pen& pen, GlyphId glyph, Vec2 position, float size, Color color) {
    const float pixelsPerEm = size * pen.toPixels.Scale().y;
    Vec2 origin = pen.toPixels.Apply(position);
    // Written as a negation so that a size that is not a number is rejected too. The clip is
    // widened by two ems because a glyph may reach into it from an origin outside.
    if (!(pixelsPerEm >= 1) || !Grown(pen.clip.rect, 2 * pixelsPerEm).Contains(origin)) {
        return;
    }
    // Sizes are kept in half pixels, so that nearby sizes share a glyph: 13.3 pixels becomes 27
    // halves, which is 13.5 pixels.
    const float halfPixelsPerEm = std::round(std::min(pixelsPerEm, LargestGlyph) * 2);

    const float unitsPerTexel = size * 2 / halfPixelsPerEm;
    Mapping fromTexels{pen.toPixels.x * unitsPerTexel, pen.toPixels.y * unitsPerTexel, origin};
    int shiftStep = 0;
    if (pen.toPixels.IsUpright() && pixelsPerEm <= LargestGlyph) {
        // Half a step is added before rounding down, which picks the nearest step. A position just
        // short of the next pixel carries over to that pixel with step 0.
        origin.x += 0.5f / GlyphAtlas::ShiftSteps;
        fromTexels = {.origin = {std::floor(origin.x), std::round(origin.y)}};
        shiftStep = static_cast<int>((origin.x - fromTexels.origin.x) * GlyphAtlas::ShiftSteps);
    }
    const AtlasGlyph placed = atlas.Find(fonts, glyph, static_cast<int>(halfPixelsPerEm), shiftStep);
    if (placed.size.x == 0) {
        return;
    }

    UseTexture(nullptr, true);
    OverlayVertex shared = ClippedVertex(pen);
    shared.shape = Vec4(NoEdge, NoEdge, 0, 0);
    shared.sampling = static_cast<float>(OverlaySampling::Clamped);
    shared.color = Shade(Channels(color), pen);
    std::array<OverlayVertex, WholeBox.size()> quad;
    for (std::size_t index = 0; index < quad.size(); ++index) {
        const Vec2 texel = WholeBox[index] * placed.size;
        quad[index] = shared;
        // Rows of the atlas go down while positions go up, hence the minus; the bearing leads from
        // the origin to the glyph's upper left corner.
        quad[index].position = fromTexels.Apply(placed.bearing + Vec2(texel.x, -texel.y));
        quad[index].uv = (placed.corner + texel) / static_cast<float>(GlyphAtlas::Side);
    }
    AddFan(quad);
}

}  // namespace Engine::Ui
