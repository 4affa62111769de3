/*
 * Fills assets from their stored forms. Most JSON assets are first read into a Stored record,
 * whose Describe names the JSON fields, and are then checked and copied into the asset; a timeline
 * is read directly into its own fields. References to other assets go through the caller's
 * AssetFinder. Malformed input throws, while an asset that cannot be found is logged and becomes
 * null. Controllers, timelines and meshes are filled step by step, so a fault can leave them
 * partly filled.
 */
#include "runtime/bundle/AssetReaders.h"

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>
#include <utility>

#include "runtime/animation/AnimatorController.h"
#include "runtime/animation/Timeline.h"
#include "runtime/core/JsonReader.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/Texture.h"

namespace runtime {
namespace {

// Adds a description but no data to its base, so ReadClip can copy these keys into plain
// ObjectKeys without losing anything. The stored form [TIME, {"asset": "step"}] gives the fields
// in the order described here.
struct StoredObjectKey : AnimationClip::ObjectKey {
    static void Describe(TypeInfo<StoredObjectKey>& info) {
        info.Name("NativeEngine.StoredObjectKey")
            .Field("time", &StoredObjectKey::time)
            .Field("object", &StoredObjectKey::object);
    }
};

struct StoredCurve {
    std::string path, type, property;
    std::vector<CurveKey> keys;
    std::vector<StoredObjectKey> objects;

    static void Describe(TypeInfo<StoredCurve>& info) {
        info.Name("NativeEngine.StoredCurve")
            .Field("path", &StoredCurve::path)
            .Field("type", &StoredCurve::type)
            .Field("property", &StoredCurve::property)
            .Field("keys", &StoredCurve::keys)
            .Field("objects", &StoredCurve::objects);
    }
};

// The initial values apply to fields that the JSON leaves out, here and in the other records.
struct StoredClip {
    WrapMode wrapMode = WrapMode::Default;
    float frameRate = 60;
    std::vector<StoredCurve> curves;

    static void Describe(TypeInfo<StoredClip>& info) {
        info.Name("NativeEngine.StoredClip")
            .Field("wrapMode", &StoredClip::wrapMode)
            .Field("frameRate", &StoredClip::frameRate)
            .Field("curves", &StoredClip::curves);
    }
};

struct StoredTransition : AnimatorController::Transition {
    static void Describe(TypeInfo<StoredTransition>& info) {
        info.Name("NativeEngine.StoredTransition")
            .Field("to", &StoredTransition::to)
            .Field("parameter", &StoredTransition::parameter)
            .Field("value", &StoredTransition::value)
            .Field("atEnd", &StoredTransition::atEnd);
    }
};

// Behaviours are stored as type names. ReadController creates an object for each.
struct StoredState {
    std::string name;
    Ref<AnimationClip> clip;
    float speed = 1;
    std::vector<StoredTransition> transitions;
    std::vector<std::string> behaviours;

    static void Describe(TypeInfo<StoredState>& info) {
        info.Name("NativeEngine.StoredState")
            .Field("name", &StoredState::name)
            .Field("clip", &StoredState::clip)
            .Field("speed", &StoredState::speed)
            .Field("transitions", &StoredState::transitions)
            .Field("behaviours", &StoredState::behaviours);
    }
};

struct StoredLayer {
    std::vector<StoredState> states;
    float weight = 1;

    static void Describe(TypeInfo<StoredLayer>& info) {
        info.Name("NativeEngine.StoredLayer")
            .Field("states", &StoredLayer::states)
            .Field("weight", &StoredLayer::weight);
    }
};

struct StoredParameter : AnimatorController::Parameter {
    static void Describe(TypeInfo<StoredParameter>& info) {
        info.Name("NativeEngine.StoredParameter")
            .Field("name", &StoredParameter::name)
            .Field("value", &StoredParameter::value);
    }
};

struct StoredController {
    std::vector<StoredParameter> parameters;
    std::vector<StoredLayer> layers;

    static void Describe(TypeInfo<StoredController>& info) {
        info.Name("NativeEngine.StoredController")
            .Field("parameters", &StoredController::parameters)
            .Field("layers", &StoredController::layers);
    }
};

struct StoredOverride {
    std::string original;
    Ref<AnimationClip> clip;

    static void Describe(TypeInfo<StoredOverride>& info) {
        info.Name("NativeEngine.StoredOverride")
            .Field("original", &StoredOverride::original)
            .Field("clip", &StoredOverride::clip);
    }
};

struct StoredOverrideController {
    Ref<AnimatorController> base;
    std::vector<StoredOverride> clips;

    static void Describe(TypeInfo<StoredOverrideController>& info) {
        info.Name("NativeEngine.StoredOverrideController")
            .Field("base", &StoredOverrideController::base)
            .Field("clips", &StoredOverrideController::clips);
    }
};

struct StoredSprite {
    Ref<Texture2D> texture;
    Rect rect;
    Vec2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

    static void Describe(TypeInfo<StoredSprite>& info) {
        info.Name("NativeEngine.StoredSprite")
            .Field("texture", &StoredSprite::texture)
            .Field("rect", &StoredSprite::rect)
            .Field("pivot", &StoredSprite::pivot)
            .Field("pixelsPerUnit", &StoredSprite::pixelsPerUnit);
    }
};

// Makes a reader that accepts only {"asset": NAME} as a reference, with no further keys. The
// reader keeps a reference to `findAsset`, which must therefore outlive it.
JsonReader ReaderOf(const AssetFinder& findAsset) {
    return JsonReader([&findAsset](const nlohmann::json& reference, const Type&, const std::string& where) {
        const auto name = reference.find("asset");
        if (name == reference.end() || !name->is_string() || reference.size() != 1) {
            throw ParseError(where + " should name an asset");
        }
        Object* asset = findAsset(name->get<std::string>());
        // Not a ParseError, so that the rest of the asset still loads. A reader that cannot do
        // without the object checks for null itself, as ReadSprite does for its texture.
        if (asset == nullptr) {
            Log::Error(where + ": no open bundle has the asset " + name->get<std::string>());
        }
        return asset;
    });
}

// `owner` is not modified. Its name tells error messages where the fault is.
template <class Record>
Record ReadRecord(std::string_view text, const Object& owner, const AssetFinder& findAsset) {
    Record record;
    ReaderOf(findAsset).Read(ParseJson(text), TypeOf<Record>(), &record, owner.Name());
    return record;
}

const Type& ObjectTypeNamed(const std::string& name) {
    const Type* type = Types::Find(name);
    if (type == nullptr || type->GetKind() != Type::Kind::Object) {
        throw ParseError("There is no type of object \"" + name + "\"");
    }
    return *type;
}

StateBehaviour* MakeStateBehaviour(const std::string& name) {
    const Type& type = ObjectTypeNamed(name);
    // Checked before the object is made, because the static_cast below is valid only for a
    // StateBehaviour.
    if (!type.Is(TypeOf<StateBehaviour>())) {
        throw ParseError(name + " is not a state behaviour");
    }
    return static_cast<StateBehaviour*>(type.MakeObject());
}

/// Takes a count and that many elements from the front of `bytes`.
template <class Element>
std::vector<Element> TakeArray(std::span<const uint8_t>& bytes) {
    // Cuts `size` bytes off the front: `bytes` moves on to the remainder, and the part before it
    // is returned.
    const auto take = [&bytes](uint64_t size) {
        if (size > bytes.size()) {
            throw ParseError("The mesh is cut short");
        }
        return std::exchange(bytes, bytes.subspan(size)).first(size);
    };
    uint32_t count = 0;
    std::memcpy(&count, take(sizeof count).data(), sizeof count);
    // The product is computed in 64 bits, so a large count cannot wrap around to a small size. The
    // size is also checked here before the vector is allocated. For two Vec3, 4 bytes of count and
    // then 24 bytes of elements are taken.
    const std::span<const uint8_t> stored = take(uint64_t{count} * sizeof(Element));
    std::vector<Element> elements(count);
    // The bytes are copied unchanged, so the element's memory layout must equal the stored one.
    std::copy(stored.begin(), stored.end(), reinterpret_cast<uint8_t*>(elements.data()));
    return elements;
}

}  // namespace

void ReadClip(std::string_view text, AnimationClip& clip, const AssetFinder& findAsset) {
    StoredClip stored = ReadRecord<StoredClip>(text, clip, findAsset);
    std::vector<AnimationClip::Binding> bindings;
    for (StoredCurve& curve : stored.curves) {
        // Keys with equal times are accepted.
        if (!std::ranges::is_sorted(curve.objects, {}, &StoredObjectKey::time)) {
            throw ParseError("The objects of " + curve.property + " are not in the order of their times");
        }
        bindings.push_back({curve.path,
                            &ObjectTypeNamed(curve.type),
                            curve.property,
                            AnimationCurve(std::move(curve.keys)),
                            {curve.objects.begin(), curve.objects.end()}});
    }
    // The clip is not touched before this point, so a fault in one of the curves leaves it as it
    // was.
    clip.wrapMode = stored.wrapMode;
    clip.frameRate = stored.frameRate;
    clip.SetCurves(std::move(bindings));
}

void ReadController(std::string_view text, AnimatorController& controller, const AssetFinder& findAsset,
                    std::vector<Ref<Object>>& created) {
    const StoredController stored = ReadRecord<StoredController>(text, controller, findAsset);
    controller.parameters.assign(stored.parameters.begin(), stored.parameters.end());
    for (const StoredLayer& storedLayer : stored.layers) {
        // Layers are appended, whereas the parameters above are replaced, so the controller should
        // arrive without layers.
        AnimatorController::Layer& layer = controller.layers.emplace_back();
        layer.weight = storedLayer.weight;
        for (const StoredState& state : storedLayer.states) {
            layer.states.push_back(
                {state.name, state.clip, state.speed, {state.transitions.begin(), state.transitions.end()}, {}});
            for (const std::string& name : state.behaviours) {
                StateBehaviour* behaviour = MakeStateBehaviour(name);
                // Recorded at once, so that the caller still holds the behaviours made so far if a
                // later name is refused.
                created.emplace_back(behaviour);
                layer.states.back().behaviours.emplace_back(behaviour);
            }
        }
    }
    // Comes after all layers are complete, because a transition may name a state that follows its
    // own, as "to": 1 does in the first state.
    controller.Check();
}

void ReadOverrideController(std::string_view text, AnimatorOverrideController& controller,
                            const AssetFinder& findAsset) {
    const auto stored = ReadRecord<StoredOverrideController>(text, controller, findAsset);
    // A base that was not found is null here, so it stops the load instead of only being logged.
    if (!stored.base || stored.base == &controller) {
        throw ParseError("An override controller needs another controller as its base");
    }
    // The base has to be set first, because the replacements apply to the clips copied from it.
    controller.SetBase(*stored.base);
    for (const StoredOverride& replacement : stored.clips) {
        controller.SetClip(replacement.original, replacement.clip.Get());
    }
}

void ReadTimeline(std::string_view text, Timeline& timeline, const AssetFinder& findAsset,
                  std::vector<Ref<Object>>& created) {
    // In a timeline, the value of "clip" defines a new object in place instead of naming an asset.
    // Inside its "fields", references name assets again, which is why those are read by a second
    // reader.
    const JsonReader reader([&](const nlohmann::json& source, const Type&, const std::string& where) {
        const auto type = source.find("type"), fields = source.find("fields");
        // The number of keys must match exactly, so a misspelt key is refused: {"type": ...,
        // "field": ...} has two keys, but without "fields" only one is allowed.
        if (type == source.end() || !type->is_string() || source.size() != (fields == source.end() ? 1u : 2u)) {
            throw ParseError(where + " should have a type and fields");
        }
        // The reader refuses an object that is not a timeline clip.
        Object* clip = created.emplace_back(ObjectTypeNamed(type->get<std::string>()).MakeObject()).Get();
        // The clip is already in `created`, so the caller holds it even if its fields are faulty.
        // ExactType gives the fields of the derived type that was just made.
        if (fields != source.end()) {
            ReaderOf(findAsset).Read(*fields, clip->ExactType(), clip, where);
        }
        return clip;
    });
    reader.Read(ParseJson(text), TypeOf<Timeline>(), &timeline, timeline.Name());
}

void ReadSprite(std::string_view text, Sprite& sprite, const AssetFinder& findAsset) {
    const auto stored = ReadRecord<StoredSprite>(text, sprite, findAsset);
    // Written as a negated comparison so that NaN is refused as well.
    if (!stored.texture || !(stored.pixelsPerUnit > 0)) {
        throw ParseError("A sprite needs a texture and a positive number of pixels per unit");
    }
    const Rect whole{0, 0, static_cast<float>(stored.texture->Width()), static_cast<float>(stored.texture->Height())};
    sprite.texture = stored.texture;
    // A rectangle equal to the default one counts as absent. A texture of 64 by 96 pixels then
    // gives {0, 0, 64, 96}.
    sprite.rect = stored.rect == Rect() ? whole : stored.rect;
    sprite.pivot = stored.pivot;
    sprite.pixelsPerUnit = stored.pixelsPerUnit;
}

void ReadMesh(std::span<const uint8_t> bytes, Mesh& mesh) {
    // These sizes match the stored elements: 3 floats, 4 indexes with 4 weights, and 16 floats.
    // Padding in one of the types would shift everything read after it.
    static_assert(sizeof(Vec3) == 12 && sizeof(BoneWeight) == 32 && sizeof(Mat4) == 64, "Elements are copied whole");
    // The calls must stay in the order of the stored arrays, since each TakeArray continues where
    // the previous one ended. An absent channel still takes its 4 bytes of count.
    mesh.SetPositions(TakeArray<Vec3>(bytes));
    mesh.SetNormals(TakeArray<Vec3>(bytes));
    mesh.SetTangents(TakeArray<Vec4>(bytes));
    mesh.SetColors(TakeArray<Color>(bytes));
    for (int set = 0; set < 3; ++set) {
        mesh.SetUvs(set, TakeArray<Vec2>(bytes));
    }
    mesh.SetBoneWeights(TakeArray<BoneWeight>(bytes));
    mesh.SetBindPoses(TakeArray<Mat4>(bytes));
    mesh.SetTriangles(TakeArray<uint32_t>(bytes));
    // Left-over bytes mean that the data does not have the expected layout, even though each array
    // fitted.
    if (!bytes.empty()) {
        throw ParseError("The mesh has bytes after its triangles");
    }
}

}  // namespace runtime
