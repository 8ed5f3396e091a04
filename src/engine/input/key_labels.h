#pragma once

#include <array>
#include <string>

#include "engine/input/key.h"

namespace Engine {

/// The labels of the player's letter keys: `Shared<KeyLabels>()`. A Key is a position on the keyboard, and on a French
/// one Key::A is labelled "Q". The window updates the labels to the system's layout.
class KeyLabels final {
public:
    KeyLabels() {
        for (std::size_t index = 0; index < letters.size(); ++index) {
            letters[index] = static_cast<char>('A' + index);
        }
    }

    /// The label of a key from A to Z.
    std::string& operator[](Key letter) { return letters.at(static_cast<std::size_t>(letter) - First); }

private:
    static constexpr std::size_t First = static_cast<std::size_t>(Key::A);

    std::array<std::string, static_cast<std::size_t>(Key::Z) - First + 1> letters;
};

}  // namespace Engine
