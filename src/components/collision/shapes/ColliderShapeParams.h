#pragma once

#include <array>
#include <memory>
#include <span>

#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Collider2D;
}

namespace LightQz {

class ElementRuvoText;
class RuvoStream;

enum class eColliderShapeType : int32_t { CST_Circle, CST_Quad, CST_Triangle, CST_Sector, CST_Line, CST_Num, CST_None };

struct ColliderShapeType {
    /// Converts a stored number. Like every unknown number, 4 gives `CST_None`.
    static eColliderShapeType ToType(int32_t value);
};

using OnColliderCallBack = runtime::Delegate<void(runtime::Collider2D*)>;

/// Base of the records that describe a trigger shape in the space of a node, for terrain elements and engine objects.
/// Only the type and the geometry are stored: an int, followed by the floats of the record's class.
class ColliderShapeParamsBase {
public:
    ColliderShapeParamsBase() = default;
    virtual ~ColliderShapeParamsBase() = default;

    void Load(RuvoStream& stream);
    void Save(RuvoStream& stream) const;
    void LoadFromTxt(ElementRuvoText& text);
    void SaveToTxt(ElementRuvoText& text) const;
    /// Copies everything but the callbacks. A record of another class is ignored.
    void CopyFrom(const ColliderShapeParamsBase& other);
    /// The base throws AbstractMethodError.
    virtual std::unique_ptr<ColliderShapeParamsBase> Clone() const;

    /// Returns this record if both its class and its type are those of `Params`. Stored data can make them differ.
    template <class Params>
    const Params* As() const {
        return mType == Params::kType ? dynamic_cast<const Params*>(this) : nullptr;
    }

    eColliderShapeType mType = eColliderShapeType::CST_Circle;
    bool isTrigger = true;
    bool hasRigidBody = false;
    OnColliderCallBack m_OnColliderEnter, m_OnColliderStay, m_OnColliderExit;

protected:
    ColliderShapeParamsBase(eColliderShapeType type, std::size_t floats) : mType(type), m_floats(floats) {}

    runtime::Vec2 PairAt(std::size_t index) const { return {m_geometry[index], m_geometry[index + 1]}; }
    void SetPairAt(std::size_t index, runtime::Vec2 value);
    template <class Params>
    std::unique_ptr<ColliderShapeParamsBase> CloneAs() const {
        auto copy = std::make_unique<Params>();
        copy->CopyFrom(*this);
        return copy;
    }

    std::array<float, 6> m_geometry{};  // in the stored order

private:
    std::size_t m_floats = 0;  // how many of them the class uses
};

/// The record of a circle.
class ColliderShapeCircleParams final : public ColliderShapeParamsBase {
public:
    static constexpr eColliderShapeType kType = eColliderShapeType::CST_Circle;

    ColliderShapeCircleParams() : ColliderShapeParamsBase(kType, 3) {}
    std::unique_ptr<ColliderShapeParamsBase> Clone() const override { return CloneAs<ColliderShapeCircleParams>(); }

    runtime::Vec2 Position() const { return PairAt(0); }
    void SetPosition(runtime::Vec2 value) { SetPairAt(0, value); }
    float Radius() const { return m_geometry[2]; }
    void SetRadius(float value) { m_geometry[2] = value; }
};

/// The record of a rectangle, given by its centre and its full size.
class ColliderShapeQuadParams final : public ColliderShapeParamsBase {
public:
    static constexpr eColliderShapeType kType = eColliderShapeType::CST_Quad;

    ColliderShapeQuadParams() : ColliderShapeParamsBase(kType, 4) {}
    std::unique_ptr<ColliderShapeParamsBase> Clone() const override { return CloneAs<ColliderShapeQuadParams>(); }

    runtime::Vec2 offset() const { return PairAt(0); }
    void Setoffset(runtime::Vec2 value) { SetPairAt(0, value); }
    runtime::Vec2 size() const { return PairAt(2); }
    void Setsize(runtime::Vec2 value) { SetPairAt(2, value); }
};

/// The record of a triangle.
class ColliderShapeTriangleParams final : public ColliderShapeParamsBase {
public:
    static constexpr eColliderShapeType kType = eColliderShapeType::CST_Triangle;

    ColliderShapeTriangleParams() : ColliderShapeParamsBase(kType, 6) {}
    std::unique_ptr<ColliderShapeParamsBase> Clone() const override { return CloneAs<ColliderShapeTriangleParams>(); }

    runtime::Vec2 Point0() const { return PairAt(0); }
    void SetPoint0(runtime::Vec2 value) { SetPairAt(0, value); }
    runtime::Vec2 Point1() const { return PairAt(2); }
    void SetPoint1(runtime::Vec2 value) { SetPairAt(2, value); }
    runtime::Vec2 Point2() const { return PairAt(4); }
    void SetPoint2(runtime::Vec2 value) { SetPairAt(4, value); }
    /// The extent in y.
    float height() const;
};

}  // namespace LightQz
