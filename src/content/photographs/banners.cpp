/*
 * Photographs small staged scenes for the banners of the main menu. Each row of a table pairs a
 * function that fills an empty root with the camera that looks at it; BannerNamed turns an
 * operator's text into a row, and BannerPicture takes the photograph and caches it by the row's
 * name. The figures stand around the origin and the cameras look roughly along +z, so a yaw near
 * 180 faces the viewer.
 */
#include "content/photographs/banners.h"

#include <algorithm>

#include "content/maps/camp/camp.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/core/cache.h"
#include "engine/render/photograph.h"
#include "engine/render/sky.h"
#include "engine/render/texture.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/banners.h"
#include "rules/catalogue.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

constexpr glm::ivec2 BannerSize{672, 272};
constexpr glm::ivec2 CardSize{768, 480};

Entity& Stand(Entity& root, Vec3 position, float yaw) {
    return root.AddChild("Figure").SetLocalPose(position, Euler(0, yaw, 0));
}

void BuildCampAt(Entity& root, float hour) {
    BuildCamp(root);
    // The sky comes with the camp, so the hour can only be set once the camp is built.
    root.GetInChildren<Sky>(Inactive::Include)->SetHour(hour);
}

/// Adds a rifle and no scenery, so that the background is transparent.
void AddRifle(Entity& root) {
    // A yaw of 102 shows the rifle nearly side-on, with the muzzle slightly toward the camera and
    // raised by 7 degrees.
    Entity& rifle = root.AddChild("Rifle").SetLocalPose({-0.15f, 1.5f, 0}, Euler(-7, 102, 0));
    Item::WeaponVisualManager& weapon = *BuildWeapon(rifle, Item::StartingWeapon).visualManager;
    for (const Item::WeaponAttachmentItem& part : weapon.item->attachments) {
        // A new weapon shows no attachments, so these are put on by hand. They are matched by
        // shape; one that the starting weapon lacks is simply left out.
        if (part.shape == "holographic" || part.shape == "verticalGrip" || part.shape == "silencer") {
            weapon.Equip(part.id, part.attachmentType);
        }
    }
}

void AddEnemies(Entity& root) {
    BuildCampAt(root, 8);
    const auto add = [&](Vec3 position, float yaw, int skin) {
        const EnemyModel enemy = BuildEnemy(Stand(root, position, yaw));
        // The first skin goes off before the chosen one comes on, so that choosing skin 0 would
        // still leave it visible.
        enemy.skins.front()->SetActive(false);
        enemy.skins.at(skin)->SetActive(true);
    };
    // The first figure is in front, and the other two flank it about half a metre further back.
    add({0, 0, 0}, 200, FirstRegularSkin);
    add({-0.62f, 0, 0.55f}, 195, 2);
    add({0.66f, 0, 0.6f}, 175, 7);
}

void AddSquad(Entity& root) {
    // The camp keeps its own hour here.
    BuildCamp(root);
    const auto add = [&](Vec3 position, float yaw, int face, int helmet, int vest, int suit) {
        const SoldierModel soldier = BuildSoldier(Stand(root, position, yaw));
        soldier.visualManager->SetCharacterProperties(face);
        soldier.visualManager->SetAllSoldierItem(helmet, vest, Item::NoBackpack, Item::NoExtra, suit);
    };
    add({0, 0, 0}, 195, 0, 16, 24, Item::StartingSuit);
    add({-0.55f, 0, 0.5f}, 205, 3, 14, 22, 6);
    add({0.58f, 0, 0.55f}, 170, 1, 18, 25, 7);
}

void AddNightCamp(Entity& root) {
    BuildCampAt(root, 22);
}

// One banner's scene and camera. The name is also the cache key, so it must be unique. `build` is
// a plain function pointer, which lets the table be constexpr.
struct Shot {
    const char* name;
    void (*build)(Entity& root);
    glm::ivec2 size;
    Vec3 from;
    Vec3 angles;
    float fieldOfView;
};

/// In the order of Banner.
constexpr Shot Shots[] = {{"Armoury banner", AddRifle, BannerSize, {0.06f, 1.53f, -1.4f}, {0, 0, 0}, 17.5f},
                          {"Enemy banner", AddEnemies, BannerSize, {0, 1.48f, -2}, {-3.5f, 0, 0}, 20},
                          {"Camp banner", AddNightCamp, BannerSize, {-0.6f, 0.95f, -0.6f}, {-2, -27, 0}, 24},
                          {"Squad banner", AddSquad, CardSize, {0, 1.4f, -2.1f}, {-3, 0, 0}, 26}};

}  // namespace

std::optional<Banner> BannerNamed(std::string_view location) {
    // The prefix is dropped by its length and not compared, so "built-in:squad" leaves "squad".
    // The minimum keeps substr from throwing when the location is shorter than the prefix.
    const std::string_view name = location.substr(std::min(location.size(), Rules::BuiltInPicture.size()));
    // The position in the list becomes the Banner, so both have to be in the same order. An
    // unknown name gives the list's size, and so no banner.
    const auto place = std::ranges::find(Rules::BuiltInBanners, name) - Rules::BuiltInBanners.begin();
    return place < std::ssize(Rules::BuiltInBanners) ? std::optional(static_cast<Banner>(place)) : std::nullopt;
}

TextureRef BannerPicture(Banner banner) {
    const Shot& shot = Shots[static_cast<int>(banner)];
    const PhotoSetup setup{.size = shot.size,
                           .lens = {.fieldOfView = shot.fieldOfView,
                                    .background = banner == Banner::Armoury ? Colors::Clear : Colors::White,
                                    .shadowRadius = 8,
                                    .shadowFocus = 6},
                           .camera = Pose{shot.from, Euler(shot.angles)}};
    return Cached<Texture>(shot.name, [&] { return Photograph({shot.name, shot.build}, setup); });
}

}  // namespace Content
