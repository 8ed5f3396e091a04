#pragma once

#include "content/clips/skeleton.h"
#include "content/models/soldier/form.h"

/// The body that all clothes and gear are made to fit, in the skeleton's bind pose, and how its parts follow the bones.
/// Limbs are modelled on the right side and then mirrored.
namespace Content {

const Form& TorsoForm();
const Form& ArmForm();
const Form& LegForm();
const Form& HeadForm();

BoneBlend TorsoWeights(Vec3 position);
BoneBlend ArmWeights(Vec3 position);
BoneBlend LegWeights(Vec3 position);
BoneBlend HeadWeights(Vec3 position);

/// Returns a weighted part of the right side together with its reflection, which follows the left side's bones.
Shape Paired(const Shape& right);

}  // namespace Content
