/*
 * A banner's enum value doubles as a weapon number, whose icon is shown.
 */
#include "content/pictures/banners.h"

#include "content/pictures/item_icons.h"

namespace Content {

TextureRef BannerPicture(Banner banner) {
    return WeaponIcon(static_cast<int>(banner));
}

}  // namespace Content
