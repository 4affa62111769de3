#pragma once

#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "runtime/graphics/Shader.h"
#include "runtime/graphics/Texture.h"

namespace runtime {

/// Values of shader properties, by `Shader::Id`. Every material has one, and a renderer may have one that overrides its
/// material. Writes to the id -1 are ignored, and it reads as missing.
class PropertyBlock {
public:
    /// Scale and offset are also read and written as the vector "X_ST" of the texture X.
    struct TextureSlot {
        Ref<Texture> texture;
        Vec2 scale{1, 1};
        Vec2 offset;
        bool operator==(const TextureSlot&) const = default;
    };
    using Data = std::variant<float, Vec4, Mat4, TextureSlot, std::vector<float>, std::vector<Vec4>, std::vector<Mat4>>;

    void SetFloat(int32_t id, float value) { Set(id, value); }
    void SetVector(int32_t id, Vec4 value);
    void SetColor(int32_t id, Color value) { SetVector(id, Vec4(value)); }
    void SetMatrix(int32_t id, const Mat4& value) { Set(id, value); }
    void SetTexture(int32_t id, Texture* texture);
    void SetTextureScale(int32_t id, Vec2 scale);
    void SetTextureOffset(int32_t id, Vec2 offset);
    // Arrays are copied.
    void SetFloats(int32_t id, std::span<const float> values);
    void SetVectors(int32_t id, std::span<const Vec4> values);
    void SetMatrices(int32_t id, std::span<const Mat4> values);

    /// Sets every value that the other block has.
    void SetAll(const PropertyBlock& other);

    /// The value of the property, or null if it was not set.
    const Data* Find(int32_t id) const;
    template <class T>
    const T* Find(int32_t id) const {
        const Data* data = Find(id);
        return data != nullptr ? std::get_if<T>(data) : nullptr;
    }
    void Clear() { entries_.clear(); }
    bool Empty() const { return entries_.empty(); }
    const std::vector<std::pair<int32_t, Data>>& Entries() const { return entries_; }
    bool operator==(const PropertyBlock&) const = default;

private:
    /// Returns the entry, creating it if necessary, or null for an invalid id.
    Data* Entry(int32_t id);
    template <class T>
    void Set(int32_t id, const T& value) {
        if (Data* data = Entry(id)) {
            *data = value;
        }
    }
    template <class T>
    void SetArray(int32_t id, std::span<const T> values);
    TextureSlot* Slot(int32_t id);

    std::vector<std::pair<int32_t, Data>> entries_;  // Sorted by id.
};

/// A shader with values for its properties. Values of properties that the shader lacks can still be read back.
class Material final : public Object {
public:
    explicit Material(runtime::Shader* shader = nullptr);  // Null selects the stand-in shader.
    explicit Material(const Material& other);
    /// A new material with the same shader, values, keywords and queue.
    Material* Copy() const { return Make<Material>(*this); }
    void CopyFrom(const Material& other);

    runtime::Shader* Shader() const { return shader_.Get(); }
    /// Keeps the property values and resets the queue to the shader's.
    void SetShader(runtime::Shader* shader);

    PropertyBlock& Values() { return values_; }
    const PropertyBlock& Values() const { return values_; }

    /// True for the shader's own properties and for those that loaded materials have added to it.
    bool Has(int32_t id) const;
    /// Adds every property that this material sets to its shader. Loaders call it after filling a material from data.
    void AddPropertiesToShader() const;
    // A property that is not set reads as the shader's default, or else as zero, identity or null.
    float Float(int32_t id) const;
    Vec4 Vector(int32_t id) const;
    runtime::Color GetColor(int32_t id) const;
    Mat4 Matrix(int32_t id) const;
    Texture* GetTexture(int32_t id) const;
    Vec2 TextureScale(int32_t id) const;
    Vec2 TextureOffset(int32_t id) const;
    // These access "_Color" and "_MainTex".
    runtime::Color Color() const;
    void SetColor(runtime::Color color);
    Texture* MainTexture() const;
    void SetMainTexture(Texture* texture);

    int32_t Queue() const { return queue_; }
    void SetQueue(int32_t queue) { queue_ = queue; }

    bool Keyword(std::string_view name) const { return keywords_.contains(name); }
    void SetKeyword(const std::string& name, bool on);
    /// The enabled keywords.
    const std::set<std::string, std::less<>>& Keywords() const { return keywords_; }

    int32_t PassCount() const;
    int32_t FindPass(std::string_view name) const;  // Returns -1 if there is no such pass.
    // A pass is disabled by its name or by its tag.
    bool PassEnabled(std::string_view name) const { return !disabledPasses_.contains(name); }
    bool PassEnabled(const ShaderPass& pass) const {
        return disabledPasses_.empty() || (PassEnabled(pass.name) && PassEnabled(pass.tag));
    }
    void SetPassEnabled(std::string_view name, bool enabled);

    static void Describe(TypeInfo<Material>& type);

private:
    friend class Renderer;

    Ref<runtime::Shader> shader_;
    PropertyBlock values_;
    std::set<std::string, std::less<>> keywords_;
    std::set<std::string, std::less<>> disabledPasses_;
    int32_t queue_ = 2000;
    int32_t owner_ = 0;  // The id of the renderer whose own copy this is.
};

extern template const Type& TypeOf<Material>();

}  // namespace runtime
