/*
 * Tests the transport at three levels: a simulated network, the sealing of packets, and real UDP
 * links over the loopback. The simulated network moves only when its clock is advanced, so its
 * runs can be repeated exactly. The UDP tests run in real time and mostly drive both ends
 * themselves by polling, waiting or flushing. Where a test has to relay, drop or forge packets, a
 * BareSocket takes the place of one end.
 */
#include <set>

#include <arpa/inet.h>
#include <enet/enet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/clock.h"
#include "online/transport/sealing.h"
#include "online/transport/simulated_network.h"
#include "online/transport/udp_network.h"

namespace Online {
namespace {

using namespace std::chrono_literals;

/// Sends 200 reliable and 200 unreliable numbers, and returns which arrived, and when.
std::vector<std::pair<std::string, std::int64_t>> RunLossyLink(std::uint64_t seed) {
    Engine::SimulatedClock clock;
    SimulatedNetwork network(clock, seed);
    network.SetConditions("phone", {.delay = 100ms, .jitter = 30ms, .loss = 0.25});
    const auto listener = network.Listen("server", 0);
    const auto client = network.Connect("phone", "server", listener->Port());
    // Connecting crosses the same lossy link, so it gets ample time before Accept is asked for the
    // socket.
    clock.Advance(10s);
    const auto server = listener->Accept();
    std::vector<std::pair<std::string, std::int64_t>> arrivals;
    for (int step = 0; step < 1000; ++step) {
        // Sending takes the first 2 s. The other 8 s let lost reliable messages be sent again and
        // arrive.
        if (step < 200) {
            client->Send("r" + std::to_string(step));
            client->Send("u" + std::to_string(step), Delivery::Unreliable);
        }
        clock.Advance(10ms);
        while (const auto message = server->Receive()) {
            // The step serves as the arrival time, in units of 10 ms.
            arrivals.emplace_back(*message, step);
        }
    }
    return arrivals;
}

TEST(SimulatedNetwork, LossDelaysTheReliableAndThinsTheRestTheSameWayEachTime) {
    const auto arrivals = RunLossyLink(1);
    int reliable = 0;
    int unreliable = 0;
    for (const auto& [message, step] : arrivals) {
        // A message is sent before its step's clock advance and needs at least 100 ms, or ten
        // steps. So "r7", sent in step 7, can arrive in step 16 at the earliest: 16 + 1 = 7 + 10.
        EXPECT_GE(step + 1, std::stoi(message.substr(1)) + 10);
        if (message[0] == 'r') {
            // Counting up with each arrival makes a gap, a repeat or a swap among the reliable
            // messages fail.
            EXPECT_EQ(message, "r" + std::to_string(reliable++));
        } else {
            ++unreliable;
        }
    }
    EXPECT_EQ(reliable, 200);
    // A loss of 0.25 leaves about 150 of 200, with room for chance.
    EXPECT_NEAR(unreliable, 150, 25);
    // The steps are compared along with the messages, so one seed must reproduce the timing as
    // well as the losses.
    EXPECT_EQ(arrivals, RunLossyLink(1));
    EXPECT_NE(arrivals, RunLossyLink(2));
}

TEST(SimulatedNetwork, ACutIsSilentAndACloseFollowsTheLastMessage) {
    Engine::SimulatedClock clock;
    SimulatedNetwork network(clock);
    const auto listener = network.Listen("server", 80);
    EXPECT_EQ(network.Listen("server", 80), nullptr);
    EXPECT_EQ(network.Connect("phone", "server", 81)->CurrentState(), SimulatedSocket::State::Refused);
    auto client = network.Connect("phone", "server", 80);
    const auto server = listener->Accept();

    network.Cut("phone");
    // During the cut an unreliable message is gone for good, while a reliable one waits for the
    // line to return.
    client->Send("lost", Delivery::Unreliable);
    client->Send("kept");
    // Destroying the socket closes the link, but the other end must not learn of it before it has
    // read "kept".
    client.reset();
    clock.Advance(3s);
    EXPECT_EQ(server->Receive(), std::nullopt);
    EXPECT_EQ(server->Silence(), 3s);

    network.Restore("phone");
    // The close is held back until the last message has been received, so the state changes only
    // after the next Receive.
    EXPECT_EQ(server->CurrentState(), SimulatedSocket::State::Open);
    EXPECT_EQ(server->Receive(), "kept");
    EXPECT_EQ(server->CurrentState(), SimulatedSocket::State::Closed);
}

class Sealing : public testing::Test {
protected:
    std::string Sealed(std::string_view plain, Delivery delivery) {
        std::string packet;
        client.Close(plain, delivery, packet);
        return packet;
    }
    // A packet that opens leaves its content in opened and counts as used, so calling this twice
    // with one packet gives true and then false.
    bool Opens(const std::string& packet, Delivery delivery) { return accepted.seal.Open(packet, delivery, opened); }

    // The order of these members is the order of the handshake: the client's hello needs the
    // server's public key, accepting needs the hello, and finishing needs the answer. A refusal at
    // either step makes value() throw.
    const SealingKeyPair keys = SealingKeyPair::Generate();
    const ClientHandshake handshake{keys.publicKey};
    AcceptedHello accepted = AcceptHello(handshake.Hello(), keys).value();
    Seal client = handshake.Finish(accepted.answer).value();
    std::string opened;
};

TEST_F(Sealing, HidesTheContentAndNoticesAnyChange) {
    for (const Delivery delivery : {Delivery::Reliable, Delivery::Unreliable}) {
        const std::string packet = Sealed("identity token", delivery);
        EXPECT_EQ(packet.find("token"), std::string::npos);
        for (std::size_t index = 0; index < packet.size(); ++index) {
            std::string changed = packet;
            // Flips one bit, at every position in turn. The line after next tries every shorter
            // length, down to an empty packet.
            changed[index] ^= 4;
            EXPECT_FALSE(Opens(changed, delivery));
            EXPECT_FALSE(Opens(packet.substr(0, index), delivery));
        }
        // Each direction is sealed differently, so a packet cannot be turned back on the one who
        // sent it.
        EXPECT_FALSE(client.Open(packet, delivery, opened)) << "sent back to its sender";
        // All the failed attempts above must leave the seal as it was, or the genuine packet would
        // no longer open.
        ASSERT_TRUE(Opens(packet, delivery));
        EXPECT_EQ(opened, "identity token");
        EXPECT_FALSE(Opens(packet, delivery)) << "replayed";
    }
}

TEST_F(Sealing, OnlyUnreliablePacketsMayComeOutOfOrder) {
    // This packet is sealed but not handed over, which leaves a gap before the second one.
    // Reliable packets must open in exactly the order in which they were sealed.
    Sealed("first", Delivery::Reliable);
    EXPECT_FALSE(Opens(Sealed("second", Delivery::Reliable), Delivery::Reliable));

    std::vector<std::string> packets;
    for (int index = 0; index < 100; ++index) {
        packets.push_back(Sealed("state", Delivery::Unreliable));
    }
    // Packet 3 opens although 5 came first, but neither opens twice. After 99, packet 40 is 59
    // behind and still opens, while 20 is 79 behind and is refused although it has not been seen.
    // The seal's memory therefore ends somewhere between the two distances.
    for (const auto& [index, opens] :
         {std::pair{5, true}, {3, true}, {5, false}, {99, true}, {40, true}, {3, false}, {20, false}}) {
        EXPECT_EQ(Opens(packets[index], Delivery::Unreliable), opens) << index;
    }
}

TEST_F(Sealing, NeitherAnImpostorNorARecordingOpensASession) {
    const std::string packet = Sealed("identity token", Delivery::Reliable);
    // Accepting the same hello again makes a new session with other keys, so a recorded packet is
    // of no use in it.
    EXPECT_FALSE(AcceptHello(handshake.Hello(), keys)->seal.Open(packet, Delivery::Reliable, opened));

    // The impostor shows the genuine public key but holds another secret.
    const SealingKeyPair impostor{.publicKey = keys.publicKey, .secretKey = SealingKeyPair::Generate().secretKey};
    AcceptedHello fake = AcceptHello(handshake.Hello(), impostor).value();
    std::string toImpostor;
    // The client can finish the handshake with the impostor without noticing. The difference shows
    // only in that the impostor cannot open what it receives.
    handshake.Finish(fake.answer)->Close("identity token", Delivery::Reliable, toImpostor);
    EXPECT_FALSE(fake.seal.Open(toImpostor, Delivery::Reliable, opened));
    EXPECT_EQ(SealingKeyPair::FromSecret(keys.secretKey).publicKey, keys.publicKey);
}

DatagramEvent NextEvent(DatagramHost& host) {
    // Gives up after some 30 s if every wait lasts its 5 ms. The exception then fails the test
    // instead of letting it hang.
    for (int attempt = 0; attempt < 6000; ++attempt) {
        if (const std::optional<DatagramEvent> event = host.Poll()) {
            return *event;
        }
        host.Wait(5ms);
    }
    throw std::runtime_error("nothing happened");
}

TEST(UdpNetwork, AClientThatIsNotPolledKeepsItsLinkAndLosesNothing) {
    UdpNetwork network;
    const auto server = network.Listen("127.0.0.1", 0, 4);
    EXPECT_EQ(network.Listen("127.0.0.1", server->Port(), 4), nullptr);
    const auto client = network.Connect("localhost", server->Port());

    // The client's keep-alive thread connects and acknowledges.
    const PeerId peer = NextEvent(*server).peer;
    const std::string large(20'000, 'x');
    server->Send(peer, large, Delivery::Reliable);
    EXPECT_EQ(server->Backlog(peer), large.size());
    while (server->Backlog(peer) > 0) {
        // The client is not polled here, so the backlog can shrink only through acknowledgements
        // that its thread sends. No event may reach the server meanwhile, least of all the end of
        // the link.
        ASSERT_FALSE(server->Poll());
        server->Wait(5ms);
    }
    server->Close(peer, 7);
    server->Flush();

    // All three events have been waiting inside the client, and come out in the order in which
    // they happened.
    EXPECT_EQ(NextEvent(*client).kind, DatagramEvent::Kind::Connected);
    EXPECT_EQ(NextEvent(*client).packet, large);
    EXPECT_EQ(NextEvent(*client).closeCode, 7);
}

TEST(UdpNetwork, ALinkOutlastsAnyJumpOfTheCalendar) {
    const auto server = UdpNetwork().Listen("127.0.0.1", 0, 1);
    const auto client = UdpNetwork().Connect("127.0.0.1", server->Port());
    const PeerId peer = NextEvent(*server).peer;
    EXPECT_EQ(NextEvent(*client).kind, DatagramEvent::Kind::Connected);
    // The jumps are 12 seconds and 28 hours forward, and one hour back.
    for (const std::chrono::milliseconds jump : {12'000ms, 28 * 3'600'000ms, -3'600'000ms}) {
        // Sent before the jump, so a packet is still unacknowledged when the time changes under
        // it.
        server->Send(peer, "under way", Delivery::Reliable);
        server->Flush();
        // ENet keeps one clock of 32-bit milliseconds for the whole process, so both ends jump
        // together. The negative jump wraps round in the cast, and the unsigned addition then goes
        // back by an hour.
        enet_time_set(enet_time_get() + static_cast<enet_uint32>(jump.count()));
        EXPECT_FALSE(server->Poll());
        EXPECT_EQ(NextEvent(*client).packet, "under way");
        // Polls both ends until the acknowledgement is in, so that the next jump starts with
        // nothing under way.
        while (server->Backlog(peer) > 0) {
            ASSERT_FALSE(server->Poll());
            client->Poll();
        }
    }
}

TEST(UdpNetwork, WhatWaitsForASlowReaderArrivesInOrderOnceHeReads) {
    constexpr int Packets = 1000;
    // Without the keep-alive, the reader makes progress only when it is polled, which is why the
    // loop below has to poll both ends.
    UdpNetwork network({.longestKeepAlive = 0ms});
    const auto server = network.Listen("127.0.0.1", 0, 4);
    const auto reader = network.Connect("127.0.0.1", server->Port());
    std::optional<PeerId> peer;
    while (!peer) {
        reader->Poll();
        if (const std::optional<DatagramEvent> event = server->Poll()) {
            peer = event->peer;
        }
    }
    for (int number = 0; number < Packets; ++number) {
        server->Send(*peer, std::to_string(number).append(500, '.'), Delivery::Reliable);
    }
    const std::size_t backlog = server->Backlog(*peer);
    // Each message is its number and 500 dots, so "7" makes 501 bytes and the thousand exceed
    // 500,000 together.
    EXPECT_GT(backlog, Packets * 500);
    EXPECT_GT(server->TotalBacklog(), backlog / 2);
    EXPECT_EQ(server->FurthestBehind(), *peer);
    // The server is polled on every pass, but the number advances only when a message has been
    // received and compared.
    for (int number = 0; number < Packets; server->Poll()) {
        const std::optional<DatagramEvent> event = reader->Poll();
        if (event && event->kind == DatagramEvent::Kind::Received) {
            ASSERT_EQ(event->packet, std::to_string(number++).append(500, '.'));
        }
    }
    // The last acknowledgements may still be on their way when the reader has everything.
    while (server->Backlog(*peer) > 0) {
        reader->Poll();
        server->Poll();
    }
    EXPECT_EQ(server->TotalBacklog(), 0);
}

/// Whether a new client gets a link, which it gives up again at once.
bool LetsIn(DatagramHost& server) {
    // The short timeout ends a refused attempt soon. The client is destroyed on return, which
    // gives up its link.
    const auto client = UdpNetwork({.timeout = 300ms}).Connect("127.0.0.1", server.Port());
    std::optional<DatagramEvent> outcome;
    while (!outcome) {
        // Events of the server are dropped here, so a caller must not expect to see them later.
        server.Poll();
        server.Wait(5ms);
        outcome = client->Poll();
    }
    return outcome->kind == DatagramEvent::Kind::Connected;
}

TEST(UdpNetwork, OneHostCannotTakeEveryPlace) {
    const auto server = UdpNetwork({.mostPeersPerHost = 1}).Listen("127.0.0.1", 0, 4);
    const auto first = UdpNetwork().Connect("127.0.0.1", server->Port());
    const DatagramEvent entry = NextEvent(*server);
    ASSERT_EQ(entry.kind, DatagramEvent::Kind::Connected);
    EXPECT_EQ(server->Address(entry.peer), "127.0.0.1");
    // The first client still holds the one place its address may have, so the next is refused
    // although three of the four places are free.
    EXPECT_FALSE(LetsIn(*server));
}

TEST(UdpNetwork, OneHostCannotComeAndGoWithoutEnd) {
    constexpr int Many = 10;
    const auto server = UdpNetwork({.mostPeersPerHost = 2}).Listen("127.0.0.1", 0, 4);
    int links = 0;
    // Each link is given up before the next is asked for, so the limit of two at a time alone does
    // not explain a refusal. One must come before the tenth link, and Many keeps the loop finite
    // if none does.
    while (links < Many && LetsIn(*server)) {
        ++links;
    }
    EXPECT_LT(links, Many);
}

/// A socket on one of the loopback's many addresses, which speaks no protocol.
class BareSocket {
public:
    explicit BareSocket(int lastByte) : descriptor(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
        const sockaddr_in address = Address(lastByte, 0);
        // Port 0 lets the system choose a free port, which Port() reads back.
        bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
    }
    // The destructor closes the descriptor, so a copy would close it a second time.
    BareSocket(const BareSocket&) = delete;
    BareSocket& operator=(const BareSocket&) = delete;
    ~BareSocket() { close(descriptor); }

    std::uint16_t Port() const {
        sockaddr_in address{};
        socklen_t size = sizeof(address);
        getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &size);
        return ntohs(address.sin_port);
    }

    void Send(std::string_view packet, std::uint16_t port) const {
        const sockaddr_in address = Address(1, port);
        sendto(descriptor, packet.data(), packet.size(), 0, reinterpret_cast<const sockaddr*>(&address),
               sizeof(address));
    }

    /// Returns the next packet, or an empty one if nothing has arrived.
    std::string Receive() const {
        std::string packet(2000, '\0');
        // The socket does not block: recv gives -1 when nothing has arrived, which the maximum
        // turns into an empty string. A packet longer than 2000 bytes is cut off.
        packet.resize(std::max<ssize_t>(recv(descriptor, packet.data(), packet.size(), 0), 0));
        return packet;
    }

    /// Returns the port from which the next packet comes, or 0 if nothing has arrived.
    std::uint16_t NextSender() const {
        sockaddr_in sender{};
        socklen_t size = sizeof(sender);
        // Peeking leaves the packet in the queue for the next Receive. If there is none, the
        // sender stays zeroed and so does the port.
        recvfrom(descriptor, nullptr, 0, MSG_PEEK, reinterpret_cast<sockaddr*>(&sender), &size);
        return ntohs(sender.sin_port);
    }

private:
    static sockaddr_in Address(int lastByte, std::uint16_t port) {
        return {.sin_family = AF_INET,
                .sin_port = htons(port),
                .sin_addr = {.s_addr = htonl(INADDR_LOOPBACK - 1 + lastByte)},
                .sin_zero = {}};
    }

    int descriptor;
};

/// Both ends have a lost packet to send again, and nothing else to say.
TEST(UdpNetwork, AQuietLinkOutlastsALineThatIsDeadForLessThanTheTimeout) {
    constexpr auto Timeout = 4s;
    constexpr auto DeadTime = 2800ms;
    UdpNetwork network({.timeout = Timeout});
    const auto server = network.Listen("127.0.0.1", 0, 1);
    // The client connects to this socket instead of the server, and the loop below carries the
    // packets between them. Dropping them here makes the line dead for both directions.
    const BareSocket line(1);
    const auto client = network.Connect("127.0.0.1", line.Port());
    std::uint16_t clientPort = 0;
    // Starts at the clock's epoch, which has long passed, so the line works until the test sets a
    // time in the future.
    std::chrono::steady_clock::time_point repaired;
    std::multiset<std::string> arrived;  ///< at either end, with an empty entry for each end that has connected
    const auto runUntil = [&](const auto& condition) {
        // A failed ASSERT_NE leaves only this lambda, not the test. The check for failures keeps
        // the second call from then waiting for messages that can no longer come.
        while (!condition() && !testing::Test::HasFailure()) {
            while (const std::uint16_t sender = line.NextSender()) {
                // Whoever is not the server must be the client, whose port is learnt from its
                // first packet.
                clientPort = sender == server->Port() ? clientPort : sender;
                // The packet is taken from the queue even while the line is dead, so it is lost
                // and not merely delayed.
                const std::string packet = line.Receive();
                if (std::chrono::steady_clock::now() >= repaired) {
                    line.Send(packet, sender == server->Port() ? clientPort : server->Port());
                }
            }
            for (DatagramHost* const end : {server.get(), client.get()}) {
                while (const std::optional<DatagramEvent> event = end->Poll()) {
                    ASSERT_NE(event->kind, DatagramEvent::Kind::Ended);
                    arrived.emplace(event->packet);
                }
            }
            server->Wait(1ms);
        }
    };
    // A Connected event has an empty packet, so two empty entries mean that both ends are
    // connected.
    runUntil([&] { return arrived.count("") == 2; });

    repaired = std::chrono::steady_clock::now() + DeadTime;
    server->Send(0, "to the client", Delivery::Reliable);
    client->Send(0, "to the server", Delivery::Reliable);
    runUntil([&] { return arrived.contains("to the client") && arrived.contains("to the server"); });
}

/// A client's first packet, with which it asks for a link.
std::string CaptureRequest() {
    const BareSocket eavesdropper(1);
    const auto caller = UdpNetwork().Connect("127.0.0.1", eavesdropper.Port());
    std::string request;
    // The socket does not answer, so what arrives first is the opening request. Flushing makes the
    // caller send it.
    while (request.empty()) {
        caller->Flush();
        request = eavesdropper.Receive();
    }
    return request;
}

/// Sets the number by which the server tells requests apart.
void SetNumber(std::string& request, std::uint16_t number) {
    constexpr std::size_t BytesFromEnd = 8;
    // Overwrites two bytes in place, in the machine's own byte order. The request must be at least
    // eight bytes long.
    std::memcpy(request.data() + request.size() - BytesFromEnd, &number, sizeof(number));
}

/// With this number, a stranger could ask for a link in another's name, and confirm it.
TEST(UdpNetwork, TheNumberOfAnAnswerCannotBeGuessed) {
    constexpr std::size_t NumberOffset = 6;
    const auto server = UdpNetwork().Listen("127.0.0.1", 0, 4);
    const BareSocket caller(1);
    std::string request = CaptureRequest();
    std::set<std::string> numbers;
    for (std::uint16_t attempt = 0; attempt < 4; ++attempt) {
        // With a number it has not seen, the server takes the packet for a new request and answers
        // again.
        SetNumber(request, attempt);
        caller.Send(request, server->Port());
        std::string answer;
        while (answer.empty()) {
            server->Poll();
            answer = caller.Receive();
        }
        numbers.insert(answer.substr(NumberOffset, sizeof(attempt)));
    }
    // A single value in all four answers would mean that it can be foreseen. One chance repeat is
    // tolerated.
    EXPECT_GT(numbers.size(), 1);
}

TEST(UdpNetwork, RequestsInHisNameDoNotKeepAPlayerOut) {
    constexpr int MoreThanOneAddressGets = 300;
    const auto server = UdpNetwork().Listen("127.0.0.1", 0, MostPeers);
    const BareSocket flooder(1);
    std::string request = CaptureRequest();
    std::uint16_t number = 0;
    const auto flood = [&] {
        // A new number each time makes every packet a request of its own, and polling at once lets
        // the server deal with each.
        SetNumber(request, ++number);
        flooder.Send(request, server->Port());
        server->Poll();
    };
    while (number < MoreThanOneAddressGets) {
        flood();
    }
    // The newcomer has the same address as the flooder, which has already sent 300 requests and
    // goes on while the newcomer connects.
    const auto newcomer = UdpNetwork({.timeout = 5s}).Connect("127.0.0.1", server->Port());
    std::optional<DatagramEvent> outcome;
    while (!outcome) {
        flood();
        std::this_thread::sleep_for(5ms);
        outcome = newcomer->Poll();
    }
    EXPECT_EQ(outcome->kind, DatagramEvent::Kind::Connected);
}

TEST(UdpNetwork, AFloodOfRequestsWithoutAnOwnerShutsNobodyOutAndIsNotEchoed) {
    constexpr int Addresses = 17;
    constexpr int RequestsEach = 256;
    std::string request = CaptureRequest();
    const auto server = UdpNetwork().Listen("127.0.0.1", 0, MostPeers);
    std::vector<std::unique_ptr<BareSocket>> flooders;
    std::size_t bytesSent = 0;
    for (int address = 0; address < Addresses; ++address) {
        flooders.push_back(std::make_unique<BareSocket>(2 + address));
        for (int number = 0; number < RequestsEach; ++number) {
            SetNumber(request, static_cast<std::uint16_t>(number));
            flooders.back()->Send(request, server->Port());
            bytesSent += request.size();
        }
        // A request alone is no link: nobody confirms the answers, so no event may come of them.
        EXPECT_FALSE(server->Poll());
    }

    const auto newcomer = UdpNetwork({.timeout = 5s}).Connect("127.0.0.1", server->Port());
    std::optional<DatagramEvent> outcome;
    while (!outcome) {
        server->Poll();
        server->Wait(5ms);
        outcome = newcomer->Poll();
    }
    EXPECT_EQ(outcome->kind, DatagramEvent::Kind::Connected);
    std::size_t bytesEchoed = 0;
    for (const auto& flooder : flooders) {
        for (std::string answer = flooder->Receive(); !answer.empty(); answer = flooder->Receive()) {
            bytesEchoed += answer.size();
        }
    }
    // Counting every answer to every flooder, the server must send less than it was sent, or it
    // could be used to multiply traffic towards a borrowed address.
    EXPECT_LT(bytesEchoed, bytesSent);
}

TEST(UdpNetwork, AFailedAttemptSaysWhy) {
    UdpNetwork network({.timeout = 300ms});
    const auto deaf = network.Listen("127.0.0.1", 0, 1);
    // The server's port is open, but nothing polls it, so no answer comes and the attempt ends
    // after 300 ms.
    EXPECT_EQ(NextEvent(*network.Connect("127.0.0.1", deaf->Port())).end, LinkEnd::Unreachable);
    EXPECT_EQ(NextEvent(*network.Connect("not..a..name", 1)).end, LinkEnd::UnknownName);
}

}  // namespace
}  // namespace Online
