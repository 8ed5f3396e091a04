#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/core/clock.h"
#include "engine/ui/forward.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::UI {
class TripleSelectionUI;
}

namespace Kestrum::Morvask2 {
enum class ReportType;
}

namespace Kestrum::Morvask2::Social {

/// The window for reports, with pages for the game, another player and the store. It lasts from the menu into matches.
/// After a report, its page is locked for a while, but another player can be reported at once.
class ReportManager final : public LastingInstance<ReportManager> {
public:
    // The longest descriptions, in characters.
    static constexpr int ShortLimit = 34;
    static constexpr int StoreLimit = 100;

    struct Page {
        Ref<Entity> root;
        Ref<Kestrum::UI::TripleSelectionUI> reportType;
        Ref<Ui::TextInput> inputField;
        Ref<Entity> descriptionHint;  ///< Says that an "other" report needs a description.
        Ref<Entity> sentInfoText;
        Ref<Entity> button;
    };

    Ref<Ui::Popup> window;
    Page generalReport;
    Page playerReport;
    Page storeReport;
    Ref<Entity> reportServiceOff;

    void OnCreate() override;

    // The next three functions do nothing while the window is open.
    void OpenGeneralReport();
    void OpenPlayerReport(const std::string& username, const std::string& userId);
    void OpenStoreReport();
    void ClosePanel();

    void SumbitButtonOnClick();
    void SumbitPlayerReport();
    void SumbitStoreReport();

private:
    using SentAt = std::optional<Duration>;

    struct Report {
        ReportType type;
        std::string description;
    };

    void Open(const Page& page, const char* heading, const std::string& username, SentAt last, Duration lock);
    /// Returns the report that the player has written on the page. Then clears and locks the page, and closes the
    /// window. Returns nothing if a required description is missing.
    std::optional<Report> Take(const Page& page, std::initializer_list<ReportType> types, SentAt& last);

    SentAt lastGeneralReportTime;
    SentAt lastStoreReportTime;
    std::map<std::string, SentAt> lastPlayersReport;  ///< By user id.
    std::string currentReportPlayerID;
};

}  // namespace Kestrum::Morvask2::Social
