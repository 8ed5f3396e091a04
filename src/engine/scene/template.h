#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/scene/entity.h"

namespace Engine {

/// A recipe for a tree of entities. `build` gets a bare root and adds children and components to it; no hook runs until
/// it has returned. Code in src/game holds Templates in fields, and src/content fills them in.
struct Template {
    std::string name;  ///< Given to the root.
    std::function<void(Entity& root)> build;

    explicit operator bool() const { return static_cast<bool>(build); }
};

struct Placement {
    Ref<Entity> parent;
    /// In world space. If it is empty, the root keeps the local value that the template gave it.
    std::optional<Vec3> position;
    std::optional<Quat> rotation;
    std::function<void(Entity& root)> prepare;  ///< Runs on the finished, placed tree before any hook.
};

/// Builds a copy in the current App. Its OnCreate and OnEnable hooks have run when this returns, unless it is inactive
/// or part of a larger build: `Instantiate(row, {.parent = list})`.
Entity& Instantiate(const Template& recipe, const Placement& placement = {});
Entity& Instantiate(const Template& recipe, Vec3 position, Quat rotation);

}  // namespace Engine
