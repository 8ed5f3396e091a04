/*
 * Builds the report window and the lobby button that opens it. The window holds three pages made
 * by the same function, which ties the widgets to the fields of one page in ReportManager and the
 * send button to that page's own method. The pages start hidden, so the manager picks the one to
 * show. The button is added on each call, whereas the window is made only while no ReportManager
 * exists.
 */
#include "content/screens/social/reports.h"

#include "game/menu/reports/report_manager.h"

namespace Content {
namespace {

using Kestrum::Morvask2::GameManagement::MainManager;
using Kestrum::Morvask2::Social::ReportManager;

// Takes `send` as a pointer to a member because the same manager receives the click of all three
// pages. The pages differ in their reasons, their text limit and this method.
Ui::Node ReportPage(const Ref<ReportManager>& manager, ReportManager::Page& page, const std::vector<Words>& types,
                    int limit, void (ReportManager::*send)()) {
    const Ui::Node field = TextField("reportDetails").Limit(limit).Bind(page.inputField);
    // The comparison is strict. The general and player pages pass ShortLimit itself and so keep
    // the field's default height.
    if (limit > ReportManager::ShortLimit) {
        field.Lines(3);
    }
    const Ui::Node sent =
        Row({.gap = Theme::WideGap}, Icon("check-circle").Tint(Theme::Positive), Label("reportSent").Wrapped().Grow())
            .MinHeight(Theme::ControlHeight);
    return Column({.gap = Theme::WideGap}, RadioList(types).Bind(page.reportType), field,
                  Paragraph("reportNeedsDetails").Tint(Theme::NegativeText).Bind(page.descriptionHint),
                  sent.Bind(page.sentInfoText),
                  Button("reportSend").Primary().Sound(SoundType::Positive).Bind(page.button).OnClick(manager, send))
        .Hidden()
        .Bind(page.root);
}

}  // namespace

void BuildReports(const MenuShell& shell) {
    // Must stay above the early return: the entries belong to the menu, which the window outlives,
    // so a menu built later would otherwise have no report button.
    shell.entries.Children(MenuButton("report", "alert-octagon").OnClick(shell.menu, &MainManager::OpenReportPanel));

    if (ReportManager::Instance()) {
        return;  // The window has existed since the first visit.
    }
    const Ui::Node screen = Screen("Report Manager", Theme::Order::Window - 1);
    const Ref<ReportManager> manager = screen.Add<ReportManager>();
    // The title row below reaches through manager->window, so the dialog that receives this field
    // has to be made first.
    const Ui::Node dialog = PopupDialog("Report window", manager->window, 600);
    dialog.Children(
        Row(Value().Strong().FontSize(Theme::TitleText).Grow().Bind(manager->window->title),
            CloseButton().OnClick(manager, &ReportManager::ClosePanel)),
        ReportPage(manager, manager->generalReport, {"reportCannotJoin", "reportOther"}, ReportManager::ShortLimit,
                   &ReportManager::SumbitButtonOnClick),
        ReportPage(manager, manager->playerReport, {"reportCheating", "reportAbuse", "reportSpam", "reportOther"},
                   ReportManager::ShortLimit, &ReportManager::SumbitPlayerReport),
        ReportPage(manager, manager->storeReport, {"reportNotDelivered", "reportRefund", "reportOther"},
                   ReportManager::StoreLimit, &ReportManager::SumbitStoreReport),
        EmptyState("reportServiceOff", "alert-octagon").Height(200).Hidden().Bind(manager->reportServiceOff));
    screen.Children(dialog);
}

}  // namespace Content
