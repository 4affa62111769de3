#pragma once

#include <vector>

#include "render/effects/control/BaseEffect.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Scatters copies of its templates in a box around its node, one at each interval. Once there are enough copies, it
/// moves or replaces one at each interval. It owns the copies, and its `EffectControl` restarts it.
class RandTransform final : public BaseEffect {
public:
    /// Destroys the copies and starts again.
    void F_Play() override;

    void Start() override { F_Play(); }
    void Update() override;
    static void Describe(runtime::TypeInfo<RandTransform>& type);

    std::vector<runtime::Ref<runtime::Node>> v_ObjList;
    int32_t v_CreateObjNum = 3;
    float v_CreateTime = 1;                             // The seconds that it takes to create all copies.
    float v_xWidth = 0, v_yWidth = 0, v_zWidth = 0;     // The size of the box, along the world axes.
    float v_xRotMax = 0, v_yRotMax = 0, v_zRotMax = 0;  // The largest rotation in either direction, in degrees.
    bool v_bHangCurObj = true;                          // The copies become children of this node.
    bool v_bRandIndexAlways = false;                    // The oldest copy is replaced, instead of moving a random one.
    bool v_bRandPosAlways = false;                      // New positions are drawn even when there are enough copies.
    bool v_bRandRotAlways = false;                      // New angles are drawn at each interval, instead of only once.
    float m_fDestroyTime = 0;                           // The seconds between the destruction of successive copies.

private:
    void OnNodeDestroyed() override { DestroyCopies(); }
    void DestroyCopies();
    void DrawPosition();
    void DrawAngles();
    void AddCopy(bool replaceOldest);

    int32_t generation_ = 0;  // 0 in an instantiated template, 1 in a copy made by that, and so on.
    runtime::Vec3 position_;
    runtime::Vec3 angles_;
    bool m_bRotation = false;  // `angles_` has been drawn.
    float m_CurTime = 0;
    float m_fCreateTime = 0;                                   // The length of one interval.
    std::vector<runtime::Ref<runtime::Node>> m_CreateObjList;  // The oldest copy comes first.
};

}  // namespace LightQz
