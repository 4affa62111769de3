/*
 * Stores a material's values and answers reads of them. A float or vector comes from the
 * material's own block first, then from the shader's default, and is otherwise zero. Textures and
 * matrices skip the shader's default. Scale and offset live in the texture's slot and are also
 * readable as one vector. Colours are vectors under another type.
 */
#include "runtime/graphics/Material.h"

#include <algorithm>

namespace runtime {

template const Type& TypeOf<Material>();
static const Described<Material> describedMaterial;

namespace {

// The id is looked up once, on the first call, and then kept.
int32_t ColorId() {
    static const int32_t id = Shader::Id("_Color");
    return id;
}
int32_t MainTextureId() {
    static const int32_t id = Shader::Id("_MainTex");
    return id;
}

}  // namespace

Material::Material(runtime::Shader* shader) {
    SetShader(shader);
}

// The base is constructed anew instead of copied, so the name is copied by hand. `owner_` stays 0:
// a copy belongs to no renderer.
Material::Material(const Material& other) : Object() {
    name_ = other.name_;
    CopyFrom(other);
}

// Leaves the name and `owner_` of this material as they are.
void Material::CopyFrom(const Material& other) {
    shader_ = other.shader_;
    values_ = other.values_;
    keywords_ = other.keywords_;
    disabledPasses_ = other.disabledPasses_;
    queue_ = other.queue_;
}

void Material::SetShader(runtime::Shader* shader) {
    shader_ = shader != nullptr ? shader : Shader::StandIn();
    queue_ = shader_->Queue();
}

// A vector such as "_MainTex_ST" exists if its texture does. Values that only this material holds
// do not count.
bool Material::Has(int32_t id) const {
    const int32_t texture = Shader::ScaledTexture(id);
    return shader_ && shader_->FindProperty(texture != 0 ? texture : id) != nullptr;
}

// Const because it changes the shader, not the material. Other materials with the same shader see
// the added properties too.
void Material::AddPropertiesToShader() const {
    if (!shader_) {
        return;
    }
    for (const auto& [id, data] : values_.Entries()) {
        using Kind = ShaderProperty::Kind;
        // Vectors and arrays of any type end up as `Vector`.
        shader_->AddProperty(id, std::holds_alternative<PropertyBlock::TextureSlot>(data) ? Kind::Texture
                                 : std::holds_alternative<float>(data)                    ? Kind::Float
                                 : std::holds_alternative<Mat4>(data)                     ? Kind::Matrix
                                                                                          : Kind::Vector);
    }
}

// Only a value stored as a float counts. If the id holds another type, the shader's default is
// read, whose number is in `x`.
float Material::Float(int32_t id) const {
    if (const float* value = values_.Find<float>(id)) {
        return *value;
    }
    const ShaderProperty* property = shader_ ? shader_->FindProperty(id) : nullptr;
    return property != nullptr ? property->value.x : 0;
}

Vec4 Material::Vector(int32_t id) const {
    // `ScaledTexture` gives 0 for an id that is not a scale and offset vector. A scale of (2, 2)
    // with an offset of (0.5, 0) reads as (2, 2, 0.5, 0).
    if (const int32_t texture = Shader::ScaledTexture(id)) {
        const Vec2 scale = TextureScale(texture);
        const Vec2 offset = TextureOffset(texture);
        return {scale.x, scale.y, offset.x, offset.y};
    }
    if (const Vec4* value = values_.Find<Vec4>(id)) {
        return *value;
    }
    const ShaderProperty* property = shader_ ? shader_->FindProperty(id) : nullptr;
    return property != nullptr ? property->value : Vec4();
}

runtime::Color Material::GetColor(int32_t id) const {
    const Vec4 value = Vector(id);
    return {value.x, value.y, value.z, value.w};
}

Mat4 Material::Matrix(int32_t id) const {
    const Mat4* value = values_.Find<Mat4>(id);
    return value != nullptr ? *value : kIdentity;
}

Texture* Material::GetTexture(int32_t id) const {
    const auto* slot = values_.Find<PropertyBlock::TextureSlot>(id);
    return slot != nullptr ? slot->texture.Get() : nullptr;
}

Vec2 Material::TextureScale(int32_t id) const {
    const auto* slot = values_.Find<PropertyBlock::TextureSlot>(id);
    return slot != nullptr ? slot->scale : Vec2{1, 1};
}

Vec2 Material::TextureOffset(int32_t id) const {
    const auto* slot = values_.Find<PropertyBlock::TextureSlot>(id);
    return slot != nullptr ? slot->offset : Vec2();
}

// White if neither the material nor the shader has the property, where `GetColor` would give
// transparent black.
runtime::Color Material::Color() const {
    return values_.Find(ColorId()) != nullptr || Has(ColorId()) ? GetColor(ColorId()) : kWhite;
}

void Material::SetColor(runtime::Color color) {
    values_.SetColor(ColorId(), color);
}

Texture* Material::MainTexture() const {
    return GetTexture(MainTextureId());
}

void Material::SetMainTexture(Texture* texture) {
    values_.SetTexture(MainTextureId(), texture);
}

void Material::SetKeyword(const std::string& name, bool on) {
    if (on) {
        keywords_.insert(name);
    } else {
        keywords_.erase(name);
    }
}

int32_t Material::PassCount() const {
    return shader_ ? static_cast<int32_t>(shader_->Passes().size()) : 0;
}

// If several passes share the name, the first one is found.
int32_t Material::FindPass(std::string_view name) const {
    if (shader_) {
        const std::vector<ShaderPass>& passes = shader_->Passes();
        const auto found = std::ranges::find(passes, name, &ShaderPass::name);
        if (found != passes.end()) {
            return static_cast<int32_t>(found - passes.begin());
        }
    }
    return -1;
}

// The name is not checked against the shader, so a pass can be disabled before a shader that has
// it is set.
void Material::SetPassEnabled(std::string_view name, bool enabled) {
    if (!enabled) {
        // The set owns its strings, so the view need not outlive the call.
        disabledPasses_.emplace(name);
    } else if (const auto found = disabledPasses_.find(name); found != disabledPasses_.end()) {
        disabledPasses_.erase(found);
    }
}

void Material::Describe(TypeInfo<Material>& type) {
    type.Name("NativeEngine.Material")
        .Property("name", &Material::Name, &Material::SetName)
        .Property("renderQueue", &Material::Queue, &Material::SetQueue)
        .Property("color", &Material::Color, &Material::SetColor);
}

}  // namespace runtime
