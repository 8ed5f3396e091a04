// The small services that a phone's platform would provide. Here they stay on the device and always succeed.
#pragma once

#include <map>

#include "engine/core/files.h"
#include "online/cloud/client.h"

namespace Online::Cloud {

/// The anonymous sign-in to the platform's services, which comes before the player signs in to his account.
class GameServices {
public:
    Answer<> Initialize(std::string environmentName);
    Answer<> SignInAnonymously();

    bool IsInitialized() const { return environment.has_value(); }
    bool IsSignedIn() const { return signedIn; }

private:
    std::optional<std::string> environment;
    bool signedIn = false;
};

/// No push service knows this device, so neither signal is ever raised.
struct PushMessages {
    Engine::Signal<const std::string&> tokenReceived;
    Engine::Signal<const std::string&> messageReceived;  ///< with the sender
};

/// Appends events to a log in the player's folder, one JSON object a line. Nothing leaves the device.
class Analytics {
public:
    static constexpr std::string_view FileName = "analytics.log";

    Analytics(std::filesystem::path folder, const Engine::Clock& clock);

    void SetUserId(std::string id);
    /// An event after a longer pause than this begins a new session.
    void SetSessionTimeout(Engine::Duration timeout);
    void Log(std::string_view event, const std::map<std::string, std::int64_t>& parameters = {});

private:
    Engine::Storage storage;
    const Engine::Clock& clock;
    std::string userId;
    Engine::Duration sessionTimeout = std::chrono::minutes(30);
    std::optional<Engine::Duration> lastEventAt;
    std::int64_t sessionStart = 0;  ///< Unix ms
};

}  // namespace Online::Cloud
