#pragma once

#include <string>
#include <string_view>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum {

/// Shows the text of a key in the Text on its entity, in the player's language. A text that code has set stays.
class TextLocaliserUI final : public Component {
public:
    explicit TextLocaliserUI(std::string key = {}) : key(std::move(key)) {}

    std::string key;

    void OnCreate() override;
    void RefreshLocalasitionValue();

private:
    void FollowLanguage();

    std::string shown;
};

/// For code that mirrors a layout for Arabic. Labels find their own direction from their letters.
struct ArabicTextHandler {
    static bool HasArabicLetters(std::string_view text);
};

}  // namespace Kestrum
