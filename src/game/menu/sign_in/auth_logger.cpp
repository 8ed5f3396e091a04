/*
 * Appends every SystemLoggerMessage event as a coloured line with a time to one text, and shows
 * that text's view after enough taps. Lines are added whether or not the view is visible.
 */
#include "game/menu/sign_in/auth_logger.h"

#include "engine/scene/scene.h"
#include "engine/ui/text/markup.h"
#include "engine/ui/ui.h"
#include "game/base/ui/extension_methods.h"

namespace Kestrum::Morvask2 {
namespace {

std::string_view ColorTag(Events::ManuelLogType type) {
    switch (type) {
        case Events::ManuelLogType::info: return "<color=#FFFFFF>";
        case Events::ManuelLogType::warn: return "<color=#FFA125>";
        case Events::ManuelLogType::error: return "<color=#FA4B4B>";
        case Events::ManuelLogType::success: return "<color=#25FA62>";
    }
    return "";
}

}  // namespace

void AuthLogger::OnCreate() {
    Events::Get().SystemLoggerMessage.Add(this, &AuthLogger::OnReceiveManuelLog);
}

void AuthLogger::OnReceiveManuelLog(const std::string& message, Events::ManuelLogType type) {
    const std::string time = ExtensionMethods::ObjectToStringDate(GetApp().GetClock().UnixMilliseconds(), "HH:mm:ss");
    // The old text goes back in with its colour tags intact. Only the new message is escaped, so
    // that its characters cannot act as markup.
    logEntry->SetText(
        fmt::format("{}\n{}{}: {}</color>", logEntry->GetText(), ColorTag(type), time, Ui::Escape(message)));
}

void AuthLogger::OnClickAuthLogger() {
    // The count is not reset when the view is hidden, so a single tap then opens it again.
    if (++currentClickTriggerCount >= clickCountToTrigger) {
        SetActiveAuthLogger(true);
    }
}

void AuthLogger::SetActiveAuthLogger(bool state) {
    view->SetVisible(state);
}

void AuthLogger::CopyLog() {
    GetApp().GetDevice().SetClipboard(logEntry->PlainString());
}

}  // namespace Kestrum::Morvask2
