#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

/// Icons of items on a transparent background, photographed from the models when they are first shown. Null for an id
/// that the catalogue lacks, or that stands for an empty slot.
namespace Content {

/// The weapon from its right side, with the factory skin and the default sight. The icon is 8:3.
TextureRef WeaponIcon(int weaponId);
/// The weapon in white, to be tinted and shown small on the HUD.
TextureRef WeaponSilhouette(int weaponId);
/// A skin is shown on the whole weapon, as in WeaponIcon. Any other attachment is shown alone, in a square.
TextureRef AttachmentIcon(int weaponId, int attachmentId);
/// The vehicle from the front and above, in factory paint. The icon is 8:5.
TextureRef VehicleIcon(int vehicleId);
TextureRef HelicopterIcon(int helicopterId);
/// The view of VehicleIcon with one of the vehicle's skins. Other attachments have no icon.
TextureRef VehicleSkinIcon(const Kestrum::Morvask2::Item::VehicleItem& vehicle, int attachmentId);
/// A land vehicle from its right side in white. The icon is 8:3.
TextureRef VehicleSilhouette(int vehicleId);
/// The icons are square.
TextureRef GearIcon(int itemId);
TextureRef FaceIcon(int face);

}  // namespace Content
