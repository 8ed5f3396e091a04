/*
 * Puts weapons together as trees of entities, from designs that are drawn in centimetres.
 * BuildWeapon lays out the recoil chain, the hand and muzzle places and the body, then hands the
 * catalogue's skins and fittings to a WeaponVisualManager, which picks what is shown. Meshes are
 * deferred: each renderer starts without one and gets a function that draws it later. What those
 * functions refer to therefore has to outlive the call that adds them. Enemy weapons skip the
 * manager and have their iron sights built into the body.
 */
#include "content/models/weapons/weapon_model.h"

#include <fmt/format.h>

#include "content/clips/skeleton.h"
#include "content/models/deferred_mesh.h"
#include "content/models/weapons/gun_designs.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/texture.h"
#include "engine/scene/entity.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2::Item;

namespace {

constexpr DetailPlan WeaponDetail{.distantForms = 3};
constexpr float BodyDrawDistance = 250;       ///< m
constexpr float AttachmentDrawDistance = 12;  ///< m
constexpr float ReticleDrawDistance = 1.5f;   ///< m
constexpr float OpeningDrawDistance = 0.12f;  ///< m; only an eye right behind the lens sees it

// Turns a design's (z, y) pair into a point on the weapon's middle plane: (40, 8) becomes (0,
// 0.08, 0.4).
Vec3 InMetres(Vec2 side) {
    return Vec3(0, side.y, side.x) * Gun::Centimetre;
}

MaterialRef SkinMaterial(const std::string& camouflage) {
    const std::string name = "WeaponSkin " + camouflage;
    // The name is the cache key, so weapons with the same camouflage share one material and one
    // texture.
    return Cached<Material>(name, [&] {
        // The painter keeps its own copy of the name, because it may run after this call has
        // returned and the reference is gone.
        const TextureRef texture =
            Texture::Lazy(name, Gun::SkinSize, [camouflage] { return Gun::PaintSkin(camouflage); });
        return Material(name).SetTexture(MaterialProperty::BaseMap, texture).SetFloat(MaterialProperty::Gloss, 0.42f);
    });
}

MaterialRef FactoryMaterial() {
    return SkinMaterial("factory");
}

/// Adds a renderer for a part of a weapon, which `shape` draws in centimetres.
MeshRenderer& AddGunMesh(Entity& entity, std::string key, std::function<Shape()> shape) {
    // The factory look is only the start; a weapon's manager holds the materials of its other
    // skins.
    MeshRenderer& renderer = entity.Add<MeshRenderer>(nullptr, FactoryMaterial());
    renderer.isHandheld = true;
    renderer.shadowDistance = 0;  // the texels of the far shadows are wider than a barrel
    // Mapping and scaling wait inside the deferred function too, so adding a renderer costs no
    // mesh work.
    DeferMesh(renderer, "weapons/" + key, WeaponDetail, [shape = std::move(shape)] { return Gun::Assembled(shape()); });
    return renderer;
}

// Adds the mesh of a scope, grip or muzzle device to `entity`, and for a real sight also its
// reticle and its opening. The deferred functions copy `shape`, which is local, but refer to
// `design`, which has to outlive them.
void AddFitting(Entity& entity, const Gun::Design& design, const WeaponAttachmentItem& attachment) {
    const bool isSight = attachment.attachmentType == WeaponAttachmentType::Scope;
    const bool isNone = attachment.shape == "none";
    // Without a grip or muzzle device there is nothing to draw, and the entity stays empty.
    // Without a scope the weapon still needs its iron sights, so that case goes on.
    if (isNone && !isSight) {
        return;
    }
    const std::string shape = isNone ? "ironSights" : attachment.shape;
    const std::string key = fmt::format("{}/{}", design.name, shape);
    MeshRenderer& body = AddGunMesh(entity, key, [&design, shape] { return Gun::FittingOf(design, shape).body; });
    body.drawDistance = AttachmentDrawDistance;
    body.shadows = Shadows::Off;
    if (isSight && !isNone) {
        body.isHandheld = false;
        const MaterialRef glow = Cached<Material>("Reticle", [] { return Material("Reticle", Shading::Unlit); });
        // The reticle and the opening are children of their own because each needs another
        // material and a much shorter draw distance than the sight's body.
        MeshRenderer& reticle = entity.AddChild("Reticle").Add<MeshRenderer>(nullptr, glow);
        reticle.shadows = Shadows::Off;
        reticle.drawDistance = ReticleDrawDistance;
        DeferMesh(reticle, "reticles/" + key, {},
                  [&design, shape] { return Gun::FittingOf(design, shape).reticle.Scale(Gun::Centimetre); });
        const MaterialRef glass =
            Cached<Material>("Magnifier", [] { return Material("Magnifier", Shading::Unlit, Blending::Opening); });
        MeshRenderer& opening = entity.AddChild("Opening").Add<MeshRenderer>(nullptr, glass);
        opening.shadows = Shadows::Off;
        opening.drawDistance = OpeningDrawDistance;
        DeferMesh(opening, "openings/" + key, {},
                  [&design, shape] { return Gun::FittingOf(design, shape).opening.Scale(Gun::Centimetre); });
    }
}

}  // namespace

WeaponModel BuildWeapon(Entity& root, int weaponId) {
    // The id is used as a position in the list, so the catalogue's ids have to match its order.
    const WeaponItem& item = ItemManagement::Get().weaponItems.at(weaponId);
    const Gun::Design& design = Gun::DesignOf(item.shape);

    WeaponModel model{.root = root};
    model.recoilCenter = root.AddChild("RecoilCenter");
    model.recoilPosition = model.recoilCenter->AddChild("RecoilPosition");
    model.recoilRotation = model.recoilPosition->AddChild("RecoilRotation");
    Entity& visuals = model.recoilRotation->AddChild("Visuals");
    model.visuals = visuals;
    model.leftHand = visuals.AddChild("Left Hand IK").SetLocalPosition(InMetres(design.handguard));
    // The right hand stays at the origin, which is the middle of the pistol grip.
    model.rightHand = visuals.AddChild("Right Hand IK");
    model.muzzle = visuals.AddChild("Muzzle").SetLocalPosition(InMetres(design.muzzle));
    // The port is 3 cm out on the +x side. Its +z is turned 68 degrees to that side and 22 degrees
    // up, so casings fly out, up and a little forward.
    model.ejectionPort = visuals.AddChild("EjectionPort")
                             .SetLocalPose(InMetres(design.ejectionPort) + Vec3(0.03f, 0, 0), Euler(-22, 68, 0));

    WeaponVisualManager& manager = root.Add<WeaponVisualManager>();
    model.visualManager = manager;
    // The manager points into the catalogue, so the item must not move while the weapon exists.
    manager.item = &item;
    manager.RecoilCenter = model.recoilCenter;
    manager.mainObject = visuals.AddChild("Main");
    MeshRenderer& body = AddGunMesh(manager.mainObject->AddChild("Body"), item.shape, design.body);
    body.drawDistance = BodyDrawDistance;
    // Only the body is listed, as fittings cast no shadows.
    manager.shadowObjects.emplace_back(body);

    Entity& attachments = visuals.AddChild("Attachments");
    for (const WeaponAttachmentItem& attachment : item.attachments) {
        if (attachment.attachmentType == WeaponAttachmentType::Skin) {
            // A skin is just a material for the manager to put on, so it needs no entity.
            manager.weaponSkins.push_back({attachment.id, SkinMaterial(attachment.camouflage)});
            continue;
        }
        // Each fitting starts hidden. Even a "none" gets an entity and an entry, so that the
        // manager finds something for that id.
        Entity& entity = attachments.AddChild(fmt::format("{}-{}", attachment.id, attachment.shape)).SetActive(false);
        AddFitting(entity, design, attachment);
        manager.weaponAttachmentItems.push_back({attachment.id, entity});
    }
    return model;
}

AllWeaponMenuManager& BuildWeaponSet(Entity& root) {
    AllWeaponMenuManager& set = root.Add<AllWeaponMenuManager>();
    for (const WeaponItem& item : ItemManagement::Get().weaponItems) {
        const WeaponModel model = BuildWeapon(root.AddChild(fmt::format("{}-{}", item.id, item.shape)), item.id);
        // The manager sits on the weapon's root, which stays active; only the tree below it is
        // hidden.
        model.recoilCenter->SetActive(false);
        set.allWeapons.push_back(model.visualManager);
    }
    KeepDetail(root);
    return set;
}

void BuildAttachment(Entity& root, int weaponId, int attachmentId) {
    const WeaponItem& item = ItemManagement::Get().weaponItems.at(weaponId);
    // The attachment's id is a position too. A "none" that isn't a sight leaves `root` empty.
    AddFitting(root, Gun::DesignOf(item.shape), item.attachments.at(attachmentId));
}

Vec3 SightPoint(std::string_view weaponShape, std::string_view sightShape) {
    return InMetres(Gun::EyeBehind(Gun::DesignOf(weaponShape), sightShape));
}

Vec3 GripPoint(std::string_view weaponShape, std::string_view gripShape) {
    return InMetres(Gun::HandOn(Gun::DesignOf(weaponShape), gripShape));
}

EnemyWeaponModel BuildEnemyWeapon(Entity& root, EnemyWeapon weapon) {
    // In the order of EnemyWeapon, whose value is the index.
    constexpr std::array Shapes{"militiaRifle", "battleRifle", "launcher"};
    const Gun::Design& design = Gun::DesignOf(Shapes.at(static_cast<std::size_t>(weapon)));
    const Vec3 muzzle = InMetres(design.muzzle);
    // Enemies don't change fittings, so the iron sights are merged into the body and one renderer
    // draws both.
    AddGunMesh(root.AddChild("Body"), std::string(design.name), [&design] {
        return design.body().Add(Gun::FittingOf(design, "ironSights").body);
    }).drawDistance = BodyDrawDistance;

    EnemyWeaponModel model;
    model.firePoint = root.AddChild("FirePoint").SetLocalPosition(muzzle);
    model.leftHand = root.AddChild("LeftHandIK").SetLocalPosition(InMetres(design.handguard));
    // From 28 cm behind the grip to the muzzle: with the muzzle at (0, 0.08, 0.5), the upper
    // corner is (0.025, 0.12, 0.5).
    model.bounds = {{-0.025f, -0.06f, -0.28f}, muzzle + Vec3(0.025f, 0.04f, 0)};
    if (weapon == EnemyWeapon::Launcher) {
        model.leftHand->SetLocalEulerAngles(UprightGripAngles);
        // The launcher's box goes back 68 cm instead of 28.
        model.bounds.min.z = -0.68f;
        // The rocket is an entity of its own, 20 cm ahead of the muzzle, so it can be hidden or
        // moved without the launcher.
        model.rocket = root.AddChild("Rocket").SetLocalPosition(muzzle + Vec3(0, 0, 0.2f));
        BuildRocket(*model.rocket);
    }
    return model;
}

void BuildRocket(Entity& root) {
    AddGunMesh(root, "rocket", Gun::Rocket);
}

}  // namespace Content
