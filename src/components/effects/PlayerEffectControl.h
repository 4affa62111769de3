#pragma once

#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Cycles the two colours of an equipment material through two or three colours, and switches its "_Playing" effect on
/// or off at random every two seconds. The equipment feature sets its material and colours.
class PlayerEffectControl : public RuvoBehaviour {
public:
    runtime::Color Color1 = runtime::kWhite, Color2 = runtime::kWhite, Color3 = runtime::kWhite;
    std::vector<runtime::Color> ColorArry = std::vector<runtime::Color>(3);  // the colours as last applied
    int32_t nColorNumber = 2;
    float fSpeed = 1;     // The colours advance twice this many times a second.
    bool bIsBody = true;  // Only a body cycles its colours.

    /// Takes the own material of the node's renderer.
    void InitData();
    void SetMateiral(runtime::Material* newMat);
    /// Takes effect at the next `SetColor`. A number other than 2 or 3 keeps the current one.
    void SetControllerColor(int32_t colorNum, runtime::Color color1, runtime::Color color2, runtime::Color color3);
    /// Writes the current pair of colours and the speed to the material.
    void SetColor();
    void ReSetIndex();

    void CloneTo(RuvoBehaviour* other) const override;
    void Start() override { InitData(); }
    void Update() override;

    static void Describe(runtime::TypeInfo<PlayerEffectControl>& type);

private:
    int32_t NextIndex() const;

    runtime::Ref<runtime::Material> myMat;
    int32_t nIndex = 0;
    bool bState = false;   // whether the cycle is in its second half
    bool bIsPlay = false;  // whether "_Playing" was drawn in this even second
};

}  // namespace LightQz
