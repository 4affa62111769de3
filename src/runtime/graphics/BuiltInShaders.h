#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/graphics/Shader.h"

namespace runtime {

/// The programs that a drawing device offers, by the names that stand in `ShaderPass::program`. Behind each name: what
/// it computes, and the properties it reads. What all of them share: "_MainTex" (with its scale and offset, as every
/// texture), vertices through the world, view and projection matrices; missing vertex channels read as white or zero.
/// Blending, culling and depth are settings of the pass, not of the program.
namespace program {

// Things in the scene. All of them fade into the fog; `_Color` multiplies.
/// Texture x _Color in the light of the call's lights and the ambient light, or of the renderer's light map.
constexpr char kLit[] = "lit";
/// The same; pixels with alpha below _Cutoff are dropped.
constexpr char kLitCutout[] = "lit_cutout";
/// The same, with what the scene's lamps add: _maskColor (alpha is the strength) at _centerPos.xyz, as far as its w;
/// and four more, _maskColor0 at _centerPos0 and so on.
constexpr char kLampLit[] = "lamp_lit";
constexpr char kLampLitCutout[] = "lamp_lit_cutout";
/// Texture x _Color.
constexpr char kUnlit[] = "unlit";
constexpr char kUnlitCutout[] = "unlit_cutout";
/// Many meshes in one, each in a colour of its own: the entry of _ArrColor that x of the third uv set names.
constexpr char kUnlitMerged[] = "unlit_merged";
/// _Color alone.
constexpr char kFlat[] = "flat";
/// Every vertex moved along _SDirection.xyz onto the height _SDirection.w, in half-transparent black. Without a
/// direction, nothing.
constexpr char kShadow[] = "shadow";
/// Texture x 2 x _TintColor x vertex colour x _MMultiplier; uv moves by (_ScrollX, _ScrollY) a second. _DetailTex
/// multiplies, moving by (_Scroll2X, _Scroll2Y). In panels that clip, only what lies within _ClipRange0 is seen: left,
/// top, right and bottom in world space; zeros clip nothing.
constexpr char kParticle[] = "particle";
/// Many particle meshes in one. A vertex takes its own entry, by x of its second uv set, from the arrays _TransRow0 to
/// _TransRow2 (rows of its matrix), _TintColorArr, _MMultiplierArr, _UVFrame1 and _UVTransform1 (offset xy, scale zw).
constexpr char kParticleMerged[] = "particle_merged";
/// Texture x _Color x vertex colour.
constexpr char kSprite[] = "sprite";
/// The texture's alpha only, in _Color x vertex colour.
constexpr char kText[] = "text";
/// Around the eye, at the far end of the depth: a panorama texture (u once around, v from bottom to top) x _Color.
constexpr char kSky[] = "sky";

// Rectangles placed on the screen, whatever the camera. Position: _PosOffset.xy + vertex.xy x _PosOffset.zw, from -1 to
// 1. Uv: _UVOffset.xy + uv x _UVOffset.zw. Colour: _Color. Where these are arrays, the vertex's z is its entry.
constexpr char kQuads[] = "quads";
/// The same for glyphs: the entry of the vertex in _PosUV is its position (xy) and uv (zw); only alpha is sampled.
constexpr char kQuadText[] = "quad_text";

// The user interface. Colour: texture x vertex colour, alpha x red of _MainTex_Alpha. A widget is drawn grey when its v
// is 20 too high; _PanelAlphaMix.y is the v from which on that is so. The panel's alpha in _PanelAlphaMix.x is not
// used: the vertex colours contain it.
// Clipping, i from 0 to 3: p = vertex.xy x _ClipRange<i>.zw + _ClipRange<i>.xy, for i > 0 first turned by the sine
// and cosine in _ClipArgs<i>.zw; alpha x clamp(min of (1 - |p|) x _ClipArgs<i>.xy). Ranges of zero clip nothing. The
// fourth range is named "_ClipRange4". _ClipTex's alpha, at p0 x 0.5 + 0.5, multiplies, too.
constexpr char kUi[] = "ui";
/// Only the texture's alpha, in the vertex colour.
constexpr char kUiText[] = "ui_text";
/// Four masks in the channels of one texture. Vertex colours are colour x 0.49, plus 0.51 in the component of the mask
/// that counts.
constexpr char kUiPacked[] = "ui_packed";
/// Alpha x _Mask's alpha at the second uv set.
constexpr char kUiMasked[] = "ui_masked";
/// Two textures in one call: tangent.x below 0.5 samples _MainTex, else _Texture2; tangent.y above 0.5 takes its alpha
/// only, as text does.
constexpr char kUiMerged[] = "ui_merged";

// Image steps: one rectangle over the whole target. _MainTex is the source.
constexpr char kCopy[] = "copy";
/// Brightness by the weights _hide_ColorToIlluminance.xyz.
constexpr char kGray[] = "image_gray";
/// _Texture2 (the picture) under _Texture1, a sheet of _SpriteParameter.xy cells; .w cells a second.
constexpr char kSheet[] = "image_sheet";
/// _Texture1 (the picture) moved by (_Texture2.rg x 2 + _Offset) x _Power.
constexpr char kDistort[] = "image_distort";
/// Smeared away from the middle: samples _fSampleDist apart, mixed by distance x _fSampleStrength.
constexpr char kRadialBlur[] = "image_radial_blur";
/// Velocity as colour: from _UvCenter.xy, scaled by .zw, plus _UvDir.zw.
constexpr char kVelocity[] = "image_velocity";
/// _Texture1 smeared along the velocity in _MainTex / _VelocityScale.x, _SampleNum.x samples; _Texture2's alpha, where
/// set, says how much.
constexpr char kVelocityBlur[] = "image_velocity_blur";
/// Gaussian, along _Offsets.xy in pixels.
constexpr char kBlur[] = "image_blur";
/// _MainTex or _BlurTex, by how far the scene's depth (0 near to 1 far) is from _FocalDistance.
constexpr char kFocus[] = "image_focus";
/// The scene's depth as grey, 0 near to 1 far.
constexpr char kDepth[] = "image_depth";
/// _TexAll moved by _DistortionMap.rg x _DistortStrength + _DistortOffset x texel where _TexMainDepth is nearer than
/// _TexAllDepth.
constexpr char kDepthDistort[] = "image_depth_distort";
/// (colour - middle) x (1 + _contrast) + middle + _brightness, to the power of 1 / _gamma; the middle is (_rCoeff,
/// _gCoeff, _bCoeff).
constexpr char kLevels[] = "image_levels";
/// What is brighter than _Threshold, softly; _Cutoff bounds how bright it may get.
constexpr char kBloomFilter[] = "bloom_filter";
/// Half the size, 4 samples.
constexpr char kBloomDown[] = "bloom_down";
/// Spread by _SampleScale texels, plus _BaseTex.
constexpr char kBloomUp[] = "bloom_up";
/// Spread, x _Intensity, plus _BaseTex.
constexpr char kBloomAdd[] = "bloom_add";
// The second kind of bloom: the same steps with other properties.
/// Brighter than _Threshold x _Exposure, at most _Hide_MaxValue.
constexpr char kGlowFilter[] = "glow_filter";
constexpr char kGlowDown[] = "glow_down";  // spread by _Radius
constexpr char kGlowUp[] = "glow_up";      // spread by _Radius, plus _Texture2
constexpr char kGlowAdd[] = "glow_add";    // spread by _Radius, x _Intensity, plus _Texture2

}  // namespace program

/// The shaders that this client has. Every shader name that data may use is served by one of them.
enum class ShaderKind : uint8_t {
    Lit,
    LitCutout,
    LitTransparent,
    LampLit,
    LampLitCutout,
    Character,  // lit, with a second pass that throws its shadow on the ground
    Unlit,
    UnlitCutout,
    UnlitTransparent,
    MergedUnlit,
    MergedUnlitTransparent,
    Flat,
    FlatTransparent,
    ParticleAdd,
    ParticleAlpha,
    MergedParticleAdd,
    MergedParticleAlpha,
    Multiply,
    Sprite,
    Text,
    Sky,
    Quads,
    QuadText,
    Ui,
    UiAdd,
    UiPremultiplied,
    UiText,
    UiPacked,
    UiMasked,
    UiMerged,
    UiMergedAdd,
    UiMergedPremultiplied,
    Copy,
    Gray,
    Sheet,
    Distort,
    RadialBlur,
    Velocity,
    VelocityBlur,
    Blur,
    Focus,
    Depth,
    DepthDistort,
    Levels,
    Bloom,
    GlowFilter,
    GlowDown,
    GlowUp,
    GlowAdd,
    StandIn,  // for names outside the list: plain, in a colour that nobody overlooks
};

/// Queue, passes and properties of a built-in shader.
struct BuiltInShader {
    int32_t queue = 2000;
    std::vector<ShaderPass> passes;
    std::vector<ShaderProperty> properties;
};
BuiltInShader MakeBuiltIn(ShaderKind kind);

/// The built-in shader for a name in the list of shader names, or false for any other name.
bool FindShaderName(std::string_view name, ShaderKind& kind);
/// The built-in shader that a name's words come nearest to: "…/particle_uv_add" adds, "…cutout…" cuts out.
ShaderKind GuessBuiltIn(std::string_view name);

}  // namespace runtime
