#include <gtest/gtest.h>

#include "engine/core/clock.h"
#include "online/transport/sealing.h"
#include "online/transport/simulated_network.h"
#include "online/transport/udp_network.h"

namespace Online {
namespace {

using namespace std::chrono_literals;

/// What arrives of 200 reliable and 200 unreliable numbers, with the times.
std::vector<std::pair<std::string, std::int64_t>> RunLossyLink(std::uint64_t seed) {
    Engine::SimulatedClock clock;
    SimulatedNetwork network(clock, seed);
    network.SetConditions("phone", {.delay = 100ms, .jitter = 30ms, .loss = 0.25});
    const auto listener = network.Listen("server", 0);
    const auto client = network.Connect("phone", "server", listener->Port());
    clock.Advance(10s);
    const auto server = listener->Accept();
    std::vector<std::pair<std::string, std::int64_t>> arrivals;
    for (int step = 0; step < 1000; ++step) {
        if (step < 200) {
            client->Send("r" + std::to_string(step));
            client->Send("u" + std::to_string(step), Delivery::Unreliable);
        }
        clock.Advance(10ms);
        while (const auto message = server->Receive()) {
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
        EXPECT_GE(step + 1, std::stoi(message.substr(1)) + 10);
        if (message[0] == 'r') {
            EXPECT_EQ(message, "r" + std::to_string(reliable++));
        } else {
            ++unreliable;
        }
    }
    EXPECT_EQ(reliable, 200);
    EXPECT_NEAR(unreliable, 150, 25);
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
    client->Send("lost", Delivery::Unreliable);
    client->Send("kept");
    client.reset();
    clock.Advance(3s);
    EXPECT_EQ(server->Receive(), std::nullopt);
    EXPECT_EQ(server->Silence(), 3s);

    network.Restore("phone");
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
    bool Opens(const std::string& packet, Delivery delivery) { return accepted.seal.Open(packet, delivery, opened); }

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
            changed[index] ^= 4;
            EXPECT_FALSE(Opens(changed, delivery));
            EXPECT_FALSE(Opens(packet.substr(0, index), delivery));
        }
        EXPECT_FALSE(client.Open(packet, delivery, opened)) << "sent back to its sender";
        ASSERT_TRUE(Opens(packet, delivery));
        EXPECT_EQ(opened, "identity token");
        EXPECT_FALSE(Opens(packet, delivery)) << "replayed";
    }
}

TEST_F(Sealing, OnlyUnreliablePacketsMayComeOutOfOrder) {
    Sealed("first", Delivery::Reliable);
    EXPECT_FALSE(Opens(Sealed("second", Delivery::Reliable), Delivery::Reliable));

    std::vector<std::string> packets;
    for (int index = 0; index < 100; ++index) {
        packets.push_back(Sealed("state", Delivery::Unreliable));
    }
    for (const auto& [index, opens] :
         {std::pair{5, true}, {3, true}, {5, false}, {99, true}, {40, true}, {3, false}, {20, false}}) {
        EXPECT_EQ(Opens(packets[index], Delivery::Unreliable), opens) << index;
    }
}

TEST_F(Sealing, NeitherAnImpostorNorARecordingOpensASession) {
    const std::string packet = Sealed("identity token", Delivery::Reliable);
    EXPECT_FALSE(AcceptHello(handshake.Hello(), keys)->seal.Open(packet, Delivery::Reliable, opened));

    const SealingKeyPair impostor{.publicKey = keys.publicKey, .secretKey = SealingKeyPair::Generate().secretKey};
    AcceptedHello fake = AcceptHello(handshake.Hello(), impostor).value();
    std::string toImpostor;
    handshake.Finish(fake.answer)->Close("identity token", Delivery::Reliable, toImpostor);
    EXPECT_FALSE(fake.seal.Open(toImpostor, Delivery::Reliable, opened));
    EXPECT_EQ(SealingKeyPair::FromSecret(keys.secretKey).publicKey, keys.publicKey);
}

DatagramEvent NextEvent(DatagramHost& host) {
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

    // Connecting and acknowledging are both left to the attendant.
    const PeerId peer = NextEvent(*server).peer;
    const std::string large(20'000, 'x');
    server->Send(peer, large, Delivery::Reliable);
    EXPECT_EQ(server->Backlog(peer), large.size());
    while (server->Backlog(peer) > 0) {
        ASSERT_FALSE(server->Poll());
        server->Wait(5ms);
    }
    server->Close(peer, 7);
    server->Flush();

    EXPECT_EQ(NextEvent(*client).kind, DatagramEvent::Kind::Connected);
    EXPECT_EQ(NextEvent(*client).packet, large);
    EXPECT_EQ(NextEvent(*client).closeCode, 7);
}

TEST(UdpNetwork, OneHostCannotTakeEveryPlace) {
    const auto server = UdpNetwork({.mostPeersPerHost = 1}).Listen("127.0.0.1", 0, 4);
    const auto first = UdpNetwork().Connect("127.0.0.1", server->Port());
    ASSERT_EQ(NextEvent(*server).kind, DatagramEvent::Kind::Connected);
    const auto second = UdpNetwork({.timeout = 300ms}).Connect("127.0.0.1", server->Port());
    std::optional<DatagramEvent> outcome;
    while (!outcome) {
        server->Poll();
        server->Wait(5ms);
        outcome = second->Poll();
    }
    EXPECT_EQ(outcome->end, LinkEnd::Unreachable);
}

TEST(UdpNetwork, AFailedAttemptSaysWhy) {
    UdpNetwork network({.timeout = 300ms});
    const auto deaf = network.Listen("127.0.0.1", 0, 1);
    EXPECT_EQ(NextEvent(*network.Connect("127.0.0.1", deaf->Port())).end, LinkEnd::Unreachable);
    EXPECT_EQ(NextEvent(*network.Connect("not..a..name", 1)).end, LinkEnd::UnknownName);
}

}  // namespace
}  // namespace Online
