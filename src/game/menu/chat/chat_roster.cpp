/*
 * Lists the members of one chat channel, with a row for each that shows and switches its mute
 * state. ChatRoster rebuilds the rows when the channel's session changes, then adds and removes
 * single rows as members come and go. Each row listens to the session and the chat manager to keep
 * its icon up to date.
 */
#include "game/menu/chat/chat_roster.h"

#include "engine/ui/ui.h"
#include "game/base/ui/extension_methods.h"

namespace Kestrum::Comms {

using Online::Chat::ParticipantRef;

void PlayerRoosterObject::SetupRosterItem(const ParticipantRef& member, Online::Chat::ChannelSession& session) {
    participant = member;
    channel = session;
    PlayerNameText->SetLiteral(participant->displayName);
    channel->speechDetectedChanged.Add(this, [this] { UpdateChatStateImage(); });
    MainChatManager::Instance()->talkerMuted.Add(this, &PlayerRoosterObject::UpdateChatStateImage);
    UpdateChatStateImage();
}

bool PlayerRoosterObject::IsMuted() const {
    // Needs a participant; both callers test for one first.
    return participant->isSelf ? MainChatManager::Instance()->IsMicrophoneMuted() : participant->localMute;
}

void PlayerRoosterObject::ToggleMute() {
    const Ref<MainChatManager> chat = MainChatManager::Instance();
    // Without voice there is nothing to mute, so the tap has no effect.
    if (!participant || !participant->inAudio) {
        return;
    }
    if (participant->isSelf) {
        chat->MuteMicrophone(!chat->IsMicrophoneMuted());
    } else {
        chat->MuteTalker(participant->accountName, !participant->localMute);
    }
    UpdateChatStateImage();
}

void PlayerRoosterObject::UpdateChatStateImage() {
    if (participant) {
        // Muted wins over Speaking, so a muted member who talks still shows as muted.
        const ChatState state = IsMuted() ? Muted : participant->speechDetected ? Speaking : Silent;
        // ChatStateCount matches no icon, so a member without voice shows none.
        ExtensionMethods::ActivateOnly(ChatStateImages, participant->inAudio ? state : ChatStateCount);
    }
}

void ChatRoster::OnCreate() {
    const Ref<MainChatManager> chat = MainChatManager::Instance();
    if (&chat->GetEntity() == &GetEntity()) {
        chat->stateChanged.Add(this, &ChatRoster::FollowChannel);
    }
}

void ChatRoster::FollowChannel() {
    const Ref<Online::Chat::ChannelSession> present = MainChatManager::Instance()->SessionOf(slot);
    // The same session keeps its rows, because its signals already update them. An empty one goes
    // on, to clear the list.
    if (present && present == channel) {
        return;
    }
    // Must be set before the rows are added, because Add passes the session on to each row.
    channel = present;
    playersContent->DestroyChildren();
    if (channel) {
        for (const ParticipantRef& member : channel->Participants()) {
            Add(member);
        }
        channel->participantAdded.Add(this, &ChatRoster::Add);
        channel->participantRemoved.Add(this, &ChatRoster::Remove);
    }
}

void ChatRoster::Add(const ParticipantRef& member) {
    Instantiate(playerRoosterPrefab, {.parent = playersContent})
        .Get<PlayerRoosterObject>()
        ->SetupRosterItem(member, *channel);
}

void ChatRoster::Remove(const ParticipantRef& member) {
    for (Entity& row : playersContent->Children()) {
        if (row.Get<PlayerRoosterObject>()->IsOf(member)) {
            row.Destroy();
        }
    }
}

}  // namespace Kestrum::Comms
