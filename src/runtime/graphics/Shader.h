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
enum class DepthTest { Less, Always, Greater };
struct ShaderLook;

/// One pass of a shader: a built-in program with its blend, cull and depth state.
struct ShaderPass {
    std::string name;
    std::string program;  // One of the names in BuiltInShaders.h.
    Blend blend = Blend::Off;
    Cull cull = Cull::Back;
    DepthTest depthTest = DepthTest::Less;
    bool depthWrite = true;
    bool colorWrite = true;
    bool lit = false;  // The program reads normals, lights and light maps.
    /// The program uses positions only through the world matrix and does not read tangents, so `DrawBatcher` may
    /// transform the vertices beforehand.
    bool mergeable = false;
    /// Cameras draw the pass after the opaque queues, because it darkens surfaces that may be drawn after its mesh.
    bool afterOpaque = false;
    std::string tag;              // A second name by which materials enable and disable the pass.
    mutable uint32_t handle = 0;  // The device's handle for this pass, or 0 before its first use.
};

struct ShaderProperty {
    enum class Kind { Float, Vector, Texture, Matrix };
    int32_t id = 0;
    Kind kind = Kind::Float;
    Vec4 value;  // The default value. For a texture it is the colour that is sampled while none is set.
};

/// A named shader, as materials refer to it. Every name that data may use is registered and maps to the built-in shader
/// that is most similar.
class Shader final : public Object {
public:
    /// Returns null if the name is not registered.
    static Shader* Find(std::string_view name);
    /// For an unknown name it logs an error once and returns the stand-in.
    static Shader* FindOrStandIn(std::string_view name);
    /// The magenta shader that replaces a missing one.
    static Shader* StandIn();
    /// Returns the shader of this name. A new name is registered with the built-in shader that its words suggest.
    static Shader* Register(std::string_view name);
    /// The same with a given look in place of the guess, which it also replaces if the name was registered before. The
    /// names in ShaderNames.cpp keep their looks.
    static Shader* Register(std::string_view name, const ShaderLook& look);

    /// The id of a property name. Ids start at 1 and stay the same while the process runs.
    static int32_t Id(std::string_view property);
    /// Given the id of "X_ST", which is the scale and offset of the texture X, returns the id of X. Otherwise returns
    /// 0.
    static int32_t ScaledTexture(int32_t id);

    /// The default render queue: 1000 for background, 2000 for opaque, 2450 for cutout and 3000 for transparent.
    int32_t Queue() const { return queue_; }
    const std::vector<ShaderPass>& Passes() const { return passes_; }
    const std::vector<ShaderProperty>& Properties() const { return properties_; }
    const ShaderProperty* FindProperty(int32_t id) const;
    /// Adds a property that a loaded material sets, so that `Material::Has` reports it for all materials of the shader.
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
