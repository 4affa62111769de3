/*
 * Stores a u and v pair without limiting their range; clone hands the caller an independently
 * owned object, and ToString writes u first, then v, separated by a comma.
 */
#pragma once

#include <memory>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

/// A texture coordinate.
class UV : public LeakTracker {
public:
    UV(float u, float v) : _u(u), _v(v) {}

    float u() const { return _u; }
    float v() const { return _v; }
    void Setu(float value) { _u = value; }
    void Setv(float value) { _v = value; }

    std::unique_ptr<UV> clone() const { return std::make_unique<UV>(_u, _v); }
    std::string ToString() const { return runtime::ToText(_u) + "," + runtime::ToText(_v); }

private:
    float _u, _v;
};

}  // namespace LightQz
