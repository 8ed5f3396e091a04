#pragma once

namespace Engine {

class Entity;

/// Joins the meshes of a tree that will never move into a few large ones, to save draw calls: one mesh for each square
/// of `cellSize` m and each combination of layer, shadows and draw distance, with one section for each material. The
/// result hangs under a new child of `root`. Distant meshes are joined likewise.
///
/// It takes every enabled, plain MeshRenderer that is active within `root`, unless it is translucent, moves in the wind
/// or has its own materials. Those it takes are disabled, and still tell their mesh and material. Leave doors and the
/// like outside `root`. Many copies of one mesh are better left alone, since they are one draw call anyway.
void MergeStatic(Entity& root, float cellSize = 48);

}  // namespace Engine
