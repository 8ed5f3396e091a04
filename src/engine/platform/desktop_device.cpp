/*
 * Answers the engine's questions about the machine through SDL, the environment and POSIX calls,
 * with a fallback where the language, the data folder or the clipboard text is missing.
 */
#include "engine/platform/desktop_device.h"

#include <cstdlib>
#include <ctime>
#include <memory>

#include <SDL.h>
#include <fmt/format.h>
#include <sys/utsname.h>

namespace Engine {
namespace {

// SDL allocates these results for the caller, and they must go back through SDL_free.
template <class T>
using SdlMemory = std::unique_ptr<T, decltype([](T* memory) { SDL_free(memory); })>;

std::string SystemLanguage() {
    const SdlMemory<SDL_Locale> locales(SDL_GetPreferredLocales());
    return locales && locales->language ? locales->language : "en";
}

}  // namespace

std::filesystem::path DesktopDevice::DataFolder(std::string_view program) {
    // A relative path is ignored, as the XDG convention demands.
    if (const char* chosen = std::getenv("XDG_DATA_HOME"); chosen && *chosen == '/') {
        return std::filesystem::path(chosen) / program;
    }
    const char* home = std::getenv("HOME");
    // Without HOME, the files go below the working directory.
    return std::filesystem::absolute(home && *home ? home : ".") / ".local/share" / program;
}

DeviceInfo DesktopDevice::Info() const {
    utsname system{};
    uname(&system);
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return {.language = SystemLanguage(),
            .memoryMegabytes = SDL_GetSystemRAM(),
            .utcOffsetMinutes = static_cast<int>(local.tm_gmtoff / 60),
            .model = fmt::format("Desktop ({})", system.machine),
            .operatingSystem = fmt::format("{} {}", system.sysname, system.release)};
}

std::string DesktopDevice::Clipboard() const {
    const SdlMemory<char> text(SDL_GetClipboardText());
    return text ? text.get() : "";
}

void DesktopDevice::SetClipboard(std::string_view text) {
    // A string_view need not end in a null character, which SDL needs, hence the copy.
    SDL_SetClipboardText(std::string(text).c_str());
}

void DesktopDevice::KeepAwake(bool awake) {
    if (awake) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
}

bool DesktopDevice::Launch(std::string_view address) {
    // The address becomes one argument of the desktop's opener; no shell sees it.
    return SDL_OpenURL(std::string(address).c_str()) == 0;
}

}  // namespace Engine
