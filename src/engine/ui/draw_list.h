#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "engine/core/color.h"
#include "engine/render/overlay/overlay_batch.h"
#include "engine/ui/picture.h"
#include "engine/ui/text/fonts.h"

namespace Engine::Ui {

class GlyphAtlas;

/// What an element inherits from those above it.
struct Pen {
    Mapping toPixels;
    Clip clip;
    float alpha = 1;
    bool pressed = false;
    bool disabled = false;
};

/// A rounded rectangle, in the units of its pen.
struct BoxStyle {
    std::array<Color, 4> corners;  ///< bottom left, bottom right, top right, top left
    Color borderColor;
    float border = 0;
    float radius = 0;
    float softness = 0;  ///< width of a blurred edge
    std::shared_ptr<const Texture> texture;
    Rect region{{0, 0}, {1, 1}};
};

/// The interface as triangles in painting order. Plain shapes join any batch, and all text shares the glyph atlas, so
/// only another picture starts a new batch.
class DrawList {
public:
    DrawList(Fonts& fonts, GlyphAtlas& atlas) : fonts(fonts), atlas(atlas) {}

    void Clear();
    /// Puts what is added from now on into a plane whose pixels `toClipSpace` maps to clip space.
    void BeginPlane(const Mat4& toClipSpace);

    void AddBox(const Pen& pen, const Rect& rect, const BoxStyle& style);
    /// Adds only the part of the box inside `outline`: a fan of points, each given as fractions of the rectangle.
    void AddPartOfBox(const Pen& pen, const Rect& rect, const BoxStyle& style, std::span<const Vec2> outline);
    /// `position` is on the baseline and `size` is the em, both in the units of `pen`.
    void AddGlyph(const Pen& pen, GlyphId glyph, Vec2 position, float size, Color color);

    std::span<const OverlayVertex> Vertices() const { return vertices; }
    std::span<const OverlayBatch> Batches() const { return batches; }

private:
    void UseTexture(const std::shared_ptr<const Texture>& texture, bool usesAtlas);
    void AddFan(std::span<const OverlayVertex> fan);

    Fonts& fonts;
    GlyphAtlas& atlas;
    std::vector<OverlayVertex> vertices;
    std::vector<OverlayBatch> batches;
};

}  // namespace Engine::Ui
