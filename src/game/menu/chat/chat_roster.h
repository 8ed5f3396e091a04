#pragma once

#include <array>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/services/chat/main_chat_manager.h"

namespace Kestrum::Comms {

/// A member of a channel. If the channel has voice, a tap mutes this member. In the player's own row, it mutes his
/// microphone.
class PlayerRoosterObject final : public Component {
public:
    enum ChatState { Muted, Speaking, Silent, ChatStateCount };

    Ref<Ui::Text> PlayerNameText;
    std::array<Ref<Entity>, ChatStateCount> ChatStateImages;  ///< Icons by ChatState. Without voice, none shows.

    void SetupRosterItem(const Online::Chat::ParticipantRef& member, Online::Chat::ChannelSession& session);
    bool IsOf(const Online::Chat::ParticipantRef& member) const { return participant == member; }
    void ToggleMute();

private:
    bool IsMuted() const;
    void UpdateChatStateImage();

    Online::Chat::ParticipantRef participant;
    Ref<Online::Chat::ChannelSession> channel;
};

/// The members of a channel.
class ChatRoster final : public Component {
public:
    ChatSlot slot = ChatSlot::Operation;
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
