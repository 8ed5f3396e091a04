#pragma once

#include <array>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/services/chat/main_chat_manager.h"

namespace Kestrum::Comms {

/// A member of the room's channel. A tap silences them, or the player's own microphone.
class PlayerRoosterObject final : public Component {
public:
    enum ChatState { Muted, Speaking, Silent, ChatStateCount };

    Ref<Ui::Text> PlayerNameText;
    std::array<Ref<Entity>, ChatStateCount> ChatStateImages;  ///< None shows for a member without voice.

    void SetupRosterItem(const Online::Chat::ParticipantRef& member);
    bool IsOf(const Online::Chat::ParticipantRef& member) const { return participant == member; }
    void ToggleMute();

private:
    bool IsMuted() const;
    void UpdateChatStateImage();

    Online::Chat::ParticipantRef participant;
};

/// Who is in the room's channel.
class ChatRoster final : public Component {
public:
    Ref<Entity> playersContent;
    Template playerRoosterPrefab;

    void OnCreate() override;

private:
    void FollowChannel();
    void Add(const Online::Chat::ParticipantRef& member);
    void Remove(const Online::Chat::ParticipantRef& member);

    Ref<Online::Chat::ChannelSession> channel;
};

}  // namespace Kestrum::Comms
