#pragma once

#include <functional>
#include <string>
#include <vector>

#include "content/screens/kit/node.h"

namespace Content {

/// One screen of samples, for judging the kit by eye. Its texts are not localised.
struct GallerySheet {
    std::string name;
    std::function<Ui::Node()> build;
};

/// Between them, the sheets show every widget and every script.
std::vector<GallerySheet> Gallery();

}  // namespace Content
