/*
 * Moves a material through its colours in step with the shader clock. Update watches for
 * half-cycle changes, advances the index and lets SetColor write the current colour and its
 * successor. Separately, it draws the "_Playing" switch once in each even second it sees. Without
 * a material, both Update and SetColor do nothing.
 */
#include "components/effects/PlayerEffectControl.h"

#include <algorithm>

#include "kernel/core/CloneTarget.h"
#include "kernel/math/MathEx.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const runtime::Described<PlayerEffectControl> describedPlayerEffectControl;

void PlayerEffectControl::Describe(runtime::TypeInfo<PlayerEffectControl>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.PlayerEffectControl")
        .Base<RuvoBehaviour>()
        .Field("Color1", &PlayerEffectControl::Color1)
        .Field("Color2", &PlayerEffectControl::Color2)
        .Field("Color3", &PlayerEffectControl::Color3)
        .Field("ColorArry", &PlayerEffectControl::ColorArry)
        .Field("nColorNumber", &PlayerEffectControl::nColorNumber)
        .Field("fSpeed", &PlayerEffectControl::fSpeed)
        .Field("bIsBody", &PlayerEffectControl::bIsBody);
}

void PlayerEffectControl::InitData() {
    if (auto* renderer = GetNode().Get<runtime::Renderer>()) {
        myMat = renderer->OwnMaterial();
    }
    if (bIsBody) {
        SetColor();
    }
}

// Writes nothing to the new material; its colours follow at the next SetColor.
void PlayerEffectControl::SetMateiral(runtime::Material* newMat) {
    myMat = newMat;
}

void PlayerEffectControl::SetControllerColor(int32_t colorNum, runtime::Color color1, runtime::Color color2,
                                             runtime::Color color3) {
    if (colorNum == 2 || colorNum == 3) {
        nColorNumber = colorNum;
    }
    Color1 = color1;
    Color2 = color2;
    Color3 = color3;
}

int32_t PlayerEffectControl::NextIndex() const {
    // The clamp prevents a division by zero and keeps the index within the three colours. With 3
    // colours, index 2 wraps to 0; with 1, the result is always 0.
    return (nIndex + 1) % std::clamp(nColorNumber, 1, 3);  // Template data may hold any number.
}

void PlayerEffectControl::SetColor() {
    static const int32_t speedId = runtime::Shader::Id("_ChangeSpeed");
    static const int32_t firstId = runtime::Shader::Id("_Color1");
    static const int32_t secondId = runtime::Shader::Id("_Color2");
    if (!myMat) {
        return;
    }
    // The three colour fields are the source, so values written directly into the array are lost
    // here. It always gets three entries, so an index of 2 stays valid even after the number drops
    // to 2.
    ColorArry = {Color1, Color2, Color3};
    myMat->Values().SetFloat(speedId, fSpeed);
    myMat->Values().SetColor(firstId, ColorArry[nIndex]);
    myMat->Values().SetColor(secondId, ColorArry[NextIndex()]);
}

void PlayerEffectControl::ReSetIndex() {
    nIndex = 0;
    SetColor();
}

// The fields must be copied before InitData, which reads them to colour the copy. The material and
// the position in the cycle are not copied: the copy takes the material from its own node.
void PlayerEffectControl::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<PlayerEffectControl>(other);
    copy.Color1 = Color1;
    copy.Color2 = Color2;
    copy.Color3 = Color3;
    copy.nColorNumber = nColorNumber;
    copy.fSpeed = fSpeed;
    copy.bIsBody = bIsBody;
    copy.InitData();
}

void PlayerEffectControl::Update() {
    static const int32_t playingId = runtime::Shader::Id("_Playing");
    if (!myMat) {
        return;
    }
    const double now = runtime::Time::ForShaders(runtime::Time::Now());  // The shader blends the colours by it.
    if (bIsBody) {
        const double cycles = now * fSpeed;
        // At speed 1 the fraction reaches 0.5 after half a second and wraps at the full second,
        // and each crossing flips the state and advances the index once. A long frame that ends in
        // the same half advances nothing.
        if ((cycles - std::trunc(cycles) >= 0.5) != bState) {
            bState = !bState;
            nIndex = NextIndex();
            SetColor();
        }
    }
    const bool evenSecond = runtime::ToInt64(now) % 2 == 0;
    // Only the first frame of an even second draws, because the flag stays set until a frame falls
    // in an odd second. A draw of 50 writes 0, and a draw of 51 writes 1.
    if (evenSecond && !bIsPlay) {
        myMat->Values().SetFloat(playingId, MathEx::RandomMinMax(0, 100) < 51 ? 0 : 1);
    }
    bIsPlay = evenSecond;
}

}  // namespace LightQz
