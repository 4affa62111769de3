// The part of Camera that collects, sorts, lights and draws the scene.

#include <algorithm>
#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/DrawList.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {
namespace {

/// The arguments of a `DrawMesh` call. It is drawn in one frame, but each time that frame is rendered.
struct Extra {
    // DrawMesh creates these entries, Collect turns them into draw items, and RenderAll marks and
    // removes them.
    Ref<Mesh> mesh;
    Mat4 matrix;
    Ref<Material> material;
    int32_t layer;
    Ref<Camera> onlyFor;
    // Is set when the call is stored, so that a call for one camera does not turn into a call for
    // all if its reference no longer leads to a camera.
    bool forAll;
    int32_t drawnIn = -1;  // the frame, once it has been drawn
};
std::vector<Extra>& Extras() {
    static std::vector<Extra>& extras = *new std::vector<Extra>;
    return extras;
}

/// The outermost enabled sorting group that contains the renderer, or null.
SortingGroup* GroupOf(const Renderer& renderer, const std::unordered_map<int32_t, SortingGroup*>& groups) {
    // The walk goes on to the root and a later match replaces an earlier one. If both a node and
    // its grandparent have a group, the grandparent's wins.
    SortingGroup* group = nullptr;
    if (!groups.empty()) {
        for (const Node* node = &renderer.GetNode(); node != nullptr; node = node->Parent()) {
            const auto found = groups.find(node->Id());
            if (found != groups.end()) {
                group = found->second;
            }
        }
    }
    return group;
}

/// An enabled light, prepared for one render.
struct ActiveLight {
    LightSet::Entry light;
    float brightness = 0;
    uint32_t mask = 0;
    bool directional = false;

    /// Returns 0 if the light does not reach the sphere around the point.
    float StrengthAt(Vec3 point, float radius) const {
        // A directional light has no position to measure from, so it counts in full and the radius
        // is not read.
        if (directional) {
            return brightness;
        }
        const Vec3 position{light.position.x, light.position.y, light.position.z};
        // Measures to the surface of the sphere, and 0 if the light is inside it. With brightness
        // 2, range 10, a centre 7 away and radius 2, the distance is 5 and the strength 2 * (1 -
        // 0.5) = 1.
        const float distance = std::max(Length(point - position) - radius, 0.0f);
        return distance < light.range ? brightness * (1 - distance / light.range) : 0;
    }
};

void FindLights(const std::vector<Light*>& lights, std::vector<ActiveLight>& activeLights) {
    activeLights.clear();
    for (const Light* light : lights) {
        // The strongest colour channel stands for the whole light, so a pure blue light ranks like
        // a white one of equal intensity.
        const float brightness = light->intensity * std::max({light->color.r, light->color.g, light->color.b});
        // The negated comparison also drops a brightness that is not a number, which would break
        // the sorted order in FillLights.
        if (light->cullingMask == 0 || !(brightness > 0)) {
            continue;
        }
        ActiveLight& one = activeLights.emplace_back();
        one.brightness = brightness;
        one.mask = light->cullingMask;
        one.directional = light->kind == Light::Kind::Directional;
        const Vec3 forward = light->Transform().Forward();
        const Vec3 position = light->Transform().Position();
        // The fourth value tells the kinds apart: 0 goes with the direction towards a directional
        // light, 1 with a position.
        one.light.position =
            one.directional ? Vec4{-forward.x, -forward.y, -forward.z, 0} : Vec4{position.x, position.y, position.z, 1};
        one.light.color = light->color * light->intensity;
        one.light.range = light->range;
        one.light.direction = forward;
        if (light->kind == Light::Kind::Spot) {
            // The cosine is that of half the cone's angle: a spotAngle of 60 gives cos 30°, about
            // 0.87.
            one.light.spotCosine = std::cos(light->spotAngle * 0.5f * kDegToRad);
        }
    }
}

/// Fills the set with the lights that reach the item, the strongest first.
void FillLights(const std::vector<ActiveLight>& activeLights, const DrawItem& item, LightSet& set) {
    static std::vector<float>& strengths = *new std::vector<float>;  // It is parallel to `set.lights`.
    set.lights.clear();
    strengths.clear();
    // Items from DrawMesh have no renderer and thus no node, so they carry the layer themselves.
    const int32_t layer = item.renderer != nullptr ? item.renderer->GetNode().Layer() : item.layer;
    // Negative means not yet computed. The bounds are needed only once a light with a position
    // passes the mask test, and then they serve all further lights of this item.
    float radius = -1;
    for (const ActiveLight& one : activeLights) {
        if ((one.mask >> layer & 1) == 0) {
            continue;
        }
        if (!one.directional && radius < 0) {
            // Bones move the vertices away from what the mesh's own bounds and the world matrix
            // describe, so a posed item asks its renderer instead.
            const bool posed = !item.bones.empty();
            radius =
                Length((posed ? item.renderer->WorldBounds() : Transformed(item.world, item.mesh->Bounds())).extents);
        }
        const float strength = one.StrengthAt(item.center, radius);
        if (strength > 0) {
            // The strengths are in descending order, and an equal one goes behind those already
            // there. With 3 and 1 in the list, another 3 goes to index 1, so lights of equal
            // strength keep the order of activeLights.
            const auto at = std::ranges::upper_bound(strengths, strength, std::greater<>());
            set.lights.insert(set.lights.begin() + (at - strengths.begin()), one.light);
            strengths.insert(at, strength);
        }
    }
}

}  // namespace

// Only stores the call. Nothing is drawn until a camera collects its scene, and a null mesh or
// material is ignored.
void DrawMesh(Mesh* mesh, const Mat4& matrix, Material* material, int32_t layer, Camera* onlyFor) {
    if (mesh != nullptr && material != nullptr) {
        // The layer is clamped because it becomes a shift count for 32-bit masks, where 32 or more
        // would be undefined.
        Extras().push_back({mesh, matrix, material, std::clamp(layer, 0, 31), onlyFor, onlyFor == nullptr});
    }
}

void Camera::RenderAll(bool withScreen) {
    const int32_t frame = Time::FrameNumber();
    // Drops what was drawn in an earlier frame. Entries marked in frame 7 survive a second
    // RenderAll in frame 7 and go at the first one in frame 8. Entries with -1 have not been
    // through a RenderAll yet and stay.
    std::erase_if(Extras(), [frame](const Extra& extra) { return extra.drawnIn >= 0 && extra.drawnIn != frame; });
    static std::vector<Camera*>& cameras = *new std::vector<Camera*>;  // A copy, because handlers may disable cameras.
    cameras = AllEnabled();
    std::ranges::sort(cameras, Before);
    for (Camera* camera : cameras) {
        // A handler of an earlier camera may have destroyed or disabled this one, so its life is
        // checked before the pointer is used.
        if (Object::LifeOf(camera).alive && camera->ActiveAndEnabled() && (withScreen || camera->Target() != nullptr)) {
            LifeCycle::Guard(*camera, [camera] { camera->Render(); });
        }
    }
    // Marking waits until all cameras are done and covers each entry, even one that no camera has
    // drawn, so that none stays in the list for good.
    for (Extra& extra : Extras()) {
        extra.drawnIn = frame;
    }
}

// Fills `items` and `order` in step, so that until the sort order[i] belongs to items[i]. The sort
// at the end breaks this link, and from then on only the index inside an entry leads to its item.
void Camera::Collect(DrawList& list) {
    const auto sees = [this](int32_t layer) { return (cullingMask >> layer & 1) != 0; };
    const bool seesAll = cullingMask == UINT32_MAX;  // Then the nodes are not read, which saves memory traffic.

    const std::vector<Renderer*>& enabled = Renderer::AllEnabled();
    const bool notify =
        std::ranges::any_of(enabled, [](const Renderer* renderer) { return renderer->beforeDraw_ != nullptr; });
    if (notify) {  // The renderers are collected first, because a handler may disable, add or destroy renderers.
        std::ranges::copy_if(enabled, std::back_inserter(list.renderers),
                             [&](const Renderer* renderer) { return sees(renderer->GetNode().Layer()); });
        for (Renderer* renderer : list.renderers) {
            // Both conditions are checked again for each renderer, because the handlers before it
            // may have changed them.
            if (renderer->beforeDraw_ != nullptr && renderer->ActiveAndEnabled()) {
                LifeCycle::Guard(*renderer, [&] { (*renderer->beforeDraw_)(*renderer, *this); });
            }
        }
    }

    // Is read after the handlers have run, so a handler that moves the camera affects the sorting
    // of this same render.
    const Vec3 eye = Transform().Position();
    const Vec3 axis = Transform().Forward();
    // An orthographic camera sorts by depth along its axis, a perspective one by straight
    // distance. For an eye at the origin looking along z, the point (3, 0, 4) is at 4 or at 5.
    const auto distanceOf = [&](Vec3 point) { return orthographic ? Dot(point - eye, axis) : Length(point - eye); };
    const auto& groups = SortingGroup::AllEnabled();
    for (const auto& [node, group] : groups) {
        // Starts above any queue, so that the minimum taken over the members below is right.
        group->queue_ = INT32_MAX;
    }
    for (Renderer* renderer : notify ? list.renderers : enabled) {
        Material* material = renderer->SharedMaterial();
        // With handlers, the layers were already tested when the renderers were copied.
        if (material == nullptr || !renderer->ActiveAndEnabled() ||
            (!notify && !seesAll && !sees(renderer->GetNode().Layer()))) {
            continue;
        }
        DrawItem& item = list.items.emplace_back();
        renderer->FillDrawItem(item);
        if (item.mesh == nullptr) {
            // The item must go again, or `items` and `order` would no longer match by index.
            list.items.pop_back();
            continue;
        }
        const int32_t queue = material->Queue();
        item.renderer = renderer;
        item.material = material;
        list.order.push_back({DrawList::OrderKey(renderer->SortingLayer(), renderer->SortingOrder(), queue),
                              DrawList::DepthKey(distanceOf(item.center) + renderer->sortingFudge, queue,
                                                 static_cast<uint32_t>(renderer->Id())),
                              static_cast<int32_t>(list.order.size())});
        if (!groups.empty()) {
            const DrawList::Entry& entry = list.order.back();
            SortingGroup* group = GroupOf(*renderer, groups);
            // Keeps the item's own keys, because the next loop replaces those in `order` with the
            // group's. Renderers outside a group are added as well, with null, to keep the indexes
            // equal.
            list.inGroups.push_back({group, entry.orderKey, entry.depthKey});
            if (group != nullptr) {
                group->queue_ = std::min(group->queue_, queue);
            }
        }
    }
    // This needs a second pass, since a group's lowest queue is known only after its last member.
    // All members then get identical keys, which places the group among the other objects as one
    // unit.
    for (std::size_t i = 0; i < list.inGroups.size(); ++i) {
        if (const SortingGroup* group = list.inGroups[i].group) {
            list.order[i].orderKey = DrawList::OrderKey(group->sortingLayer, group->sortingOrder, group->queue_);
            list.order[i].depthKey = DrawList::DepthKey(distanceOf(group->Transform().Position()), group->queue_,
                                                        static_cast<uint32_t>(group->Id()));
        }
    }

    uint32_t id = 0x80000000U;  // These ids sort after those of renderers.
    for (const Extra& extra : Extras()) {
        if (extra.mesh && extra.material && sees(extra.layer) && (extra.forAll || extra.onlyFor == this)) {
            DrawItem& item = list.items.emplace_back();
            item.mesh = extra.mesh.Get();
            item.material = extra.material.Get();
            item.world = extra.matrix;
            item.layer = extra.layer;
            item.center = extra.matrix.AffinePoint(item.mesh->Bounds().center);
            const int32_t queue = item.material->Queue();
            list.order.push_back({DrawList::OrderKey(kDefaultSortingLayer, 0, queue),
                                  DrawList::DepthKey(distanceOf(item.center), queue, id++),
                                  static_cast<int32_t>(list.order.size())});
        }
    }
    // Adds entries for the DrawMesh items, which belong to no group, so that the list matches
    // `items` again.
    list.inGroups.resize(groups.empty() ? 0 : list.items.size());
    list.Sort();
}

void Camera::DrawScene(RenderTexture* target, Rect pixels, const ChoosePass& replacement) {
    const DrawList::Lease lease(*this);
    DrawList& list = *lease;
    // Collecting runs the beforeDraw_ handlers, which may render another camera. It therefore
    // comes before the device gets this view and before the shared light lists are filled.
    Collect(list);

    GraphicsDevice& device = GraphicsDevice::Current();
    if (device.batching && !replacement && !orthographic) {  // The surfaces of a flat scene share their depth.
        list.GroupSolids();
    }
    runtime::View view;
    view.target = target;
    view.pixels = pixels;
    view.view = View();
    view.projection = Projection();
    view.eye = Transform().Position();
    view.alwaysWritesDepth = alwaysWritesDepth;
    view.nearClip = nearClip;
    view.farClip = farClip;
    device.Begin(view);
    if (clearFlags != ClearFlags::Nothing) {
        // Depth is cleared in each of these modes and colour in all but Depth. SkyBox clears
        // colour too, so the background shows if there is no sky material.
        device.Clear(clearFlags != ClearFlags::Depth, true, background);
    }

    const auto passesOf = [&replacement](const Material& material) -> std::span<const ShaderPass> {
        if (replacement) {
            // The batcher keeps the address of the pass, so the pass must live until the final
            // flush.
            const ShaderPass* pass = replacement(material);
            return {pass, pass != nullptr ? 1U : 0U};
        }
        return (material.Shader() != nullptr ? material.Shader() : Shader::StandIn())->Passes();
    };

    Material* skyMaterial = RenderSettings::Current().skyBox.Get();
    if (clearFlags == ClearFlags::SkyBox && skyMaterial != nullptr && !replacement) {
        DrawItem sky;
        sky.mesh = Mesh::Primitive(Mesh::Kind::Cube);
        sky.material = skyMaterial;
        const float size = nearClip + farClip;  // The faces of the cube lie between the two clip planes.
        sky.world = Trs(view.eye, kNoRotation, {size, size, size});
        for (const ShaderPass& pass : passesOf(*skyMaterial)) {
            if (skyMaterial->PassEnabled(pass)) {
                // The sky item is a local variable, so it must not wait in a batch. Passing false
                // makes the batcher draw it at once.
                list.batcher.Draw(sky, pass, nullptr, false);
            }
        }
    }
    static std::vector<ActiveLight>& activeLights = *new std::vector<ActiveLight>;
    static LightSet& lights = *new LightSet;
    FindLights(Light::AllEnabled(), activeLights);
    // Draws the passes that opaque items have put off. It runs before a transparent item and once
    // at the end.
    const auto drawWaiting = [&] {
        for (const auto& [index, pass] : list.afterOpaque) {
            list.batcher.Draw(list.items[index], *pass, nullptr, device.batching);
        }
        list.afterOpaque.clear();
    };
    const Material* material = nullptr;  // The material of the last item, whose passes are these.
    std::span<const ShaderPass> passes;
    bool lit = false;
    const ShaderPass* onlyPass = nullptr;  // Set if each item with this material is drawn at once by one unlit pass.
    for (const DrawList::Entry& entry : list.order) {
        const DrawItem& item = list.items[entry.item];
        // Skipping drawWaiting is right here: the previous item had the same material and so the
        // same queue, and has already emptied the list if it was transparent.
        if (item.material == material && onlyPass != nullptr) {  // Such as in a long run of sprites.
            list.batcher.Draw(item, *onlyPass, nullptr, device.batching);
            continue;
        }
        const bool opaque = item.material->Queue() < DrawList::kTransparentQueue;
        if (!opaque) {
            drawWaiting();
        }
        // Passes are looked up once for a run of items with one material, so a replacement is not
        // asked for each item.
        if (item.material != material) {
            material = item.material;
            passes = passesOf(*material);
            lit = std::ranges::any_of(passes, &ShaderPass::lit);
            const bool simple = passes.size() == 1 && !lit && !passes.front().afterOpaque;
            onlyPass = simple && (replacement || material->PassEnabled(passes.front())) ? &passes.front() : nullptr;
        }
        if (lit) {
            // The set is overwritten for the next lit item. That works because the batcher copies
            // the lights of a batch it holds back.
            FillLights(activeLights, item, lights);
        }
        for (const ShaderPass& pass : passes) {
            if (!replacement && !material->PassEnabled(pass)) {
                continue;
            }
            if (pass.afterOpaque && opaque) {
                list.afterOpaque.emplace_back(entry.item, &pass);
            } else {
                list.batcher.Draw(item, pass, lit ? &lights : nullptr, device.batching);
            }
        }
    }
    // Needed when no transparent item follows the last opaque one.
    drawWaiting();
    // The last batch is still waiting and points into `list.items`, so it must go out before the
    // lease ends.
    list.batcher.Flush();
}

}  // namespace runtime
