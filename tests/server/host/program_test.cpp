// Runs the real server program on real sockets.
#include <csignal>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/pem.h>

#include "engine/core/files.h"
#include "online/transport/udp_network.h"
#include "server/host/local_servers.h"
#include "server/host/running_host.h"
#include "support/basics/virtual_desktop.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using Testing::ChildProcess;
using Testing::Must;
using Words = std::vector<std::string>;

Words ServerCommand(const std::filesystem::path& data, Words words) {
    words.insert(words.begin(), Engine::InstallFolder() / "bin/morvask-server");
    words.insert(words.end(), {"--data", data});
    return words;
}

/// Runs a command, and returns its exit status and the first line that it prints.
std::string Outcome(Words command) {
    ChildProcess process(std::move(command));
    const std::string line = process.ReadLine().value_or("");
    while (process.ReadLine()) {
    }
    return fmt::format("{} {}", process.Wait(), line);
}

std::string LastWord(const std::optional<std::string>& line) {
    return line.value().substr(line->rfind(' ') + 1);
}

bool GuestCanSignIn(const Online::WebAddress& address, const std::filesystem::path& folder) {
    const Engine::SimulatedClock stoppedClock;
    Online::Cloud::Client client({address, folder}, stoppedClock, Online::MakeTlsConnector());
    const auto guest = client.SignInAsGuest();
    for (; !guest.IsReady(); std::this_thread::sleep_for(1ms)) {
        client.Pump();
    }
    return static_cast<bool>(guest.Get());
}

TEST(ServerProgram, ServesFromNothingTakesCommandsAndEndsCleanly) {
    const Testing::TemporaryFolder folder;
    const std::filesystem::path data = folder.Path() / std::string(120, 'd');  // longer than a socket's path may be
    ChildProcess server(ServerCommand(data, {"serve", "--port", "0", "--relay-port", "0", "--chat-port", "0"}));
    const Online::WebAddress address = Online::WebAddress::Parse(LastWord(server.ReadLine())).value();
    const std::string cloudKey = LastWord(server.ReadLine());
    EXPECT_EQ(address.host, "127.0.0.1");
    EXPECT_TRUE(GuestCanSignIn(address, folder.Path() / "player"));
    for (const auto& entry : std::filesystem::recursive_directory_iterator(data)) {
        EXPECT_TRUE(entry.is_directory() || entry.status().permissions() == std::filesystem::perms(0600)) << entry;
    }

    Must(Engine::WriteFileAtomically(data / "files/banner.png", "picture"));
    const auto curl = [&](const std::string& target) {
        return Outcome({"curl", "--silent", "--noproxy", "*", "--path-as-is", "--cacert", data / "keys/certificate.pem",
                        "--write-out", "%{http_code}", "https://" + address.HostAndPort() + target});
    };
    EXPECT_EQ(curl("/online"), "0 204");
    EXPECT_EQ(curl("/files/banner.png"), "0 picture200");
    EXPECT_EQ(curl("/files/../keys/identity.key"), "0 404");
    EXPECT_EQ(curl("/files/%2e%2e/keys/identity.key"), "0 404");
    EXPECT_EQ(curl("/files//etc/passwd"), "0 404");

    const std::filesystem::path copy = folder.Path() / "copy";
    EXPECT_EQ(Outcome(ServerCommand(data, {"set", "Notes/list", "[1,-2]"})), "0 Written");
    EXPECT_TRUE(Outcome(ServerCommand(data, {"backup", copy})).starts_with("0 "));
    EXPECT_TRUE(Outcome(ServerCommand(data, {"ban", "nobody", "1d"})).starts_with("1 No player"));
    EXPECT_TRUE(Outcome(ServerCommand(data, {"serve"})).starts_with("1 Another server"));

    ChildProcess relay(ServerCommand(folder.Path() / "relay",
                                     {"serve", "--only", "relay", "--relay-port", "0", "--cloud-key", cloudKey}));
    EXPECT_TRUE(relay.ReadLine().value().starts_with("The relay is at"));
    ChildProcess chat(ServerCommand(folder.Path() / "chat",
                                    {"serve", "--only", "chat", "--chat-port", "0", "--cloud-key", cloudKey}));
    EXPECT_TRUE(chat.ReadLine().value().starts_with("The chat is at"));
    server.Signal(SIGSTOP);
    EXPECT_THAT(Outcome(ServerCommand(data, {"get", "Notes"})), testing::StartsWith("1 Process "));
    server.Signal(SIGCONT);
    for (ChildProcess* process : {&relay, &chat, &server}) {
        process->Signal(SIGTERM);
        EXPECT_EQ(process->Wait(), 0);
    }

    EXPECT_EQ(Outcome(ServerCommand(copy, {"get", "Notes/list/1"})), "0 -2");
    ChildProcess restored(ServerCommand(copy, {"serve", "--only", "cloud", "--port", "0"}));
    EXPECT_TRUE(LastWord(restored.ReadLine()).ends_with(address.fingerprint));
}

TEST(ServerProgram, ACertificateFromAnAuthorityNeedsNoFingerprint) {
    const Testing::TemporaryFolder folder;
    const Online::CertificateFiles files{folder.Path() / "chain.pem", folder.Path() / "key.pem"};
    Must(Online::CreateSelfSignedCertificate(files));
    ChildProcess server(ServerCommand(
        folder.Path() / "data", {"serve", "--only", "cloud", "--port", "0", "--host", "localhost", "--certificate",
                                 files.certificate, "--certificate-key", files.privateKey}));
    Online::WebAddress address = Online::WebAddress::Parse(LastWord(server.ReadLine())).value();
    EXPECT_EQ(address.fingerprint, "");
    EXPECT_FALSE(GuestCanSignIn(address, folder.Path()));

    setenv("SSL_CERT_FILE", files.certificate.c_str(), 1);  // makes the certificate its own authority
    EXPECT_TRUE(GuestCanSignIn(address, folder.Path()));
    address.host = "127.1";  // the same machine, under a name that the certificate does not have
    EXPECT_FALSE(GuestCanSignIn(address, folder.Path()));
    unsetenv("SSL_CERT_FILE");
}

void WriteEd25519Key(const std::filesystem::path& file) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"),
                                                                  EVP_PKEY_free);
    const std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new_file(file.c_str(), "w"), BIO_free);
    ASSERT_EQ(PEM_write_bio_PrivateKey(text.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr), 1);
}

TEST(ServerProgram, WhatCouldNotWorkIsRefusedWithItsReason) {
    const Testing::TemporaryFolder folder;
    const std::filesystem::path data = folder.Path() / "data";
    const Online::CertificateFiles files{folder.Path() / "chain.pem", folder.Path() / "key.pem"};
    Must(Online::CreateSelfSignedCertificate(files));
    Must(Server::HostOrJoin(data));
    const std::filesystem::path otherKindOfKey = folder.Path() / "other.pem";
    WriteEd25519Key(otherKindOfKey);

    const Server::LocalServers others = Must(Server::HostOrJoin(folder.Path() / "others"));
    const std::string takenWebPort = std::to_string(others.address.port);
    const auto otherRelay = Online::UdpNetwork().Listen("127.0.0.1", 0, 1);
    const std::string takenRelayPort = std::to_string(otherRelay->Port());
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{"serve", "--host", "example.org:7440"}, "1 --host takes"},
        {{"serve", "--cloud-key", "00"}, "1 --cloud-key is for"},
        {{"serve", "--certificate", data / "none", "--certificate-key", files.privateKey}, "1 cannot open"},
        {{"serve", "--certificate", files.certificate, "--certificate-key", otherKindOfKey}, "1 Cannot read the cert"},
        {{"serve", "--port", takenWebPort},
         "1 Cannot listen on 127.0.0.1 port " + takenWebPort +
             ": Address already in use. Choose another port with --port"},
        {{"serve", "--port", "0", "--relay-port", takenRelayPort},
         "1 Cannot listen on 127.0.0.1 UDP port " + takenRelayPort +
             ". If another program uses it, choose one with --relay-port"},
        {{"backup", data / "files" / "copy"}, "1 The copy cannot lie inside"},
    };
    for (const auto& [words, reason] : cases) {
        EXPECT_EQ(Outcome(ServerCommand(data, words)).substr(0, reason.size()), reason);
    }
    EXPECT_TRUE(std::filesystem::is_empty(data / "files"));
}

TEST(LocalServers, TheFirstCopyHostsAndTheSecondJoins) {
    const Testing::TemporaryFolder folder;
    const auto start = [&] { return Must(Server::HostOrJoin(folder.Path() / "server")); };
    auto rival = std::async(std::launch::async, start);
    Server::LocalServers first = start();
    Server::LocalServers second = rival.get();
    EXPECT_NE(first.host == nullptr, second.host == nullptr);
    EXPECT_EQ(first.address, second.address);
    EXPECT_TRUE(GuestCanSignIn(second.address, folder.Path() / "player"));

    const Online::WebAddress address = first.address;
    (first.host ? first : second) = {};
    for (int wait = 0; wait < 3'000 && !Server::RunningHost::FindServing(folder.Path() / "server"); ++wait) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    EXPECT_TRUE(GuestCanSignIn(address, folder.Path() / "player")) << "the copy that is left takes over";

    first = second = {};
    const Server::LocalServers again = start();
    EXPECT_NE(again.host, nullptr);
    EXPECT_EQ(again.address.fingerprint, address.fingerprint);
}

}  // namespace
