#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/menu/inbox/inbox_mail.h"
#include "game/menu/widgets/list_renewal.h"
#include "game/services/cloud/database.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Clan {
class SquadBadgeUI;
}

namespace Kestrum::Morvask2::Inbox {

/// The panel "Inbox", on the entity "Inbox Manager". It lists the player's mails, newest first, and shows one of them.
/// It follows the stored mails while the menu is open. The rows exist only while the panel is shown.
class InboxManager final : public Component {
public:
    static constexpr const char* PanelName = "Inbox";

    struct InboxContentUI {
        Ref<Ui::Text> subject;
        Ref<Ui::Text> info;  ///< The sender and the date.
        Ref<Ui::Text> contentText;
        Ref<Ui::ScrollView> scroll;
        Ref<Entity> deleteButton;

        // Shown instead of the text for an invitation into a clan.
        Ref<Entity> clanContentGroup;
        Ref<Clan::SquadBadgeUI> squadBadgeUI;
        Ref<Ui::Text> tag;
        Ref<Ui::Text> clanName;
        Ref<Entity> inviteOptions;
        Ref<Entity> loading;
    };

    struct UIElements {
        Ref<Ui::Group> inboxMain;     ///< The page with the list.
        Ref<Ui::Group> inboxContent;  ///< The page with one mail.
        Ref<Entity> inboxListContent;
        Ref<Entity> inboxLoading;
        Ref<Entity> inboxEmpty;
        Ref<Entity> inboxFailed;
        Ref<Ui::Text> inboxFailedText;
        Ref<Ui::Button> refreshButton;
        Ref<Entity> notificationIcon;  ///< Says that a mail is unread.
        InboxContentUI inboxContentUI;
        Template rowTemplate;
    };

    Ref<GameManagement::MainManager> mainManager;
    UIElements ui;

    void OnStart() override;

    void InitiliazeInbox();
    void UninitiliazeInbox();

    bool IsInboxOpen() const;
    void OpenRequestInbox();
    void CloseRequestInbox();
    /// Reads the mails again, behind the loading indicator.
    void OnClickRefreshButton();

    /// Opens a mail and marks it as read. For an invitation into a clan, `clanProfile` is that clan's profile.
    void OnClickMail(std::string mailId, const std::optional<Clan::Profile>& clanProfile = {});
    void OnClickCloseMailConent();
    void OnClickDeleteMail();
    Task<> OnClickAcceptClanInvite();
    Task<> OnClickDeclineClanInvite();

private:
    enum class ListState { Loading, Loaded, Failed };

    void OnPanelChanged();
    void OnChangeInboxValue(const Cloud::Snapshot& inbox);
    void WorkInboxData(const Cloud::Snapshot& inbox);
    /// Rebuilds the rows, and updates the marker in the lobby.
    void RefreshInboxList();
    Task<> RefreshInboxData();
    void ShowState(ListState state);
    void ShowFailure(std::string_view infoKey);
    void ShowAnswering(bool isAnswering);
    void FinishClanInviteProgress(bool isDone, std::string_view successKey);

    Cloud::Listener inboxQuery;
    std::vector<InboxMail> inboxValueList;  ///< Newest first.
    std::vector<InboxMail> listedMails;     ///< The mails that the rows show.
    std::string currentViewMailID;          ///< The open mail. Empty while the list is shown.
    Routine refresh;
    Kestrum::UI::ListRenewal renewal;
    bool wasOpen = false;
};

}  // namespace Kestrum::Morvask2::Inbox
