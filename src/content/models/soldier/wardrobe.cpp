/*
 * Provides the pieces that several kinds of gear share: pouches and shoulder straps, and the
 * lookup that turns a shape's name into geometry. Pouches are made around the origin for the
 * caller to mount, whereas straps follow the torso and are already in place.
 */
#include "content/models/soldier/wardrobe.h"

#include <algorithm>

#include "content/models/soldier/anatomy.h"
#include "engine/core/log.h"
#include "engine/mesh/primitives.h"

namespace Content {

Shape Pouch(Vec3 size, const Fabric& fabric) {
    const auto block = [](Vec2 face, float depth, float y) {
        // A quarter of the smaller measure, so the inset takes at most half of the front's height.
        const float bevel = std::min(depth, face.y) * 0.25f;
        const Outline rim = RectangleOutline(face);
        // Starts 1 cm behind z = 0, so the back sinks into a curved surface.
        return Loft({Section(rim, Along::Z, {0, y, -0.01f}), Section(rim, Along::Z, {0, y, depth - bevel}),
                     Section(Inset(rim, bevel), Along::Z, {0, y, depth})},
                    Ends::Closed);
    };
    Shape pouch = block(size, size.z, 0).Paint(fabric.cloth.Shaded(0.9f));
    // The flap spans 0.17 to 0.53 of the height from the middle and so overhangs the top, at 0.5.
    pouch.Add(block({size.x + 0.006f, size.y * 0.36f}, size.z + 0.006f, size.y * 0.35f).Paint(fabric.cloth));
    const Outline tab = RectangleOutline({0.016f, size.y * 0.42f});
    return pouch.Add(
        Polygon(Section(tab, Along::Z, {0, size.y * 0.16f, size.z + 0.007f})).Paint(fabric.trim.webbing.Shaded(0.7f)));
}

Shape ShoulderStraps(Vec2 frontEnd, Vec2 backEnd, float width, float lift, Color color) {
    const Form& torso = TorsoForm();
    constexpr float Across = 0.118f;
    // The point on top of the shoulder is given directly, with the lift going upward.
    const Path path{torso.Front(frontEnd, lift),
                    torso.Front({Across, 1.36f}, lift),
                    torso.Front({Across, 1.445f}, lift),
                    torso.Front({Across, 1.495f}, lift),
                    {Across, 1.538f + lift, -0.018f},
                    torso.Back({Across, 1.495f}, lift),
                    torso.Back({Across - 0.01f, 1.44f}, lift),
                    torso.Back(backEnd, lift)};
    return torso.Strap(path, width, 0.007f).Paint(color).Mirror();
}

// `cuts` must not be empty, as its first element is the fallback.
Shape MakeCut(std::span<const Cut> cuts, std::string_view name, const Fabric& fabric) {
    const auto cut = std::ranges::find(cuts, name, &Cut::name);
    if (cut == cuts.end()) {
        Log::Error("There is no gear of the shape \"{}\"", name);
        return cuts.front().make(fabric);
    }
    return cut->make(fabric);
}

}  // namespace Content
