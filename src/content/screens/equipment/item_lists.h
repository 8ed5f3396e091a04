/// What the tabs of the equipment screen are built from.
#pragma once

#include "content/screens/kit/kit.h"
#include "game/menu/equipment/attachment_tab.h"
#include "game/menu/equipment/stage_tab.h"

namespace Content::Equipment {

namespace Item = Kestrum::Morvask2::Item;

inline constexpr float LeftWidth = 464;    ///< What stands over the stage, left of the lists.
inline constexpr float WidePicture = 112;  ///< The picture in a row, for weapons and vehicles.
inline constexpr float SquarePicture = 64;

/// A row of any list: ItemRow.
Template ItemRowTemplate(float pictureWidth, SoundType sound);

struct ItemList {
    const char* name;
    Words words;
    const char* icon = "";
    Ui::Picture picture = {};  ///< Stands for the words on the tab, which then head the list.
};

/// The tabs of the lists, the lists at the right, and the chosen item beside them.
Ui::Node Lists(const Ref<Item::ItemTab>& tab, Ref<Kestrum::UI::TabManager>& manager, const std::vector<ItemList>& lists,
               const Ui::Node& details);
/// The lists of attachments at the right, and below the stage what is customised and the chosen attachment.
Ui::Node CustomizePanel(const Ref<Item::AttachmentTab>& tab, const std::vector<ItemList>& lists,
                        const Ui::Node& figures);
/// Only what the item is, beside it.
Ui::Node ReviewPanel(const Ref<Item::StageTab>& tab);
/// Leads there from the lists.
Ui::Node ReviewButton(const Ref<Item::StageTab>& tab);

}  // namespace Content::Equipment
