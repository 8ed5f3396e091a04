/*
 * Downloads two published lists, the featured products and the news, and then the pictures that
 * belong to them. A request passes through Request to Download, which awaits the reader of the
 * records, then the pictures, and at last sets the status and raises `statusChanged`. The status
 * steers this: it turns away a second request during a download and lets a loaded list answer at
 * once. The signal is raised after a failure too, so listeners must check the status before they
 * use `items` and `banners`.
 */
#include "game/services/gateway/publishing_gateway.h"

#include "engine/render/texture.h"
#include "game/services/gateway/db_manager_internal.h"
#include "rules/banners.h"

namespace Kestrum::Morvask2 {

void PublishingGateway::RequestGetStoreData() {
    Request(featured, &PublishingGateway::GetStoreData);
}

void PublishingGateway::RequestGetNewsData() {
    Request(news, &PublishingGateway::GetNewsData);
}

// Leaves a running download alone, because a return to NotStarted would let Request start a second
// one that changes the same list between the steps of the first.
void PublishingGateway::ForgetStoreData() {
    if (featured.status == CloudDataStatus::Success) {
        featured.status = CloudDataStatus::NotStarted;
    }
}

template <class Record>
void PublishingGateway::Request(Published<Record>& list, Task<bool> (PublishingGateway::*download)()) {
    if (list.status == CloudDataStatus::Success) {
        list.statusChanged.Call();
    } else if (list.status != CloudDataStatus::Running) {
        // Set before the start, so that further requests do nothing; their callers get the signal
        // of this download.
        list.status = CloudDataStatus::Running;
        Start(Download(list, (this->*download)()));
    }
}

template <class Record>
Task<> PublishingGateway::Download(Published<Record>& list, Task<bool> records) {
    const bool areRead = co_await std::move(records);
    // The pictures come before the status, so `banners` is filled when listeners hear of Success.
    // A missing picture does not turn the result into an Error.
    if (areRead) {
        co_await GetAllBannerUrl(list);
    }
    list.status = areRead ? CloudDataStatus::Success : CloudDataStatus::Error;
    list.statusChanged.Call();
}

Task<bool> PublishingGateway::GetStoreData() {
    const auto stored = co_await ReadNode(Roots::Featured, "The featured products could not be read:");
    if (!stored) {
        co_return false;
    }
    featured.items.clear();
    for (const Cloud::Snapshot& child : stored->Children()) {
        const Result<Store::StoreFeaturedProduct> product = Store::ReadProduct(child.Key(), child.Value());
        // One unreadable product fails the whole list. One that reads well but is not offered now,
        // or is not sound, is merely skipped.
        if (!product) {
            Log::Warning("A featured product is faulty: {}", product.Failure().message);
            co_return false;
        }
        if (!product->IsOffered(DBManager::GetCurrentTimeStamp())) {
            continue;
        }
        if (const Result<> sound = CheckProduct(*product); !sound) {
            Log::Warning("The featured product {} is left out: {}", product->id, sound.Failure().message);
            continue;
        }
        featured.items.push_back(*product);
    }
    co_return true;
}

Task<bool> PublishingGateway::GetNewsData() {
    const auto stored = co_await ReadNode(Roots::News, "The news could not be read:");
    if (!stored) {
        co_return false;
    }
    news.items.clear();
    for (const Cloud::Snapshot& child : stored->Children()) {
        const Result<UI::News> item = UI::ReadNews(child.Key(), child.Value());
        if (!item) {
            Log::Warning("A news item is faulty: {}", item.Failure().message);
            co_return false;
        }
        news.items.push_back(*item);
    }
    co_return true;
}

/// Downloads the pictures of a list. If one fails, the game draws its own picture instead.
template <class Record>
Task<> PublishingGateway::GetAllBannerUrl(Published<Record>& list) {
    constexpr int Ok = 200;
    constexpr std::chrono::seconds Patience(5);  // Short, because the whole list waits for the slowest picture.
    std::vector<std::pair<std::string, Cloud::Answer<Online::HttpResponse>>> downloads;
    // Issues the requests before the first one is awaited, so they run side by side. The ids are
    // copied, so the later steps do not depend on `items`.
    for (const Record& item : list.items) {
        if (!item.bannerLocation.starts_with(Rules::BuiltInPicture)) {
            downloads.emplace_back(item.id, Database().Get(Database().FileUrl(item.bannerLocation), Patience));
        }
    }
    list.banners.clear();
    for (const auto& [id, download] : downloads) {
        const Result<Online::HttpResponse> response = co_await download;
        if (!response || response->status != Ok) {
            Log::Warning("The picture of {} could not be downloaded.", id);
            continue;
        }
        const Result<TextureRef> picture = Texture::FromBytes(id, response->body);
        if (!picture) {
            Log::Warning("The picture of {} is none: {}", id, picture.Failure().message);
            continue;
        }
        list.banners[id] = *picture;
        co_await NextFrame();  // Decoding a large picture takes a good part of a frame.
    }
}

}  // namespace Kestrum::Morvask2
