#pragma once

#include "game/menu/equipment/item_tab.h"

namespace Kestrum::Morvask2::Item {

class AttachmentTab;

/// A tab that shows the chosen item on a stage, where it can also be customised or looked at without the lists.
class StageTab : public ItemTab {
public:
    Ref<AttachmentTab> customization;
    Ref<Ui::Group> selectionPanel;  ///< Shown only in the view `Lists`.
    Ref<Ui::Group> reviewPanel;
    Ref<Ui::Text> p_itemName;
    Ref<Ui::Text> p_itemInfo;  ///< The name of the item's kind.
    Ref<Ui::Text> p_itemRarity;

    void CustomizeOnClick() override;
    void ReviewOnClick();
    bool ReturnToLists() override;
    void OnItemsChanged() override;

    void OnCreate() override;

protected:
    virtual void SetCamera(TabView view) = 0;

    /// Returns to the lists. The camera does not move, because it already shows another tab.
    void CloseOtherViews();

private:
    void Show(TabView view);
    void RefreshChosenItem();

    TabView currentView = TabView::Lists;
};

}  // namespace Kestrum::Morvask2::Item
