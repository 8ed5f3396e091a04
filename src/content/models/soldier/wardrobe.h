#pragma once

#include <array>
#include <string_view>

#include "content/models/camouflage.h"
#include "engine/mesh/shape.h"

/// The shapes of everything that a figure wears, in the bind pose and weighted to the bones. `shape` is a name from the
/// catalogue. The gear of enemies has a few additional names.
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

/// A suit in separate parts, which enemies paint in different colours.
struct Suit {
    Shape torso;
    Shape arms;
    Shape legs;
};

/// Shapes: fatigues, combatShirt, hoodedSmock; not in the catalogue: tunic.
Suit SuitShape(std::string_view shape, const Fabric& fabric);
/// A suit's sleeves, with gloves detailed enough for close-ups.
Shape FirstPersonArms(std::string_view shape, const Fabric& fabric);
/// Shapes: boonie, combatHelmet, highCut, nightVision, visor; not in the catalogue: fieldCap, bandana, beret, watchCap.
Shape HelmetShape(std::string_view shape, const Fabric& fabric);
/// Shapes: chestRig, plateCarrier, heavyArmor; not in the catalogue: bandolier.
Shape VestShape(std::string_view shape, const Fabric& fabric);
/// Shapes: daypack, radioPack, rucksack.
Shape BackpackShape(std::string_view shape, const Fabric& fabric);
/// Shapes: sunglasses, goggles, balaclava, scarf.
Shape ExtraShape(std::string_view shape, const Fabric& fabric);

/// A head with its neck and hair.
Shape FaceShape(int face);
/// The face, made smaller to fit under a mask: first under a full one, then under one over nose and mouth.
std::array<Shape, 2> MaskedFaces(const Shape& face);

/// A closed pouch whose back lies in the plane z = 0.
Shape Pouch(Vec3 size, const Fabric& fabric);

/// Straps over both shoulders, from `frontEnd` on the chest to `backEnd` between the shoulder blades, each an (x, y).
Shape ShoulderStraps(Vec2 frontEnd, Vec2 backEnd, float width, float lift, Color color);

/// One variant of a kind of gear.
struct Cut {
    std::string_view name;
    Shape (*make)(const Fabric&);
};

/// Makes the cut of that name. If there is none, it logs an error and makes the first cut.
Shape MakeCut(std::span<const Cut> cuts, std::string_view name, const Fabric& fabric);

}  // namespace Content
