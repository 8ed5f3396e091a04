#pragma once

#include <functional>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

namespace Engine {

/// What src/content offers to src/game by path or by type: templates, icon tables, sounds. Each is made at its first
/// use and then lasts as long as the App.
class Assets {
public:
    /// `Add<GameColors>("GameColors", BuildGameColors)`. A second asset of the same type and path replaces the first.
    template <class T>
    void Add(std::string path, std::function<T()> make) {
        AddEntry(typeid(T), std::move(path), [make = std::move(make)] { return std::shared_ptr<void>(new T(make())); });
    }

    /// Null when there is none.
    template <class T>
    T* Find(std::string_view path) {
        return static_cast<T*>(FindEntry(typeid(T), &path));
    }
    /// The first asset of a type, or null.
    template <class T>
    T* Find() {
        return static_cast<T*>(FindEntry(typeid(T), nullptr));
    }
    template <class T>
    std::vector<std::string> Paths() const {
        return PathsOf(typeid(T));
    }

private:
    struct Entry {
        std::type_index type;
        std::string path;
        std::function<std::shared_ptr<void>()> make;
        std::shared_ptr<void> value;
    };

    void AddEntry(std::type_index type, std::string path, std::function<std::shared_ptr<void>()> make);
    void* FindEntry(std::type_index type, const std::string_view* path);
    std::vector<std::string> PathsOf(std::type_index type) const;

    std::list<Entry> entries;   ///< A list, so that an entry stays in place while making its asset adds others.
    std::list<Entry> replaced;  ///< Kept, as they may still be in use.
};

}  // namespace Engine
