#include "runtime/graphics/Shader.h"

#include <algorithm>
#include <deque>
#include <map>
#include <unordered_map>
#include <utility>

#include "runtime/core/Log.h"
#include "runtime/graphics/BuiltInShaders.h"

namespace runtime {

template const Type& TypeOf<Shader>();
static const Described<Shader> describedShader;

/// The shaders by name, made at their first use.
class ShaderList {
public:
    static ShaderList& Get() {
        static ShaderList& list = *new ShaderList;
        return list;
    }

    Shader* Find(std::string_view name) {
        auto found = shaders_.find(name);
        if (found == shaders_.end()) {
            ShaderKind kind;
            if (!FindShaderName(name, kind)) {
                return nullptr;
            }
            found = shaders_.emplace(name, Entry{{kind}, nullptr}).first;
        }
        Entry& entry = found->second;
        if (!entry.shader) {  // The entry outlives a reset that forgets all objects.
            entry.shader = MakeShader(name, entry.look);
        }
        return entry.shader.Get();
    }

    Shader* Set(std::string_view name, const ShaderLook& look) {
        Entry& entry = shaders_[std::string(name)];
        if (std::exchange(entry.look, look) != look && entry.shader) {
            Fill(*entry.shader, look);
        }
        return Find(name);
    }

    Shader* StandIn() {
        if (!standIn_) {
            standIn_ = MakeShader("Missing", {ShaderKind::StandIn});
        }
        return standIn_.Get();
    }

private:
    struct Entry {
        ShaderLook look;
        Ref<Shader> shader;
    };

    static Shader* MakeShader(std::string_view name, const ShaderLook& look) {
        Shader* shader = Make<Shader>();
        shader->SetName(name);
        Fill(*shader, look);
        return shader;
    }

    static void Fill(Shader& shader, const ShaderLook& look) {
        BuiltInShader content = MakeBuiltIn(look);
        shader.queue_ = content.queue;
        shader.passes_ = std::move(content.passes);
        shader.properties_ = std::move(content.properties);
    }

    std::map<std::string, Entry, std::less<>> shaders_;
    Ref<Shader> standIn_;
};

namespace {

/// The numbers of the property names, for the life of the process.
struct PropertyNames {
    std::unordered_map<std::string_view, int32_t> ids;
    std::deque<std::string> names{""};  // by number; they stay where they are
    std::vector<int32_t> scaled{0};     // for "X_ST" the number of X

    static PropertyNames& Get() {
        static PropertyNames& names = *new PropertyNames;
        return names;
    }

    int32_t Id(std::string_view name) {
        const auto found = ids.find(name);
        if (found != ids.end()) {
            return found->second;
        }
        constexpr std::string_view kScale = "_ST";
        const int32_t texture =
            name.size() > kScale.size() && name.ends_with(kScale) ? Id(name.substr(0, name.size() - kScale.size())) : 0;
        const int32_t id = static_cast<int32_t>(names.size());
        ids.emplace(names.emplace_back(name), id);
        scaled.push_back(texture);
        return id;
    }
};

}  // namespace

Shader* Shader::Find(std::string_view name) {
    return ShaderList::Get().Find(name);
}

Shader* Shader::FindOrStandIn(std::string_view name) {
    if (Shader* found = Find(name)) {
        return found;
    }
    Log::ErrorOnce("The shader \"" + std::string(name) + "\" is missing!");
    return StandIn();
}

Shader* Shader::StandIn() {
    return ShaderList::Get().StandIn();
}

Shader* Shader::Register(std::string_view name) {
    Shader* found = Find(name);
    return found != nullptr ? found : ShaderList::Get().Set(name, GuessLook(name));
}

Shader* Shader::Register(std::string_view name, const ShaderLook& look) {
    ShaderKind kind;
    return FindShaderName(name, kind) ? Find(name) : ShaderList::Get().Set(name, look);
}

int32_t Shader::Id(std::string_view property) {
    return PropertyNames::Get().Id(property);
}

int32_t Shader::ScaledTexture(int32_t id) {
    const std::vector<int32_t>& scaled = PropertyNames::Get().scaled;
    return id > 0 && static_cast<std::size_t>(id) < scaled.size() ? scaled[id] : 0;
}

const ShaderProperty* Shader::FindProperty(int32_t id) const {
    const auto found = std::ranges::find(properties_, id, &ShaderProperty::id);
    return found == properties_.end() ? nullptr : &*found;
}

void Shader::AddProperty(int32_t id, ShaderProperty::Kind kind) {
    if (id > 0 && FindProperty(id) == nullptr) {
        const bool white = kind == ShaderProperty::Kind::Texture;
        properties_.push_back({id, kind, white ? Vec4(kWhite) : Vec4()});
    }
}

void Shader::Describe(TypeInfo<Shader>& type) {
    type.Name("NativeEngine.Shader");
}

}  // namespace runtime
