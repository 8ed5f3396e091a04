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
    /// Number of simplified forms (0..4), each cheaper than the one before. The final ones are too coarse for thin
    /// things.
    int distantForms = 0;
    /// Makes the mesh of each form; by default Shape::ToMesh.
    MeshData (*toMesh)(const Shape&) = nullptr;
    /// Removes the parts whose edges must stay sharp from a shape. Returns the parts that replace them in smooth forms.
    Shape (*takeEdged)(Shape&) = nullptr;
    /// Makes one more form, for a shape that is only a few pixels high.
    Shape (*speck)(const Shape&) = nullptr;
    /// Makes the form that casts the shadow near the camera. It gets a shape that is already simplified. Farther away,
    /// the speck casts the shadow.
    Shape (*caster)(const Shape&) = nullptr;
};

/// Builds all forms of a shape, once for the whole process.
std::shared_ptr<const MeshForms> SharedForms(const std::string& key, const DetailPlan& plan,
                                             const std::function<Shape()>& build);

/// Gives a renderer a shape that is built when some renderer first needs it, and then shared under `key` by the whole
/// process. So models may hold many hidden variants, and a game that draws nothing builds none.
void DeferMesh(MeshRenderer& renderer, std::string key, const DetailPlan& plan, std::function<Shape()> build);

/// Makes a model in a menu keep its most detailed form across the whole stage, at every quality. Parts whose meshes are
/// already built do not change.
void KeepDetail(const Entity& model);

}  // namespace Content
