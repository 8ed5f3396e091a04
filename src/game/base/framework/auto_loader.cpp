/*
 * Turns the app's own signals into events on the bus, and ties the tweens to those events, so that
 * they stop and go on with the app.
 */
#include "game/base/framework/auto_loader.h"

#include "engine/scene/tween.h"
#include "game/base/framework/events.h"
#include "game/base/framework/pools_manager.h"

namespace KestrumFramework::Core {
namespace {

// Wrapped in a type so that Shared makes the entity just once for an App.
struct ApplicationManagerLoader {
    ApplicationManagerLoader() { CreateEntity("ApplicationManager").Add<ApplicationManager>(); }
};

void AnnouncePause(bool paused) {
    Events& events = Events::Get();
    (paused ? events.ApplicationPaused : events.ApplicationResumed).Call();
}

}  // namespace

void ApplicationManager::OnCreate() {
    GetEntity().KeepAcrossScenes();
    GetApp().GetScenes().loaded.Add(this, [] { Events::Get().SceneLoaded.Call(); });
    // Having the focus means not being paused, hence the negation. An app that loses the focus and
    // is then paused raises ApplicationPaused twice.
    GetApp().focusChanged.Add(this, [](bool focused) { AnnouncePause(!focused); });
    GetApp().pauseChanged.Add(this, &AnnouncePause);
}

TweenManager::TweenManager(App& app) {
    Tweens& tweens = app.Shared<Tweens>();
    Events::Get().ApplicationResumed.Add(&tweens, &Tweens::ResumeAll);
    Events::Get().ApplicationPaused.Add(&tweens, &Tweens::PauseAll);
}

void AutoLoader::LoadAutoLoadableObjects() {
    Shared<Pool::PoolsManager>();
    Shared<ApplicationManagerLoader>();
    Shared<TweenManager>();
}

}  // namespace KestrumFramework::Core
