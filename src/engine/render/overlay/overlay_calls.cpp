/*
 * Sorts triangles into layers, each of which becomes one draw call, in painting order. For each
 * triangle, `FindLayer` looks back through the layers of the current plane, and a new layer is
 * added if none will do. A layer remembers roughly which area it covers, so that no triangle slips
 * beneath something it should be painted over.
 */
#include "engine/render/overlay/overlay_calls.h"

#include <algorithm>

namespace Engine {
namespace {

constexpr std::size_t Corners = 3;

Rect BoundsOf(std::span<const OverlayVertex, Corners> triangle) {
    return {glm::min(triangle[0].position, glm::min(triangle[1].position, triangle[2].position)),
            glm::max(triangle[0].position, glm::max(triangle[1].position, triangle[2].position))};
}

float Area(const Rect& rect) {
    return rect.Size().x * rect.Size().y;
}

struct Triangle {
    std::uint32_t firstVertex = 0;
    Rect rect;
    const OverlayBatch* texture = nullptr;  ///< The batch whose texture it reads; null for a plain one.
    bool isLarge = false;                   ///< and plain
};

/// A draw call under construction, and the area that it covers.
class Layer {
public:
    explicit Layer(const OverlayBatch& batch) : call{&batch} {}

    // A large plain triangle needs a call without a texture. A small one fits anywhere. A textured
    // one fits a call of the same texture, or turns a plain call into a textured one, unless a
    // large triangle holds that call plain.
    bool Suits(const Triangle& triangle) const {
        if (triangle.isLarge) {
            return call.isPlain;
        }
        return !triangle.texture || (call.isPlain ? !staysPlain : triangle.texture->texture == call.batch->texture);
    }

    bool Overlaps(const Rect& rect) const {
        return std::ranges::any_of(covered, [&](const Rect& other) {
            // Rectangles that merely touch do not overlap: 0 to 10 and 10 to 20 may swap their
            // order.
            return glm::all(glm::lessThan(rect.min, other.max)) && glm::all(glm::lessThan(other.min, rect.max));
        });
    }

    void Add(const Triangle& triangle) {
        if (triangle.texture) {
            // The plane stays the same, because the search is limited to layers of one plane.
            call.batch = triangle.texture;
            call.isPlain = false;
        }
        staysPlain |= triangle.isLarge;
        const std::uint32_t first = triangle.firstVertex;
        call.vertices.insert(call.vertices.end(), {first, first + 1, first + 2});
        Cover(triangle.rect);
    }

    OverlayCall call;

private:
    /// Close neighbours, such as the letters of a line, count as one rectangle.
    void Cover(const Rect& rect) {
        constexpr float MostSlack = 1.5f;
        if (!covered.empty()) {
            Rect& last = covered.back();
            const Rect both{glm::min(last.min, rect.min), glm::max(last.max, rect.max)};
            // Two 10 by 10 letters with a gap of 5 merge, as 250 <= 100 + 150; with a gap of 6
            // they do not. A merged rectangle covers too much rather than too little, which may
            // cost a draw call but keeps the order right.
            if (Area(both) <= Area(last) + MostSlack * Area(rect)) {
                last = both;
                return;
            }
        }
        covered.push_back(rect);
    }

    bool staysPlain = false;
    std::vector<Rect> covered;
};

/// Returns the earliest suitable layer that still paints the triangle over all that lies beneath it, or null.
Layer* FindLayer(std::span<Layer> layers, const Triangle& triangle) {
    Layer* found = nullptr;
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        if (layer->Suits(triangle)) {
            found = &*layer;
        }
        // The overlapped layer itself was still a candidate, because within a call later triangles
        // are painted over earlier ones.
        if (std::next(layer) == layers.rend() || layer->Overlaps(triangle.rect)) {
            break;
        }
    }
    return found;
}

}  // namespace

// The calls point into `batches`, which must outlive them.
std::vector<OverlayCall> GroupIntoCalls(std::span<const OverlayVertex> vertices, std::span<const OverlayBatch> batches,
                                        float largeArea) {
    std::vector<Layer> layers;
    std::size_t firstOfPlane = 0;
    for (const OverlayBatch& batch : batches) {
        // A new plane closes the earlier layers: rectangles of different planes cannot be
        // compared.
        if (!layers.empty() && layers.back().call.batch->toClipSpace != batch.toClipSpace) {
            firstOfPlane = layers.size();
        }
        for (std::size_t first = batch.firstVertex; first < batch.firstVertex + batch.vertexCount; first += Corners) {
            const Rect rect = BoundsOf(vertices.subspan(first).first<Corners>());
            const bool isPlain = vertices[first].sampling == static_cast<float>(OverlaySampling::None);
            // Half the bounds is exact for half of an upright rectangle. With a limit of 5000,
            // both halves of a 100 by 100 square are large.
            const Triangle triangle{.firstVertex = static_cast<std::uint32_t>(first),
                                    .rect = rect,
                                    .texture = isPlain ? nullptr : &batch,
                                    .isLarge = isPlain && Area(rect) / 2 >= largeArea};
            Layer* layer = FindLayer(std::span(layers).subspan(firstOfPlane), triangle);
            (layer ? *layer : layers.emplace_back(batch)).Add(triangle);
        }
    }
    std::vector<OverlayCall> calls;
    calls.reserve(layers.size());
    for (Layer& layer : layers) {
        calls.push_back(std::move(layer.call));
    }
    return calls;
}

}  // namespace Engine
