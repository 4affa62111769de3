/*
 * Translates the shader ids of ShaderIds into the looks that the runtime draws with. A look
 * combines a kind, which selects the basic way of drawing, with an optional extra such as an
 * outline, x-ray or greyscale. Many ids share a look, so the translation runs one way: the id
 * cannot be recovered from the result. The data is one constant table and a search through it,
 * with no state that changes between calls, so calls need no set-up and no particular order.
 */
#include "data/shader/ShaderLooks.h"

#include <algorithm>

#include "data/shader/ShaderIds.h"

namespace LightQz {

// Returns the look for a shader id, or null when the table has no row for it. Null is an ordinary
// result that callers must handle: it is what 0, the limit constants and several real shaders
// give, among them the shadow-map shaders, SHADER_GREY and the vertex-coloured group from 14001.
// The pointer refers to a static table, so it stays valid for the whole run and must not be
// deleted. Two calls with the same id return the same address, but two ids with equal looks return
// different addresses, so compare the contents and not the pointers.
const runtime::ShaderLook* FindShaderLook(int32_t id) {
    using Kind = runtime::ShaderKind;
    using Extra = runtime::ShaderLook::Extra;
    // Pairs a key with its result. It is local to the function because callers see only the look,
    // and it stays an aggregate so that the nested braces of the table can fill it.
    struct Row {
        // The search key, one of the ShaderIds constants. Each id may have only one row, because
        // the search stops at the first match and a later row with the same id would have no
        // effect. The compiler does not report such a duplicate.
        int32_t id;
        // The result handed out by address. A row such as {Kind::Unlit} leaves the extra at the
        // default of ShaderLook, while {Kind::Unlit, Extra::Outline} sets it. Variants that differ
        // in just the extra therefore keep the same kind: SHADER_OPAQUE_TEXTURE,
        // SHADER_OUTLINE_OPAQUE_TEXTURE and SHADER_TEXTURED_GRAY are all Unlit.
        runtime::ShaderLook look;
    };
    // The table must be static, since the function returns a pointer into it; constexpr also has
    // it built at compile time. Rows are grouped by purpose and not sorted by id, so a binary
    // search would fail. Distinct shaders often collapse into one kind: SHADER_PARTICLE_ADD, its
    // vertex-coloured form, its soft form and SHADER_PARTICLE_ADD_DISSOLUTION all become
    // ParticleAdd. Code that needs such a difference has to keep the id. Merged meshes have kinds
    // of their own, so 22001 gives MergedParticleAdd where 16005 gives ParticleAdd. To support
    // another shader, add its constant to ShaderIds and one row here.
    static constexpr Row kRows[] = {
        // Shadows and overlays.
        {ShaderIds::SHADE_BOTTOM_SHADOW, {Kind::GroundShadows}},
        {ShaderIds::QUAD_BASE_IMAGE_TRANS, {Kind::Overlay}},
        {ShaderIds::QUAD_BASE_IMAGE_TRANS_T2, {Kind::Overlay}},
        {ShaderIds::QUAD_BASE_IMAGE_UNTRANS, {Kind::OverlayOpaque}},
        {ShaderIds::QUAD_BASE_IMAGE_UNTRANS_T2, {Kind::OverlayOpaque}},
        {ShaderIds::QUAD_BASE_TEXT_SHADER, {Kind::QuadText}},
        {ShaderIds::UI_QUAD_TEXTURE, {Kind::Quads}},

        // Image effects.
        {ShaderIds::SHADER_DISTORTION, {Kind::Distort}},
        {ShaderIds::SHADER_PHOTO_BACKGROUND, {Kind::PhotoBackground}},
        {ShaderIds::SHADER_PLAYER_COMBINE_TEXTRUE, {Kind::SuitAtlas}},
        {ShaderIds::SHADER_ENVIRONMENT_SCREEN_EFFECT, {Kind::ScreenWeather}},
        {ShaderIds::SHADER_DOF_GUSSIAN, {Kind::Blur}},

        // Particles.
        {ShaderIds::SHADER_PARTICLE_ADD, {Kind::ParticleAdd}},
        {ShaderIds::SHADER_PARTICLE_ADD_VERTEX_COLORED, {Kind::ParticleAdd}},
        {ShaderIds::SHADER_PARTICLE_BLEND, {Kind::ParticleAlpha}},
        {ShaderIds::SHADER_PARTICLE_BLEND_VERTEX_COLORED, {Kind::ParticleAlpha}},
        {ShaderIds::SHADER_PARTICLE_UV_ADD, {Kind::FilteredParticleAdd}},
        {ShaderIds::SHADER_PARTICLE_UV_ADD_VERTEX_COLORED, {Kind::FilteredParticleAdd}},
        {ShaderIds::SHADER_PARTICLE_UV_BLEND, {Kind::FilteredParticleAlpha}},
        {ShaderIds::SHADER_PARTICLE_UV_BLEND_VERTEX_COLORED, {Kind::FilteredParticleAlpha}},
        {ShaderIds::SHADER_PARTICLE_ADD_DISSOLUTION, {Kind::ParticleAdd}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_ADD, {Kind::ParticleAdd}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_ADD_VERTEX_COLORED, {Kind::ParticleAdd}},
        {ShaderIds::SHADER_PARTICLE_ALPHA_DISSOLUTION, {Kind::ParticleAlpha}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_BLEND, {Kind::ParticleAlpha}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_BLEND_VERTEX_COLORED, {Kind::ParticleAlpha}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_UV_ADD, {Kind::FilteredParticleAdd}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_UV_ADD_VERTEX_COLORED, {Kind::FilteredParticleAdd}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_UV_BLEND, {Kind::FilteredParticleAlpha}},
        {ShaderIds::SHADER_DEPTH_PARTICLE_UV_BLEND_VERTEX_COLORED, {Kind::FilteredParticleAlpha}},
        {ShaderIds::SHADER_MERGER_PARTICLE_ADD, {Kind::MergedParticleAdd}},
        {ShaderIds::SHADER_MERGER_PARTICLE_ADD_VERTEX_COLORED, {Kind::MergedParticleAdd}},
        {ShaderIds::SHADER_MERGER_PARTICLE_UV_ADD, {Kind::MergedParticleAdd}},
        {ShaderIds::SHADER_MERGER_PARTICLE_UV_ADD_VERTEX_COLORED, {Kind::MergedParticleAdd}},
        {ShaderIds::SHADER_MERGER_PARTICLE_ALPHA, {Kind::MergedParticleAlpha}},
        {ShaderIds::SHADER_MERGER_PARTICLE_ALPHA_VERTEX_COLORED, {Kind::MergedParticleAlpha}},
        {ShaderIds::SHADER_MERGER_PARTICLE_UV_ALPHA, {Kind::MergedParticleAlpha}},
        {ShaderIds::SHADER_MERGER_PARTICLE_UV_ALPHA_VERTEX_COLORED, {Kind::MergedParticleAlpha}},

        // Objects that draw into the distortion map.
        {ShaderIds::SHADER_COLOR_DISTORTION_MAP, {Kind::DistortionMap}},
        {ShaderIds::SHADER_TEXTURED_DISTORTION_MAP, {Kind::DistortionMap}},
        {ShaderIds::SHADER_VERTEX_COLORED_DISTORTION_MAP, {Kind::DistortionMap}},
        {ShaderIds::SHADER_SKINNED_TEXTURED_DISTORTION_MAP, {Kind::DistortionMap}},
        {ShaderIds::SHADER_SKINNED_VERTEX_COLORED_DISTORTION_MAP, {Kind::DistortionMap}},

        // Plain surfaces. All programs support skinning, so the skinned shaders use the same ones.
        {ShaderIds::SHADER_COLOR, {Kind::Flat}},
        {ShaderIds::SHADER_SKINNED_COLOR, {Kind::Flat}},
        {ShaderIds::SHADER_TEXTURE, {Kind::Unlit}},
        {ShaderIds::SHADER_TEXTURE_COLOR_ADD, {Kind::Unlit}},
        {ShaderIds::SHADER_TEXTURE_COLOR_MUL, {Kind::Unlit}},
        {ShaderIds::SHADER_SKINNED_TEXTURE, {Kind::Unlit}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_COLOR_ADD, {Kind::Unlit}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_COLOR_MUL, {Kind::Unlit}},
        {ShaderIds::SHADER_TEXTURE_ADD, {Kind::UnlitAdd}},
        {ShaderIds::SHADER_COLOR_TRANSPARENT, {Kind::FlatTransparent}},
        {ShaderIds::SHADER_SKINNED_COLOR_TRANSPARENT, {Kind::FlatTransparent}},
        {ShaderIds::SHADER_TEXTURE_TRANSPARENT, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_TEXTURE_COLOR_ADD_TRANSPARENT, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_TEXTURE_COLOR_MUL_TRANSPARENT, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_TRANSPARENT, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_COLOR_ADD_TRANSPARENT, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_COLOR_MUL_TRANSPARENT, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_COLOR_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_SKINNED_COLOR_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_TEXTURE_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_TEXTURE_COLOR_ADD_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_TEXTURE_COLOR_MUL_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_COLOR_ADD_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_SKINNED_TEXTURE_COLOR_MUL_TRANSPARENT_CUTOUT, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_LAMBERT_COLOR, {Kind::Lit}},
        {ShaderIds::SHADER_GROUND_SURFACE, {Kind::Lit}},
        {ShaderIds::SHADER_GROUND_SURFACE_CUSTOM_MAP, {Kind::Lit}},

        // Characters and other models.
        {ShaderIds::SHADER_OPAQUE_TEXTURE, {Kind::Unlit}},
        {ShaderIds::SHADER_TRANSPARENT_TEXTURE, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_TRANSPARENT_TEXTURE_T2, {Kind::UnlitTransparent}},
        {ShaderIds::SHADER_TRANSPARENT_CUTOUT_TEXTRUE, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_CUTOUT_TEXTRUE, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_CUTOUT_TEXTRUE_T2, {Kind::UnlitCutout}},
        {ShaderIds::SHADER_MODEL_ADD, {Kind::UnlitAdd}},
        {ShaderIds::SHADER_MODEL_ADD_T2, {Kind::UnlitAdd}},
        {ShaderIds::SHADER_MODEL_UV_ADD, {Kind::FlowAdd}},
        {ShaderIds::SHADER_MODEL_UV_ADD_T2, {Kind::FlowAdd}},
        {ShaderIds::SHADER_LIGHT_FLOW_REPLACE, {Kind::Character}},
        {ShaderIds::SHADER_LIGHT_FLOW_REPLACE_TRANSPARENT, {Kind::CharacterTransparent}},
        {ShaderIds::SHADER_LIGHT_FLOW_REPLACE_CUTOUT, {Kind::CharacterCutout}},
        {ShaderIds::SHADER_RIMLIGHT, {Kind::Character}},
        {ShaderIds::SHADER_PLAYER, {Kind::Character}},
        {ShaderIds::SHADER_PLAYER_PHONE, {Kind::Character}},
        {ShaderIds::SHADER_MERGE_PLAYER, {Kind::MergedCharacter}},
        {ShaderIds::SHADER_REINFORCED_FLOW_LIGHT, {Kind::Character}},

        // The same with an outline.
        {ShaderIds::SHADER_OUTLINE_OPAQUE_TEXTURE, {Kind::Unlit, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_TRANSPARENT_TEXTURE, {Kind::UnlitTransparent, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_TRANSPARENT_TEXTURE_T2, {Kind::UnlitTransparent, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_TRANSPARENT_CUTOUT, {Kind::UnlitCutout, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_CUTOUT, {Kind::UnlitCutout, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_CUTOUT_TEXTRUE_T2, {Kind::UnlitCutout, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_MODEL_ADD, {Kind::UnlitAdd, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_MODEL_ADD_T2, {Kind::UnlitAdd, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_MODEL_UV_ADD, {Kind::FlowAdd, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_MODEL_UV_ADD_T2, {Kind::FlowAdd, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_LIGHT_FLOW_REPLACE, {Kind::Character, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_LIGHT_FLOW_REPLACE_TRANSPARENT, {Kind::CharacterTransparent, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_LIGHT_FLOW_REPLACE_CUTOUT, {Kind::CharacterCutout, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_RIMLIGHT, {Kind::Character, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_PLAYER, {Kind::Character, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_PLAYER_PHONE, {Kind::Character, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_MERGE_PLAYER, {Kind::MergedCharacter, Extra::Outline}},
        {ShaderIds::SHADER_OUTLINE_REINFORCED_FLOW_LIGHT, {Kind::Character, Extra::Outline}},

        // Visible through walls.
        {ShaderIds::SHADER_TEXTURE_TRANSPARENT_XRAY, {Kind::UnlitTransparent, Extra::XRay}},
        {ShaderIds::SHADER_TEXTURE_TRANSPARENT_FAKE_XRAY, {Kind::UnlitTransparent, Extra::XRay}},
        {ShaderIds::SHADER_NORMAL_TEXTURE_TRANSPARENT_FAKE_XRAY, {Kind::UnlitTransparent, Extra::XRay}},

        // Greyscale.
        {ShaderIds::SHADER_TEXTURED_GRAY, {Kind::Unlit, Extra::Gray}},
        {ShaderIds::SHADER_SKINNED_TEXTURED_GRAY, {Kind::Unlit, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_ADD_GRAY, {Kind::ParticleAdd, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_ADD_VERTEX_COLORED_GRAY, {Kind::ParticleAdd, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_ALPHA_GRAY, {Kind::ParticleAlpha, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_ALPHA_VERTEX_COLORED_GRAY, {Kind::ParticleAlpha, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_UV_ADD_GRAY, {Kind::FilteredParticleAdd, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_UV_ADD_VERTEX_COLORED_GRAY, {Kind::FilteredParticleAdd, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_UV_ALPHA_GRAY, {Kind::FilteredParticleAlpha, Extra::Gray}},
        {ShaderIds::SHADER_PARTICLE_UV_ALPHA_VERTEX_COLORED_GRAY, {Kind::FilteredParticleAlpha, Extra::Gray}},

        // Maps.
        {ShaderIds::SHADER_MAP_TEXUTRE_TRANSPARENT, {Kind::MapTile}},
        {ShaderIds::SHADER_TEXTURE_CULL_OFF, {Kind::Backdrop}},
        {ShaderIds::SHADER_BOLOBO_MERGED, {Kind::MergedSprites}},
        {ShaderIds::SHADER_GRASS, {Kind::Grass}},
        {ShaderIds::SHADER_GRASS_CUSTOM_MAP, {Kind::Grass}},
        {ShaderIds::SHADER_LEAF_RELEASE, {Kind::LampLitCutout}},
        {ShaderIds::SHADER_WATER_FLOW, {Kind::LampLitTransparent}},
        {ShaderIds::SHADER_SL_GROUND_SURFACE, {Kind::LampLit}},
        {ShaderIds::SHADER_SL_GROUND_SURFACE_CUSTOM, {Kind::LampLit}},
        {ShaderIds::SHADER_SL_CUTOUT, {Kind::LampLitCutout}},
        {ShaderIds::SHADER_SL_DIFFUSE, {Kind::LampLit}},

        // Sprites.
        {ShaderIds::SHADER_SPRITE_NORMAL, {Kind::Sprite}},
        {ShaderIds::SHADER_SPRITE_TRANSPARENT, {Kind::Sprite}},
        {ShaderIds::SHADER_SPRITE_OUTLINE, {Kind::SpriteOutline}},
        {ShaderIds::SHADER_SPRITE_TRANSPARENT_OUTLINE, {Kind::SpriteOutline}},
    };
    // Walks the rows from the top and compares each row's id, selected by the projection &Row::id,
    // with the argument. For 30503 it passes the plain surfaces and models and stops at
    // SHADER_OUTLINE_TRANSPARENT_TEXTURE, whose look is UnlitTransparent with an outline. The cost
    // grows with the table, and an unknown id is the slowest case because it visits every row, so
    // keep the result if it is needed often.
    const Row* row = std::ranges::find(kRows, id, &Row::id);
    // The end of the array means that nothing matched, and it must be tested before row is
    // dereferenced. For 0, for instance, the search reaches the end and the result is null, so a 0
    // from one of the ShaderIds mappings arrives at the caller as a missing look and not as some
    // default one.
    return row != std::end(kRows) ? &row->look : nullptr;
}

}  // namespace LightQz
