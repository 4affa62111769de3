// The list of shader names: which built-in shader serves each name that scenes, effects and widgets ask for. Further
// names come with the shader table of the data, through `Shader::Register`.

#include <algorithm>
#include <array>
#include <string>
#include <unordered_map>

#include "runtime/core/Text.h"
#include "runtime/graphics/BuiltInShaders.h"

namespace runtime {
namespace {

// One row of the table. The `string_view` keys in `FindExact` point straight into `name`, so it
// has to stay a string that lives as long as the process, as literals do.
struct Entry {
    const char* name;
    ShaderKind kind;
};

// Matching is by the whole name and is case-sensitive, so "hidden/textured_distortion_map" is
// found only in lower case. A row is needed wherever `GuessBuiltIn` would choose differently:
// "lightqz/other/merge_dropitem" holds none of the words that suggest lighting and would come out
// as Unlit, but the table makes it Lit. The order and the grouping of the rows have no effect on
// the lookup.
constexpr Entry kNames[] = {
    // Surfaces.
    {"runtime/diffuse", ShaderKind::Lit},
    {"Mobile/Diffuse", ShaderKind::Lit},
    {"runtime/diffuse_cutout", ShaderKind::LitCutout},
    {"Legacy Shaders/Transparent/Cutout/Diffuse", ShaderKind::LitCutout},
    {"Custom/ModelBase/NormalViewFlashAlphaTest_Specular", ShaderKind::LitCutout},
    {"lightqz/surface/diffuse", ShaderKind::Lit},
    {"lightqz/surface/cutoff", ShaderKind::LitCutout},
    {"lightqz/surface/transparent", ShaderKind::LitTransparent},
    {"lightqz/3d/normal/static/diffuse", ShaderKind::Lit},
    {"lightqz/3d/normal/static/cutout", ShaderKind::LitCutout},
    {"lightqz/3d/normal/opaque/texture", ShaderKind::Unlit},
    {"lightqz/3d/normal/transparent/texture", ShaderKind::UnlitTransparent},
    {"lightqz/specific/talo/player_flow_light_phone", ShaderKind::Character},
    {"lightqz/other/merge_dropitem", ShaderKind::Lit},
    {"lightqz/terrain/anim_leaf", ShaderKind::LitCutout},
    {"lightqz/terrain/ground_surface", ShaderKind::Lit},
    {"lightqz/terrain/ground_surface_custom_map", ShaderKind::Lit},
    {"lightqz/water/surface_water_flow", ShaderKind::LitTransparent},
    {"lightqz/water/water_flow", ShaderKind::LampLitTransparent},

    // The same in the reach of the scene's lamps.
    {"lightqz/scenelight/surface_cutout_spark", ShaderKind::LitCutout},
    {"lightqz/scenelight/surface_cutout_spark_dark", ShaderKind::LitCutout},
    {"Hidden/lightqz/scenelight/diffuse_spark", ShaderKind::Lit},
    {"Hidden/lightqz/scenelight/shadow_branch_opaque", ShaderKind::LitCutout},
    {"Hidden/lightqz/scenelight/shadow_branch_transparent", ShaderKind::LitTransparent},
    {"Hidden/scene_light/sl_diffuse", ShaderKind::LampLit},
    {"Hidden/scene_light/sl_cutout", ShaderKind::LampLitCutout},
    {"Hidden/scene_light/sl_ground_surface", ShaderKind::LampLit},
    {"Hidden/scene_light/sl_ground_surface_custom_map", ShaderKind::LampLit},

    // Many static things in one mesh.
    {"Hidden/merge/static/diffuse", ShaderKind::Lit},
    {"Hidden/merge/static/cutout", ShaderKind::LitCutout},
    {"Hidden/merge/static/opaque/texture", ShaderKind::MergedUnlit},
    {"Hidden/merge/static/transparent/texture", ShaderKind::MergedUnlitTransparent},
    {"Hidden/merge/scenelight/shadow_branch_opaque", ShaderKind::MergedFoliage},
    {"Hidden/merge/scenelight/shadow_branch_transparent", ShaderKind::MergedFoliageTransparent},
    {"Hidden/merge/scene_light/sl_lightmap_diffuse", ShaderKind::LampLit},
    {"Hidden/merge/scene_light/sl_lightmap_cutout", ShaderKind::LampLitCutout},
    {"Hidden/merge/scene_light/sl_lightmap_transparent", ShaderKind::LampLitTransparent},

    // Effects.
    {"lightqz/particle/particle_add_color", ShaderKind::ParticleAdd},
    {"lightqz/particle/particle_add_color_vertex_colored", ShaderKind::ParticleAdd},
    {"lightqz/particle/particle_alpha_color", ShaderKind::ParticleAlpha},
    {"lightqz/particle/particle_alpha_color_vertex_colored", ShaderKind::ParticleAlpha},
    {"lightqz/particle/particle_uv_add", ShaderKind::FilteredParticleAdd},
    {"lightqz/particle/particle_uv_add_vertex_colored", ShaderKind::FilteredParticleAdd},
    {"lightqz/particle/particle_uv_alpha", ShaderKind::FilteredParticleAlpha},
    {"lightqz/particle/particle_uv_alpha_vertex_colored", ShaderKind::FilteredParticleAlpha},
    {"lightqz/other/trail_add", ShaderKind::ParticleAdd},
    {"lightqz/other/chain_alpha_uvanim", ShaderKind::ParticleAlpha},
    {"Hidden/merge/particle/particle_add_color", ShaderKind::MergedParticleAdd},
    {"Hidden/merge/particle/particle_add_vertex_colored", ShaderKind::MergedParticleAdd},
    {"Hidden/merge/particle/particle_alpha_color", ShaderKind::MergedParticleAlpha},
    {"Hidden/merge/particle/particle_alpha_vertex_colored", ShaderKind::MergedParticleAlpha},
    {"Hidden/merge/particle/particle_uv_add", ShaderKind::MergedParticleAdd},
    {"Hidden/merge/particle/particle_uv_add_vectex_colored", ShaderKind::MergedParticleAdd},  // spelt so in the data
    {"Hidden/merge/particle/particle_uv_alpha", ShaderKind::MergedParticleAlpha},
    {"Hidden/merge/particle/particle_uv_alpha_vectex_colored", ShaderKind::MergedParticleAlpha},
    {"Hidden/merge/particle/merge_static_add_color_billboard", ShaderKind::MergedBillboardsAdd},
    {"Hidden/merge/particle/merge_static_add_vertex_billboard", ShaderKind::MergedBillboardsAdd},
    {"hidden/textured_distortion_map", ShaderKind::DistortionMap},
    {"Hidden/lightqz/3d/normal/glow_sample", ShaderKind::Glow},
    {"lightqz/2d/effect/view_mask", ShaderKind::ViewMask},
    {"Skel2D/Skeleton", ShaderKind::Skeleton},

    // The user interface. Those of the first group also come clipped: see `FindShaderName`.
    {"Unlit/Transparent Colored", ShaderKind::Ui},
    {"Unlit/Transparent Colored Add", ShaderKind::UiAdd},
    {"Unlit/Premultiplied Colored", ShaderKind::UiPremultiplied},
    {"Unlit/Transparent Packed", ShaderKind::UiPacked},
    {"Unlit/Transparent Masked", ShaderKind::UiMasked},
    {"Unlit/Text", ShaderKind::UiText},
    {"GUI/Text Shader", ShaderKind::UiText},
    {"Unlit/T2/Transparent Colored_T2", ShaderKind::Ui},
    {"Unlit/T2/Transparent Colored Add_T2", ShaderKind::UiAdd},
    {"Unlit/T2/Premultiplied Colored_T2", ShaderKind::UiPremultiplied},
    {"Unlit/T2/Transparent Packed_T2", ShaderKind::UiPacked},
    {"Unlit/T2/Transparent Masked_T2", ShaderKind::UiMasked},
    {"Hidden/Merger/Transparent Colored", ShaderKind::UiMerged},
    {"Hidden/Merger/Transparent Colored (TextureClip)", ShaderKind::UiMerged},
    {"Hidden/Merger/Transparent Colored Add", ShaderKind::UiMergedAdd},
    {"Hidden/Merger/Premultiplied Colored", ShaderKind::UiMergedPremultiplied},
    {"Hidden/Merger/Transparent Packed", ShaderKind::UiPacked},
    {"Hidden/Merger/Transparent Masked", ShaderKind::UiMasked},
    {"Hidden/Merger/Transparent ColoredT2", ShaderKind::UiMerged},
    {"Hidden/Merger/Transparent Colored (TextureClip)T2", ShaderKind::UiMerged},
    {"Hidden/Merger/Transparent Colored AddT2", ShaderKind::UiMergedAdd},
    {"Hidden/Merger/Premultiplied ColoredT2", ShaderKind::UiMergedPremultiplied},
    {"Hidden/Merger/Transparent PackedT2", ShaderKind::UiPacked},
    {"Hidden/Merger/Transparent MaskedT2", ShaderKind::UiMasked},

    // Image steps.
    {"Hidden/Image Effects/Cinematic/Bloom", ShaderKind::Bloom},
    {"Custom/Other/BrightnessContrastGamma", ShaderKind::Levels},
    {"lightqz/imageeffect/screen_gray", ShaderKind::Gray},
    {"lightqz/imageeffect/screen_sprite", ShaderKind::Sheet},
    {"lightqz/imageeffect/distortion", ShaderKind::Distort},
    {"lightqz/imageeffect/motion_blur", ShaderKind::RadialBlur},
    {"lightqz/imageeffect/camera_velocity", ShaderKind::Velocity},
    {"lightqz/imageeffect/motion_blur_by_velocity", ShaderKind::VelocityBlur},
    {"lightqz/imageeffect/dof_gaussian", ShaderKind::Blur},
    {"lightqz/imageeffect/dof_lerp", ShaderKind::Focus},
    {"lightqz/imageeffect/render_depth", ShaderKind::Depth},
    {"lightqz/imageeffect/depth_distortion", ShaderKind::DepthDistort},
    {"lightqz/imageeffect/bloom_plus__prefilter", ShaderKind::BloomPlusFilter},
    {"lightqz/imageeffect/bloom_plus_downsample", ShaderKind::BloomPlusDown},
    {"lightqz/imageeffect/bloom_plus_upsample", ShaderKind::BloomPlusUp},
    {"lightqz/imageeffect/bloom_plus_upsample_final", ShaderKind::BloomPlusAdd},

    // This client's own.
    {"Sprite", ShaderKind::Sprite},
    {"Text", ShaderKind::Text},
    {"Sky", ShaderKind::Sky},
    {"ColorMaskAdd", ShaderKind::MaskedAdd},
    {"ColorMaskFlow", ShaderKind::FlowAdd},
    {"Spread", ShaderKind::Spread},
    {"Copy", ShaderKind::Copy},
};

// Writes `kind` only when it returns true, and callers may leave the variable uninitialised until
// then.
bool FindExact(std::string_view name, ShaderKind& kind) {
    // The map is built on the first call and is never freed, so a lookup made while static objects
    // are being destroyed still finds it intact.
    static const auto& byName = *[] {
        auto* map = new std::unordered_map<std::string_view, ShaderKind>;
        for (const Entry& entry : kNames) {
            // `emplace` keeps the first entry of a name. A second row with the same name would be
            // ignored without a message.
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
    // On failure the name is left as it was. `FindShaderName` depends on this when it tries one
    // ending after another on the same view.
    if (!name.ends_with(end)) {
        return false;
    }
    name.remove_suffix(end.size());
    return true;
}

}  // namespace

// Tries the whole name first, then the clipped form of a name from the "Unlit/" family. For
// "Hidden/Unlit/Text 2" it drops "Hidden/", sees the family, fails to cut " 1", cuts " 2" and
// finds "Unlit/Text", which gives UiText. A clipped widget thus gets the same kind as an unclipped
// one. If it returns false, `kind` is untouched.
bool FindShaderName(std::string_view name, ShaderKind& kind) {
    // This has to come before any cutting, because many rows begin with "Hidden/" themselves and
    // some, such as "Hidden/Merger/Transparent Colored (TextureClip)", also end like a clipped
    // name.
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
    // The `||` chain stops at the first ending that fits, so only one is cut. A name without any
    // of the endings fails here: "Hidden/Unlit/Text" is not found, although "Unlit/Text" is.
    return name.starts_with(kFamily) &&
           (CutEnd(name, " 1") || CutEnd(name, " 2") || CutEnd(name, " 3") || CutEnd(name, " (TextureClip)") ||
            CutEnd(name, " (SoftClip)")) &&
           FindExact(name, kind);
}

// Gives a kind for every name, known or not. After the table it looks for telling words, and the
// first test that matches decides, so the order of the tests is part of the result: special uses
// come first, and the general choice between lit and unlit, cutout and transparent comes last.
// Moving a test changes the kind of each name that matches two of them.
ShaderKind GuessBuiltIn(std::string_view name) {
    ShaderKind kind;
    if (FindShaderName(name, kind)) {
        return kind;
    }
    const std::string words = text::Replace(text::ToLower(name), "lightqz/", "");  // says nothing about lights
    // These are plain substring tests on the lower-case name, not tests for whole words. "add" is
    // also found in "additive", and "text" in "texture". A new word should therefore be checked
    // against longer words that contain it.
    const auto has = [&words](std::initializer_list<std::string_view> any) {
        return std::ranges::any_of(any, [&words](std::string_view word) { return words.find(word) != words.npos; });
    };
    // These three are worked out once from the whole name, because several of the branches below
    // choose by them.
    const bool adds = has({"add"});
    // A name with "alphatest" or "alpha_test" also contains "alpha", so `blends` is true for it as
    // well. That is why the branches below ask for `cuts` first: "custom/rock_alphatest" becomes
    // UnlitCutout and not UnlitTransparent.
    const bool cuts = has({"cutout", "cutoff", "alphatest", "alpha_test"});
    const bool blends = has({"transparent", "alpha", "blend", "xray", "x_ray", "water"});

    // Stands first so that a sky whose name also speaks of blending, such as "skybox/blended", is
    // not taken for a transparent surface.
    if (has({"skybox", "sky_box"})) {
        return ShaderKind::Sky;
    }
    // Only a last path segment counts here. The bare name "Spread" has already been found in the
    // table.
    if (words.ends_with("/spread")) {
        return ShaderKind::Spread;
    }
    // Stands before the tests for surfaces and particles, since names of image steps may hold
    // their words too. An image step without a known word becomes Copy. "hidden/image
    // effects/motion blur" becomes Blur.
    if (has({"imageeffect", "image effect", "image_effect", "screen_texture"})) {
        return has({"gray", "grey"})    ? ShaderKind::Gray
               : has({"gauss", "blur"}) ? ShaderKind::Blur
               : has({"distort"})       ? ShaderKind::Distort
                                        : ShaderKind::Copy;
    }
    if (has({"quad", "screenspace", "screen_space"})) {
        // "texture" contains "text", so it has to be ruled out: "quad/text" gives QuadText, but
        // "quad/texture" gives Quads. The test for UiText below does the same.
        return has({"text", "word"}) && !has({"texture"}) ? ShaderKind::QuadText : ShaderKind::Quads;
    }
    // The slash in "/link" keeps words such as "blink" from counting as an effect.
    if (has({"particle", "trail", "chain", "smoke", "bolt", "lightning", "beam", "/link"})) {
        // Merged effects get the merged kinds, except that a name with "static" as well falls
        // through to the plain ones. Alpha is the default in both cases, and "add" wins if a name
        // holds both "alpha" and "add".
        if (has({"merge"}) && !has({"static"})) {
            return adds ? ShaderKind::MergedParticleAdd : ShaderKind::MergedParticleAlpha;
        }
        return adds ? ShaderKind::ParticleAdd : ShaderKind::ParticleAlpha;
    }
    if (has({"colormask", "color_mask", "maskadd", "mask_add", "maskflow", "mask_flow"})) {
        return has({"flow"}) ? ShaderKind::FlowAdd : ShaderKind::MaskedAdd;
    }
    // The words are tried from the most particular to the least, so "unlit/transparent masked add"
    // gives UiMasked: `adds` counts only if none of the others match.
    if (has({"unlit/", "ui/", "gui/", "/ui"})) {
        return has({"premultiplied"})               ? ShaderKind::UiPremultiplied
               : has({"packed"})                    ? ShaderKind::UiPacked
               : has({"masked"})                    ? ShaderKind::UiMasked
               : has({"text"}) && !has({"texture"}) ? ShaderKind::UiText
               : adds                               ? ShaderKind::UiAdd
                                                    : ShaderKind::Ui;
    }
    // Reached only by names that are neither effects nor widgets. "ui/multiply" has already become
    // Ui.
    if (has({"multiply"})) {
        return ShaderKind::Multiply;
    }
    // Has to precede the sprite test, because "skel2d/" contains "2d/" and would otherwise be
    // answered with Sprite.
    if (has({"skel2d", "warp"})) {
        return ShaderKind::Skeleton;
    }
    if (has({"sprite", "2d/"})) {
        return ShaderKind::Sprite;
    }
    // The names with "shadow_branch" or "player" are surfaces that go on to the tests below. With
    // "scenelight" in its path, an opaque "shadow_branch" name ends as Lit.
    if (has({"shadow"}) && !has({"shadow_branch", "player"})) {
        return ShaderKind::FlatTransparent;
    }
    if (has({"player", "character", "role"})) {
        return cuts ? ShaderKind::CharacterCutout : blends ? ShaderKind::CharacterTransparent : ShaderKind::Character;
    }
    // Words that suggest a surface which takes light. Without any of them the surface is treated
    // as unlit.
    const bool lit = has({"diffuse", "surface", "scenelight", "scene_light", "lightmap", "lambert", "specular",
                          "terrain", "ground", "grass", "leaf"});
    // The slash restricts this to names inside such a folder. Blended ones go on, and since
    // "scene_light" is among the words for `lit`, "hidden/scene_light/sl_water" ends as
    // LitTransparent.
    if (has({"scene_light/"}) && !blends) {
        return cuts ? ShaderKind::LampLitCutout : ShaderKind::LampLit;
    }
    if (cuts) {
        return lit ? ShaderKind::LitCutout : ShaderKind::UnlitCutout;
    }
    if (blends) {
        return lit ? ShaderKind::LitTransparent : ShaderKind::UnlitTransparent;
    }
    return lit ? ShaderKind::Lit : ShaderKind::Unlit;
}

// The ending "_x_ray" selects the extra and is not part of the name that is guessed. It has to be
// cut before `GuessBuiltIn` runs, because "x_ray" counts there as a word for blending:
// "npc/diffuse_x_ray" gives Lit with the XRay extra, whereas the uncut name would give
// LitTransparent. The comparison is case-sensitive, unlike the guess itself.
ShaderLook GuessLook(std::string_view name) {
    const bool xRay = CutEnd(name, "_x_ray");
    return {GuessBuiltIn(name), xRay ? ShaderLook::Extra::XRay : ShaderLook::Extra::None};
}

}  // namespace runtime
