#pragma once

#include <filesystem>
#include <string_view>

#include "engine/core/device.h"

namespace Engine {

/// The real machine. The clipboard works while a Window is open. A desktop asks for no permissions.
class DesktopDevice final : public Device {
public:
    /// Where a program keeps its user's files: $XDG_DATA_HOME/<program>, or ~/.local/share/<program>.
    static std::filesystem::path DataFolder(std::string_view program);

    DeviceInfo Info() const override;
    std::string Clipboard() const override;
    void SetClipboard(std::string_view text) override;
    bool HasPermission(Permission) const override { return true; }
    bool RequestPermission(Permission) override { return true; }
    void KeepAwake(bool awake) override;

protected:
    bool Launch(std::string_view address) override;
};

}  // namespace Engine
