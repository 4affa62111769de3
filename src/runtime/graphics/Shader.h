#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Matrix.h"

namespace runtime {

enum class Blend { Off, Alpha, Premultiplied, Add, Multiply };
enum class Cull { Off, Back, Front };
enum class DepthTest { Less, Always };

/// One way of drawing within a shader: a built-in program and the fixed settings around it.
struct ShaderPass {
    std::string name;
    std::string program;  // of the device's list, see BuiltInShaders.h
    Blend blend = Blend::Off;
    Cull cull = Cull::Back;
    DepthTest depthTest = DepthTest::Less;
    bool depthWrite = true;
    bool colorWrite = true;
    bool lit = false;             // its program asks for the lights of the draw call
    std::string tag;              // a second name under which materials switch it
    mutable uint32_t handle = 0;  // the device's name for it; 0 before its first use
};

struct ShaderProperty {
    enum class Kind { Float, Vector, Texture, Matrix };
    int32_t id = 0;
    Kind kind = Kind::Float;
    Vec4 value;  // a texture's default is this colour
};

/// A way to draw, found by its name. Every name that data may use has an entry, served by the built-in program that
/// does most nearly the same.
class Shader final : public Object {
public:
    /// The shader, or null for a name outside the list.
    static Shader* Find(std::string_view name);
    /// Never null: for an unknown name, an unmistakable stand-in, and one line in the log.
    static Shader* FindOrStandIn(std::string_view name);
    /// The stand-in itself; materials without a shader draw with it.
    static Shader* StandIn();
    /// Adds the name to the list, if it is new, with the built-in shader nearest to what the name says.
    static Shader* Register(std::string_view name);

    /// The number of a property name, the same for the life of the process: from 1.
    static int32_t Id(std::string_view property);
    static const std::string& PropertyName(int32_t id);
    /// For the number of "X_ST", scale and offset of the texture X, the number of X; otherwise 0.
    static int32_t ScaledTexture(int32_t id);

    int32_t Queue() const { return queue_; }  // 1000 background, 2000 solid, 2450 cut out, 3000 transparent
    const std::vector<ShaderPass>& Passes() const { return passes_; }
    const std::vector<ShaderProperty>& Properties() const { return properties_; }
    const ShaderProperty* FindProperty(int32_t id) const;
    /// Stored materials of this shader set the property: from now on, every material of the shader has it.
    void AddProperty(int32_t id, ShaderProperty::Kind kind);

    static void Describe(TypeInfo<Shader>& type);

private:
    friend class ShaderList;

    int32_t queue_ = 2000;
    std::vector<ShaderPass> passes_;
    std::vector<ShaderProperty> properties_;
};

extern template const Type& TypeOf<Shader>();

}  // namespace runtime
