#pragma once

#include <array>
#include <string>

#include "engine/input/key.h"

namespace Engine {

/// What is printed on the player's letter keys: `Shared<KeyLabels>()`. A Key is a place, and on a French keyboard
/// Key::A has a "Q". The window keeps this true to the system's layout.
class KeyLabels final {
public:
    KeyLabels() {
        for (std::size_t index = 0; index < letters.size(); ++index) {
            letters[index] = static_cast<char>('A' + index);
        }
    }

    /// For the keys from A to Z.
    std::string& operator[](Key letter) { return letters.at(static_cast<std::size_t>(letter) - First); }

private:
    static constexpr std::size_t First = static_cast<std::size_t>(Key::A);

    std::array<std::string, static_cast<std::size_t>(Key::Z) - First + 1> letters;
};

}  // namespace Engine
