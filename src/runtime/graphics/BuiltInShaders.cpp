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

constexpr int32_t kSolid = 2000;
constexpr int32_t kCutOut = 2450;
constexpr int32_t kTransparent = 3000;

ShaderPass Pass(const char* program) {
    ShaderPass pass;
    pass.name = "FORWARD";
    pass.program = program;
    pass.lit = program == program::kLit || program == program::kLitCutout || program == program::kLampLit ||
               program == program::kLampLitCutout;
    return pass;
}

/// Seen from both sides and leaving no depth: what is blended with what lies behind it.
ShaderPass Blended(const char* program, Blend blend, Cull cull = Cull::Off) {
    ShaderPass pass = Pass(program);
    pass.blend = blend;
    pass.cull = cull;
    pass.depthWrite = false;
    return pass;
}

/// Over everything that was drawn before.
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
    return shader;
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

BuiltInShader Character() {
    ShaderPass shadow = Blended(program::kShadow, Blend::Alpha);
    shadow.name = "SHADOW";
    shadow.tag = "Vertex";
    return Made(
        kSolid, {Pass(program::kLit), shadow},
        {{"_MainTex", Kind::Texture, kOnes}, {"_Color", Kind::Vector, kOnes}, {"_SDirection", Kind::Vector, {}}});
}

BuiltInShader Particle(Blend blend) {
    return Made(kTransparent, {Blended(program::kParticle, blend)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_DetailTex", Kind::Texture, kOnes},
                 {"_TintColor", Kind::Vector, {0.5f, 0.5f, 0.5f, 0.5f}},
                 {"_MMultiplier", Kind::Float, {1, 0, 0, 0}},
                 {"_ScrollX", Kind::Float, {}},
                 {"_ScrollY", Kind::Float, {}},
                 {"_Scroll2X", Kind::Float, {}},
                 {"_Scroll2Y", Kind::Float, {}},
                 {"_ClipRange0", Kind::Vector, {}}});
}

BuiltInShader MergedParticle(Blend blend) {
    return Made(kTransparent, {Blended(program::kParticleMerged, blend)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_TintColorArr", Kind::Vector, {0.5f, 0.5f, 0.5f, 0.5f}},
                 {"_MMultiplierArr", Kind::Float, {1, 0, 0, 0}},
                 {"_UVFrame1", Kind::Vector, {0, 0, 1, 1}},
                 {"_UVTransform1", Kind::Vector, {0, 0, 1, 1}},
                 {"_TransRow0", Kind::Vector, {1, 0, 0, 0}},
                 {"_TransRow1", Kind::Vector, {0, 1, 0, 0}},
                 {"_TransRow2", Kind::Vector, {0, 0, 1, 0}}});
}

BuiltInShader Quads(const char* program) {
    return Made(kTransparent, {Over(program, Blend::Alpha)},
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
    } else if (program == program::kUiMerged) {
        shader.properties.push_back({Shader::Id("_Texture2"), Kind::Texture, kOnes});
    }
    return shader;
}

ShaderPass Image(const char* program) {
    ShaderPass pass = Over(program, Blend::Off);
    pass.name = program;
    return pass;
}

BuiltInShader Step(const char* program, Properties own) {
    BuiltInShader shader = Made(kSolid, {Image(program)}, own);
    shader.properties.push_back({Shader::Id("_MainTex"), Kind::Texture, kOnes});
    return shader;
}

BuiltInShader Bloom() {
    return Made(kSolid,
                {Image(program::kBloomFilter), Image(program::kBloomDown), Image(program::kBloomDown),
                 Image(program::kBloomUp), Image(program::kBloomAdd)},
                {{"_MainTex", Kind::Texture, kOnes},
                 {"_BaseTex", Kind::Texture, kNoTexture},
                 {"_Threshold", Kind::Float, {0.5f, 0, 0, 0}},
                 {"_Cutoff", Kind::Float, {5, 0, 0, 0}},
                 {"_PrefilterOffs", Kind::Float, {}},
                 {"_SampleScale", Kind::Float, {0.5f, 0, 0, 0}},
                 {"_Intensity", Kind::Float, {1, 0, 0, 0}}});
}

}  // namespace

BuiltInShader MakeBuiltIn(BuiltIn kind) {
    switch (kind) {
        case BuiltIn::Lit: return Scene(kSolid, Pass(program::kLit));
        case BuiltIn::LitCutout: return CutOut(program::kLitCutout);
        case BuiltIn::LitTransparent: return Scene(kTransparent, Blended(program::kLit, Blend::Alpha, Cull::Back));
        case BuiltIn::LampLit: return LampLit(Scene(kSolid, Pass(program::kLampLit)));
        case BuiltIn::LampLitCutout: return LampLit(CutOut(program::kLampLitCutout));
        case BuiltIn::Character: return Character();
        case BuiltIn::Unlit: return Scene(kSolid, Pass(program::kUnlit));
        case BuiltIn::UnlitCutout: return CutOut(program::kUnlitCutout);
        case BuiltIn::UnlitTransparent: return Scene(kTransparent, Blended(program::kUnlit, Blend::Alpha));
        case BuiltIn::MergedUnlit: return MergedUnlit(kSolid, Pass(program::kUnlitMerged));
        case BuiltIn::MergedUnlitTransparent:
            return MergedUnlit(kTransparent, Blended(program::kUnlitMerged, Blend::Alpha));
        case BuiltIn::Flat: return Made(kSolid, {Pass(program::kFlat)}, {{"_Color", Kind::Vector, kOnes}});
        case BuiltIn::FlatTransparent:
            return Made(kTransparent, {Blended(program::kFlat, Blend::Alpha)}, {{"_Color", Kind::Vector, kOnes}});
        case BuiltIn::ParticleAdd: return Particle(Blend::Add);
        case BuiltIn::ParticleAlpha: return Particle(Blend::Alpha);
        case BuiltIn::MergedParticleAdd: return MergedParticle(Blend::Add);
        case BuiltIn::MergedParticleAlpha: return MergedParticle(Blend::Alpha);
        case BuiltIn::Multiply: return Scene(kTransparent, Blended(program::kSprite, Blend::Multiply));
        case BuiltIn::Sprite: return Scene(kTransparent, Blended(program::kSprite, Blend::Alpha));
        case BuiltIn::Text: return Scene(kTransparent, Blended(program::kText, Blend::Alpha));
        case BuiltIn::Sky: return Scene(1000, Blended(program::kSky, Blend::Off));
        case BuiltIn::Quads: return Quads(program::kQuads);
        case BuiltIn::QuadText: return Quads(program::kQuadText);
        case BuiltIn::Ui: return Ui(program::kUi, Blend::Alpha);
        case BuiltIn::UiAdd: return Ui(program::kUi, Blend::Add);
        case BuiltIn::UiPremultiplied: return Ui(program::kUi, Blend::Premultiplied);
        case BuiltIn::UiText: return Ui(program::kUiText, Blend::Alpha);
        case BuiltIn::UiPacked: return Ui(program::kUiPacked, Blend::Alpha);
        case BuiltIn::UiMasked: return Ui(program::kUiMasked, Blend::Alpha);
        case BuiltIn::UiMerged: return Ui(program::kUiMerged, Blend::Alpha);
        case BuiltIn::UiMergedAdd: return Ui(program::kUiMerged, Blend::Add);
        case BuiltIn::UiMergedPremultiplied: return Ui(program::kUiMerged, Blend::Premultiplied);
        case BuiltIn::Copy: return Step(program::kCopy, {});
        case BuiltIn::Gray:
            return Step(program::kGray, {{"_hide_ColorToIlluminance", Kind::Vector, {0.299f, 0.587f, 0.114f, 0}}});
        case BuiltIn::Sheet:
            return Step(program::kSheet, {{"_SpriteParameter", Kind::Vector, {4, 4, 0, 5}},
                                          {"_Texture1", Kind::Texture, kNoTexture},
                                          {"_Texture2", Kind::Texture, kOnes}});
        case BuiltIn::Distort:
            return Step(program::kDistort, {{"_Power", Kind::Float, {0.0005f, 0, 0, 0}},
                                            {"_Offset", Kind::Float, {-1, 0, 0, 0}},
                                            {"_Texture1", Kind::Texture, kOnes},
                                            {"_Texture2", Kind::Texture, {0.5f, 0.5f, 0.5f, 1}}});
        case BuiltIn::RadialBlur:
            return Step(program::kRadialBlur,
                        {{"_fSampleDist", Kind::Float, {1, 0, 0, 0}}, {"_fSampleStrength", Kind::Float, {2, 0, 0, 0}}});
        case BuiltIn::Velocity:
            return Step(program::kVelocity, {{"_UvCenter", Kind::Vector, {0.5f, 0.5f, 1, 1}},
                                             {"_UvDir", Kind::Vector, {0.5f, 0.5f, 0, 0}}});
        case BuiltIn::VelocityBlur:
            return Step(program::kVelocityBlur, {{"_SampleNum", Kind::Vector, {7, 8, 0, 0}},
                                                 {"_VelocityScale", Kind::Vector, {50, 50, 50, 50}},
                                                 {"_Texture1", Kind::Texture, kOnes},
                                                 {"_Texture2", Kind::Texture, kOnes}});
        case BuiltIn::Blur: return Step(program::kBlur, {{"_Offsets", Kind::Vector, {1, 0, 0, 0}}});
        case BuiltIn::Focus:
            return Step(program::kFocus, {{"_FocalDistance", Kind::Float, {}}, {"_BlurTex", Kind::Texture, kOnes}});
        case BuiltIn::Depth: return Step(program::kDepth, {});
        case BuiltIn::DepthDistort:
            return Step(program::kDepthDistort, {{"_TexMainDepth", Kind::Texture, kOnes},
                                                 {"_TexAllDepth", Kind::Texture, kOnes},
                                                 {"_TexAll", Kind::Texture, kOnes},
                                                 {"_DistortionMap", Kind::Texture, kNoTexture},
                                                 {"_DistortStrength", Kind::Float, {0.0015f, 0, 0, 0}},
                                                 {"_DistortOffset", Kind::Float, {1, 0, 0, 0}}});
        case BuiltIn::Levels:
            return Step(program::kLevels, {{"_brightness", Kind::Float, {}},
                                           {"_contrast", Kind::Float, {}},
                                           {"_gamma", Kind::Float, {1, 0, 0, 0}},
                                           {"_rCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_gCoeff", Kind::Float, {0.5f, 0, 0, 0}},
                                           {"_bCoeff", Kind::Float, {0.5f, 0, 0, 0}}});
        case BuiltIn::Bloom: return Bloom();
        case BuiltIn::GlowFilter:
            return Step(program::kGlowFilter, {{"_Threshold", Kind::Float, {0.33f, 0, 0, 0}},
                                               {"_Exposure", Kind::Float, {0.74f, 0, 0, 0}},
                                               {"_Hide_MaxValue", Kind::Float, {0.98f, 0, 0, 0}}});
        case BuiltIn::GlowDown: return Step(program::kGlowDown, {{"_Radius", Kind::Float, {0.1f, 0, 0, 0}}});
        case BuiltIn::GlowUp:
            return Step(program::kGlowUp,
                        {{"_Radius", Kind::Float, {0.1f, 0, 0, 0}}, {"_Texture2", Kind::Texture, kNoTexture}});
        case BuiltIn::GlowAdd:
            return Step(program::kGlowAdd, {{"_Radius", Kind::Float, {0.1f, 0, 0, 0}},
                                            {"_Intensity", Kind::Float, {0.8f, 0, 0, 0}},
                                            {"_Texture2", Kind::Texture, kNoTexture}});
        case BuiltIn::StandIn: break;
    }
    return Made(kSolid, {Pass(program::kFlat)}, {{"_Color", Kind::Vector, {1, 0, 1, 1}}});
}

}  // namespace runtime
