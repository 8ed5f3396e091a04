/*
 * Drives the chat from two calls: Pump takes in messages and raises signals, Flush sends speech
 * and queued messages. It holds one LoginSession at a time. Sessions and participants that end
 * during a handler are parked in departed, because code further up the call stack may still be
 * using them.
 */
#include "online/chat/chat_client.h"

#include "online/transport/datagram.h"
#include "online/transport/sealed_link.h"

namespace Online::Chat {

Client::Client(const Engine::Clock& clock, std::unique_ptr<DatagramNetwork> network)
    : clock(clock), network(std::move(network)) {}

Client::~Client() = default;

void Client::Uninitialize() {
    initialized = false;
    EndLogin();
}

void Client::EndLogin() {
    // Reports that were queued for the old sign-in must not run during the next one.
    deferred.clear();
    if (login) {
        login->Silence();
        departed.push_back(std::move(login));
    }
}

void Client::Pump() {
    // Frees what ended since the last Pump began. This comes before RunDeferred, so that reports
    // whose owner is freed here are skipped.
    departed.clear();
    do {
        RunDeferred();
    } while (login && login->DispatchNext());
}

void Client::RunDeferred() {
    // Run only the actions that are deferred by now. Otherwise a handler that retries at once would keep the frame from
    // ever ending.
    for (std::size_t due = deferred.size(); due > 0 && !deferred.empty(); --due) {
        // Taken off the queue before the call, because the report may add to the queue or clear
        // it.
        const Deferred next = std::move(deferred.front());
        deferred.pop_front();
        if (next.owner.IsAlive()) {
            next.report();
        }
    }
}

void Client::Flush() {
    // Voice goes first, so that the login's Flush below sends the new frames as well.
    FlushVoice();
    if (login) {
        login->Flush();
    }
}

std::int64_t Client::BytesIn() const {
    return login && login->link ? login->link->BytesIn() : 0;
}

void Client::FlushVoice() {
    if (!voice) {
        return;
    }
    ChannelSession* const channel = login && !microphoneMuted ? login->Transmitting() : nullptr;
    // The engine is told only when the wish changes, not at every Flush.
    if (microphoneOpen != (channel != nullptr)) {
        microphoneOpen = !microphoneOpen;
        voice->SetMicrophoneOpen(microphoneOpen);
    }
    while (channel) {
        std::optional<VoiceFrame> frame = voice->TakeFrame();
        if (!frame) {
            break;
        }
        channel->Say(std::move(*frame));
    }
}

void Client::Forget(const Participant& talker) {
    if (voice && talker.inAudio && !talker.isSelf) {
        voice->Forget(talker.talker);
    }
}

Engine::Ref<LoginSession> Client::GetLoginSession(const AccountId& account) {
    if (!initialized) {
        return {};
    }
    // The comparison includes displayName, so the same user under a new name gets a new session.
    if (!login || login->Account() != account) {
        EndLogin();
        login = std::make_unique<LoginSession>(*this, account);
    }
    return *login;
}

}  // namespace Online::Chat
