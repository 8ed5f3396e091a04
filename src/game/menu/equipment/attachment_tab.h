#pragma once

#include "game/menu/equipment/item_tab.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::Item {

/// The attachments of an owned weapon or vehicle, with a preview on its model. While a request runs, the player may
/// already customise another weapon or vehicle. The answer still changes the one that the request was for.
class AttachmentTab : public ItemTab {
public:
    Ref<UI::TabManager> tabManager;  ///< A tab for each kind of attachment, in the order of `listContents`.
    Ref<Ui::Group> customizePanel;
    Ref<Ui::Text> parentName;

    /// A request has been answered, and the weapon or vehicle may have changed.
    Signal<> changeEnded;

    /// Opens the tab for the weapon or vehicle with this id.
    void OpenCustomizeUI(int itemId);
    /// The id of the weapon or vehicle that is or was last customised.
    int CustomizedParent() const { return customizedParent; }

    void SceneOpened() override;
    void SceneClosed() override;

    void OnCreate() override;

protected:
    virtual const CatalogueEntry& ParentOf(int parentId) const = 0;

    std::pair<std::string, Color> BuyDescription(int itemId) const override;

    void OnRequestBegins() override { requestedParent = customizedParent; }
    void OnChangeEnded(int) override { changeEnded.Call(); }

    int customizedParent = 0;  ///< The weapon or vehicle whose attachments are listed.
    int requestedParent = 0;   ///< The weapon or vehicle that the running request changes.
};

}  // namespace Kestrum::Morvask2::Item
