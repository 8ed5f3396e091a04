/*
 * Puts a soldier together from a skeleton, a child for each face and a child for each item in the
 * catalogue. These start inactive, and a PlayerVisiualManager is then set up to choose what is
 * worn. Renderers are created without a mesh; DeferMesh gets a name, a detail plan and a function
 * that makes the shape. The same helpers also build the arms for first person and single pieces
 * without a skeleton, where an empty bone list means a rigid renderer.
 */
#include "content/models/soldier/soldier_model.h"

#include <fmt/format.h>

#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/figure_mesh.h"
#include "content/models/soldier/wardrobe.h"
#include "content/pictures/badges.h"
#include "content/pictures/flags.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"
#include "game/services/character/character_shape_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Item;

namespace {

using Bones = std::vector<Ref<Entity>>;

constexpr float InsigniaDrawDistance = 5;  ///< m
constexpr float CapDrawDistance = 60;      ///< m; shorter in a full fight

// Sets just the trim and leaves the other fields at their defaults. The camouflage itself comes
// from ClothMaterial on the renderer.
Fabric FabricOf(const SoldierItem& item) {
    return {.trim = TrimOf(item.camouflage)};
}

Shape GearShape(const SoldierItem& item) {
    switch (item.itemType) {
        case SoldierItemType::Helmet: return HelmetShape(item.shape, FabricOf(item));
        case SoldierItemType::Vest: return VestShape(item.shape, FabricOf(item));
        case SoldierItemType::Backpack: return BackpackShape(item.shape, FabricOf(item));
        case SoldierItemType::Extra: return ExtraShape(item.shape, FabricOf(item));
        // Suits come as separate torso, arms and legs, which are joined here. Other types without
        // a case of their own also land here and are treated as suits.
        default: Suit suit = SuitShape(item.shape, FabricOf(item)); return suit.torso.Add(suit.arms).Add(suit.legs);
    }
}

/// A picture on the outside of both upper arms, reading the right way round on each.
Shape SleevePatch(float bottom, float top, float halfAngle) {
    constexpr float Lift = 0.0075f;
    const auto row = [&](float y) {
        return Path{ArmForm().At(90 - halfAngle, y, Lift), ArmForm().At(90, y, Lift),
                    ArmForm().At(90 + halfAngle, y, Lift)};
    };
    const Shape right = Sheet({row(bottom), row(top)}).Smooth().Weigh(ArmWeights);
    // Measured on the right arm alone. Bounds over both arms would still do for z and y here, but
    // the patch is one picture per arm.
    const Bounds bounds = right.ComputeBounds();
    return Paired(right).MapUv([&](Vec3 at) {
        const float forward = InverseLerp(bounds.min.z, bounds.max.z, at.z);
        // Seen from outside, the front of the soldier is to the right on his right arm and to the
        // left on his left arm. So u grows forward where x > 0 and is flipped on the other side.
        // The swapped y bounds put v = 0 at the top edge.
        return Vec2(at.x > 0 ? forward : 1 - forward, InverseLerp(bounds.max.y, bounds.min.y, at.y));
    });
}

/// Adds a renderer for something worn. Without `bones` it is rigid, with bounds that are tight enough to frame an icon.
MeshRenderer& AddWornRenderer(Entity& entity, const Bones& bones, std::vector<MaterialRef> materials) {
    if (bones.empty()) {
        return entity.Add<MeshRenderer>(nullptr, std::move(materials));
    }
    SkinnedMeshRenderer& renderer = entity.Add<SkinnedMeshRenderer>(nullptr, std::move(materials));
    renderer.bones = bones;
    return renderer;
}

/// Adds the cap that a soldier without a helmet wears.
void AddFieldCap(Entity& model, const Bones& bones) {
    constexpr const char* Camouflage = "woodland";
    MeshRenderer& cap = AddWornRenderer(model.AddChild("Cap"), bones, {ClothMaterial(Camouflage)});
    cap.shadows = Shadows::Off;
    cap.drawDistance = CapDrawDistance;
    // The name is fixed, as this cap is the same for whichever helmet item has no shape.
    // `Camouflage` is constexpr, so the function can use it without a capture.
    DeferMesh(cap, "gear/field cap", WornDetail(),
              [] { return Printed(HelmetShape("fieldCap", {.trim = TrimOf(Camouflage)})); });
}

void AddGear(Entity& model, const SoldierItem& item, const Bones& bones) {
    // "none" stands for wearing nothing: a helmet slot then shows the field cap, and the other
    // types keep an empty model.
    if (item.shape == "none") {
        if (item.itemType == SoldierItemType::Helmet) {
            AddFieldCap(model, bones);
        }
        return;
    }
    MeshRenderer& cloth = AddWornRenderer(model.AddChild("Cloth"), bones, {ClothMaterial(item.camouflage)});
    // The function holds a reference to the item, so the item must stay in place for as long as
    // the function may run. BuildSoldier passes elements of the ItemManagement list, not copies.
    DeferMesh(cloth, fmt::format("gear/{}", item.id), WornDetail(), [&item] { return Printed(GearShape(item)); });
    if (item.itemType == SoldierItemType::Suit) {
        MeshRenderer& insignia =
            AddWornRenderer(model.AddChild("Insignia"), bones, {FlagPatchMaterial(), BadgePatchMaterial()});
        insignia.shadows = Shadows::Off;
        insignia.drawDistance = InsigniaDrawDistance;
        // The patches do not depend on the suit, so the suits use one name. Material 0 is the flag
        // at 1.368 to 1.418, and material 1 is the badge below it, in the order of the renderer's
        // list.
        DeferMesh(insignia, "gear/insignia", {.toMesh = WornDetail().toMesh},
                  [] { return SleevePatch(1.368f, 1.418f, 30).Add(SleevePatch(1.298f, 1.36f, 27).UseMaterial(1)); });
    }
}

void AddFace(Entity& model, int face, const Bones& bones) {
    DetailPlan detail = WornDetail();
    // Replaces just the step from shape to mesh, so that MaskedFaces reaches ToMesh; the rest of
    // the worn detail plan stays.
    detail.toMesh = [](const Shape& shape) { return OnSkeleton(shape.ToMesh(MaskedFaces(shape))); };
    DeferMesh(AddWornRenderer(model, bones, {}), fmt::format("faces/{}", face), detail,
              [face] { return FaceShape(face); });
}

std::string ModelName(const SoldierItem& item) {
    return fmt::format("{}-{}", item.id, item.shape);
}

}  // namespace

SoldierModel BuildSoldier(Entity& root) {
    SoldierModel model;
    model.head = root.AddChild("1-Main_Head");
    model.body = root.AddChild("2-Body");
    model.figure = BuildSkeleton(root);
    const Bones bones = model.figure.SkinnedBones();

    Entity& faces = model.head->AddChild("Head").AddChild("Faces");
    for (int face = 0; face < FaceCount; ++face) {
        AddFace(faces.AddChild(fmt::format("Face {}", face)).SetActive(false), face, bones);
    }

    model.backpacks = model.body->AddChild("Backpack");
    // In the order of SoldierItemType.
    const std::array<Ref<Entity>, 5> containers{model.head->AddChild("Helmets"), model.body->AddChild("Vest"),
                                                model.backpacks, model.head->AddChild("Extra"),
                                                model.body->AddChild("Suit")};
    for (const SoldierItem& item : ItemManagement::Get().soldierItems) {
        // Types count from 1 and the array from 0, so a helmet goes to container 0. A value
        // outside 1 to 5 makes `at` throw, and 0 does too, since it wraps to a huge index.
        Entity& container = *containers.at(static_cast<std::size_t>(item.itemType) - 1);
        AddGear(container.AddChild(ModelName(item)).SetActive(false), item, bones);
    }

    // The managers come after the children, and models and items are gathered before a character
    // and its items are set. Keep this order when adding steps.
    PlayerVisiualManager& manager = root.Add<PlayerVisiualManager>();
    model.visualManager = manager;
    manager.squadBadgeContents = BadgeContents();
    manager.characterProperties.characterShapeManager = root.Add<CharacterShapeManager>();
    manager.characterProperties.characterShapeManager->GetModels();
    manager.GetModels();
    manager.GetAllItems();
    manager.SetCharacterProperties(0);
    manager.SetUsingItems();
    return model;
}

// Makes one inactive model for each suit, skinned to the bones of the given figure instead of a
// new skeleton. The "arms/" prefix keeps these meshes apart from the full suits under "gear/".
std::vector<FirstPersonBody> BuildFirstPersonBodies(Entity& parent, const Figure& figure) {
    std::vector<FirstPersonBody> bodies;
    for (const SoldierItem& item : ItemManagement::Get().soldierItems) {
        if (item.itemType != SoldierItemType::Suit) {
            continue;
        }
        Entity& model = parent.AddChild(ModelName(item)).SetActive(false);
        MeshRenderer& arms = AddWornRenderer(model, figure.SkinnedBones(), {ClothMaterial(item.camouflage)});
        arms.shadows = Shadows::Off;
        arms.isHandheld = true;
        DeferMesh(arms, fmt::format("arms/{}", item.id), {.toMesh = WornDetail().toMesh},
                  [&item] { return Printed(FirstPersonArms(item.shape, FabricOf(item))); });
        bodies.push_back({item.id, model});
    }
    return bodies;
}

void BuildGear(Entity& root, int itemId) {
    // `itemId` is used as a position in the list, and `at` throws if it is out of range.
    const SoldierItem& item = ItemManagement::Get().soldierItems.at(itemId);
    if (item.shape == "none") {
        return;
    }
    DeferMesh(root.Add<MeshRenderer>(nullptr, ClothMaterial(item.camouflage)), fmt::format("loose gear/{}", item.id),
              {}, [&item] {
                  if (item.itemType != SoldierItemType::Suit) {
                      // Both sides are drawn, as no body fills a loose piece and its inside can be
                      // seen.
                      return Printed(GearShape(item).TwoSided());
                  }
                  constexpr float Waist = 0.89f;     // m
                  constexpr float Shoulder = 1.45f;  // m
                  constexpr float Spread = 0.22f;    // slope of the sleeves: m outward for each metre down
                  Suit suit = SuitShape(item.shape, FabricOf(item));
                  suit.arms.Deform([&](Vec3 at) {
                      // Swings the sleeves away from the torso: nothing moves at or above the
                      // shoulder, and a point 0.5 m below it moves 0.11 m outward. copysign sends
                      // either arm to its own side.
                      return at + Vec3(Spread * std::copysign(std::max(Shoulder - at.y, 0.0f), at.x), 0, 0);
                  });
                  // Raises whatever hangs below the waist to 0.89, which gives a level lower edge.
                  // The legs are left out of the loose suit.
                  suit.torso.Deform([&](Vec3 at) { return Vec3(at.x, std::max(at.y, Waist), at.z); });
                  return Printed(suit.torso.Add(suit.arms).TwoSided());
              });
}

void BuildFace(Entity& root, int face) {
    // With no bones the face gets a rigid renderer, placed on `root` itself.
    AddFace(root, face, {});
}

}  // namespace Content
