#include "content/scenes/startup_scene.h"

#include "content/maps/map_pictures.h"
#include "content/photographs/banners.h"
#include "content/photographs/item_icons.h"
#include "content/photographs/title_art.h"
#include "content/pictures/chart.h"
#include "content/pictures/flags.h"
#include "content/screens/kit/kit.h"
#include "content/screens/startup/loading_screens.h"
#include "content/screens/startup/notices.h"
#include "content/screens/startup/title.h"
#include "content/sounds/sounds.h"
#include "engine/render/renderer.h"
#include "engine/render/stock_textures.h"
#include "game/base/sound/music_manager.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/menu/startup/pre_game_manager.h"

namespace Content {
namespace {

using Kestrum::Morvask2::PreGameManager;

Ui::Node PermissionWindow(PreGameManager& manager) {
    return BelowLogo(Dialog())
        .Children(Value().Title().Bind(manager.perInfoTitle), Paragraph(Raw()).Bind(manager.perInfoText),
                  Button(Raw()).Named("Allow").Primary().Bind(manager.perButton, manager.perButtonText))
        .Faded()
        .Bind(manager.permissionCanvas);
}

/// Draws the menu's pictures while the title is shown. Each would otherwise delay the frame in which the lobby first
/// shows it. Drawing them also makes the driver build nearly all shaders for a match.
void PrepareMenuPictures() {
    Renderer& renderer = Shared<Renderer>();
    renderer.PreparePicture(KeyArtLand());
    for (const Banner banner : {Banner::Armoury, Banner::Enemy, Banner::Campfire, Banner::Squad}) {
        renderer.PreparePicture(BannerPicture(banner));
    }
    for (int map = 0; map < Maps::MapCount; ++map) {
        renderer.PreparePicture(Maps::LoadingPicture(static_cast<Maps::MapId>(map)));
    }
    renderer.PreparePicture(VehicleIcon(0));
    // A worker thread paints these in the meantime, so they only have to be sent to the GPU.
    for (const TextureRef& texture : {NoiseTexture(), SurfacePatterns(), FlagAtlas(), SpriteAtlas(), ChartPicture()}) {
        renderer.PreparePicture(texture);
    }
}

}  // namespace

void BuildLastingServices() {
    LoadingScreens();
    NoticeOverlay();

    Entity& music = CreateEntity("Music Manager");
    music.Add<AudioSource>(AudioSettings{.clip = Sounds::MenuMusic(), .group = AudioGroup::Music, .loop = true});
    music.Add<Kestrum::Morvask2::MusicManager>();

    CreateEntity("UI Sound Manager").Add<Kestrum::UI::Sound::UISoundManager>().sounds.sounds = Sounds::Interface();
}

void BuildStartupScene() {
    const Ui::Node screen = Screen("Title");
    screen.Children(TitlePage(), PermissionWindow(*screen.Add<PreGameManager>()));
    BuildLastingServices();
    PrepareMenuPictures();
}

}  // namespace Content
