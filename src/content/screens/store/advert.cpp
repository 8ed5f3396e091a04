/*
 * Builds an advert that fills the screen from the game's own items. Its slides show pictures taken
 * of weapon and vehicle models, which are kept in a cache so that a poster need not be rendered
 * again. The slides, the countdown and the screen are bound to a HouseAdvert, which is returned so
 * that the caller can connect it. The slides and the screen start hidden separately, and both must
 * be shown for a picture to appear.
 */
#include "content/screens/store/advert.h"

#include <fmt/format.h>

#include "content/models/vehicles/vehicle_model.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/core/cache.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Item;
using Kestrum::Ad::HouseAdvert;

constexpr glm::ivec2 PosterSize{1120, 480};

// The cache knows a poster by the subject's name alone. Each subject therefore needs its own name,
// and angles or size that differ under a name already in use would still give the earlier picture.
TextureRef Poster(const Template& subject, Vec3 angles) {
    const PhotoSetup setup{.size = PosterSize, .angles = angles, .margin = 0.02f};
    return Cached<Texture>(subject.name, [&] { return Photograph(subject, setup); });
}

Ui::Node Slide(const CatalogueEntry& item, TextureRef picture) {
    const Ui::Node glow =
        Block(Theme::Friend.WithAlpha(0.35f)).Round().With<Ui::Image>([](Ui::Image& image) { image.softness = 300; });
    // The glow comes first so that it lies behind the picture. At 620 high against 480 it reaches
    // 70 units above and below the poster, while its softness blurs the edge.
    return Stack(glow.Size(900, 620).Anchor(At::Center),
                 PictureBox(Ui::Picture::Of(picture)).Size(1120, 480).Anchor(At::Center),
                 Label(item.nameRef).Hero().Centered().Size(1000, 64).Anchor(At::Bottom, {0, 56}))
        .Hidden();
}

Ui::Node WeaponSlide(int id) {
    const WeaponItem& weapon = ItemManagement::Get().weaponItems.at(id);
    // Captures the catalogue entry by reference, which outlives this function because
    // ItemManagement holds it. The weapon needs at least one entry in `attachments`, since front()
    // on an empty list is undefined.
    const auto build = [&weapon](Entity& root) {
        BuildWeapon(root, weapon.id).visualManager->SetViewModelWithAttach(weapon.attachments.front());
    };
    return Slide(weapon, Poster({fmt::format("Weapon poster {}", id), build}, {6, 250, 0}));
}

Ui::Node VehicleSlide(int id) {
    const VehicleItem& vehicle = ItemManagement::Get().landVehicles.at(id);
    const auto build = [&vehicle](Entity& root) { BuildVehicle(root, vehicle); };
    // The prefix keeps the cache names apart: weapon 3 and vehicle 3 would otherwise share one
    // poster.
    return Slide(vehicle, Poster({fmt::format("Vehicle poster {}", id), build}, {10, 222, 0}));
}

}  // namespace

Ref<HouseAdvert> BuildAdvert(const MenuShell& shell) {
    const Ref<HouseAdvert> advert = shell.AddManager<HouseAdvert>("Store Manager");
    const std::vector<Ui::Node> slides{WeaponSlide(0), VehicleSlide(3), WeaponSlide(4)};
    for (const Ui::Node& slide : slides) {
        slide.Bind(advert->slides);
    }
    const Ui::Node bar =
        Row({.gap = Theme::WideGap}, Label("advertLabel").Muted().Grow(), Label("advertRewardIn"),
            Value().Strong().FontSize(Theme::TitleText).Width(48).RightAligned().Bind(advert->countdownText),
            CloseButton().OnClick(advert, &HouseAdvert::OnClickClose))
            .Dock(Side::Top)
            .Margin({Theme::Margin, Theme::WideGap, Theme::Margin, 0});
    // The bar comes after the slides so that the countdown and the close button lie on top of
    // them.
    shell.windows.Children(Block(Theme::Ink)
                               .Named("Advert")
                               .Blocking()
                               .Children(ChartBackdrop(), slides, bar)
                               .Hidden()
                               .Bind(advert->screen));
    return advert;
}

}  // namespace Content
