/*
 * Switches a tab between its lists, the customising view and the review, with `currentView`
 * recording which one is open. `Show` changes that record, the panels and the listeners together,
 * while the camera is moved separately so that `CloseOtherViews` can leave it alone.
 */
#include "game/menu/equipment/stage_tab.h"

#include "engine/ui/group.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/menu/equipment/attachment_tab.h"

namespace Kestrum::Morvask2::Item {

void StageTab::OnCreate() {
    reviewPanel->SetVisible(false);
    customization->changeEnded.Add(this, [this] {
        // In the other views the refresh can wait, because `ReturnToLists` does it on the way
        // back.
        if (currentView == TabView::Lists) {
            RefreshChosenItem();
        }
    });
}

void StageTab::CustomizeOnClick() {
    customization->OpenCustomizeUI(ChosenItem());
    Show(TabView::Customize);
    SetCamera(TabView::Customize);
}

void StageTab::ReviewOnClick() {
    if (ChosenItem() == NoItem) {
        return;
    }
    const ItemRarity rarity = PriceOf(ChosenItem()).Rarity;
    p_itemName->SetText(LocalizationSystem::GetLocalisedValue(ItemOf(ChosenItem()).nameRef));
    p_itemInfo->SetText(ClassText(ChosenItem()));
    p_itemRarity->SetText(RarityText(rarity));
    p_itemRarity->SetColor(GameColors::Instance()->GetRarityColor(rarity));
    Show(TabView::Review);
    SetCamera(TabView::Review);
}

bool StageTab::ReturnToLists() {
    // False tells the caller that there was no other view to leave.
    if (currentView == TabView::Lists) {
        return false;
    }
    CloseOtherViews();
    SetCamera(TabView::Lists);
    RefreshChosenItem();
    return true;
}

void StageTab::OnItemsChanged() {
    ItemTab::OnItemsChanged();
    if (currentView == TabView::Customize) {
        // Customising goes on only while the chosen item is still owned.
        if (OwnershipOf(ChosenItem()).owned) {
            customization->OnItemsChanged();
        } else {
            ReturnToLists();
        }
    }
}

/// Shows the chosen item's stats again, because its attachments may have changed them.
void StageTab::RefreshChosenItem() {
    if (ChosenItem() != NoItem) {
        ItemButtonOnClick(ChosenItem());
    }
}

void StageTab::CloseOtherViews() {
    // This test has to come before `Show`, which overwrites `currentView`.
    if (currentView == TabView::Customize) {
        customization->SceneClosed();
    }
    if (currentView != TabView::Lists) {
        Show(TabView::Lists);
    }
}

void StageTab::Show(TabView view) {
    currentView = view;
    selectionPanel->SetVisible(view == TabView::Lists);
    reviewPanel->SetVisible(view == TabView::Review);
    viewChanged.Call(view);
}

}  // namespace Kestrum::Morvask2::Item
