/*
 * Holds the widgets of one row together with the clan's id and the click callback; Setup must run
 * before OnClick, because calling an empty std::function throws std::bad_function_call.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class SquadBadgeUI;

/// The row of one clan in a list of other clans.
class ClanEntry final : public Component {
public:
    Ref<Entity> selectHiglight;
    Ref<SquadBadgeUI> badge;
    Ref<Ui::Text> nameText;
    Ref<Ui::Text> memberCountText;
    Ref<Ui::Text> requestLevelText;
    Ref<Ui::Image> requestRankImage;
    Ref<Ui::Text> applicationTypeText;

    void Setup(const std::string& id, const ClanListing& clan, std::function<void()> selected);
    void SetHighlight(bool state);
    void OnClick() { onSelected(); }

    // Refers to the row's own string, so it is valid only as long as the row lives, and its
    // content changes with the next Setup.
    const std::string& ClanId() const { return clanId; }

private:
    std::string clanId;
    std::function<void()> onSelected;
};

}  // namespace Kestrum::Morvask2::Clan
