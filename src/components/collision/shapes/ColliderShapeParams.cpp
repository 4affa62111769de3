/*
 * Reads, writes and copies shape records. Binary and text streams share two templates, so both
 * keep the same order: the type number, then as many floats as the class uses. Loading replaces
 * the type without comparing it with the class, which is why `As` checks both later.
 */
#include "components/collision/shapes/ColliderShapeParams.h"

#include <algorithm>
#include <typeinfo>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"

namespace LightQz {
namespace {

template <class Stream>
void ReadShapeRecord(Stream& stream, eColliderShapeType& type, std::span<float> geometry) {
    type = ColliderShapeType::ToType(stream.ReadInt());
    for (float& value : geometry) {
        value = stream.ReadFloat();
    }
}

template <class Stream>
void WriteShapeRecord(Stream& stream, eColliderShapeType type, std::span<const float> geometry) {
    stream.WriteInt(static_cast<int32_t>(type));
    for (const float value : geometry) {
        stream.WriteFloat(value);
    }
}

}  // namespace

eColliderShapeType ColliderShapeType::ToType(int32_t value) {
    using enum eColliderShapeType;
    const auto type = static_cast<eColliderShapeType>(value);
    // The numbers 0 to 5 pass, except 4 for the line; -1 or 7 becomes `CST_None`.
    return type >= CST_Circle && type <= CST_Num && type != CST_Line ? type : CST_None;
}

void ColliderShapeParamsBase::Load(RuvoStream& stream) {
    ReadShapeRecord(stream, mType, {m_geometry.data(), m_floats});
}

void ColliderShapeParamsBase::Save(RuvoStream& stream) const {
    WriteShapeRecord(stream, mType, {m_geometry.data(), m_floats});
}

void ColliderShapeParamsBase::LoadFromTxt(ElementRuvoText& text) {
    ReadShapeRecord(text, mType, {m_geometry.data(), m_floats});
}

void ColliderShapeParamsBase::SaveToTxt(ElementRuvoText& text) const {
    WriteShapeRecord(text, mType, {m_geometry.data(), m_floats});
}

void ColliderShapeParamsBase::CopyFrom(const ColliderShapeParamsBase& other) {
    // The classes must match exactly because the same floats mean different things in each: the
    // third is a circle's radius but a quad's width. It also means that the float count already
    // agrees and needs no copying.
    if (typeid(other) != typeid(*this)) {
        return;
    }
    mType = other.mType;
    isTrigger = other.isTrigger;
    hasRigidBody = other.hasRigidBody;
    m_geometry = other.m_geometry;
}

std::unique_ptr<ColliderShapeParamsBase> ColliderShapeParamsBase::Clone() const {
    throw AbstractMethodError();
}

// The index counts floats, not pairs, and may be at most 4, because the next float is written too.
void ColliderShapeParamsBase::SetPairAt(std::size_t index, runtime::Vec2 value) {
    m_geometry[index] = value.x;
    m_geometry[index + 1] = value.y;
}

float ColliderShapeTriangleParams::height() const {
    // The list form of `minmax` returns values, not references to the temporaries. Corners at y 1,
    // 4 and -2 give 6.
    const auto [lowest, highest] = std::minmax({Point0().y, Point1().y, Point2().y});
    return highest - lowest;
}

}  // namespace LightQz
