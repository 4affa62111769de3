// The list of shader names: which built-in shader serves each name that scenes, effects and widgets ask for. Further
// names come with the shader table of the data, through `Shader::Admit`.

#include <algorithm>
#include <array>
#include <string>
#include <unordered_map>

#include "runtime/core/Text.h"
#include "runtime/graphics/BuiltInShaders.h"

namespace runtime {
namespace {

struct Entry {
    const char* name;
    BuiltIn kind;
};

constexpr Entry kNames[] = {
    // Surfaces.
    {"runtime/diffuse", BuiltIn::Lit},
    {"Mobile/Diffuse", BuiltIn::Lit},
    {"runtime/diffuse_cutout", BuiltIn::LitCutout},
    {"Custom/ModelBase/NormalViewFlashAlphaTest_Specular", BuiltIn::LitCutout},
    {"lightqz/surface/diffuse", BuiltIn::Lit},
    {"lightqz/surface/cutoff", BuiltIn::LitCutout},
    {"lightqz/surface/transparent", BuiltIn::LitTransparent},
    {"lightqz/3d/normal/static/diffuse", BuiltIn::Lit},
    {"lightqz/3d/normal/static/cutout", BuiltIn::LitCutout},
    {"lightqz/3d/normal/opaque/texture", BuiltIn::Unlit},
    {"lightqz/3d/normal/transparent/texture", BuiltIn::UnlitTransparent},
    {"lightqz/specific/talo/player_flow_light_phone", BuiltIn::Character},
    {"lightqz/terrain/anim_leaf", BuiltIn::LitCutout},
    {"lightqz/terrain/ground_surface", BuiltIn::Lit},
    {"lightqz/terrain/ground_surface_custom_map", BuiltIn::Lit},
    {"lightqz/water/surface_water_flow", BuiltIn::LitTransparent},
    {"lightqz/water/water_flow", BuiltIn::LitTransparent},

    // The same in the reach of the scene's lamps.
    {"lightqz/scenelight/surface_cutout_spark", BuiltIn::LitCutout},
    {"lightqz/scenelight/surface_cutout_spark_dark", BuiltIn::LitCutout},
    {"Hidden/lightqz/scenelight/diffuse_spark", BuiltIn::Lit},
    {"Hidden/lightqz/scenelight/shadow_branch_opaque", BuiltIn::LitCutout},
    {"Hidden/lightqz/scenelight/shadow_branch_transparent", BuiltIn::LitTransparent},
    {"Hidden/scene_light/sl_diffuse", BuiltIn::LampLit},
    {"Hidden/scene_light/sl_cutout", BuiltIn::LampLitCutout},
    {"Hidden/scene_light/sl_ground_surface", BuiltIn::LampLit},
    {"Hidden/scene_light/sl_ground_surface_custom_map", BuiltIn::LampLit},

    // Many static things in one mesh.
    {"Hidden/merge/static/diffuse", BuiltIn::Lit},
    {"Hidden/merge/static/cutout", BuiltIn::LitCutout},
    {"Hidden/merge/static/opaque/texture", BuiltIn::MergedUnlit},
    {"Hidden/merge/static/transparent/texture", BuiltIn::MergedUnlitTransparent},
    {"Hidden/merge/scenelight/shadow_branch_opaque", BuiltIn::LitCutout},
    {"Hidden/merge/scenelight/shadow_branch_transparent", BuiltIn::LitTransparent},
    {"Hidden/merge/scene_light/sl_lightmap_diffuse", BuiltIn::LampLit},
    {"Hidden/merge/scene_light/sl_lightmap_cutout", BuiltIn::LampLitCutout},
    {"Hidden/merge/scene_light/sl_lightmap_transparent", BuiltIn::LitTransparent},

    // Effects.
    {"lightqz/particle/particle_add_color", BuiltIn::ParticleAdd},
    {"lightqz/particle/particle_add_color_vertex_colored", BuiltIn::ParticleAdd},
    {"lightqz/particle/particle_alpha_color", BuiltIn::ParticleAlpha},
    {"lightqz/particle/particle_alpha_color_vertex_colored", BuiltIn::ParticleAlpha},
    {"lightqz/particle/particle_uv_add", BuiltIn::ParticleAdd},
    {"lightqz/particle/particle_uv_add_vertex_colored", BuiltIn::ParticleAdd},
    {"lightqz/particle/particle_uv_alpha", BuiltIn::ParticleAlpha},
    {"lightqz/particle/particle_uv_alpha_vertex_colored", BuiltIn::ParticleAlpha},
    {"lightqz/other/trail_add", BuiltIn::ParticleAdd},
    {"lightqz/other/chain_alpha_uvanim", BuiltIn::ParticleAlpha},
    {"Hidden/merge/particle/particle_add_color", BuiltIn::MergedParticleAdd},
    {"Hidden/merge/particle/particle_add_vertex_colored", BuiltIn::MergedParticleAdd},
    {"Hidden/merge/particle/particle_alpha_color", BuiltIn::MergedParticleAlpha},
    {"Hidden/merge/particle/particle_alpha_vertex_colored", BuiltIn::MergedParticleAlpha},
    {"Hidden/merge/particle/particle_uv_add", BuiltIn::MergedParticleAdd},
    {"Hidden/merge/particle/particle_uv_add_vectex_colored", BuiltIn::MergedParticleAdd},  // spelt so in the data
    {"Hidden/merge/particle/particle_uv_alpha", BuiltIn::MergedParticleAlpha},
    {"Hidden/merge/particle/particle_uv_alpha_vectex_colored", BuiltIn::MergedParticleAlpha},
    {"Hidden/merge/particle/merge_static_add_color_billboard", BuiltIn::ParticleAdd},
    {"Hidden/merge/particle/merge_static_add_vertex_billboard", BuiltIn::ParticleAdd},
    {"hidden/textured_distortion_map", BuiltIn::UnlitTransparent},
    {"Hidden/lightqz/3d/normal/glow_sample", BuiltIn::Unlit},
    {"lightqz/2d/effect/view_mask", BuiltIn::Sprite},
    {"Skel2D/Skeleton", BuiltIn::Sprite},

    // The user interface. Those of the first group also come clipped: see `FindShaderName`.
    {"Unlit/Transparent Colored", BuiltIn::Ui},
    {"Unlit/Transparent Colored Add", BuiltIn::UiAdd},
    {"Unlit/Premultiplied Colored", BuiltIn::UiPremultiplied},
    {"Unlit/Transparent Packed", BuiltIn::UiPacked},
    {"Unlit/Transparent Masked", BuiltIn::UiMasked},
    {"Unlit/Text", BuiltIn::UiText},
    {"GUI/Text Shader", BuiltIn::UiText},
    {"Unlit/T2/Transparent Colored_T2", BuiltIn::Ui},
    {"Unlit/T2/Transparent Colored Add_T2", BuiltIn::UiAdd},
    {"Unlit/T2/Premultiplied Colored_T2", BuiltIn::UiPremultiplied},
    {"Unlit/T2/Transparent Packed_T2", BuiltIn::UiPacked},
    {"Unlit/T2/Transparent Masked_T2", BuiltIn::UiMasked},
    {"Hidden/Merger/Transparent Colored", BuiltIn::UiMerged},
    {"Hidden/Merger/Transparent Colored (TextureClip)", BuiltIn::UiMerged},
    {"Hidden/Merger/Transparent Colored Add", BuiltIn::UiMergedAdd},
    {"Hidden/Merger/Premultiplied Colored", BuiltIn::UiMergedPremultiplied},
    {"Hidden/Merger/Transparent Packed", BuiltIn::UiPacked},
    {"Hidden/Merger/Transparent Masked", BuiltIn::UiMasked},
    {"Hidden/Merger/Transparent ColoredT2", BuiltIn::UiMerged},
    {"Hidden/Merger/Transparent Colored (TextureClip)T2", BuiltIn::UiMerged},
    {"Hidden/Merger/Transparent Colored AddT2", BuiltIn::UiMergedAdd},
    {"Hidden/Merger/Premultiplied ColoredT2", BuiltIn::UiMergedPremultiplied},
    {"Hidden/Merger/Transparent PackedT2", BuiltIn::UiPacked},
    {"Hidden/Merger/Transparent MaskedT2", BuiltIn::UiMasked},

    // Image steps.
    {"Hidden/Image Effects/Cinematic/Bloom", BuiltIn::Bloom},
    {"Custom/Other/BrightnessContrastGamma", BuiltIn::Levels},
    {"lightqz/imageeffect/screen_gray", BuiltIn::Gray},
    {"lightqz/imageeffect/screen_sprite", BuiltIn::Sheet},
    {"lightqz/imageeffect/distortion", BuiltIn::Distort},
    {"lightqz/imageeffect/motion_blur", BuiltIn::RadialBlur},
    {"lightqz/imageeffect/camera_velocity", BuiltIn::Velocity},
    {"lightqz/imageeffect/motion_blur_by_velocity", BuiltIn::VelocityBlur},
    {"lightqz/imageeffect/dof_gaussian", BuiltIn::Blur},
    {"lightqz/imageeffect/dof_lerp", BuiltIn::Focus},
    {"lightqz/imageeffect/render_depth", BuiltIn::Depth},
    {"lightqz/imageeffect/depth_distortion", BuiltIn::DepthDistort},
    {"lightqz/imageeffect/bloom_plus__prefilter", BuiltIn::GlowFilter},
    {"lightqz/imageeffect/bloom_plus_downsample", BuiltIn::GlowDown},
    {"lightqz/imageeffect/bloom_plus_upsample", BuiltIn::GlowUp},
    {"lightqz/imageeffect/bloom_plus_upsample_final", BuiltIn::GlowAdd},

    // This client's own.
    {"Sprite", BuiltIn::Sprite},
    {"Text", BuiltIn::Text},
    {"Sky", BuiltIn::Sky},
    {"Copy", BuiltIn::Copy},
};

bool FindExact(std::string_view name, BuiltIn& kind) {
    static const auto& byName = *[] {
        auto* map = new std::unordered_map<std::string_view, BuiltIn>;
        for (const Entry& entry : kNames) {
            map->emplace(entry.name, entry.kind);
        }
        return map;
    }();
    const auto found = byName.find(name);
    if (found == byName.end()) {
        return false;
    }
    kind = found->second;
    return true;
}

/// Removes the ending and says whether it was there.
bool CutEnd(std::string_view& name, std::string_view end) {
    if (!name.ends_with(end)) {
        return false;
    }
    name.remove_suffix(end.size());
    return true;
}

}  // namespace

bool FindShaderName(std::string_view name, BuiltIn& kind) {
    if (FindExact(name, kind)) {
        return true;
    }
    // Widgets clipped by one to three panels, or by a texture, ask for "Hidden/Unlit/Text 2" or "Hidden/Unlit/Text
    // (TextureClip)".
    constexpr std::string_view kHidden = "Hidden/";
    constexpr std::string_view kFamily = "Unlit/";
    if (!name.starts_with(kHidden)) {
        return false;
    }
    name.remove_prefix(kHidden.size());
    return name.starts_with(kFamily) &&
           (CutEnd(name, " 1") || CutEnd(name, " 2") || CutEnd(name, " 3") || CutEnd(name, " (TextureClip)") ||
            CutEnd(name, " (SoftClip)")) &&
           FindExact(name, kind);
}

BuiltIn GuessBuiltIn(std::string_view name) {
    BuiltIn kind;
    if (FindShaderName(name, kind)) {
        return kind;
    }
    const std::string words = text::Replace(text::ToLower(name), "lightqz/", "");  // says nothing about lights
    const auto has = [&words](std::initializer_list<std::string_view> any) {
        return std::ranges::any_of(any, [&words](std::string_view word) { return words.find(word) != words.npos; });
    };
    const bool adds = has({"add"});
    const bool cuts = has({"cutout", "cutoff", "alphatest", "alpha_test"});
    const bool blends = has({"transparent", "alpha", "blend", "xray", "x_ray", "water"});

    if (has({"skybox", "sky_box"})) {
        return BuiltIn::Sky;
    }
    if (has({"imageeffect", "image effect", "image_effect", "screen_texture"})) {
        return has({"gray", "grey"})    ? BuiltIn::Gray
               : has({"gauss", "blur"}) ? BuiltIn::Blur
               : has({"distort"})       ? BuiltIn::Distort
                                        : BuiltIn::Copy;
    }
    if (has({"quad", "screenspace", "screen_space"})) {
        return has({"text", "word"}) && !has({"texture"}) ? BuiltIn::QuadText : BuiltIn::Quads;
    }
    if (has({"particle", "trail", "chain"})) {
        if (has({"merge"}) && !has({"static"})) {
            return adds ? BuiltIn::MergedParticleAdd : BuiltIn::MergedParticleAlpha;
        }
        return adds ? BuiltIn::ParticleAdd : BuiltIn::ParticleAlpha;
    }
    if (has({"unlit/", "ui/", "gui/", "/ui"})) {
        return has({"premultiplied"})               ? BuiltIn::UiPremultiplied
               : has({"packed"})                    ? BuiltIn::UiPacked
               : has({"masked"})                    ? BuiltIn::UiMasked
               : has({"text"}) && !has({"texture"}) ? BuiltIn::UiText
               : adds                               ? BuiltIn::UiAdd
                                                    : BuiltIn::Ui;
    }
    if (has({"multiply"})) {
        return BuiltIn::Multiply;
    }
    if (has({"sprite", "2d/"})) {
        return BuiltIn::Sprite;
    }
    if (has({"shadow"}) && !has({"shadow_branch", "player"})) {
        return BuiltIn::FlatTransparent;
    }
    if (has({"player", "character", "role"})) {
        return blends ? BuiltIn::LitTransparent : cuts ? BuiltIn::LitCutout : BuiltIn::Character;
    }
    const bool lit = has({"diffuse", "surface", "scenelight", "scene_light", "lightmap", "lambert", "specular",
                          "terrain", "ground", "grass", "leaf"});
    if (has({"scene_light/"}) && !blends) {
        return cuts ? BuiltIn::LampLitCutout : BuiltIn::LampLit;
    }
    if (cuts) {
        return lit ? BuiltIn::LitCutout : BuiltIn::UnlitCutout;
    }
    if (blends) {
        return lit ? BuiltIn::LitTransparent : BuiltIn::UnlitTransparent;
    }
    return lit ? BuiltIn::Lit : BuiltIn::Unlit;
}

}  // namespace runtime
