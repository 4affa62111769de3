#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// A four-float vector that is shared by reference, so all holders see a change.
class CusVec : public LeakTracker {
public:
    CusVec(float x, float y, float z, float w) : val{x, y, z, w} {}
    void Set(float x, float y, float z, float w) { val = {x, y, z, w}; }

    float x() const { return val.x; }
    float y() const { return val.y; }
    float z() const { return val.z; }
    float w() const { return val.w; }
    void Setx(float value) { val.x = value; }
    void Sety(float value) { val.y = value; }
    void Setz(float value) { val.z = value; }
    void Setw(float value) { val.w = value; }

    runtime::Vec4 val;
};

}  // namespace LightQz
