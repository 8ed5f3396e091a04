#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/match/feed/kill_feed.h"

namespace Online {
class RelayTable;
struct RoomEvent;
}  // namespace Online

namespace Kestrum::Morvask2::UI {
class KillFeedUI;
}

namespace Kestrum::Morvask2::GameManagement {

/// Sends the rows of the kill feed to the whole room, this client included, and shows those that arrive. Delivery is
/// unreliable: a lost row is not repeated.
class KillFeedManager final : public Component {
public:
    Ref<UI::KillFeedUI> list;

    static void SendKillMessageEvent(const Structures::KillFeed& kill);
    void SendMessageEvent(const std::string& message, bool localOnly);
    static void SendTeamHighlightMessage(const std::string& teamHighlightMessage, const std::string& normalMessage,
                                         std::uint8_t playerTeam);

    /// Returns nothing for a message of an unknown kind, or if a key of its kind is missing or holds another type.
    static std::optional<Structures::KillFeed> ReadMessage(const Online::RelayTable& data);

    void OnCreate() override;

private:
    void OnEvent(const Online::RoomEvent& event);
    void OnMessageReceive(const Online::RelayTable& data);
};

}  // namespace Kestrum::Morvask2::GameManagement
