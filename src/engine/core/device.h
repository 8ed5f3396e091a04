#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class Permission { Storage, Microphone };

struct DeviceInfo {
    std::string language = "en";  ///< ISO 639-1
    int memoryMegabytes = 4096;
    int utcOffsetMinutes = 0;  ///< Local time minus UTC.
    std::string model = "Simulated device";
    std::string operatingSystem = "Simulated system";
};

/// What the game asks of the machine that it runs on. Tests put a SimulatedDevice in its place.
class Device {
public:
    virtual ~Device() = default;

    virtual DeviceInfo Info() const = 0;
    virtual std::string Clipboard() const = 0;
    virtual void SetClipboard(std::string_view text) = 0;
    virtual bool HasPermission(Permission permission) const = 0;
    /// Answers whether the permission was granted.
    virtual bool RequestPermission(Permission permission) = 0;
    virtual void KeepAwake(bool awake) = 0;

    /// Opens an http, https or mailto address outside the game. Anything else is refused.
    bool OpenAddress(std::string_view address);

protected:
    virtual bool Launch(std::string_view address) = 0;
};

/// A device that a test sets up, and that records what was asked of it.
class SimulatedDevice final : public Device {
public:
    DeviceInfo Info() const override { return info; }
    std::string Clipboard() const override { return clipboard; }
    void SetClipboard(std::string_view text) override { clipboard = text; }
    bool HasPermission(Permission) const override { return permitted; }
    bool RequestPermission(Permission) override { return permitted; }
    void KeepAwake(bool awake) override { keptAwake = awake; }

    DeviceInfo info;
    std::string clipboard;
    std::vector<std::string> openedAddresses;
    bool permitted = true;
    bool keptAwake = false;

protected:
    bool Launch(std::string_view address) override;
};

}  // namespace Engine
