#pragma once

#include <array>
#include <string_view>

#include "content/models/camouflage.h"
#include "engine/mesh/shape.h"

/// The shapes of everything that a figure wears, in the bind pose and weighted to the bones.
/// `shape` is a name from the catalogue; the enemies' own gear adds a few.
namespace Content {

/// What the pieces of an outfit are made of.
struct Fabric {
    Color cloth = Patterned;
    Trim trim;
};

namespace Hardware {
constexpr Color Rubber = Plain(0x26272A);
constexpr Color Polymer = Plain(0x35373B);
constexpr Color Steel = Plain(0x8A8D90);
constexpr Color Lens = Plain(0x1B2A36);
}  // namespace Hardware

/// A suit in its parts, so that enemies can paint them apart.
struct Suit {
    Shape torso;
    Shape arms;
    Shape legs;
};

/// fatigues, combatShirt, hoodedSmock; tunic.
Suit SuitShape(std::string_view shape, const Fabric& fabric);
/// That suit's sleeves, with gloves made to be looked at from an arm's length.
Shape FirstPersonArms(std::string_view shape, const Fabric& fabric);
/// boonie, combatHelmet, highCut, nightVision, visor; fieldCap, bandana, beret, watchCap.
Shape HelmetShape(std::string_view shape, const Fabric& fabric);
/// chestRig, plateCarrier, heavyArmor; bandolier.
Shape VestShape(std::string_view shape, const Fabric& fabric);
/// daypack, radioPack, rucksack.
Shape BackpackShape(std::string_view shape, const Fabric& fabric);
/// sunglasses, goggles, balaclava, scarf.
Shape ExtraShape(std::string_view shape, const Fabric& fabric);

/// A head with its neck and hair.
Shape FaceShape(int face);
/// The face drawn in to fit under a full mask, and under one that covers nose and mouth.
std::array<Shape, 2> MaskedFaces(const Shape& face);

/// A closed pouch whose back lies in the plane z = 0.
Shape Pouch(Vec3 size, const Fabric& fabric);

/// Over both shoulders, from `frontEnd` on the chest to `backEnd` between the shoulder blades, each an (x, y).
Shape ShoulderStraps(Vec2 frontEnd, Vec2 backEnd, float width, float lift, Color color);

/// One way of cutting a kind of gear.
struct Cut {
    std::string_view name;
    Shape (*make)(const Fabric&);
};

/// An unknown name is a logged error, and gives the first cut.
Shape MakeCut(std::span<const Cut> cuts, std::string_view name, const Fabric& fabric);

}  // namespace Content
