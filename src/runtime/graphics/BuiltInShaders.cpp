#include "runtime/graphics/BuiltInShaders.h"

#include <initializer_list>
#include <string>

namespace runtime {
namespace {

using Kind = ShaderProperty::Kind;

struct Property {
    const char* name;
    Kind kind;
    Vec4 value{};
};
using Properties = std::initializer_list<Property>;

constexpr Vec4 kOnes{1, 1, 1, 1};
constexpr Vec4 kNoTexture{0, 0, 0, 0};

constexpr int32_t kBackground = 1000;
constexpr int32_t kSolid = 2000;
constexpr int32_t kCutOut = 2450;
constexpr int32_t kOnGround = 2500;
constexpr int32_t kTransparent = 3000;
constexpr int32_t kOverScene = 4000;

ShaderPass Pass(std::string_view program) {
    ShaderPass pass;
    pass.name = "FORWARD";
    pass.program = program;
    pass.lit = program == program::kLit || program == program::kLitCutout || program == program::kLampLit ||
               program == program::kLampLitCutout || program == program::kCharacter ||
               program == program::kCharacterCutout || program == program::kCharacterMerged;
    pass.mergeable = pass.lit || program == program::kUnlit || program == program::kUnlitCutout ||
                     program == program::kUnlitMerged || program == program::kFlat || program == program::kParticle ||
                     program == program::kParticleFiltered || program == program::kSprite || program == program::kText;
    return pass;
}

/// A blended pass, which writes no depth and by default draws both sides.
ShaderPass Blended(const char* program, Blend blend, Cull cull = Cull::Off) {
    ShaderPass pass = Pass(program);
    pass.blend = blend;
    pass.cull = cull;
    pass.depthWrite = false;
    return pass;
}

/// A pass that ignores the depth buffer.
ShaderPass Over(const char* program, Blend blend) {
    ShaderPass pass = Blended(program, blend);
    pass.depthTest = DepthTest::Always;
    return pass;
}

BuiltInShader Made(int32_t queue, std::vector<ShaderPass> passes, Properties own) {
    BuiltInShader shader{queue, std::move(passes), {}};
    for (const Property& property : own) {
        shader.properties.push_back({Shader::Id(property.name), property.kind, property.value});
    }
    if (shader.passes.front().lit) {
        shader.properties.push_back({Shader::Id("_RimColor"), Kind::Vector, kOnes});
        shader.properties.push_back({Shader::Id("_RimValue"), Kind::Float, {}});
        shader.properties.push_back({Shader::Id("_Parameter"), Kind::Vector, {}});
        shader.properties.push_back({Shader::Id("_LightMap"), Kind::Texture, kOnes});
        shader.properties.push_back({Shader::Id("_LightMapOffset"), Kind::Vector, {1, 1, 0, 0}});
        shader.properties.push_back({Shader::Id("_DecodeConst"), Kind::Float, {2, 0, 0, 0}});
    }
    const ShaderPass& first = shader.passes.front();
    if (first.lit || first.program == program::kUnlit || first.program == program::kUnlitCutout ||
        first.program == program::kSprite || first.program == program::kSpriteOutline ||
        first.program == program::kSkeleton) {
        shader.properties.push_back({Shader::Id("_FlashCol"), Kind::Float, {}});
    }
    return shader;
}

void AddProperties(BuiltInShader& shader, Properties properties) {
    for (const Property& property : properties) {
        shader.properties.push_back({Shader::Id(property.name), property.kind, property.value});
    }
}

BuiltInShader Scene(int32_t queue, ShaderPass pass) {
    return Made(queue, {std::move(pass)}, {{"_MainTex", Kind::Texture, kOnes}, {"_Color", Kind::Vector, kOnes}});
}

BuiltInShader CutOut(const char* program) {
    ShaderPass pass = Pass(program);
    pass.cull = Cull::Off;
    return Made(kCutOut, {pass},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_Color", Kind::Vector, kOnes},
                 {"_Cutoff", Kind::Float, {0.5f, 0, 0, 0}}});
}

BuiltInShader Grass() {
    BuiltInShader shader = CutOut(program::kGrass);
    AddProperties(shader, {{"_Texture2", Kind::Texture, kOnes},
                           {"_Posit", Kind::Vector, {}},
                           {"_Wind", Kind::Vector, {}},
                           {"_Wave", Kind::Vector, {}},
                           {"_Wavex", Kind::Vector, {}},
                           {"_Wavez", Kind::Vector, {}}});
    return shader;
}

BuiltInShader LampLit(BuiltInShader shader) {
    for (const char* name : {"_maskColor", "_maskColor0", "_maskColor1", "_maskColor2", "_maskColor3", "_centerPos",
                             "_centerPos0", "_centerPos1", "_centerPos2", "_centerPos3"}) {
        shader.properties.push_back({Shader::Id(name), Kind::Vector, {}});
    }
    return shader;
}

BuiltInShader MergedUnlit(int32_t queue, ShaderPass pass) {
    BuiltInShader shader = Scene(queue, std::move(pass));
    shader.properties.push_back({Shader::Id("_ArrColor"), Kind::Vector, kOnes});
    return shader;
}

BuiltInShader MergedFoliage(int32_t queue, ShaderPass pass, float cutoff) {
    pass.cull = Cull::Off;
    return Made(queue, {std::move(pass)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_Color", Kind::Vector, kOnes},
                 {"_Cutoff", Kind::Float, {cutoff, 0, 0, 0}},
                 {"_lightingColorArr", Kind::Vector, kOnes},
                 {"_shadowColorArr", Kind::Vector, kOnes},
                 {"_rotXArr", Kind::Vector, {}},
                 {"_shadowColorIntensityArr", Kind::Float, {}},
                 {"_ambientColorIntensityArr", Kind::Float, {}}});
}

BuiltInShader Character(BuiltInShader shader) {
    const ShaderPass& body = shader.passes.front();
    const bool showsAlpha = body.blend != Blend::Off || body.program == program::kCharacterCutout;
    ShaderPass shadow = Blended(showsAlpha ? program::kShadowFaded : program::kShadow, Blend::Alpha);
    shadow.name = "SHADOW";
    shadow.tag = "Vertex";
    shadow.afterOpaque = true;
    shader.passes.push_back(std::move(shadow));
    AddProperties(shader, {{"_SDirection", Kind::Vector, {}},
                           {"_Texture2", Kind::Texture, kOnes},
                           {"_Texture3", Kind::Texture, kOnes},
                           {"_Color1", Kind::Vector, kOnes},
                           {"_Color2", Kind::Vector, kOnes},
                           {"_ChangeSpeed", Kind::Float, {}},
                           {"_FlowLightColor", Kind::Vector, {}},
                           {"_Playing", Kind::Float, {}}});
    return shader;
}

/// It writes depth, which keeps the shadow from being drawn over the body.
BuiltInShader TransparentCharacter() {
    ShaderPass pass = Pass(program::kCharacter);
    pass.blend = Blend::Alpha;
    return Character(Scene(kTransparent, std::move(pass)));
}

BuiltInShader WithSuitCells(BuiltInShader shader) {
    AddProperties(shader,
                  {{"_UVPos1", Kind::Vector, {0.5f, 0.5f, 0.5f, 0.5f}}, {"_UVPos2", Kind::Vector, {0, 0.25f, 0, 0}}});
    return shader;
}

void AddOutline(BuiltInShader& shader) {
    shader.passes.front().depthWrite = true;  // The model's depth hides the part of the rings that lies behind it.
    for (const char* program : {program::kOutlineInner, program::kOutlineOuter}) {
        ShaderPass ring = Pass(program);
        ring.name = program;
        ring.blend = Blend::Alpha;
        ring.cull = Cull::Front;
        shader.passes.push_back(std::move(ring));
    }
    AddProperties(shader, {{"_OutLineColor1", Kind::Vector, kOnes},
                           {"_OutLineColor2", Kind::Vector, kOnes},
                           {"_OutLineWidth", Kind::Float, {1, 0, 0, 0}}});
}

/// The silhouette is drawn first, so that the model does not count as being in front of itself.
void AddXRay(BuiltInShader& shader) {
    ShaderPass hidden = Blended(program::kXRay, Blend::Alpha, Cull::Back);
    hidden.name = program::kXRay;
    hidden.depthTest = DepthTest::Greater;
    shader.passes.insert(shader.passes.begin(), std::move(hidden));
    AddProperties(shader, {{"_XRayColor", Kind::Vector, {0.4f, 0.75f, 1, 0.9f}}});
}

BuiltInShader Particle(Blend blend, const char* program = program::kParticle) {
    return Made(kTransparent, {Blended(program, blend)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_DetailTex", Kind::Texture, kOnes},
                 {"_TintColor", Kind::Vector, {0.5f, 0.5f, 0.5f, 0.5f}},
                 {"_MMultiplier", Kind::Float, {1, 0, 0, 0}},
                 {"_ScrollX", Kind::Float, {}},
                 {"_ScrollY", Kind::Float, {}},
                 {"_Scroll2X", Kind::Float, {}},
                 {"_Scroll2Y", Kind::Float, {}},
                 {"_DissolveTiles", Kind::Vector, {}},
                 {"_ClipRange0", Kind::Vector, {}}});
}

BuiltInShader FilteredParticle(Blend blend) {
    BuiltInShader shader = Particle(blend, program::kParticleFiltered);
    AddProperties(shader, {{"_Texture2", Kind::Texture, kOnes},
                           {"_Color", Kind::Vector, kOnes},
                           {"_EffectSymbol", Kind::Float, {}},  // The colour of a figure does not tint its effects.
                           {"_Scroll_X_Y_2X_2Y", Kind::Vector, {}}});
    return shader;
}

BuiltInShader MergedBillboards() {
    BuiltInShader shader = Particle(Blend::Add, program::kBillboardsMerged);
    shader.properties.push_back({Shader::Id("_TransPos"), Kind::Vector, {0, 0, 0, 1}});
    return shader;
}

BuiltInShader MergedParticle(Blend blend) {
    return Made(kTransparent, {Blended(program::kParticleMerged, blend)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_Texture2", Kind::Texture, kOnes},
                 {"_TintColorArr", Kind::Vector, {0.5f, 0.5f, 0.5f, 0.5f}},
                 {"_MMultiplierArr", Kind::Float, {2, 0, 0, 0}},
                 {"_UVFrame1", Kind::Vector, {1, 1, 0, 0}},
                 {"_UVTransform1", Kind::Vector, {}},
                 {"_TransRow0", Kind::Vector, {1, 0, 0, 0}},
                 {"_TransRow1", Kind::Vector, {0, 1, 0, 0}},
                 {"_TransRow2", Kind::Vector, {0, 0, 1, 0}},
                 {"_ClipRange0", Kind::Vector, {}}});
}

BuiltInShader TwoLayers(const char* program, Properties own) {
    BuiltInShader shader = Made(kTransparent, {Blended(program, Blend::Add)}, own);
    shader.properties.push_back({Shader::Id("_MainTex"), Kind::Texture, kOnes});
    shader.properties.push_back({Shader::Id("_Color"), Kind::Vector, kOnes});
    shader.properties.push_back({Shader::Id("_Range"), Kind::Float, {}});
    shader.properties.push_back({Shader::Id("_ClipRange0"), Kind::Vector, {}});
    return shader;
}

BuiltInShader Quads(const char* program, int32_t queue, Blend blend = Blend::Alpha) {
    return Made(queue, {Over(program, blend)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_Color", Kind::Vector, kOnes},
                 {"_PosOffset", Kind::Vector, {0, 0, 1, 1}},
                 {"_UVOffset", Kind::Vector, {0, 0, 1, 1}},
                 {"_PosUV", Kind::Vector, {}}});
}

/// Ranges of zero clip nothing.
BuiltInShader Ui(const char* program, Blend blend) {
    BuiltInShader shader = Made(kTransparent, {Blended(program, blend)},
                                {{"_MainTex", Kind::Texture, kOnes},
                                 {"_MainTex_Alpha", Kind::Texture, kOnes},
                                 {"_PanelAlphaMix", Kind::Vector, {1, 10, 0, 0}},
                                 {"_GrayWidgets", Kind::Float, {}},
                                 {"_ClipTex", Kind::Texture, kOnes},
                                 {"_ClipRange0", Kind::Vector, {}},
                                 {"_ClipRange1", Kind::Vector, {}},
                                 {"_ClipRange2", Kind::Vector, {}},
                                 {"_ClipRange4", Kind::Vector, {}}});
    for (const char* name : {"_ClipArgs0", "_ClipArgs1", "_ClipArgs2", "_ClipArgs3"}) {
        shader.properties.push_back({Shader::Id(name), Kind::Vector, {1000, 1000, 0, 1}});
    }
    if (program == program::kUiMasked) {
        shader.properties.push_back({Shader::Id("_Mask"), Kind::Texture, kOnes});
    }
    if (program == program::kUiMerged || program == program::kUiMasked || program == program::kUiPacked) {
        shader.properties.push_back({Shader::Id("_Texture2"), Kind::Texture, kOnes});
    }
    return shader;
}

ShaderPass FullScreen(const char* program) {
    ShaderPass pass = Over(program, Blend::Off);
    pass.name = program;
    return pass;
}

BuiltInShader Step(const char* program, Properties own) {
    BuiltInShader shader = Made(kSolid, {FullScreen(program)}, own);
    shader.properties.push_back({Shader::Id("_MainTex"), Kind::Texture, kOnes});
    return shader;
}

BuiltInShader Bloom() {
    return Made(kSolid,
                {FullScreen(program::kBloomFilter), FullScreen(program::kBloomDown), FullScreen(program::kBloomDown),
                 FullScreen(program::kBloomUp), FullScreen(program::kBloomAdd)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_BaseTex", Kind::Texture, kNoTexture},
                 {"_Threshold", Kind::Float, {0.5f, 0, 0, 0}},
                 {"_Cutoff", Kind::Float, {5, 0, 0, 0}},
                 {"_PrefilterOffs", Kind::Float, {}},
                 {"_SampleScale", Kind::Float, {0.5f, 0, 0, 0}},
                 {"_Intensity", Kind::Float, {1, 0, 0, 0}}});
}

}  // namespace

BuiltInShader MakeBuiltIn(ShaderKind kind) {
    switch (kind) {
        case ShaderKind::Lit: return Scene(kSolid, Pass(program::kLit));
        case ShaderKind::LitCutout: return CutOut(program::kLitCutout);
        case ShaderKind::LitTransparent: return Scene(kTransparent, Blended(program::kLit, Blend::Alpha, Cull::Back));
        case ShaderKind::LampLit: return LampLit(Scene(kSolid, Pass(program::kLampLit)));
        case ShaderKind::LampLitCutout: return LampLit(CutOut(program::kLampLitCutout));
        case ShaderKind::LampLitTransparent:
            return LampLit(Scene(kTransparent, Blended(program::kLampLit, Blend::Alpha, Cull::Back)));
        case ShaderKind::Character: return Character(Scene(kSolid, Pass(program::kCharacter)));
        case ShaderKind::CharacterCutout: return Character(CutOut(program::kCharacterCutout));
        case ShaderKind::CharacterTransparent: return TransparentCharacter();
        case ShaderKind::MergedCharacter:
            return WithSuitCells(Character(Scene(kSolid, Pass(program::kCharacterMerged))));
        case ShaderKind::SuitAtlas:
            return WithSuitCells(Step(program::kSuitAtlas, {{"_Texture1", Kind::Texture, kOnes},
                                                            {"_Texture2", Kind::Texture, kOnes},
                                                            {"_Texture3", Kind::Texture, kOnes},
                                                            {"_Texture4", Kind::Texture, kOnes},
                                                            {"_Texture5", Kind::Texture, kOnes}}));
        case ShaderKind::PhotoBackground:
            return Made(1000, {Over(program::kPhotoBackground, Blend::Off)},
                        {{"_MainTex", Kind::Texture, kOnes},
                         {"_posoffset", Kind::Vector, {-1, -1, 2, 2}},
                         {"_PosOffset", Kind::Vector, {}}});
        case ShaderKind::MergedSprites: return Scene(kTransparent, Blended(program::kSpritesMerged, Blend::Alpha));
        case ShaderKind::Backdrop:
            return Made(kBackground, {Blended(program::kBackdrop, Blend::Off)},
                        {{"_MainTex", Kind::Texture, kOnes},
                         {"_Color", Kind::Vector, kOnes},
                         {"_PosOffset", Kind::Vector, {}}});
        case ShaderKind::ScreenWeather:  // It covers the scene, but not the overlays.
            return Made(kOverScene - 2, {Over(program::kScreenWeather, Blend::Alpha)},
                        {{"_MainTex", Kind::Texture, kNoTexture},
                         {"_posoffset", Kind::Vector, {-1, -1, 2, 2}},
                         {"_alpha", Kind::Float, {}}});
        case ShaderKind::Grass: return Grass();
        case ShaderKind::MapTile: return Quads(program::kQuads, kBackground);
        case ShaderKind::GroundShadows:
            return Made(kOnGround, {Blended(program::kGroundShadows, Blend::Alpha)},
                        {{"_MainTex", Kind::Texture, kOnes}, {"_PosOffset", Kind::Vector, {}}});
        case ShaderKind::ViewMask:
            return Made(kTransparent, {Over(program::kViewMask, Blend::Multiply)}, {{"_Param", Kind::Vector, {}}});
        case ShaderKind::Unlit: return Scene(kSolid, Pass(program::kUnlit));
        case ShaderKind::UnlitCutout: return CutOut(program::kUnlitCutout);
        case ShaderKind::UnlitTransparent: return Scene(kTransparent, Blended(program::kUnlit, Blend::Alpha));
        case ShaderKind::UnlitAdd: return Scene(kTransparent, Blended(program::kUnlit, Blend::Add));
        case ShaderKind::MergedUnlit: return MergedUnlit(kSolid, Pass(program::kUnlitMerged));
        case ShaderKind::MergedUnlitTransparent:
            return MergedUnlit(kTransparent, Blended(program::kUnlitMerged, Blend::Alpha));
        case ShaderKind::MergedFoliage: return MergedFoliage(kCutOut, Pass(program::kFoliageMerged), 0.5f);
        case ShaderKind::MergedFoliageTransparent:
            return MergedFoliage(kTransparent, Blended(program::kFoliageMerged, Blend::Alpha), 0);
        case ShaderKind::Flat: return Made(kSolid, {Pass(program::kFlat)}, {{"_Color", Kind::Vector, kOnes}});
        case ShaderKind::FlatTransparent:
            return Made(kTransparent, {Blended(program::kFlat, Blend::Alpha)}, {{"_Color", Kind::Vector, kOnes}});
        case ShaderKind::ParticleAdd: return Particle(Blend::Add);
        case ShaderKind::ParticleAlpha: return Particle(Blend::Alpha);
        case ShaderKind::FilteredParticleAdd: return FilteredParticle(Blend::Add);
        case ShaderKind::FilteredParticleAlpha: return FilteredParticle(Blend::Alpha);
        case ShaderKind::MergedBillboardsAdd: return MergedBillboards();
        case ShaderKind::MergedParticleAdd: return MergedParticle(Blend::Add);
        case ShaderKind::MergedParticleAlpha: return MergedParticle(Blend::Alpha);
        case ShaderKind::MaskedAdd:
            return TwoLayers(program::kMasked, {{"_MaskTex", Kind::Texture, kOnes},
                                                {"_Alpha", Kind::Vector, {0.5f, 0.5f, 0.5f, 0.5f}},
                                                {"_AlphaCon", Kind::Float, {1, 0, 0, 0}}});
        case ShaderKind::FlowAdd:
            return TwoLayers(program::kFlow, {{"_DetailTex", Kind::Texture, kOnes},
                                              {"_MMultiplier", Kind::Float, {2, 0, 0, 0}},
                                              {"_ScrollX", Kind::Float, {}},
                                              {"_ScrollY", Kind::Float, {}},
                                              {"_Scroll2X", Kind::Float, {}},
                                              {"_Scroll2Y", Kind::Float, {}}});
        case ShaderKind::Multiply: return Scene(kTransparent, Blended(program::kSprite, Blend::Multiply));
        case ShaderKind::Sprite: return Scene(kTransparent, Blended(program::kSprite, Blend::Alpha));
        case ShaderKind::SpriteOutline:
            return Made(kTransparent, {Blended(program::kSpriteOutline, Blend::Alpha)},
                        {{"_MainTex", Kind::Texture, kOnes},
                         {"_Color", Kind::Vector, kOnes},
                         {"_OutLineColor", Kind::Vector, kOnes},
                         {"_Thickness", Kind::Float, {1, 0, 0, 0}}});
        case ShaderKind::Skeleton:
            return Made(kTransparent, {Blended(program::kSkeleton, Blend::Alpha)},
                        {{"_MainTex", Kind::Texture, kOnes},
                         {"_Color", Kind::Vector, kOnes},
                         {"_Params", Kind::Vector, {}},
                         {"_WorldPos", Kind::Vector, {}}});
        case ShaderKind::Text: return Scene(kTransparent, Blended(program::kText, Blend::Alpha));
        case ShaderKind::Sky: return Scene(1000, Blended(program::kSky, Blend::Off));
        case ShaderKind::Quads: return Quads(program::kQuads, kTransparent);
        case ShaderKind::Overlay: return Quads(program::kOverlay, kOverScene);
        case ShaderKind::OverlayOpaque: return Quads(program::kOverlay, kOverScene - 1, Blend::Off);
        case ShaderKind::QuadText: return Quads(program::kQuadText, kOverScene);
        case ShaderKind::Ui: return Ui(program::kUi, Blend::Alpha);
        case ShaderKind::UiAdd: return Ui(program::kUi, Blend::Add);
        case ShaderKind::UiPremultiplied: return Ui(program::kUi, Blend::Premultiplied);
        case ShaderKind::UiText: return Ui(program::kUiText, Blend::Alpha);
        case ShaderKind::UiPacked: return Ui(program::kUiPacked, Blend::Alpha);
        case ShaderKind::UiMasked: return Ui(program::kUiMasked, Blend::Alpha);
        case ShaderKind::UiMerged: return Ui(program::kUiMerged, Blend::Alpha);
        case ShaderKind::UiMergedAdd: return Ui(program::kUiMerged, Blend::Add);
        case ShaderKind::UiMergedPremultiplied: return Ui(program::kUiMerged, Blend::Premultiplied);
        case ShaderKind::Spread:
            return Step(program::kSpread, {{"_GrabTexture", Kind::Texture, kOnes},
                                           {"_Intensity", Kind::Vector, {0.02f, 0.02f, 0.4f, 0}},
                                           {"_R", Kind::Float, {1, 0, 0, 0}},
                                           {"_Delta", Kind::Float, {0.7f, 0, 0, 0}},
                                           {"_rCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_gCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_bCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_brightness", Kind::Float, {1, 0, 0, 0}},
                                           {"_contrast", Kind::Float, {1, 0, 0, 0}},
                                           {"_gamma", Kind::Float, {1, 0, 0, 0}}});
        case ShaderKind::Copy: return Step(program::kCopy, {});
        case ShaderKind::Gray:
            return Step(program::kGray, {{"_hide_ColorToIlluminance", Kind::Vector, {0.299f, 0.587f, 0.114f, 0}}});
        case ShaderKind::Sheet:
            return Step(program::kSheet, {{"_SpriteParameter", Kind::Vector, {4, 4, 0, 5}},
                                          {"_Texture1", Kind::Texture, kNoTexture},
                                          {"_Texture2", Kind::Texture, kOnes}});
        case ShaderKind::Distort:
            return Step(program::kDistort, {{"_Power", Kind::Float, {0.0005f, 0, 0, 0}},
                                            {"_Offset", Kind::Float, {-1, 0, 0, 0}},
                                            {"_Texture1", Kind::Texture, kOnes},
                                            {"_Texture2", Kind::Texture, {0.5f, 0.5f, 0.5f, 1}}});
        case ShaderKind::RadialBlur:
            return Step(program::kRadialBlur,
                        {{"_fSampleDist", Kind::Float, {1, 0, 0, 0}}, {"_fSampleStrength", Kind::Float, {2, 0, 0, 0}}});
        case ShaderKind::Velocity:
            return Step(program::kVelocity, {{"_UvCenter", Kind::Vector, {0.5f, 0.5f, 1, 1}},
                                             {"_UvDir", Kind::Vector, {0.5f, 0.5f, 0, 0}}});
        case ShaderKind::VelocityBlur:
            return Step(program::kVelocityBlur, {{"_SampleNum", Kind::Vector, {7, 8, 0, 0}},
                                                 {"_VelocityScale", Kind::Vector, {50, 50, 50, 50}},
                                                 {"_Texture1", Kind::Texture, kOnes},
                                                 {"_Texture2", Kind::Texture, kOnes}});
        case ShaderKind::Blur: return Step(program::kBlur, {{"_Offsets", Kind::Vector, {1, 0, 0, 0}}});
        case ShaderKind::Focus:
            return Step(program::kFocus, {{"_FocalDistance", Kind::Float, {}}, {"_BlurTex", Kind::Texture, kOnes}});
        case ShaderKind::Depth: return Step(program::kDepth, {});
        case ShaderKind::DepthDistort:
            return Step(program::kDepthDistort, {{"_TexMainDepth", Kind::Texture, kOnes},
                                                 {"_TexAllDepth", Kind::Texture, kOnes},
                                                 {"_TexAll", Kind::Texture, kOnes},
                                                 {"_DistortionMap", Kind::Texture, kNoTexture},
                                                 {"_DistortStrength", Kind::Float, {0.0015f, 0, 0, 0}},
                                                 {"_DistortOffset", Kind::Float, {1, 0, 0, 0}}});
        case ShaderKind::Levels:
            return Step(program::kLevels, {{"_brightness", Kind::Float, {}},
                                           {"_contrast", Kind::Float, {}},
                                           {"_gamma", Kind::Float, {1, 0, 0, 0}},
                                           {"_rCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_gCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_bCoeff", Kind::Float, {0.5f, 0, 0, 0}}});
        case ShaderKind::Bloom: return Bloom();
        case ShaderKind::BloomPlusFilter:
            return Step(program::kBloomPlusFilter, {{"_Threshold", Kind::Float, {0.33f, 0, 0, 0}},
                                                    {"_Exposure", Kind::Float, {0.74f, 0, 0, 0}},
                                                    {"_Hide_MaxValue", Kind::Float, {0.98f, 0, 0, 0}}});
        case ShaderKind::BloomPlusDown:
            return Step(program::kBloomPlusDown, {{"_Radius", Kind::Float, {0.1f, 0, 0, 0}}});
        case ShaderKind::BloomPlusUp:
            return Step(program::kBloomPlusUp,
                        {{"_Radius", Kind::Float, {0.1f, 0, 0, 0}}, {"_Texture2", Kind::Texture, kNoTexture}});
        case ShaderKind::BloomPlusAdd:
            return Step(program::kBloomPlusAdd, {{"_Radius", Kind::Float, {0.1f, 0, 0, 0}},
                                                 {"_Intensity", Kind::Float, {0.8f, 0, 0, 0}},
                                                 {"_Texture2", Kind::Texture, kNoTexture}});
        case ShaderKind::Glow:
            return Made(kTransparent, {Blended(program::kGlow, Blend::Add)},
                        {{"_MainTex", Kind::Texture, kOnes}, {"_GlowColor", Kind::Vector, {}}});
        case ShaderKind::DistortionMap:
            return Made(kTransparent, {Blended(program::kDistortionMap, Blend::Alpha)},
                        {{"_Texture2", Kind::Texture, kNoTexture}});
        case ShaderKind::StandIn: break;
    }
    return Made(kSolid, {Pass(program::kFlat)}, {{"_Color", Kind::Vector, {1, 0, 1, 1}}});
}

BuiltInShader MakeBuiltIn(const ShaderLook& look) {
    BuiltInShader shader = MakeBuiltIn(look.kind);
    switch (look.extra) {
        case ShaderLook::Extra::None: break;
        case ShaderLook::Extra::Outline: AddOutline(shader); break;
        case ShaderLook::Extra::XRay: AddXRay(shader); break;
        case ShaderLook::Extra::Gray: AddProperties(shader, {{"_Gray", Kind::Float, {1, 0, 0, 0}}}); break;
    }
    return shader;
}

}  // namespace runtime
