#pragma once

#include <memory>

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

/// Base of the records that describe a trigger shape in the space of a node. Only the type and the geometry are stored.
/// The stored type may differ from the record's class, so users must check the class.
class ColliderShapeParamsBase {
public:
    virtual ~ColliderShapeParamsBase() = default;

    virtual void Load(RuvoStream& stream);
    virtual void Save(RuvoStream& stream) const;
    virtual void LoadFromTxt(ElementRuvoText& text);
    virtual void SaveToTxt(ElementRuvoText& text) const;
    /// Copies everything but the callbacks. A record of another class is ignored.
    virtual void CopyFrom(const ColliderShapeParamsBase& other);
    virtual std::unique_ptr<ColliderShapeParamsBase> Clone() const;

    eColliderShapeType mType = eColliderShapeType::CST_Circle;
    bool isTrigger = true;
    bool hasRigidBody = false;
    OnColliderCallBack m_OnColliderEnter, m_OnColliderStay, m_OnColliderExit;
};

}  // namespace LightQz
