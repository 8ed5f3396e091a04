#pragma once

#include "game/menu/equipment/item_tab.h"

namespace Kestrum::Morvask2::Item {

class AttachmentTab;

/// A tab whose chosen item stands on a stage, where it can be customised, or looked at with nothing in the way.
class StageTab : public ItemTab {
public:
    Ref<AttachmentTab> customization;
    Ref<Ui::Group> selectionPanel;  ///< The lists, and whatever else makes room for the other views.
    Ref<Ui::Group> reviewPanel;
    Ref<Ui::Text> p_itemName;
    Ref<Ui::Text> p_itemInfo;  ///< What kind of item it is.
    Ref<Ui::Text> p_itemRarity;

    void CustomizeOnClick() override;
    void ReviewOnClick();
    bool ReturnToLists() override;
    void OnItemsChanged() override;

    void OnCreate() override;

protected:
    virtual void SetCamera(TabView view) = 0;

    /// For a tab that goes out of view, whose camera is not its own any more.
    void CloseOtherViews();

private:
    void Show(TabView view);
    void RefreshChosenItem();

    TabView currentView = TabView::Lists;
};

}  // namespace Kestrum::Morvask2::Item
