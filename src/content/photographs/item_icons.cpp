/*
 * Photographs weapons, attachments, vehicles, gear and faces for use as icons. Each public
 * function looks its item up, returns null if there is no such item or nothing to show, and
 * otherwise describes how to build it on an empty stage. The pictures are cached by name, so
 * whatever changes a picture has to be part of its name. Vehicles take a path of their own,
 * because their camera is worked out from the mesh so that rotors don't shrink them.
 */
#include "content/photographs/item_icons.h"

#include <fmt/format.h>

#include "content/models/soldier/soldier_model.h"
#include "content/models/vehicles/vehicle_looks.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2::Item;

namespace {

// A yaw near 270 looks along -x, so the weapon is seen almost exactly from its side.
constexpr PhotoSetup WeaponPhoto{.size = {480, 180}, .angles = {4, 266, 0}, .margin = 0.04f};
constexpr PhotoSetup AttachmentPhoto{.angles = {14, 240, 0}, .margin = 0.12f};
constexpr PhotoSetup VehiclePhoto{.size = {384, 240}, .angles = {13, 216, 0}, .margin = 0.03f};
constexpr PhotoSetup VehicleSidePhoto{.size = {384, 144}, .angles = {0, 270, 0}, .margin = 0.03f};
constexpr PhotoSetup FrontPhoto{.angles = {6, 208, 0}};
// Half a turn from FrontPhoto: 208 - 180 = 28.
constexpr PhotoSetup BackPhoto{.angles = {8, 28, 0}};

TextureRef Icon(const Template& subject, const PhotoSetup& setup) {
    // The key is the name alone. The same subject with another setup needs another name, or it
    // would get the first picture.
    return Cached<Texture>(subject.name, [&] { return Photograph(subject, setup); });
}

/// Makes everything white, whatever the light.
void Whiten(Entity& root) {
    // Emission far above 1 stays white even where no light falls.
    constexpr Color Glare{3, 3, 3, 1};
    const MaterialRef white = Material("Silhouette").SetColor(MaterialProperty::EmissionColor, Glare).Share();
    for (const Ref<MeshRenderer>& part : root.GetAllInChildren<MeshRenderer>(Inactive::Include)) {
        // A renderer that has no materials yet still gets the white one in its first slot.
        for (std::size_t section = 0; section < std::max<std::size_t>(part->Materials().size(), 1); ++section) {
            part->SetMaterial(white, section);
        }
    }
}

/// Places the camera so that it sees the whole vehicle except for the mast and the blades, which would make the rest
/// too small.
PhotoSetup Framed(const VehicleModel& vehicle, const VehiclePlaces& places, PhotoSetup setup) {
    // Points are turned into the camera's axes, so that x and y lie across the picture and z is
    // the depth.
    const Quat rotation = Euler(setup.angles);
    std::vector<Vec3> outline;
    Bounds seen;
    const auto include = [&](Vec3 point) { seen.Add(outline.emplace_back(glm::conjugate(rotation) * point)); };
    for (const Entity& part : vehicle.body->Children()) {
        MeshRenderer& renderer = *part.Get<MeshRenderer>();
        renderer.WorldBounds();  // Creates the mesh, which is otherwise made on demand.
        for (const Vertex& vertex : renderer.mesh->vertices) {
            // Only the position of a part is added, so the parts have to be children of the body
            // without rotation or scale. Vertices outside the bounds are the mast and the blades,
            // and are left out.
            if (const Vec3 point = part.LocalPosition() + vertex.position; places.bounds.Contains(point)) {
                include(point);
            }
        }
    }
    for (const RotorPlace& rotor : places.rotors) {
        // The hubs count even where the bounds leave them out, so the picture still reaches up to
        // the rotor.
        include(rotor.hub);
    }
    const float aspect = static_cast<float>(setup.size.x) / static_cast<float>(setup.size.y);
    // How far the picture reaches sideways and upward per metre of depth. At 384 by 240 with a
    // margin of 0.03, the height's slope is 0.94 of the tangent and the width's is 1.6 times that.
    const Vec2 slopes = Vec2(aspect, 1) * std::tan(Radians(setup.lens.fieldOfView / 2)) * (1 - 2 * setup.margin);
    float distance = 0;
    for (const Vec3& point : outline) {
        const Vec3 offset = point - seen.Center();
        // A point is in the picture if |x| is at most slope * (distance + z), so the camera needs
        // |x| / slope - z. With x = 2, a slope of 0.5 and z = -1, which is nearer to the camera,
        // that is 5 m. The most demanding point decides.
        distance =
            std::max({distance, std::abs(offset.x) / slopes.x - offset.z, std::abs(offset.y) / slopes.y - offset.z});
    }
    // The centre is still in the camera's axes, so the rotation takes it back to the vehicle's
    // space.
    setup.camera = Pose{rotation * (seen.Center() - Axis::Forward * distance), rotation};
    setup.lens.shadowRadius = glm::length(places.bounds.Extents());
    setup.lens.shadowFocus = distance;
    return setup;
}

// Takes a picture of a vehicle, or returns null without one. `kind` sets the pictures of one
// vehicle apart in the cache, and `finish` changes the model once its skin is on.
TextureRef VehiclePicture(const VehicleItem* vehicle, std::string_view kind, const PhotoSetup& setup,
                          void (*finish)(Entity&) = nullptr, int skin = DefaultSkin) {
    if (!vehicle) {
        return nullptr;
    }
    const std::string name = fmt::format("{} {}", vehicle->nameRef, kind);
    const auto stage = [=](Entity& root) {
        const VehicleModel model = BuildVehicle(root, *vehicle);
        // The default skin needs no change to the model as it is built.
        if (skin != DefaultSkin) {
            AddVehicleLooks(model, *vehicle).SetSkin(skin);
        }
        if (finish) {
            finish(root);
        }
        // The blades are folded to suit the camera's yaw before the camera is placed, and the
        // framing comes last because its result is what the photograph uses.
        FoldBlades(model, setup.angles.y);
        return Framed(model, PlacesOf(*vehicle), setup);
    };
    return Cached<Texture>(name, [&] { return Photograph(name, setup.size, stage); });
}

}  // namespace

TextureRef WeaponIcon(int weaponId) {
    // A weapon's icon is the icon of its default skin, so both share one cached picture.
    return AttachmentIcon(weaponId, DefaultSkin);
}

TextureRef WeaponSilhouette(int weaponId) {
    const WeaponItem* weapon = FindById(ItemManagement::Get().weaponItems, weaponId);
    if (!weapon) {
        return nullptr;
    }
    const auto build = [=](Entity& root) {
        // The weapon is dressed before it is whitened, because a skin put on later would replace
        // the white material.
        BuildWeapon(root, weaponId).visualManager->SetViewModelWithAttach(weapon->attachments.at(DefaultSkin));
        Whiten(root);
    };
    return Icon({fmt::format("Weapon silhouette {}", weaponId), build}, WeaponPhoto);
}

TextureRef AttachmentIcon(int weaponId, int attachmentId) {
    const WeaponItem* weapon = FindById(ItemManagement::Get().weaponItems, weaponId);
    const WeaponAttachmentItem* attachment = weapon ? FindById(weapon->attachments, attachmentId) : nullptr;
    // "none" has no icon, although a weapon without a scope does show iron sights.
    if (!attachment || attachment->shape == "none") {
        return nullptr;
    }
    const std::string name = fmt::format("Weapon icon {}/{}", weaponId, attachmentId);
    // A skin can only be judged on a whole weapon, so it is photographed on one; other attachments
    // are shown alone and from closer to the front.
    if (attachment->attachmentType == WeaponAttachmentType::Skin) {
        return Icon(
            {name,
             [=](Entity& root) { BuildWeapon(root, weaponId).visualManager->SetViewModelWithAttach(*attachment); }},
            WeaponPhoto);
    }
    return Icon({name, [=](Entity& root) { BuildAttachment(root, weaponId, attachmentId); }}, AttachmentPhoto);
}

TextureRef VehicleIcon(int vehicleId) {
    return VehiclePicture(FindById(ItemManagement::Get().landVehicles, vehicleId), "icon", VehiclePhoto);
}

TextureRef VehicleSkinIcon(const VehicleItem& vehicle, int attachmentId) {
    const VehicleAttachmentItem* skin = FindById(vehicle.attachments, attachmentId);
    // The id may belong to an attachment that isn't a skin, which has no picture here.
    if (!skin || skin->attachmentType != VehicleAttachmentType::Skin) {
        return nullptr;
    }
    // The id is part of the kind, so each skin of a vehicle is cached on its own.
    return VehiclePicture(&vehicle, fmt::format("skin {}", attachmentId), VehiclePhoto, nullptr, attachmentId);
}

TextureRef HelicopterIcon(int helicopterId) {
    return VehiclePicture(FindById(ItemManagement::Get().helicopters, helicopterId), "icon", VehiclePhoto);
}

TextureRef VehicleSilhouette(int vehicleId) {
    // Seen squarely from the side, unlike the icon, and made white by Whiten after the model is
    // built.
    return VehiclePicture(FindById(ItemManagement::Get().landVehicles, vehicleId), "silhouette", VehicleSidePhoto,
                          Whiten);
}

TextureRef GearIcon(int itemId) {
    const SoldierItem* item = FindById(ItemManagement::Get().soldierItems, itemId);
    if (!item || item->shape == "none") {
        return nullptr;
    }
    // A backpack is worn behind, so it is the one item photographed from the back.
    return Icon({fmt::format("Gear icon {}", itemId), [=](Entity& root) { BuildGear(root, itemId); }},
                item->itemType == SoldierItemType::Backpack ? BackPhoto : FrontPhoto);
}

TextureRef FaceIcon(int face) {
    // Faces are plain numbers from 0 to FaceCount - 1, with no catalogue entry to look up, so the
    // range is checked here.
    if (face < 0 || face >= FaceCount) {
        return nullptr;
    }
    return Icon({fmt::format("Face icon {}", face), [=](Entity& root) { BuildFace(root, face); }}, FrontPhoto);
}

}  // namespace Content
