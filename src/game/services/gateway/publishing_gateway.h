#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/signal.h"
#include "engine/render/resources.h"
#include "game/base/framework/singleton.h"
#include "game/services/gateway/store_gateway.h"
#include "online/cloud/path.h"
#include "rules/news.h"
#include "rules/products.h"

namespace Kestrum::Morvask2 {

/// Records that operators publish, each with a picture.
template <class Record>
struct Published {
    std::vector<Record> items;
    std::map<std::string, TextureRef> banners;  ///< Downloaded pictures by id. The game draws the missing ones itself.
    CloudDataStatus status = CloudDataStatus::NotStarted;
    /// The download has succeeded or failed.
    Signal<> statusChanged;
};

/// The store's featured products and the news. Each list is downloaded once in a run, together with its pictures.
class PublishingGateway final : public Singleton<PublishingGateway> {
public:
    Published<Store::StoreFeaturedProduct> featured;
    Published<UI::News> news;

    // The next two raise `statusChanged` at once if the list is loaded, and otherwise after the download. After a
    // failure they try again.
    void RequestGetStoreData();
    void RequestGetNewsData();
    /// The next request downloads the products anew.
    void ForgetStoreData();

private:
    template <class Record>
    void Request(Published<Record>& list, Task<bool> (PublishingGateway::*download)());
    template <class Record>
    Task<> Download(Published<Record>& list, Task<bool> records);
    Task<bool> GetStoreData();
    Task<bool> GetNewsData();
    template <class Record>
    Task<> GetAllBannerUrl(Published<Record>& list);
};

}  // namespace Kestrum::Morvask2
