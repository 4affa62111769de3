// Shape records in their binary and text forms, followed by everything that a terrain element does with them: cloning,
// saving, creating the shape, placing it by a node and testing it.

#include <string>

#include "components/collision/shapes/ColliderShapes.h"
#include "data/stream/ElementRuvoText.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "runtime/core/Scope.h"
#include "runtime/scene/Node.h"

namespace {

using namespace LightQz;

std::unique_ptr<ColliderShapeParamsBase> ShapeRecordOfKind(int kind) {
    switch (kind) {
        case 0: return std::make_unique<ColliderShapeCircleParams>();
        case 1: return std::make_unique<ColliderShapeQuadParams>();
        default: return std::make_unique<ColliderShapeTriangleParams>();
    }
}

std::vector<uint8_t> SavedShapeRecord(const ColliderShapeParamsBase& record) {
    RuvoStream stream(MemoryBuffer(), false);
    record.Save(stream);
    return {stream.GetByteBuffer().begin(), stream.GetByteBuffer().end()};
}

/// Places the shape and its partners by the values that follow the record.
template <class Stream>
void ExerciseShapeRecord(const ColliderShapeParamsBase& record, Stream& rest) {
    if (SavedShapeRecord(*record.Clone()) != SavedShapeRecord(record)) {
        __builtin_trap();
    }
    ElementRuvoText text;
    record.SaveToTxt(text);
    const auto shape = ColliderShapeBase::CreateColliderShape(record);
    if (shape == nullptr) {
        return;
    }
    const auto number = [&rest] { return rest.GetRest() > 0 ? rest.ReadFloat() : 1.0f; };
    const auto pair = [&number] { return runtime::Vec2{number(), number()}; };

    runtime::Node* node = runtime::Node::Create();
    const runtime::ScopeExit cleanUp([node] {
        runtime::Destroy(node);
        runtime::ObjectTable::Collect();
    });
    node->Transform().SetLocalScale({number(), number(), 1});
    node->Transform().SetLocalPosition({number(), number(), 0});
    node->Transform().SetLocalEuler({0, 0, number()});
    shape->UpdateParmeters(&record, node->Transform());

    const ColliderShapeCircle circle{pair(), number()};
    const ColliderShapeLine line{pair(), pair()};
    const ColliderShapeSector sector{pair(), number(), number(), node->Transform().Rotation()};
    shape->CoverOnCircle(circle);
    shape->OverlapOnCircle(circle);
    shape->OverlapOnLine(line);
    shape->OverlapOnSector(sector);
    HitResult hits;
    shape->HitByLine(line, hits);
    if (hits.Num() > 2) {
        __builtin_trap();
    }
}

}  // namespace

static const FuzzTarget fuzzShapeRecords("ShapeRecords", [](std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    // The first byte selects the class of the record and the form.
    const auto record = ShapeRecordOfKind(bytes[0] % 3);
    if (bytes[0] < 128) {
        RuvoStream stream(std::vector<uint8_t>(bytes.begin() + 1, bytes.end()), true);
        record->Load(stream);
        ExerciseShapeRecord(*record, stream);
    } else {
        ElementRuvoText text;
        text.SetText(std::string(bytes.begin() + 1, bytes.end()));
        record->LoadFromTxt(text);
        ExerciseShapeRecord(*record, text);
    }
});
