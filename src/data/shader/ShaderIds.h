/*
 * Names the numeric shader ids and declares the functions that turn one id into the id of a
 * related variant. FindShaderLook uses the same ids as keys to pick a drawing style, so changing a
 * number here changes which stored id selects that style. The 0 that a mapping can return equals
 * SHADER_NONTRANSPARENT_BEGIN and has no row in that lookup, so it leads to a null look. Ranges
 * are not a reliable test of purpose: SHADER_MERGE_PLAYER is 22017, between the limits of the
 * merged particles, although it is drawn as a character.
 */
#pragma once

#include <cstdint>

namespace LightQz {

/// The ids of the engine's shaders in the shader table, grouped in ranges by purpose, and the mappings from a shader to
/// its variants (shadow caster, grey, outline and so on). A mapping returns 0 for a shader without that variant, unless
/// its comment says otherwise.
///
/// The `_BEGIN` and `_END` constants delimit a range and are not shaders.
struct ShaderIds {
    // Returns the shadow-caster variant; with RenderConfig::s_bUsePSSM, the one for split shadow maps.
    static int32_t NomalShader2ShadowMapShader(int32_t nMatID);
    /// Returns the variant that receives shadows.
    static int32_t NomalShader2AcceptShadowShader(int32_t nMatID);
    /// Returns the texture slot of the shadow map; 5 for other shaders.
    static int32_t NomalShader2ShadowTexIndex(int32_t nMatID);
    /// Returns `SHADER_TEXTURED_DISTORTION_MAP` for shaders without their own variant.
    static int32_t GetDistortionMapShaderIdByNormalShader(int32_t nMatID);
    // Shader ids and texture slots are both plain int32_t, so the compiler cannot tell them apart.
    // A slot passed on as a shader id compiles and may even match a shader: the slot 5 that
    // NomalShader2ShadowTexIndex gives for other shaders is also the value of
    // SHADER_SKINNED_COLOR. Keep the results of the index functions away from code that expects an
    // id, such as FindShaderLook.
    static int32_t DistortionMapTexIndex(int32_t nMatID);
    // The first eight opaque ids have their transparent partners at a fixed distance:
    // SHADER_TEXTURE is 2 and SHADER_TEXTURE_TRANSPARENT is 10002. The pattern ends at 8.
    // SHADER_SHADOW_COLOR is 9, and 10009 names no shader even though it lies between the
    // transparent limits. The model shaders do not follow the distance either, with
    // SHADER_OPAQUE_TEXTURE at 30002 and SHADER_TRANSPARENT_TEXTURE at 30005, so adding 10000
    // cannot replace a mapping for arbitrary ids.
    static int32_t NomalShader2TransparentShader(int32_t nMatID);
    // The cutout partners of the first eight opaque ids lie 11000 above them, and 1000 above the
    // transparent ones: SHADER_TEXTURE_COLOR_MUL is 4, its transparent form 10004 and its cutout
    // form 11004. FindShaderLook gives all eight cutout ids the UnlitCutout kind, including the
    // two colour-only ones, 11001 and 11005, whose opaque forms are Flat.
    static int32_t NomalShader2TransparentAlphaTestShader(int32_t nMatID);
    // The vertex-coloured ids have no constant distance from the plain ones, so they need a case
    // for each shader. SHADER_COLOR goes from 1 to 14001, SHADER_TEXTURE_COLOR_MUL from 4 to
    // 14002, SHADER_SKINNED_COLOR from 5 to 14003, SHADER_SKINNED_TEXTURE_COLOR_MUL from 8 to
    // 14004 and SHADER_TEXTURE_ADD from 12 to 14005. The particle groups number their own
    // vertex-coloured forms inside their own ranges.
    static int32_t NomalShader2VertexColoredShader(int32_t nMatID);
    // The x-ray ids are 13002 to 13004 and, unlike many groups, have no limit constants to test
    // against. FindShaderLook gives all three the same look, a transparent unlit surface with the
    // XRay extra, so choosing one of them over another makes no difference to the kind or the
    // extra found there.
    static int32_t NormalShader2XRayShader(int32_t nMatID);
    // The greyscale ids are 21001 to 21010 and start with the skinned form, so
    // SHADER_SKINNED_TEXTURED_GRAY comes before SHADER_TEXTURED_GRAY, the reverse of the opaque
    // order. The eight particle forms follow the order of the merged particles at a distance of
    // 998: SHADER_MERGER_PARTICLE_ADD is 22001 and SHADER_PARTICLE_ADD_GRAY is 21003. The ordinary
    // particle ids are ordered differently, so no single offset leads from them to the grey ones.
    static int32_t NormalShader2GrayShader(int32_t nMatID);
    // Outlined forms are numbered in a sequence of their own: SHADER_PLAYER is 30305 and its
    // outlined form 30501, while SHADER_OPAQUE_TEXTURE is 30002 and becomes 30502. The shaders
    // with a separate alpha texture have theirs at 37007 to 37010, for example 37001 and 37010 for
    // the transparent one. In FindShaderLook such a pair shares its kind and differs in the
    // Outline extra, so a new outlined shader needs a constant here and a row there.
    static int32_t DisplayShader2OutlineShader(int32_t nMatID);
    // Particle groups list the same variants in different orders. SHADER_PARTICLE_ADD is 16005 and
    // its merged form 22001, a distance of 5996, but SHADER_PARTICLE_UV_ADD is 16001 and its
    // merged form 22005, a distance of 6004. The names differ too: what is BLEND among the
    // particles is ALPHA among the merged ones. Soft particles swap two entries, since 16006 is
    // the vertex-coloured additive shader but 18006 is the blended one, so 2000 is not a valid
    // offset throughout.
    static int32_t ParticleShader2MergerShader(int32_t nMatID);
    // The sprite ids are the simple case: the outlined form lies 2 above the plain one, 40001 with
    // 40003 and 40002 with 40004. In FindShaderLook the outline is part of the kind,
    // SpriteOutline, and not the Outline extra that models use, so code that tests only the extra
    // does not recognise an outlined sprite.
    static int32_t SpriteShader2OutlineShader(int32_t nShaderID);

    // Opaque.
    static constexpr int32_t SHADER_NONTRANSPARENT_BEGIN = 0, SHADER_COLOR = 1, SHADER_TEXTURE = 2,
                             SHADER_TEXTURE_COLOR_ADD = 3, SHADER_TEXTURE_COLOR_MUL = 4, SHADER_SKINNED_COLOR = 5,
                             SHADER_SKINNED_TEXTURE = 6, SHADER_SKINNED_TEXTURE_COLOR_ADD = 7,
                             SHADER_SKINNED_TEXTURE_COLOR_MUL = 8, SHADER_SHADOW_COLOR = 9, SHADER_SHADOW_TEXTURE = 10,
                             SHADER_SHADOW_SKINNED_TEXTURE_COLOR_MUL = 11, SHADER_TEXTURE_ADD = 12,
                             SHADER_PSSM_COLOR = 13, SHADER_PSSM_TEXTURE = 14,
                             SHADER_PSSM_SKINNED_TEXTURE_COLOR_MUL = 15, SHADER_NONTRANSPARENT_END = 19;
    // Shadows.
    static constexpr int32_t SHADER_25DSHADOW = 21, SHADER_SKINNED_25DSHADOW = 22, SHADER_CLIPY = 23,
                             SHADER_SHADOWMAP = 24, SHADER_SKINNED_SHADOWMAP = 25, SHADER_PSSM = 26,
                             SHADER_SKINNED_PSSM = 27, SHADER_SHADOW_PASS = 28, SHADER_SHADOW_PASS_SKINNED = 29;
    // Maps and quads on the screen.
    static constexpr int32_t SHADER_MAP_TEXUTRE_TRANSPARENT = 40, SHADER_MAP_BACK_TEXUTRE = 41,
                             SHADE_BOTTOM_SHADOW = 42, QUAD_BASE_IMAGE_TRANS = 43, UI_QUAD_TEXTURE = 44,
                             QUAD_BASE_IMAGE_UNTRANS = 45, QUAD_BASE_TEXT_SHADER = 46, QUAD_BASE_IMAGE_TRANS_T2 = 47,
                             QUAD_BASE_IMAGE_UNTRANS_T2 = 48;
    // Transparent: the ids of the first opaque shaders plus 10000.
    static constexpr int32_t SHADER_TRANSPARENT_BEGIN = 10000, SHADER_COLOR_TRANSPARENT = 10001,
                             SHADER_TEXTURE_TRANSPARENT = 10002, SHADER_TEXTURE_COLOR_ADD_TRANSPARENT = 10003,
                             SHADER_TEXTURE_COLOR_MUL_TRANSPARENT = 10004, SHADER_SKINNED_COLOR_TRANSPARENT = 10005,
                             SHADER_SKINNED_TEXTURE_TRANSPARENT = 10006,
                             SHADER_SKINNED_TEXTURE_COLOR_ADD_TRANSPARENT = 10007,
                             SHADER_SKINNED_TEXTURE_COLOR_MUL_TRANSPARENT = 10008, SHADER_TRANSPARENT_END = 10999;
    // Alpha cutout: the ids of the first opaque shaders plus 11000.
    static constexpr int32_t SHADER_TRANSPARENT_CUTOUT_BEGIN = 11000, SHADER_COLOR_TRANSPARENT_CUTOUT = 11001,
                             SHADER_TEXTURE_TRANSPARENT_CUTOUT = 11002,
                             SHADER_TEXTURE_COLOR_ADD_TRANSPARENT_CUTOUT = 11003,
                             SHADER_TEXTURE_COLOR_MUL_TRANSPARENT_CUTOUT = 11004,
                             SHADER_SKINNED_COLOR_TRANSPARENT_CUTOUT = 11005,
                             SHADER_SKINNED_TEXTURE_TRANSPARENT_CUTOUT = 11006,
                             SHADER_SKINNED_TEXTURE_COLOR_ADD_TRANSPARENT_CUTOUT = 11007,
                             SHADER_SKINNED_TEXTURE_COLOR_MUL_TRANSPARENT_CUTOUT = 11008,
                             SHADER_TRANSPARENT_CUTOUT_END = 11999;
    // Image effects.
    static constexpr int32_t SHADER_IMAGE_EFFECT_BEGIN = 12000, SHADER_GREY = 12001, SHADER_BRIGHT = 12002,
                             SHADER_SCREEN_TEXTURE_BLUR = 12003, SHADER_GAUSS_V = 12004,
                             SHADER_SCREEN_TEXTURE_ADD = 12005, SHADER_SCREEN_TEXTURE_BLEND = 12006,
                             SHADER_DOF_COC = 12007, SHADER_MOTION_BLUR = 12008, SHADER_CAMERA_VELOCITY = 12009,
                             SHADER_SCREEN_TEXTURE_WITH_BLEND = 12010, SHADER_SCREEN_TEXUTRE = 12011,
                             SHADER_DISTORTION = 12012, SHADER_PHOTO_BACKGROUND = 12021,
                             SHADER_PLAYER_COMBINE_TEXTRUE = 12025, SHADER_DOF_GUSSIAN = 12026,
                             SHADER_IMAGE_EFFECT_END = 12999;
    // X-ray: visible through walls.
    static constexpr int32_t SHADER_TEXTURE_TRANSPARENT_XRAY = 13002, SHADER_TEXTURE_TRANSPARENT_FAKE_XRAY = 13003,
                             SHADER_NORMAL_TEXTURE_TRANSPARENT_FAKE_XRAY = 13004;
    // Vertex-coloured.
    static constexpr int32_t SHADER_VERTEX_COLORED_BEGIN = 14000, SHADER_COLOR_VERTEX_COLORED = 14001,
                             SHADER_TEXTURE_COLOR_MUL_VERTEX_COLORED = 14002,
                             SHADER_SKINNED_COLOR_VERTEX_COLORED = 14003,
                             SHADER_SKINNED_TEXTURE_COLOR_MUL_VERTEX_COLORED = 14004,
                             SHADER_TEXTURE_ADD_VERTEX_COLORED = 14005, SHADER_VERTEX_COLORED_END = 14999;
    // With a flowing light effect.
    static constexpr int32_t SHADER_LIGHT_FLOW_BEGIN = 15000, SHADER_TEXTURE_COLOR_MUL_LIGHT_FLOW = 15001,
                             SHADER_SKINNED_TEXTURE_COLOR_MUL_LIGHT_FLOW = 15002, SHADER_LIGHT_FLOW_END = 15999;
    // Particles.
    static constexpr int32_t SHADER_PARTICLE_BEGIN = 16000, SHADER_PARTICLE_UV_ADD = 16001,
                             SHADER_PARTICLE_UV_BLEND = 16002, SHADER_PARTICLE_UV_ADD_VERTEX_COLORED = 16003,
                             SHADER_PARTICLE_UV_BLEND_VERTEX_COLORED = 16004, SHADER_PARTICLE_ADD = 16005,
                             SHADER_PARTICLE_ADD_VERTEX_COLORED = 16006, SHADER_PARTICLE_BLEND = 16007,
                             SHADER_PARTICLE_BLEND_VERTEX_COLORED = 16008, SHADER_PARTICLE_ADD_DISSOLUTION = 16009,
                             SHADER_PARTICLE_ALPHA_DISSOLUTION = 16010, SHADER_PARTICLE_END = 16999;
    // Distortion of the background.
    static constexpr int32_t SHADER_DISTORTION_MAP_BEGIN = 17000, SHADER_SKINNED_VERTEX_COLORED_DISTORTION_MAP = 17001,
                             SHADER_SKINNED_TEXTURED_DISTORTION_MAP = 17002,
                             SHADER_VERTEX_COLORED_DISTORTION_MAP = 17003, SHADER_COLOR_DISTORTION_MAP = 17004,
                             SHADER_TEXTURED_DISTORTION_MAP = 17005, SHADER_DISTORTION_MAP_END = 17999;
    // Soft particles, which fade where they intersect the scene.
    static constexpr int32_t SHADER_DEPTH_PARTICLE_BEGIN = 18000, SHADER_DEPTH_PARTICLE_UV_ADD = 18001,
                             SHADER_DEPTH_PARTICLE_UV_BLEND = 18002,
                             SHADER_DEPTH_PARTICLE_UV_ADD_VERTEX_COLORED = 18003,
                             SHADER_DEPTH_PARTICLE_UV_BLEND_VERTEX_COLORED = 18004, SHADER_DEPTH_PARTICLE_ADD = 18005,
                             SHADER_DEPTH_PARTICLE_BLEND = 18006, SHADER_DEPTH_PARTICLE_ADD_VERTEX_COLORED = 18007,
                             SHADER_DEPTH_PARTICLE_BLEND_VERTEX_COLORED = 18008, SHADER_DEPTH_PARTICLE_END = 18999;
    // Tools and terrain.
    static constexpr int32_t SHADER_LAMBERT_COLOR = 19000, SHADER_WIREFRAME_COLOR = 19001, SHADER_HANDLE_BEGIN = 19002,
                             SHADER_HANDLE_COLOR = 19003, SHADER_HANDLE_END = 19004, SHADER_GRASS = 19005,
                             SHADER_GROUND_SURFACE = 19006, SHADER_GROUND_SURFACE_CUSTOM_MAP = 19009,
                             SHADER_GRASS_CUSTOM_MAP = 19010, SHADER_LEAF_RELEASE = 19012, SHADER_TEST = 20000;
    // Greyscale.
    static constexpr int32_t SHADER_SKINNED_TEXTURED_GRAY = 21001, SHADER_TEXTURED_GRAY = 21002,
                             SHADER_PARTICLE_ADD_GRAY = 21003, SHADER_PARTICLE_ADD_VERTEX_COLORED_GRAY = 21004,
                             SHADER_PARTICLE_ALPHA_GRAY = 21005, SHADER_PARTICLE_ALPHA_VERTEX_COLORED_GRAY = 21006,
                             SHADER_PARTICLE_UV_ADD_GRAY = 21007, SHADER_PARTICLE_UV_ADD_VERTEX_COLORED_GRAY = 21008,
                             SHADER_PARTICLE_UV_ALPHA_GRAY = 21009,
                             SHADER_PARTICLE_UV_ALPHA_VERTEX_COLORED_GRAY = 21010;
    // Merged meshes.
    static constexpr int32_t SHADER_MERGER_PARTICLE_BEGIN = 22000, SHADER_MERGER_PARTICLE_ADD = 22001,
                             SHADER_MERGER_PARTICLE_ADD_VERTEX_COLORED = 22002, SHADER_MERGER_PARTICLE_ALPHA = 22003,
                             SHADER_MERGER_PARTICLE_ALPHA_VERTEX_COLORED = 22004, SHADER_MERGER_PARTICLE_UV_ADD = 22005,
                             SHADER_MERGER_PARTICLE_UV_ADD_VERTEX_COLORED = 22006,
                             SHADER_MERGER_PARTICLE_UV_ALPHA = 22007,
                             SHADER_MERGER_PARTICLE_UV_ALPHA_VERTEX_COLORED = 22008, SHADER_MERGE_PLAYER = 22017,
                             SHADER_MERGER_PARTICLE_END = 22999;
    // Characters and other models.
    static constexpr int32_t SHADER_OPAQUE_TEXTURE = 30002, SHADER_TRANSPARENT_TEXTURE = 30005,
                             SHADER_TRANSPARENT_CUTOUT_TEXTRUE = 30006, SHADER_CUTOUT_TEXTRUE = 30008,
                             SHADER_LIGHT_FLOW_REPLACE = 30101, SHADER_LIGHT_FLOW_REPLACE_TRANSPARENT = 30103,
                             SHADER_LIGHT_FLOW_REPLACE_CUTOUT = 30104, SHADER_MODEL_ADD = 30201,
                             SHADER_MODEL_UV_ADD = 30202, SHADER_RIMLIGHT = 30301, SHADER_PLAYER = 30305,
                             SHADER_REINFORCED_FLOW_LIGHT = 30307, SHADER_PLAYER_PHONE = 30312,
                             SHADER_TEXTURE_CULL_OFF = 30402, SHADER_ENVIRONMENT_SCREEN_EFFECT = 30601;
    // The same with an outline.
    static constexpr int32_t SHADER_OUTLINE_PLAYER = 30501, SHADER_OUTLINE_OPAQUE_TEXTURE = 30502,
                             SHADER_OUTLINE_TRANSPARENT_TEXTURE = 30503, SHADER_OUTLINE_TRANSPARENT_CUTOUT = 30504,
                             SHADER_OUTLINE_LIGHT_FLOW_REPLACE = 30505,
                             SHADER_OUTLINE_LIGHT_FLOW_REPLACE_TRANSPARENT = 30506,
                             SHADER_OUTLINE_LIGHT_FLOW_REPLACE_CUTOUT = 30507, SHADER_OUTLINE_MODEL_ADD = 30508,
                             SHADER_OUTLINE_MODEL_UV_ADD = 30509, SHADER_OUTLINE_REINFORCED_FLOW_LIGHT = 30510,
                             SHADER_OUTLINE_RIMLIGHT = 30511, SHADER_OUTLINE_CUTOUT = 30512,
                             SHADER_OUTLINE_MERGE_PLAYER = 30525, SHADER_OUTLINE_PLAYER_PHONE = 30526;
    // Water, and objects lit by scene lights.
    static constexpr int32_t SHADER_WATER_FLOW = 32001, SHADER_SL_GROUND_SURFACE = 33002,
                             SHADER_SL_GROUND_SURFACE_CUSTOM = 33003, SHADER_SL_CUTOUT = 33004,
                             SHADER_SL_DIFFUSE = 33005;
    // Models with a separate alpha texture.
    static constexpr int32_t SHADER_TRANSPARENT_TEXTURE_T2 = 37001, SHADER_CUTOUT_TEXTRUE_T2 = 37002,
                             SHADER_MODEL_ADD_T2 = 37004, SHADER_MODEL_UV_ADD_T2 = 37006,
                             SHADER_OUTLINE_CUTOUT_TEXTRUE_T2 = 37007, SHADER_OUTLINE_MODEL_ADD_T2 = 37008,
                             SHADER_OUTLINE_MODEL_UV_ADD_T2 = 37009, SHADER_OUTLINE_TRANSPARENT_TEXTURE_T2 = 37010;
    // Sprites.
    static constexpr int32_t SHADER_SPRITE_NORMAL = 40001, SHADER_SPRITE_TRANSPARENT = 40002,
                             SHADER_SPRITE_OUTLINE = 40003, SHADER_SPRITE_TRANSPARENT_OUTLINE = 40004;
    // Merged 2D scenes.
    static constexpr int32_t SHADER_BOLOBO_MERGED = 50001;
};

}  // namespace LightQz
