/*
 * Supplies the device that draw calls go to, the rules by which a call finds its properties, and
 * the drawing of a texture over a whole target. One installed device serves the process, and a
 * device that draws nothing stands in while there is none. A blit sets up a view, begins it on the
 * current device and draws a quad with the source as an override of the material's main texture.
 * The recording device keeps what it is given as data and counts the draw calls and uploaded
 * bytes, which `Present` hands over as the last frame's statistics.
 */
#include "runtime/graphics/Graphics.h"

#include <algorithm>

namespace runtime {
namespace {

/// The device that is used while none is installed. It draws nothing.
class NoDevice final : public GraphicsDevice {
public:
    std::string Name() const override { return "none"; }
    Vec2 ScreenSize() const override { return {1280, 720}; }
    void Begin(const View&) override {}
    void Clear(bool, bool, Color) override {}
    void Draw(const DrawCall&) override {}
    Image Read(RenderTexture*, int32_t, int32_t, int32_t width, int32_t height) override { return {width, height}; }
};

std::unique_ptr<GraphicsDevice>& Installed() {
    static auto& device = *new std::unique_ptr<GraphicsDevice>;  // Objects that are destroyed at exit still use it.
    return device;
}

/// A quad from -1 to 1 with uvs from 0 to 1, which covers the target under identity matrices.
Mesh* WholeTarget() {
    static Ref<Mesh>& mesh = *new Ref<Mesh>;
    if (!mesh) {
        mesh = Make<Mesh>();
        mesh->SetName("Whole target");
        mesh->SetPositions({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        mesh->SetUvs(0, std::vector<Vec4>{{0, 0, 0, 0}, {0, 1, 0, 0}, {1, 1, 0, 0}, {1, 0, 0, 0}}, 2);
        mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    }
    return mesh.Get();
}

// One material serves all plain copies, because the source comes in through the overrides of the
// call and never has to be set on the material.
Material* CopyMaterial() {
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) {
        material = Make<Material>(Shader::Find("Copy"));
    }
    return material.Get();
}

// A negative `pass` draws each enabled pass of the material in order. Otherwise exactly that pass
// is drawn, whether or not the material has it enabled.
void DrawOver(Texture* source, RenderTexture* destination, Rect pixels, Material& material, int32_t pass) {
    const Shader* shader = material.Shader();
    // This is checked before the device begins the view, so that a call that throws has drawn
    // nothing. A negative pass gets through as long as there is a shader.
    if (shader == nullptr || pass >= material.PassCount()) {
        throw ArgumentError("The material \"" + material.Name() + "\" has no pass " + std::to_string(pass) + "!");
    }
    View view;
    view.target = destination;
    view.pixels = pixels;
    // While a camera runs its image steps, the view takes over its scene, clip planes and kind of
    // projection. Elsewhere these keep the defaults of `View`.
    if (const Camera* camera = Camera::InImageSteps()) {
        view.scene = camera->Scene();
        view.nearClip = camera->nearClip;
        view.farClip = camera->farClip;
        view.orthographic = camera->orthographic;
    }
    GraphicsDevice& device = GraphicsDevice::Current();
    device.Begin(view);

    static const int32_t mainTexture = Shader::Id("_MainTex");
    static PropertyBlock& overrides = *new PropertyBlock;
    overrides.SetTexture(mainTexture, source);
    DrawCall call;
    call.mesh = WholeTarget();
    call.material = &material;
    call.overrides = &overrides;
    const std::vector<ShaderPass>& passes = shader->Passes();
    for (int32_t i = 0; i < static_cast<int32_t>(passes.size()); ++i) {
        if (pass < 0 ? material.PassEnabled(passes[i]) : i == pass) {
            call.pass = &passes[i];
            device.Draw(call);
        }
    }
    overrides.SetTexture(mainTexture, nullptr);  // Otherwise the block would keep the source loaded.
}

}  // namespace

// The overrides win over the material. The result is null if neither has the property.
const PropertyBlock::Data* DrawCall::Find(int32_t property) const {
    const PropertyBlock::Data* data = overrides != nullptr ? overrides->Find(property) : nullptr;
    return data != nullptr || material == nullptr ? data : material->Values().Find(property);
}

// An override without a texture replaces the rest of the slot but still shows the material's
// texture. So this can return a mix of both slots, which `Find` cannot.
PropertyBlock::TextureSlot DrawCall::FindTexture(int32_t property) const {
    using Slot = PropertyBlock::TextureSlot;
    const Slot* own = material != nullptr ? material->Values().Find<Slot>(property) : nullptr;
    const Slot* over = overrides != nullptr ? overrides->Find<Slot>(property) : nullptr;
    if (over == nullptr) {
        return own != nullptr ? *own : Slot();
    }
    Slot slot = *over;
    if (!slot.texture && own != nullptr) {
        slot.texture = own->texture;
    }
    return slot;
}

// A light map set as a property goes first and brings its own offset. If that offset is missing or
// not a vector, the whole map is used, with scale 1 and offset 0, and the renderer's value is
// ignored even then. The renderer counts only when no `_LightMap` slot is found.
Vec4 DrawCall::LightMapScaleOffset() const {
    static const int32_t lightMapId = Shader::Id("_LightMap"), offsetId = Shader::Id("_LightMapOffset");
    const PropertyBlock::Data* own = Find(lightMapId);
    if (own != nullptr && std::holds_alternative<PropertyBlock::TextureSlot>(*own)) {
        const PropertyBlock::Data* offset = Find(offsetId);
        const Vec4* vector = offset != nullptr ? std::get_if<Vec4>(offset) : nullptr;
        return vector != nullptr ? *vector : Vec4{1, 1, 0, 0};
    }
    return renderer != nullptr ? renderer->lightMapScaleOffset : Vec4{1, 1, 0, 0};
}

void GraphicsDevice::Present() {
    // The counters are moved and reset before the frame is shown, so whatever `ShowFrame` might
    // count belongs to the next frame.
    lastFrame_ = std::exchange(stats_, {});
    ShowFrame();
}

Vec2 GraphicsDevice::SizeOf(const RenderTexture* target) const {
    return target != nullptr ? Vec2{static_cast<float>(target->Width()), static_cast<float>(target->Height())}
                             : ScreenSize();
}

// The reference is valid only until the next `Install`, which destroys the device that was
// installed before.
GraphicsDevice& GraphicsDevice::Current() {
    static NoDevice& none = *new NoDevice;
    GraphicsDevice* device = Installed().get();
    return device != nullptr ? *device : none;
}

// Passing null goes back to the device that draws nothing.
void GraphicsDevice::Install(std::unique_ptr<GraphicsDevice> device) {
    // The handles of the old device are not valid for the new one.
    for (Object* object : ObjectTable::All()) {
        if (object == nullptr) {
            continue;
        }
        // This includes render textures, which are textures too.
        if (auto* texture = dynamic_cast<Texture*>(object)) {
            texture->ForgetHandle();
        } else if (auto* mesh = dynamic_cast<Mesh*>(object)) {
            mesh->ForgetHandle();
        } else if (auto* shader = dynamic_cast<Shader*>(object)) {
            for (const ShaderPass& pass : shader->Passes()) {
                pass.handle = 0;
            }
        }
    }
    // The old device is destroyed here, after all objects have dropped its handles.
    Installed() = std::move(device);
}

// RecordingDevice -----------------------------------------------------------------------------------------------

void RecordingDevice::Clear(bool, bool, Color) {
    ++clears;
}

// Adds one entry for each instance, as if each had been drawn alone, but counts a single draw
// call.
void RecordingDevice::Draw(const DrawCall& call) {
    Drawn entry;
    entry.view = view_;
    entry.mesh = call.mesh;
    entry.material = call.material;
    entry.color = call.color;
    entry.renderer = call.renderer;
    if (call.pass != nullptr) {
        entry.pass = call.pass->name;
    }
    if (call.lights != nullptr) {
        entry.lights = call.lights->lights;
    }
    if (call.material != nullptr) {
        entry.shader = call.material->Shader() != nullptr ? call.material->Shader()->Name() : "";
        entry.values = call.material->Values();
    }
    if (call.overrides != nullptr) {
        // The overrides are applied after the material's values, so that they win as they do in
        // `DrawCall::Find`.
        entry.values.SetAll(*call.overrides);
    }
    ++stats_.drawCalls;
    // This stays outside the loop, because instances share one upload.
    CountUploads(entry);
    // The bones of all instances lie one after another in equal parts. With 3 instances and 12
    // bones each has 4, and the last one takes those from index 8. A call without instances counts
    // as one, which has all the bones.
    const std::size_t count = std::max<std::size_t>(call.instances.size(), 1), bones = call.bones.size() / count;
    for (std::size_t i = 0; i < count; ++i) {
        drawn.push_back(entry);
        drawn.back().world = call.instances.empty() ? call.world : call.instances[i].world;
        const std::span<const Mat4> own = call.bones.subspan(i * bones, bones);
        drawn.back().bones.assign(own.begin(), own.end());
    }
}

// Works on the merged values, so a material's texture that an override has replaced is not
// counted. A changed mesh channel counts with its full size.
void RecordingDevice::CountUploads(const Drawn& call) {
    const uint32_t channels = call.mesh ? call.mesh->TakeChanged() : 0;
    for (uint32_t i = 0; i < kMeshChannelCount; ++i) {
        if (const auto channel = static_cast<MeshChannel>(i); channels & ChannelBit(channel)) {
            stats_.uploadedBytes += call.mesh->Bytes(channel).size();
        }
    }
    for (const auto& [id, data] : call.values.Entries()) {
        const auto* slot = std::get_if<PropertyBlock::TextureSlot>(&data);
        if (const auto* texture = slot != nullptr ? dynamic_cast<Texture2D*>(slot->texture.Get()) : nullptr) {
            const Texture2D::Changes& changed = texture->Changed();
            if (changed.all) {
                stats_.uploadedBytes += texture->Raw().size();
            } else {
                for (const Texture2D::Area& area : changed.areas) {
                    stats_.uploadedBytes += area.Pixels() * BlockOf(texture->Format()).bytes;
                }
            }
            // The changes are reported as uploaded only after they have been counted, so that the
            // next draw does not count them again.
            texture->OnUploaded();
        }
    }
}

Image RecordingDevice::Read(RenderTexture*, int32_t, int32_t, int32_t width, int32_t height) {
    return {width, height};
}

// Blit ----------------------------------------------------------------------------------------------------------

void Blit(Texture* source, RenderTexture* destination, Material* material, int32_t pass) {
    // The material is applied on the way into the temporary texture, and the way back is a plain
    // copy. Both inner calls have a source that differs from their destination, so the recursion
    // ends there. A null source with a null destination, which is the screen, does not take this
    // detour.
    if (source != nullptr && source == destination) {  // A texture cannot be sampled while it is the target.
        RenderTexture* between =
            RenderTexture::GetTemporary(source->Width(), source->Height(), false, source->Format());
        Blit(source, between, material, pass);
        Blit(between, destination);
        RenderTexture::ReleaseTemporary(between);
        return;
    }
    const Vec2 size = GraphicsDevice::Current().SizeOf(destination);
    DrawOver(source, destination, {0, 0, size.x, size.y}, material != nullptr ? *material : *CopyMaterial(), pass);
}

// Fills only the given area, using a plain copy. There is no detour through a temporary texture as
// in `Blit`, so the source must not be the destination.
void BlitInto(Texture* source, RenderTexture* destination, Rect pixels) {
    DrawOver(source, destination, pixels, *CopyMaterial(), -1);
}

}  // namespace runtime
