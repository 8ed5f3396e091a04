#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/mesh/shape.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
class MeshRenderer;
struct MeshForms;
}  // namespace Engine

namespace Content {

struct DetailPlan {
    int distantForms = 0;  ///< 0..4, each cheaper than the last. Thin things bear fewer.
    /// Finishes each form; by default Shape::ToMesh.
    MeshData (*toMesh)(const Shape&) = nullptr;
    /// Takes out of a shape what keeps its edges in the smooth forms, and returns it as it is seen there.
    Shape (*takeEdged)(Shape&) = nullptr;
    /// Makes one more form, for what is a few pixels high.
    Shape (*speck)(const Shape&) = nullptr;
    /// Makes what casts the shadow of what is near, from one of the first forms. The speck then casts that of the rest.
    Shape (*caster)(const Shape&) = nullptr;
};

/// Builds all forms of a shape, once for the whole process.
std::shared_ptr<const MeshForms> SharedForms(const std::string& key, const DetailPlan& plan,
                                             const std::function<Shape()>& build);

/// Gives a renderer a shape that is built when some renderer first needs it, and then shared under `key` by the whole
/// process. So models may hold many hidden variants, and a game that draws nothing builds none.
void DeferMesh(MeshRenderer& renderer, std::string key, const DetailPlan& plan, std::function<Shape()> build);

/// For what a menu shows off: everything under `model` that is still to be built then keeps its near form across a
/// stage, at every quality.
void KeepDetail(const Entity& model);

}  // namespace Content
