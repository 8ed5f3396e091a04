#pragma once

#include "game/menu/equipment/item_tab.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::Item {

/// The attachments of one owned weapon or vehicle, tried on by its model. An answer changes the weapon or vehicle that
/// the request was for, even if another one is being customised by then.
class AttachmentTab : public ItemTab {
public:
    Ref<UI::TabManager> tabManager;  ///< By kind of attachment, as in `listContents`.
    Ref<Ui::Group> customizePanel;
    Ref<Ui::Text> parentName;

    /// An answer has come, and the weapon or vehicle may have changed.
    Signal<> changeEnded;

    /// Opens for the weapon or vehicle with that id.
    void OpenCustomizeUI(int itemId);
    /// The id of whatever it is or was last open for.
    int CustomizedParent() const { return customizedParent; }

    void SceneOpened() override;
    void SceneClosed() override;

    void OnCreate() override;

protected:
    virtual const CatalogueEntry& ParentOf(int parentId) const = 0;

    std::pair<std::string, Color> BuyDescription(int itemId) const override;

    void OnRequestBegins() override { requestedParent = customizedParent; }
    void OnChangeEnded(int) override { changeEnded.Call(); }

    int customizedParent = 0;  ///< Whose attachments are listed.
    int requestedParent = 0;   ///< Whose attachment the running request is about.
};

}  // namespace Kestrum::Morvask2::Item
