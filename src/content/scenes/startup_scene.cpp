#include "content/scenes/startup_scene.h"

#include "content/screens/kit/kit.h"
#include "content/screens/startup/loading_screens.h"
#include "content/screens/startup/notices.h"
#include "content/screens/startup/title.h"
#include "content/sounds/sounds.h"
#include "game/startup/pre_game_manager.h"
#include "game/ui/sound/music_manager.h"
#include "game/ui/sound/ui_sound_manager.h"

namespace Content {
namespace {

using Kestrum::Morvask2::PreGameManager;

Ui::Node PermissionWindow(PreGameManager& manager) {
    constexpr float Width = 600;
    return Dialog(Width)
        .Children(Value().Title().Bind(manager.perInfoTitle), Paragraph(Raw()).Bind(manager.perInfoText),
                  Button(Raw()).Named("Allow").Primary().Bind(manager.perButton, manager.perButtonText))
        .Faded()
        .Bind(manager.permissionCanvas);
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
}

}  // namespace Content
