/*
 * Checks how overlay shapes are grouped into draw calls without changing what covers what. Add
 * appends a shape and its batch in painting order; Calls groups them and writes each call as text,
 * which the tests compare. A shape may join an earlier call if nothing it overlaps lies in
 * between.
 */
#include "engine/render/overlay/overlay_calls.h"

#include <gmock/gmock.h>

#include "engine/render/texture.h"

namespace Testing {
namespace {

using namespace Engine;
using testing::ElementsAre;

/// Each shape is one triangle, ten pixels wide, in a batch of its own.
class OverlayCallsTest : public testing::Test {
protected:
    void Add(float left, const TextureRef& texture, const Mat4& plane = Mat4(1)) {
        // The batch must be added before its vertices, while their count still gives its first
        // vertex.
        batches.push_back({.firstVertex = vertices.size(), .vertexCount = 3, .texture = texture, .toClipSpace = plane});
        const auto sampling = static_cast<float>(texture ? OverlaySampling::Clamped : OverlaySampling::None);
        for (const Vec2& corner : {Vec2(0, 0), Vec2(10, 0), Vec2(0, 10)}) {
            vertices.push_back({.position = corner + Vec2(left, 0), .sampling = sampling});
        }
    }

    /// Describes each draw call by its texture's name and the numbers of its shapes.
    std::vector<std::string> Calls(float largeArea = Infinity) const {
        std::vector<std::string> calls;
        for (const OverlayCall& call : GroupIntoCalls(vertices, batches, largeArea)) {
            std::string& text = calls.emplace_back(call.isPlain ? "plain" : call.batch->texture->Name());
            for (std::size_t corner = 0; corner < call.vertices.size(); corner += 3) {
                // Shapes have three vertices each, so a third of the vertex index is the shape's
                // number.
                text += " " + std::to_string(call.vertices[corner] / 3);
            }
        }
        return calls;
    }

    const TextureRef icon = Texture::FromImage("icon", Image(1, 1));
    const TextureRef text = Texture::FromImage("text", Image(1, 1));
    std::vector<OverlayVertex> vertices;
    std::vector<OverlayBatch> batches;
};

TEST_F(OverlayCallsTest, TagsThatLieApartShareTheirCalls) {
    for (const float left : {0.0f, 100.0f, 200.0f}) {
        Add(left, nullptr);
        Add(left, icon);
        // Overlaps its own icon, so it must follow it, but not the other tags.
        Add(left + 5, text);
    }
    EXPECT_THAT(Calls(), ElementsAre("icon 0 1 3 4 6 7", "text 2 5 8"));
}

TEST_F(OverlayCallsTest, LargePlainShapesReadNoTexture) {
    for (const float left : {0.0f, 100.0f}) {
        Add(left, nullptr);
        Add(left, icon);
        Add(left, nullptr);
    }
    EXPECT_THAT(Calls(), ElementsAre("icon 0 1 2 3 4 5"));
    // A triangle covers 50 square pixels, which is above 40.
    EXPECT_THAT(Calls(40), ElementsAre("plain 0 3", "icon 1 4", "plain 2 5"));
}

TEST_F(OverlayCallsTest, NothingMovesUnderWhatItCoversOrIntoAnotherPlane) {
    Add(0, icon);
    Add(5, text);
    // Overlaps the text and can join its call, being plain. The icon at 20 overlaps this shape in
    // turn, so it cannot move back to the first icon's call.
    Add(12, nullptr);
    Add(20, icon);
    Add(100, text, Mat4(2));
    EXPECT_THAT(Calls(), ElementsAre("icon 0", "text 1 2", "icon 3", "text 4"));
}

}  // namespace
}  // namespace Testing
