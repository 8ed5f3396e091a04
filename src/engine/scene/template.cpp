/*
 * Copies a template into the current world: the recipe fills a bare root, then placement and
 * preparation follow, all within one World::Build that holds hooks back.
 */
#include "engine/scene/template.h"

#include "engine/scene/world.h"

namespace Engine {

Entity& Instantiate(const Template& recipe, const Placement& placement) {
    World& world = CurrentWorld();
    Entity& root = placement.parent ? placement.parent->AddChild(recipe.name) : world.CreateEntity(recipe.name);
    world.Build([&] {
        recipe.build(root);
        // Placement comes after the recipe, so it overrides the root's own values.
        if (placement.position) {
            root.SetPosition(*placement.position);
        }
        if (placement.rotation) {
            root.SetRotation(*placement.rotation);
        }
        if (placement.prepare) {
            placement.prepare(root);
        }
    });
    return root;
}

Entity& Instantiate(const Template& recipe, Vec3 position, Quat rotation) {
    return Instantiate(recipe, {.position = position, .rotation = rotation});
}

}  // namespace Engine
