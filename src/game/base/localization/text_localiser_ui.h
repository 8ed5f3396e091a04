#pragma once

#include <string>
#include <string_view>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum {

/// Fills the Text on its entity from a key. It follows a change of language, unless code has put another text there.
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

/// Labels find their own direction from their letters; this is for layouts that want to mirror with them.
struct ArabicTextHandler {
    static bool HasArabicLetters(std::string_view text);
};

}  // namespace Kestrum
