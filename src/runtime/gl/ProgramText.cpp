#include "runtime/gl/ProgramText.h"

#include <algorithm>

#include "runtime/graphics/BuiltInShaders.h"
#include "runtime/graphics/Mesh.h"

namespace runtime {
namespace {

/// The build generates one string constant for each file in shaders/: `lit_frag` holds lit.frag.glsl.
namespace glsl {
#include "EmbeddedShaders.inc"
}  // namespace glsl

/// The files that make up a program.
struct ProgramFiles {
    std::string_view name;
    const char* vertex;
    const char* functions;  // What the fragment shader calls.
    const char* fragment;
    const char* defines = "";
    const char* moreFunctions = "";
};

constexpr ProgramFiles kPrograms[] = {
    {program::kLit, glsl::scene_vert, glsl::fog, glsl::lit_frag},
    {program::kLitCutout, glsl::scene_vert, glsl::fog, glsl::lit_frag, "#define CUTOUT\n"},
    {program::kLampLit, glsl::scene_vert, glsl::fog, glsl::lit_frag, "#define LAMPS\n"},
    {program::kLampLitCutout, glsl::scene_vert, glsl::fog, glsl::lit_frag, "#define LAMPS\n#define CUTOUT\n"},
    {program::kCharacter, glsl::scene_vert, glsl::fog, glsl::lit_frag, "#define CHARACTER\n"},
    {program::kCharacterCutout, glsl::scene_vert, glsl::fog, glsl::lit_frag, "#define CHARACTER\n#define CUTOUT\n"},
    {program::kCharacterMerged, glsl::scene_vert, glsl::fog, glsl::lit_frag, "#define CHARACTER\n#define MERGED_SUIT\n",
     glsl::suit_atlas},
    {program::kSuitAtlas, glsl::image_vert, glsl::suit_atlas, glsl::suit_atlas_frag},
    {program::kPhotoBackground, glsl::photo_background_vert, "", glsl::copy_frag},
    {program::kScreenWeather, glsl::screen_weather_vert, "", glsl::screen_weather_frag},
    {program::kOutlineInner, glsl::outline_vert, glsl::fog, glsl::outline_frag},
    {program::kOutlineOuter, glsl::outline_vert, glsl::fog, glsl::outline_frag, "#define OUTER\n"},
    {program::kXRay, glsl::scene_vert, "", glsl::x_ray_frag},
    {program::kGroundShadows, glsl::ground_shadows_vert, glsl::fog, glsl::ground_shadows_frag},
    {program::kViewMask, glsl::view_mask_vert, "", glsl::view_mask_frag},
    {program::kUnlit, glsl::scene_vert, glsl::fog, glsl::unlit_frag},
    {program::kUnlitCutout, glsl::scene_vert, glsl::fog, glsl::unlit_frag, "#define CUTOUT\n"},
    {program::kUnlitMerged, glsl::unlit_merged_vert, glsl::fog, glsl::sprite_frag},
    {program::kFoliageMerged, glsl::foliage_merged_vert, glsl::fog, glsl::foliage_merged_frag},
    {program::kGrass, glsl::grass_vert, glsl::fog, glsl::grass_frag},
    {program::kFlat, glsl::scene_vert, glsl::fog, glsl::flat_frag},
    {program::kShadow, glsl::shadow_vert, glsl::fog, glsl::shadow_frag},
    {program::kShadowFaded, glsl::shadow_vert, glsl::fog, glsl::shadow_frag, "#define FADED\n"},
    {program::kParticle, glsl::particle_vert, glsl::fog, glsl::particle_frag},
    {program::kParticleFiltered, glsl::particle_vert, glsl::fog, glsl::particle_frag, "#define FILTER\n"},
    {program::kBillboardsMerged, glsl::particle_vert, glsl::fog, glsl::particle_frag, "#define BILLBOARDS\n"},
    {program::kParticleMerged, glsl::particle_merged_vert, glsl::fog, glsl::particle_merged_frag},
    {program::kMasked, glsl::two_layers_vert, glsl::fog, glsl::two_layers_frag},
    {program::kFlow, glsl::two_layers_vert, glsl::fog, glsl::two_layers_frag, "#define FLOW\n"},
    {program::kSprite, glsl::scene_vert, glsl::fog, glsl::sprite_frag},
    {program::kSkeleton, glsl::skeleton_vert, glsl::fog, glsl::sprite_frag},
    {program::kSpriteOutline, glsl::scene_vert, glsl::fog, glsl::sprite_outline_frag},
    {program::kSpritesMerged, glsl::sprites_merged_vert, glsl::fog, glsl::sprite_frag},
    {program::kBackdrop, glsl::backdrop_vert, glsl::fog, glsl::sprite_frag},
    {program::kText, glsl::scene_vert, glsl::fog, glsl::text_frag},
    {program::kSky, glsl::sky_vert, "", glsl::sky_frag},
    {program::kQuads, glsl::quads_vert, "", glsl::vertex_color_frag},
    {program::kOverlay, glsl::quads_vert, "", glsl::vertex_color_frag, "#define Y_DOWN\n"},
    {program::kQuadText, glsl::quad_text_vert, "", glsl::vertex_color_text_frag},
    {program::kUi, glsl::ui_vert, glsl::ui_clipping, glsl::ui_frag},
    {program::kUiText, glsl::ui_vert, glsl::ui_clipping, glsl::ui_text_frag},
    {program::kUiPacked, glsl::ui_vert, glsl::ui_clipping, glsl::ui_packed_frag},
    {program::kUiMasked, glsl::ui_vert, glsl::ui_clipping, glsl::ui_masked_frag},
    {program::kUiMerged, glsl::ui_vert, glsl::ui_clipping, glsl::ui_merged_frag},
    {program::kSpread, glsl::image_vert, "", glsl::spread_frag},
    {program::kCopy, glsl::image_vert, "", glsl::copy_frag},
    {program::kGray, glsl::image_vert, "", glsl::gray_frag},
    {program::kSheet, glsl::image_vert, "", glsl::sheet_frag},
    {program::kDistort, glsl::image_vert, "", glsl::distort_frag},
    {program::kRadialBlur, glsl::image_vert, "", glsl::radial_blur_frag},
    {program::kVelocity, glsl::image_vert, "", glsl::velocity_frag},
    {program::kVelocityBlur, glsl::image_vert, "", glsl::velocity_blur_frag},
    {program::kBlur, glsl::image_vert, "", glsl::blur_frag},
    {program::kFocus, glsl::image_vert, glsl::scene_depth, glsl::focus_frag},
    {program::kDepth, glsl::image_vert, glsl::scene_depth, glsl::depth_frag},
    {program::kDepthDistort, glsl::image_vert, "", glsl::depth_distort_frag},
    {program::kLevels, glsl::image_vert, "", glsl::levels_frag},
    {program::kBloomFilter, glsl::image_vert, glsl::bloom, glsl::bloom_filter_frag},
    {program::kBloomDown, glsl::image_vert, glsl::bloom, glsl::bloom_down_frag},
    {program::kBloomUp, glsl::image_vert, glsl::bloom, glsl::bloom_up_frag},
    {program::kBloomAdd, glsl::image_vert, glsl::bloom, glsl::bloom_up_frag, "#define FINAL\n"},
    {program::kBloomPlusFilter, glsl::image_vert, glsl::bloom, glsl::bloom_filter_frag, "#define PLUS\n"},
    {program::kBloomPlusDown, glsl::image_vert, glsl::bloom, glsl::bloom_down_frag, "#define PLUS\n"},
    {program::kBloomPlusUp, glsl::image_vert, glsl::bloom, glsl::bloom_up_frag, "#define PLUS\n"},
    {program::kBloomPlusAdd, glsl::image_vert, glsl::bloom, glsl::bloom_up_frag, "#define PLUS\n#define FINAL\n"},
    {program::kGlow, glsl::scene_vert, glsl::fog, glsl::glow_frag},
    {program::kDistortionMap, glsl::scene_vert, "", glsl::distortion_map_frag},
};

std::vector<ProgramSwitch> FindSwitches(const std::string& source) {
    using Source = ProgramSwitch::Source;
    constexpr std::pair<const char*, Source> kNamed[] = {
        {"HIGH_QUALITY", Source::Keyword}, {"ANTI_FLICKER", Source::Keyword},    {"LINEAR_COLOR", Source::Keyword},
        {"USES_FOG", Source::Fog},         {"USES_LIGHT_MAP", Source::LightMap},
    };
    std::vector<ProgramSwitch> switches;
    for (const auto& [macro, from] : kNamed) {
        if (source.find(macro) != std::string::npos) {
            switches.push_back({macro, from});
        }
    }
    constexpr std::string_view kHas = "HAS_";
    for (std::size_t at = source.find(kHas); at != std::string::npos; at = source.find(kHas, at + 1)) {
        const std::string macro = source.substr(at, source.find_first_of(" )\n", at) - at);
        if (std::ranges::find(switches, macro, &ProgramSwitch::macro) == switches.end()) {
            switches.push_back({macro, Source::Property, Shader::Id("_" + macro.substr(kHas.size()))});
        }
    }
    return switches;
}

/// The code that runs before a program's own vertex shader and replaces its attributes.
std::string VertexPrologue(const ProgramVariant& variant) {
    switch (variant.placement) {
        case VertexPlacement::Stored: break;
        case VertexPlacement::Ribbon: return std::string(glsl::ribbon) + glsl::placed_vertex;
        case VertexPlacement::Bolt: return std::string("#define BOLT\n") + glsl::link_lines + glsl::placed_vertex;
        case VertexPlacement::Beam: return std::string(glsl::link_lines) + glsl::placed_vertex;
    }
    std::string prologue = variant.skinned || variant.instanced ? glsl::instance_data : "";
    prologue += variant.instanced ? glsl::instanced : "";
    prologue += variant.skinned ? glsl::skin : "";
    return prologue;
}

/// `entries` is the length of the uniform arrays in programs that draw many meshes at once.
ProgramText Assemble(const ProgramFiles& files, int32_t entries) {
    const std::string head = "#define ENTRIES " + std::to_string(entries) + "\n" + files.defines + glsl::common;
    ProgramText text;
    text.vertex = head + glsl::common_vertex;
    text.vertexBody = text.vertex.size();
    text.vertex += files.vertex;
    text.fragment = head + glsl::common_fragment + files.functions + files.moreFunctions + files.fragment + glsl::fade;
    text.switches = FindSwitches(text.vertex + text.fragment);
    return text;
}

}  // namespace

bool FindProgramText(std::string_view name, int32_t maxVertexUniforms, ProgramText& text) {
    const auto* files = std::ranges::find(kPrograms, name, &ProgramFiles::name);
    if (files == std::end(kPrograms)) {
        return false;
    }
    // A program has up to seven arrays of equal length and about 40 other vectors.
    text =
        Assemble(*files, std::clamp((maxVertexUniforms - 40) / (files->vertex == glsl::quads_vert ? 3 : 7), 16, 128));
    text.oncePerPixel = files->fragment == glsl::shadow_frag;
    return true;
}

ProgramText Specialized(ProgramText text, const ProgramVariant& variant) {
    std::string macros;
    for (std::size_t i = 0; i < text.switches.size(); ++i) {
        if (variant.switches >> i & 1) {
            macros += "#define " + text.switches[i].macro + "\n";
        }
    }
    text.vertex.insert(text.vertexBody, VertexPrologue(variant));
    text.vertex.insert(0, macros);
    text.fragment.insert(0, macros);
    return text;
}

ProgramText StandInText() {
    return Assemble({"", glsl::scene_vert, "", glsl::stand_in_frag}, 1);
}

}  // namespace runtime
