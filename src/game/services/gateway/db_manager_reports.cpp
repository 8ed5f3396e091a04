// Players' reports to the operators, stored under "Reports/<user id>/<push key>".

#include "game/base/localization/localization_system.h"
#include "game/services/gateway/db_manager_internal.h"
#include "game/services/settings/network_regions.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2 {
namespace {

// Common last step of the three public report methods, which pass in only the fields of their own
// kind. An empty description is left out of the report.
void SendReport(ReportType type, const std::string& description, Json report) {
    if (!description.empty()) {
        report["descrp"] = description;
    } else if (NeedsDescription(type)) {
        // The report is dropped without a message to the caller.
        return;
    }
    report["IsRead"] = 0;
    report["type"] = type;
    report["lng"] = LocalizationSystem::GetLanguage();
    report["SentTime"] = Cloud::ServerTime();
    const Cloud::Path own = Cloud::Path(Roots::Reports) / UserData::Instance()->GetUserId();
    // A fresh push key keeps earlier reports of the same player from being overwritten. The
    // outcome of the write is not awaited.
    Database().Set(own / Database().NewPushKey(), std::move(report));
}

/// Lists the operating system, device type, device name, model, processor and memory. The platform does not know the
/// type, the name and the processor.
std::string DescribeDevice(const DeviceInfo& device) {
    // The fixed "Unknown" entries keep each value at its position, as in
    // "OS_Unknown_Unknown_M1_Unknown_4096".
    return fmt::format("{}_Unknown_Unknown_{}_Unknown_{}", device.operatingSystem, device.model,
                       device.memoryMegabytes);
}

std::string DescribeConnection(App& app) {
    const auto* relay = app.FindShared<Online::RelayService>();
    // The relay may be absent, which gives an empty first part and "False", as in
    // "_1.2.3_False_eu". A relay that is connected but not yet ready gives its version together
    // with "False".
    return fmt::format("{}_{}_{}_{}", relay && relay->IsConnected() ? DBManager::GetRelayAppVersion() : "",
                       app.Version(), relay && relay->IsConnectedAndReady() ? "True" : "False",
                       NetworkRegions::GetRegionToke());
}

}  // namespace

void DBManager::SendGeneralReport(ReportType type, const std::string& description) {
    SendReport(type, description,
               {{"system", DescribeDevice(GetApp().GetDevice().Info())}, {"network", DescribeConnection(GetApp())}});
}

void DBManager::SendPlayerReport(ReportType type, const std::string& description, const std::string& userId,
                                 const std::string& chatLog) {
    Json report = {{"suspicious", userId}};
    // For other types the chat log is ignored, even if the caller passes one.
    if (type == ReportType::VerbalAbuse || type == ReportType::Spam) {
        report["chatlog"] = chatLog;
    }
    SendReport(type, description, std::move(report));
}

void DBManager::SendStoreReport(ReportType type, const std::string& description) {
    // This kind has no fields of its own, so the report holds only what SendReport adds.
    SendReport(type, description, Json::object());
}

}  // namespace Kestrum::Morvask2
