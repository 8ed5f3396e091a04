/*
 * Stores a surface's named values and answers what the renderer asks about them. Setters go
 * through FindOrAdd and getters through Find, and both first pass the name through Resolve, so an
 * alias and its target reach the same entry. A material is built by chained setters and then
 * copied by Share or MakeInstance, after which changes to the original don't reach the copy.
 */
#include "engine/render/material.h"

#include <algorithm>

namespace Engine {

Material::Material(std::string name, Shading shading, Blending blend)
    : name(std::move(name)), shading(shading), blend(blend) {}

const MaterialRef& Material::Default() {
    static const MaterialRef plain = Material("Default").Share();
    return plain;
}

Material Material::AtlasCell(std::string name, const AtlasLayer& layer) {
    Material material(std::move(name), Shading::AtlasCell);
    material.SetLayer(0, layer);
    return material;
}

Material Material::Badge(std::string name, const std::array<AtlasLayer, 3>& layers) {
    Material material(std::move(name), Shading::Badge, Blending::Cutout);
    // The base colour would otherwise default to opaque white, and the cutout would leave no holes
    // around the cells.
    material.SetColor(MaterialProperty::BaseColor, {0, 0, 0, 0});
    for (size_t index = 0; index < layers.size(); ++index) {
        material.SetLayer(index, layers[index]);
    }
    return material;
}

void Material::SetLayer(size_t index, const AtlasLayer& layer) {
    SetTexture(MaterialProperty::LayerMap[index], layer.atlas);
    atlasGrids[index] = layer.grid;
    // An empty name means that the layer has no alias; its cell can still be set through the
    // LayerCell property itself.
    if (!layer.cellProperty.empty()) {
        Alias(layer.cellProperty, MaterialProperty::LayerCell[index]);
    }
    if (!layer.colorProperty.empty()) {
        Alias(layer.colorProperty, MaterialProperty::LayerColor[index]);
    }
}

MaterialRef Material::Share() const {
    const auto shared = std::make_shared<Material>(*this);
    // The source may itself be an instance, so the copied flag has to be reset.
    shared->isInstance = false;
    return shared;
}

std::shared_ptr<Material> Material::MakeInstance() const {
    auto instance = std::make_shared<Material>(*this);
    instance->name += " (Instance)";
    instance->isInstance = true;
    return instance;
}

std::vector<TextureRef> Material::Textures() const {
    std::vector<TextureRef> textures;
    // A texture that several properties use is listed once for each of them.
    for (const Value& value : values) {
        if (value.texture) {
            textures.push_back(value.texture);
        }
    }
    return textures;
}

Material& Material::Alias(std::string_view alias, std::string_view property) {
    // Add aliases before setting values through them. A value already stored under the alias's own
    // name is no longer found, because lookups then go to the target.
    aliases.emplace_back(alias, property);
    return *this;
}

Material& Material::SetFloat(std::string_view property, float value) {
    // One entry holds a number, colour, texture and offset together. Setting one kind creates the
    // others with their defaults, so a later GetColor on this property returns white and not the
    // caller's fallback.
    FindOrAdd(property).number = value;
    return *this;
}

Material& Material::SetColor(std::string_view property, Color value) {
    FindOrAdd(property).color = value;
    return *this;
}

Material& Material::SetTexture(std::string_view property, TextureRef texture) {
    FindOrAdd(property).texture = std::move(texture);
    return *this;
}

Material& Material::SetTextureOffset(std::string_view property, Vec2 offset) {
    FindOrAdd(property).offset = offset;
    return *this;
}

Material& Material::SetTwoSided(bool state) {
    twoSided = state;
    return *this;
}

Vec3 Material::Glow() const {
    const auto channels = [&](std::string_view property, Color fallback) {
        const Color color = GetColor(property, fallback);
        return Vec3(color.r, color.g, color.b);
    };
    // An emission colour of (1, 0.5, 0) with a white tint and an emission of 2 gives (2, 1, 0).
    // Without an emission colour the result is black, whatever the other two are.
    return channels(MaterialProperty::EmissionColor, Colors::Black) *
           channels(MaterialProperty::EmissionTint, Colors::White) * GetFloat(MaterialProperty::Emission, 1);
}

bool Material::IsVisible() const {
    constexpr float Noticeable = 1.0f / 255;
    const auto isBlack = [](Vec3 color) { return std::max({color.x, color.y, color.z}) < Noticeable; };
    // Additive blending adds the surface's light to the picture, so black adds nothing. Both the
    // base and the glow must be below one step of an 8-bit channel; a material with no base colour
    // counts as white and stays visible.
    if (blend == Blending::Additive) {
        const Color base = GetColor(MaterialProperty::BaseColor);
        if (isBlack({base.r, base.g, base.b}) && isBlack(Glow())) {
            return false;
        }
    }
    return GetFloat(MaterialProperty::Visible, 1) > 0;
}

bool Material::Has(std::string_view property) const {
    return Find(property) != nullptr;
}

float Material::GetFloat(std::string_view property, float fallback) const {
    const Value* value = Find(property);
    return value ? value->number : fallback;
}

Color Material::GetColor(std::string_view property, Color fallback) const {
    const Value* value = Find(property);
    return value ? value->color : fallback;
}

TextureRef Material::GetTexture(std::string_view property) const {
    const Value* value = Find(property);
    return value ? value->texture : nullptr;
}

Vec2 Material::GetTextureOffset(std::string_view property) const {
    const Value* value = Find(property);
    return value ? value->offset : Vec2(0);
}

std::string_view Material::Resolve(std::string_view property) const {
    // The first match wins and is not resolved again: an alias of an alias stops at the middle
    // name, and adding the same alias twice leaves the first in force. The returned view points
    // into `aliases` or to the caller's text, so use it before either changes.
    for (const auto& [alias, target] : aliases) {
        if (alias == property) {
            return target;
        }
    }
    return property;
}

const Material::Value* Material::Find(std::string_view property) const {
    const auto found = std::ranges::find(values, Resolve(property), &Value::property);
    return found != values.end() ? &*found : nullptr;
}

Material::Value& Material::FindOrAdd(std::string_view property) {
    const std::string_view resolved = Resolve(property);
    const auto found = std::ranges::find(values, resolved, &Value::property);
    // Adding an entry can move the others in memory, so a reference or pointer from here or from
    // Find holds only until the next new property. The setters therefore write through it at once.
    return found != values.end() ? *found : values.emplace_back(Value{.property = std::string(resolved)});
}

}  // namespace Engine
