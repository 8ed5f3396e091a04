#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <variant>
#include <vector>

#include "online/cloud/chat_token.h"
#include "online/transport/sealed_listener.h"
#include "server/chat/channel.h"
#include "server/chat/chat_options.h"

namespace Server::Chat {

/// The chat's handling of messages, on decrypted packets: it checks tokens, limits rates and passes on what a player
/// may say.
class MessageRouter final : public Online::PacketHandler {
public:
    MessageRouter(const ChatOptions& options, const Engine::Clock& clock, Online::PacketSink& sink);

    void Open(Online::PeerId peer, const std::string& address) override;
    [[nodiscard]] Verdict Receive(Online::PeerId peer, std::string_view packet, Online::Delivery delivery) override;
    void Close(Online::PeerId peer) override;
    bool IsAuthenticated(Online::PeerId peer) const override;

    /// Does what has become due and hands the gathered packets to the sink.
    void Update();

    void EndSession(const std::string& userId);
    void SetMute(const std::string& userId, std::int64_t until);
    void Remove(const std::string& userId, const std::string& channel);
    /// The clients whose session has ended but whose connection is still open.
    std::vector<Online::PeerId> TakeDismissed() { return std::exchange(dismissed, {}); }

    std::size_t PlayerCount() const { return peersByUser.size(); }
    std::optional<Engine::Duration> NextFlush() const { return outgoing.NextFlush(); }

private:
    using Permit = Online::Cloud::ChatPermit;
    using Refusal = Online::Chat::Refusal;

    /// A decision about a player. It overrules older tokens.
    struct Notice {
        enum class Kind { SessionEnded, Muted, Removed };

        Kind kind;
        std::string userId;
        Engine::Duration notedAt{};
        std::int64_t time = 0;        ///< Unix ms
        std::int64_t mutedUntil = 0;  ///< Unix ms
        std::string channel = {};
    };

    Verdict On(Session& session, Protocol::SignIn& request);
    Verdict On(Session& session, Protocol::JoinChannel& request);
    Verdict On(Session& session, Protocol::LeaveChannel& request);
    Verdict On(Session& session, Protocol::SendText& message);
    Verdict On(Session& session, Protocol::SendVoice& message);

    /// Uses up a token. Returns its permit, or the reason for refusing it.
    std::variant<Permit, Refusal> Redeem(std::string_view token);
    std::optional<Refusal> ObjectionTo(const Session& session, const Protocol::JoinChannel& request,
                                       const Permit& permit) const;
    std::optional<Refusal> ObjectionTo(Session& session, const Protocol::SendText& message);
    static void TakeMute(Session& session, const Permit& permit);
    Session* FindUser(const std::string& userId);
    void SignOut(Session& session);
    void Dismiss(Session& session);
    void Leave(Session& session, int membershipId);
    void Note(Notice notice);

    const ChatOptions& options;
    const Engine::Clock& clock;
    Online::Outgoing outgoing;
    std::unordered_map<Online::PeerId, Session> sessions;
    std::unordered_map<std::string, Online::PeerId> peersByUser;
    std::map<std::string, Channel, std::less<>> channels;
    int nextChannel = 1;
    std::vector<Online::PeerId> dismissed;
    std::deque<Notice> notices;  ///< kept for as long as an older token could be used
    std::unordered_set<std::int64_t> usedPermits;
    std::deque<std::pair<std::int64_t, std::int64_t>> usedInOrder;  ///< expiry in Unix ms, and the permit's id
};

}  // namespace Server::Chat
