#pragma once

#include <functional>
#include <string>
#include <vector>

#include "content/screens/kit/node.h"

namespace Content {

/// A screen of samples, for looking at the widgets of the kit. Its texts are not localised.
struct GallerySheet {
    std::string name;
    std::function<Ui::Node()> build;
};

/// Together, the sheets show every widget and every script.
std::vector<GallerySheet> Gallery();

}  // namespace Content
