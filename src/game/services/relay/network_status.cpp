/*
 * Passes the relay's room signals on to shared hooks and writes connection figures into text
 * fields. The hooks outlive the component that feeds them, so listeners can stay connected while
 * that component is replaced. The two displays read the relay anew on every update and keep no
 * figures of their own except the start time of the scene.
 */
#include "game/services/relay/network_status.h"

#include <fmt/format.h>

#include "engine/core/text.h"
#include "engine/scene/app.h"
#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {

using Online::Relay;

RelayCallbackManager::Hooks& RelayCallbackManager::GetHooks() {
    return Shared<Hooks>();
}

void RelayCallbackManager::OnCreate() {
    // Deduces the argument types from the signals, so one helper serves hooks with none, one or
    // two arguments; source and hook must have the same types. The handler keeps a reference to
    // the hook, which therefore has to outlive this component.
    const auto passOn = [this]<class... Arguments>(Signal<Arguments...>& source, Signal<Arguments...>& hook) {
        source.Add(this, [&hook](Arguments... arguments) { hook.Call(arguments...); });
    };
    Hooks& hooks = GetHooks();
    passOn(Relay().playerPropertiesChanged, hooks.PlayerPropertiesUpdate);
    passOn(Relay().playerLeft, hooks.PlayerLeftRoom);
    passOn(Relay().playerEntered, hooks.PlayerEnteredRoom);
    passOn(Relay().roomPropertiesChanged, hooks.RoomPropertiesUpdate);
    passOn(Relay().roomLeft, hooks.LeftRoom);
    passOn(Relay().roomJoined, hooks.JoinRoom);
    passOn(Relay().masterSwitched, hooks.MasterClientSwitched);
}

void PingUI::OnUpdate() {
    const auto room = Relay().CurrentRoom();
    // Outside a room there is no count, and the text ends after "Player: ".
    pingTxt->SetText(fmt::format("{}{}Player: {}", Relay().RoundTripMilliseconds(), separator,
                                 room ? std::to_string(room->PlayerCount()) : std::string()));
}

std::string TrafficInfo::FormatBytes(std::int64_t bytes) {
    constexpr std::int64_t Step = 1024;
    constexpr std::string_view Units[] = {"KB", "MB", "GB", "TB"};
    if (bytes < Step) {
        return fmt::format("{} B", bytes);
    }
    std::size_t unit = 0;
    // Leaves the last division to the floating-point step below, which keeps the fraction. 1536
    // skips the loop and becomes 1.5 with "KB"; 5,242,880 is divided once to 5120 and becomes 5
    // with "MB". The second condition stops at "TB", so larger amounts just get a larger number.
    for (; bytes >= Step * Step && unit + 1 < std::size(Units); ++unit) {
        bytes /= Step;
    }
    return fmt::format("{} {}", FormatTrimmed(static_cast<double>(bytes) / Step, 2), Units[unit]);
}

void TrafficInfo::OnCreate() {
    sceneStart = Time::Now();
    // The shown time starts again with each scene, because this component may last through several scenes.
    Events::Get().SceneLoaded.Add(this, [this] { sceneStart = Time::Now(); });
}

void TrafficInfo::OnUpdate() {
    text->SetText(FormatBytes(Relay().BytesIn() + Relay().BytesOut()));
    // `Time::Now` counts in seconds, and the format function takes milliseconds.
    timeText->SetText(FormatDate(static_cast<std::int64_t>((Time::Now() - sceneStart) * 1000), "HH:mm:ss"));
}

}  // namespace Kestrum::Networking
