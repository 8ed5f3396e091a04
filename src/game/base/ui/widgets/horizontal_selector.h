#pragma once

#include "engine/ui/widgets/selector.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// A selector whose entries are titled by text keys.
class HorizontalSelector final : public Ui::Selector {
public:
    /// Whether titles are text keys. False for titles such as "720p", which are shown as they are.
    bool localised = true;

    /// Titles the first three entries with the kinds of weather that a map has.
    void RefreshValues(int map);

private:
    std::string Caption(const std::string& title) const override;
};

}  // namespace Kestrum::UI
