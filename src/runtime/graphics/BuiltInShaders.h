#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/graphics/Shader.h"

namespace runtime {

/// The names of the programs that a device offers, as used in `ShaderPass::program`, with what each computes and the
/// properties it reads. All programs sample "_MainTex" with its scale and offset, and transform vertices by the world,
/// view and projection matrices unless stated otherwise. Blending, culling and depth are settings of the pass.
namespace program {

// Programs for objects in the scene. All of them except the sky apply fog.
/// Texture x _Color, lit by the lights of the draw call and the ambient light, or by a light map: _LightMap
/// x _DecodeConst at the second uv set, scaled and moved by _LightMapOffset, or else the renderer's.
/// Unless _LightDir.xyz is zero, a light in that direction adds a white highlight; with a w of 1, on the far side.
/// _RimColor is added where the surface turns away from the viewer, with the strength _RimValue + _Parameter.z.
/// _FlashCol blends the result to white. If _Transforms is set, the mesh holds up to 100 copies of one model, numbered
/// by the x of the second uv set: each is rotated by _Rotation, scaled by the w of its entry and moved by the xyz.
constexpr char kLit[] = "lit";
/// Like `kLit`, but pixels with alpha below _Cutoff are discarded.
constexpr char kLitCutout[] = "lit_cutout";
/// Like `kLit`, plus five lamps. The first has the colour _maskColor (alpha is the strength), the position
/// _centerPos.xyz and the range _centerPos.w. The others use _maskColor0 and _centerPos0 up to 3.
constexpr char kLampLit[] = "lamp_lit";
constexpr char kLampLitCutout[] = "lamp_lit_cutout";
/// Like `kLit`, for characters. Where the red of _Texture3 is set, the colour is tinted by a blend from _Color1 to
/// _Color2, which repeats 2 x _ChangeSpeed times a second. While _Playing is 1, a band of _Texture2 x _FlowLightColor
/// runs over the parts where the green of _Texture3 is set.
constexpr char kCharacter[] = "character";
constexpr char kCharacterCutout[] = "character_cutout";
/// Like `kCharacter`, for the five suit parts in one mesh. The x of the third uv set is the part. It indexes the arrays
/// _Color1, _Color2, _ChangeSpeed, _FlashCol and _FlowLightColor, and selects the cell of _MainTex and _Texture3, which
/// are atlases that `kSuitAtlas` has drawn with the same _UVPos1 and _UVPos2.
constexpr char kCharacterMerged[] = "character_merged";
/// The two rings of an outline, in _OutLineColor1 (inner) and _OutLineColor2 (outer). They draw the back faces, pushed
/// outwards along the normals; an _OutLineWidth of 1 is 0.4 % of the view's height.
constexpr char kOutlineInner[] = "outline_inner";
constexpr char kOutlineOuter[] = "outline_outer";
/// A silhouette in _XRayColor, most opaque at its edges.
constexpr char kXRay[] = "x_ray";
/// Draws up to 100 textured squares in the node's horizontal plane. The y of a vertex is an index into _PosOffset,
/// whose entry holds the centre (xy) and the size (zw).
constexpr char kGroundShadows[] = "ground_shadows";
/// Rises from 0 to 1 as distance x _Param.y - _Param.z does, where the distance is that from the node in world units.
constexpr char kViewMask[] = "view_mask";
/// Texture x _Color, with alpha x the red of _MainTex_Alpha. It flashes and draws copies like `kLit`.
/// Alpha is 0 where u is below _CutX or, if _Rev is 1, everywhere else, which cuts transparent and cutout materials.
constexpr char kUnlit[] = "unlit";
constexpr char kUnlitCutout[] = "unlit_cutout";
/// Draws many combined meshes, each in its own colour. The x of the third uv set is an index into _ArrColor.
constexpr char kUnlitMerged[] = "unlit_merged";
/// Draws many combined plants, each lit by values of its own. The index into the arrays is the x of the third uv set,
/// or of the second if the mesh has no third. Texture x _Color is multiplied by _lightingColorArr, which blends into
/// _shadowColorArr as the normal turns away from _rotXArr.xyz, by up to _shadowColorIntensityArr. The ambient light x
/// _ambientColorIntensityArr is added to that. Pixels with alpha below _Cutoff are discarded.
constexpr char kFoliageMerged[] = "foliage_merged";
/// Texture x vertex colour, cut out at _Cutoff and, if there is a light map _Texture2, multiplied by twice its colour
/// at the second uv set. The x of the third uv set is how much a vertex sways, in four waves that run along _Wavex and
/// _Wavez at the rates _Wave. _Wind holds their size, speed and height. The grass thins out towards the squared
/// distance _Posit.z from the ground point _Posit.xy.
constexpr char kGrass[] = "grass";
/// _Color without a texture.
constexpr char kFlat[] = "flat";
/// Projects every vertex along _SDirection.xyz onto the height _SDirection.w and draws in half-transparent black. It
/// draws nothing if the direction is horizontal or zero.
constexpr char kShadow[] = "shadow";
/// The same for models that show the alpha of _Color. The shadow is as transparent as the model.
constexpr char kShadowFaded[] = "shadow_faded";
/// Texture x _DetailTex x 2 x _TintColor x vertex colour x _MMultiplier. The two textures scroll by (_ScrollX,
/// _ScrollY) and (_Scroll2X, _Scroll2Y) per second. _ClipRange0 clips to a left, top, right and bottom edge in world
/// space, for effects inside clipping panels; all zeros turn clipping off.
/// If _DissolveTiles is not zero, the z of the first uv set dissolves the surface: as it rises from 0 to 1, holes with
/// soft edges grow until nothing is left. The holes follow a noise pattern, which the w of that set varies.
/// _DissolveTiles holds the columns and rows of the texture sheet, so that all frames of a particle have the same
/// pattern.
constexpr char kParticle[] = "particle";
/// Like `kParticle`, multiplied by _Color and by the filter texture _Texture2, which scrolls like _DetailTex. The
/// texture and the filter texture also scroll by _Scroll_X_Y_2X_2Y.xy and .zw per second.
constexpr char kParticleFiltered[] = "particle_filtered";
/// Like `kParticle`, for many combined billboards. The x of the third uv set is an index into two arrays: the vertex is
/// rotated by _TransMatrix about the pivot _TransPos.xyz.
constexpr char kBillboardsMerged[] = "billboards_merged";
/// Draws many combined particle meshes as `kParticle` and `kParticleFiltered` draw each of them. The x of the third uv
/// set is an index into arrays: _TransRow0 to _TransRow2 (matrix rows), _TintColorArr, _MMultiplierArr, which includes
/// the factor of 2 of the other particles, and _UVFrame1, the _MainTex_ST of each mesh. _UVTransform1 is the scale and
/// offset of the mesh's image in an atlas, and _TexSampleMode.xy is (1, 0) if that image repeats and (0, 1) if it is
/// clamped. If _UVFrame2 is set, it, _UVTransform2 and _TexSampleMode.zw do the same for the filter texture _Texture2,
/// and the two images scroll by _ScrollArr.xy and .zw per second.
constexpr char kParticleMerged[] = "particle_merged";
/// Texture x _Color x 2 x _Alpha x vertex colour. Alpha is multiplied by _AlphaCon, and by the red and the alpha of
/// _MaskTex. As _Range goes from 0 to 1 the surface dissolves, its darkest parts first. It clips like `kParticle`.
constexpr char kMasked[] = "masked";
/// Texture x _DetailTex x _Color x vertex colour, brightened by the factor _MMultiplier. It scrolls and clips like
/// `kParticle`, and dissolves like `kMasked`. Both textures are tiled, even if they are set to clamp.
constexpr char kFlow[] = "flow";
/// Texture x _Color x vertex colour. _FlashCol blends the result to white.
constexpr char kSprite[] = "sprite";
/// Like `kSprite` without _Color. The transparent texels within _Thickness texels of an opaque one get a blend from
/// _Color to _OutLineColor.
constexpr char kSpriteOutline[] = "sprite_outline";
/// Like `kSprite`, for 2D skeletons. The side that lies in the direction _Params.xy from the point _WorldPos is drawn
/// out into a tail, by a tenth for each unit of the speed _Params.z, up to twice its length.
constexpr char kSkeleton[] = "skeleton";
/// Like `kSprite`, for many combined sprites. In place of the vertex colour, the x of the second uv set is the opacity.
constexpr char kSpritesMerged[] = "sprites_merged";
/// Like `kSprite`. If _PosOffset is set, the camera is ignored and the position in the view, from -1 to 1, is
/// _PosOffset.xy + vertex.xy x _PosOffset.zw.
constexpr char kBackdrop[] = "backdrop";
/// _Color x vertex colour, with the texture's alpha.
constexpr char kText[] = "text";
/// Texture x _GlowColor, for drawing a surface a second time at its own depth.
constexpr char kGlow[] = "glow";
/// _Texture2 as it is, for drawing an object into a distortion map.
constexpr char kDistortionMap[] = "distortion_map";
/// A panorama texture x _Color, centred on the camera and drawn at the far plane. Its u runs once around the horizon
/// and its v from bottom to top.
constexpr char kSky[] = "sky";

/// Draws rectangles in screen space, ignoring the camera. The position, from -1 to 1, is _PosOffset.xy + vertex.xy x
/// _PosOffset.zw; the uv is _UVOffset.xy + uv x _UVOffset.zw, with v counted from the top; the colour is _Color, and
/// alpha is multiplied by the red of _MainTex_Alpha. If the vectors are arrays, the z of the vertex is the index.
constexpr char kQuads[] = "quads";
/// Like `kQuads`, with y running down the screen, as world-space overlays write it.
constexpr char kOverlay[] = "overlay";
/// Like `kOverlay`, for glyphs. The vertex's entry in _PosUV holds its position (xy) and uv (zw). Only alpha is
/// sampled.
constexpr char kQuadText[] = "quad_text";
/// Copies the texture into a rectangle of the view, before everything else is drawn. The corner and the size, from -1
/// to 1, are _PosOffset, or _posoffset while that has no size.
constexpr char kPhotoBackground[] = "photo_background";
/// Blends the texture, with its alpha x _alpha, over a rectangle of the view. The corner and the size, from -1 to 1,
/// are _posoffset. It draws nothing without a texture.
constexpr char kScreenWeather[] = "screen_weather";

// Programs for the user interface. The colour is texture x vertex colour, and alpha is multiplied by the red of
// _MainTex_Alpha. A widget asks to be drawn grey by adding 20 to its v; _PanelAlphaMix.y is the threshold that detects
// this. _GrayWidgets must be 1 for meshes with such widgets, as the others are drawn faster without this step. The
// panel's alpha in _PanelAlphaMix.x is not used, because the vertex colours already contain it.
// There are four clip ranges, i from 0 to 3: p = vertex.xy x _ClipRange<i>.zw + _ClipRange<i>.xy, where for i > 0 the
// vertex is first rotated by the sine and cosine in _ClipArgs<i>.zw. Alpha is multiplied by the smaller component of
// (1 - |p|) x _ClipArgs<i>.xy, clamped to 0..1. A range of all zeros does not clip. The fourth range is named
// "_ClipRange4". Alpha is also multiplied by the alpha of _ClipTex at p0 x 0.5 + 0.5.
constexpr char kUi[] = "ui";
/// The vertex colour with the texture's alpha.
constexpr char kUiText[] = "ui_text";
/// The texture holds four masks, one in each channel. A vertex colour is the real colour x 0.49, plus 0.51 in the
/// component that selects the mask.
constexpr char kUiPacked[] = "ui_packed";
/// Multiplies alpha by the alpha of _Mask at the second uv set.
constexpr char kUiMasked[] = "ui_masked";
/// Draws two textures in one call. A tangent.x below 0.5 selects _MainTex, otherwise _Texture2. A tangent.y above 0.5
/// uses only the texture's alpha, as for text.
constexpr char kUiMerged[] = "ui_merged";

// Programs for image steps, which draw one rectangle over the whole target. _MainTex is the source.
constexpr char kCopy[] = "copy";
/// Draws _Texture1 to _Texture5 into the five cells of an atlas. gl/shaders/suit_atlas.glsl describes the layout.
constexpr char kSuitAtlas[] = "suit_atlas";
/// Draws a shock wave over _GrabTexture: a ring of the outer radius _R and the width _Delta, where the corners are at
/// radius 1. The ring pushes the image outwards by up to _Intensity.xy in uv, and brightens it by up to the fraction
/// _Intensity.z. Then the colour is multiplied by _brightness, scaled by _contrast about (_rCoeff, _gCoeff, _bCoeff),
/// and raised to the power 1 / _gamma.
constexpr char kSpread[] = "image_spread";
/// Converts to grey with the weights in _hide_ColorToIlluminance.xyz.
constexpr char kGray[] = "image_gray";
/// Draws the animated sprite sheet _Texture1 over the image _Texture2. _SpriteParameter.xy is the number of columns and
/// rows, its z the first frame and its w the frames per second.
constexpr char kSheet[] = "image_sheet";
/// Displaces the image _Texture1 by (_Texture2.rg x 2 + _Offset) x _Power x 20 times its size.
constexpr char kDistort[] = "image_distort";
/// Blurs away from the centre. _fSampleDist scales the sample spacing; the blend factor is distance x _fSampleStrength.
constexpr char kRadialBlur[] = "image_radial_blur";
/// Writes the velocity (uv - _UvCenter.xy) x _UvCenter.zw + _UvDir.xy x 2 - 1 as a colour.
constexpr char kVelocity[] = "image_velocity";
/// Blurs _Texture1 with _SampleNum.x samples along the velocity in _MainTex. A velocity of 1 covers _VelocityScale.xy
/// thousandths of the image. The alpha of _Texture2 scales the velocity.
constexpr char kVelocityBlur[] = "image_velocity_blur";
/// A Gaussian blur. _Offsets.xy is the horizontal and the vertical spacing of its samples, in pixels of the source or
/// the destination, whichever are larger. A spacing of 0 leaves that direction sharp.
constexpr char kBlur[] = "image_blur";
/// Blends from _MainTex to _BlurTex as the scene's depth (0 near, 1 far) departs from _FocalDistance. As with a lens,
/// the ratio of the distances counts: the blur is complete at twice the focal distance and at two thirds of it.
constexpr char kFocus[] = "image_focus";
/// Draws the scene's depth as grey, from 0 at the near plane to 1 at the far plane.
constexpr char kDepth[] = "image_depth";
/// Displaces _TexAll by (_DistortionMap.rg x 2 - _DistortOffset x _DistortionMap.a) x _DistortStrength x 20 times its
/// size, wherever _TexMainDepth is nearer than _TexAllDepth.
constexpr char kDepthDistort[] = "image_depth_distort";
/// Computes (colour - middle) x (1 + _contrast) + middle + _brightness, raised to the power 1 / _gamma. The middle is
/// (_rCoeff, _gCoeff, _bCoeff).
constexpr char kLevels[] = "image_levels";
/// Keeps what is brighter than _Threshold; the closer _Cutoff is to the threshold, the more of it. _PrefilterOffs
/// shifts the source, in texels.
constexpr char kBloomFilter[] = "bloom_filter";
/// Downsamples to half the size with four samples.
constexpr char kBloomDown[] = "bloom_down";
/// Blurs by _SampleScale texels and adds _BaseTex.
constexpr char kBloomUp[] = "bloom_up";
/// Blurs, multiplies by _Intensity and adds _BaseTex.
constexpr char kBloomAdd[] = "bloom_add";
// Bloom plus has the same steps with other properties. They blur by 0.5 + 5 x _Radius texels, and _Texture2 replaces
// _BaseTex.
/// Keeps what exceeds _Threshold, multiplied by _Exposure, up to _Hide_MaxValue.
constexpr char kBloomPlusFilter[] = "bloom_plus_filter";
constexpr char kBloomPlusDown[] = "bloom_plus_down";
/// Averages instead of adding, so that the number of levels changes the width of the bloom but not its brightness.
constexpr char kBloomPlusUp[] = "bloom_plus_up";
constexpr char kBloomPlusAdd[] = "bloom_plus_add";

}  // namespace program

/// The built-in shaders. Every shader name that data may use maps to one of them.
enum class ShaderKind : uint8_t {
    Lit,
    LitCutout,
    LitTransparent,
    LampLit,
    LampLitCutout,
    LampLitTransparent,
    Character,  // It has a second pass that projects a shadow onto the ground, like the next two.
    CharacterCutout,
    CharacterTransparent,
    MergedCharacter,
    SuitAtlas,
    PhotoBackground,
    ScreenWeather,
    Grass,
    MapTile,  // A screen quad behind the scene.
    GroundShadows,
    ViewMask,
    Unlit,
    UnlitCutout,
    UnlitTransparent,
    UnlitAdd,
    MergedUnlit,
    MergedUnlitTransparent,
    MergedFoliage,
    MergedFoliageTransparent,
    Flat,
    FlatTransparent,
    ParticleAdd,
    ParticleAlpha,
    FilteredParticleAdd,
    FilteredParticleAlpha,
    MergedBillboardsAdd,
    MergedParticleAdd,
    MergedParticleAlpha,
    MaskedAdd,
    FlowAdd,
    Multiply,
    Sprite,
    SpriteOutline,
    Skeleton,
    MergedSprites,
    Backdrop,
    Text,
    Sky,
    Quads,
    Overlay,
    OverlayOpaque,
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
    Spread,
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
    BloomPlusFilter,
    BloomPlusDown,
    BloomPlusUp,
    BloomPlusAdd,
    Glow,
    DistortionMap,
    StandIn,  // Plain magenta, for names that are not registered.
};

/// A built-in shader with the additions that any model's shader may have.
struct ShaderLook {
    enum class Extra : uint8_t {
        None,
        Outline,  // Two more passes draw an outline.
        XRay,     // An earlier pass shows the model where something is in front of it.
        Gray,     // The colours are converted to grey. It applies to the unlit and the particle programs.
    };
    ShaderKind kind = ShaderKind::StandIn;
    Extra extra = Extra::None;
    bool operator==(const ShaderLook&) const = default;
};

/// Queue, passes and properties of a built-in shader.
struct BuiltInShader {
    int32_t queue = 2000;
    std::vector<ShaderPass> passes;
    std::vector<ShaderProperty> properties;
};
BuiltInShader MakeBuiltIn(ShaderKind kind);
BuiltInShader MakeBuiltIn(const ShaderLook& look);

/// Finds the built-in shader for a known shader name. Returns false for any other name.
bool FindShaderName(std::string_view name, ShaderKind& kind);
/// Picks the built-in shader that best matches the words in a name, such as "particle", "add" or "cutout".
ShaderKind GuessBuiltIn(std::string_view name);
/// The same, where a name that ends in "_x_ray" is the twin of the shader without that ending.
ShaderLook GuessLook(std::string_view name);

}  // namespace runtime
