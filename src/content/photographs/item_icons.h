#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

/// Icons photographed from the models, on a clear ground. Each is drawn when it is first shown, once for a display.
/// An id that the catalogue lacks, or that stands for an empty slot, has no icon: null.
namespace Content {

/// From the right side, with the factory skin and its default sight; eight wide to three high.
TextureRef WeaponIcon(int weaponId);
/// The same in white, to be tinted and shown small on the HUD.
TextureRef WeaponSilhouette(int weaponId);
/// A skin is shown on the whole weapon, like WeaponIcon; the other attachments alone, in a square.
TextureRef AttachmentIcon(int weaponId, int attachmentId);
/// From the front and above in factory paint; eight wide to five high.
TextureRef VehicleIcon(int vehicleId);
TextureRef HelicopterIcon(int helicopterId);
/// The same in one of its skins. Other attachments have no icon.
TextureRef VehicleSkinIcon(const Kestrum::Morvask2::Item::VehicleItem& vehicle, int attachmentId);
/// A land vehicle from the right side in white; eight wide to three high.
TextureRef VehicleSilhouette(int vehicleId);
/// Square.
TextureRef GearIcon(int itemId);
TextureRef FaceIcon(int face);

}  // namespace Content
