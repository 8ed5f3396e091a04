#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace Engine {

namespace Detail {
std::shared_ptr<const void> FindOrBuild(const std::type_info& type, std::string_view key,
                                        const std::function<std::shared_ptr<const void>()>& build);
}

/// Builds immutable content (a mesh, a sound, a table) once for the whole process and shares it between Apps:
///
///     return Cached<MeshData>("props/barrel", [] { return BuildBarrel(); });
///
/// `build` answers a T or a shared pointer to one. It must not touch an App, and may ask for other cached content.
/// Safe from any thread; a second caller waits for the first.
template <class T, class Build>
std::shared_ptr<const T> Cached(std::string_view key, Build&& build) {
    return std::static_pointer_cast<const T>(Detail::FindOrBuild(typeid(T), key, [&]() -> std::shared_ptr<const void> {
        if constexpr (std::is_convertible_v<std::invoke_result_t<Build&>, std::shared_ptr<const T>>) {
            return std::shared_ptr<const T>(build());
        } else {
            return std::shared_ptr<const T>(new T(build()));
        }
    }));
}

}  // namespace Engine
