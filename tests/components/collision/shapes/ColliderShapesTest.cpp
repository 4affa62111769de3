#include "components/collision/shapes/ColliderShapes.h"

#include <gmock/gmock.h>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "tests/support/Bytes.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;
using enum eColliderShapeType;
using testing::ElementsAre;
using Circle = ColliderShapeCircle;

enum class Relation { Apart, Overlapping, Covered };
using enum Relation;

struct CircleCase {
    Vec2 center;
    float radius;
    Relation relation;
};

/// The shapes without a cover test cover everything, so only their overlap is checked.
void ExpectRelations(const ColliderShapeBase& shape, std::initializer_list<CircleCase> cases) {
    for (const auto& [center, radius, relation] : cases) {
        SCOPED_TRACE(ToText(center) + " " + std::to_string(radius));
        EXPECT_EQ(shape.OverlapOnCircle(Circle(center, radius)), relation != Apart);
        if (shape.Type() != CST_Sector && shape.Type() != CST_Line) {
            EXPECT_EQ(shape.CoverOnCircle(Circle(center, radius)), relation == Covered);
        }
    }
}

using ColliderShapesTest = SceneFixture;

TEST_F(ColliderShapesTest, CirclesQuadsAndTrianglesOverlapAndCoverCircles) {
    ExpectRelations(Circle({1, 0}, 2),
                    {{{4, 0}, 1, Overlapping}, {{4.1f, 0}, 1, Apart}, {{2, 0}, 1, Covered}, {{1, 0}, 5, Covered}});
    for (const float width : {8.0f, -8.0f}) {  // negative on a mirrored node
        ExpectRelations(
            ColliderShapeQuad({1, 0}, {width, 4}, kNoRotation),
            {{{4, 1}, 1, Covered}, {{4, 1.1f}, 1, Overlapping}, {{8, 6}, 5, Overlapping}, {{8, 6}, 4.9f, Apart}});
    }
    ExpectRelations(ColliderShapeQuad({}, {10, 2}, AngleAxis(45, {0, 0, 1})),
                    {{{2, 2}, 0.5f, Covered}, {{2, -2}, 0.5f, Apart}});
    const Vec2 a{0, 0}, b{8, 0}, c{0, 8};
    for (const ColliderShapeTriangle& triangle : {ColliderShapeTriangle(a, b, c), ColliderShapeTriangle(b, a, c)}) {
        ExpectRelations(triangle, {{{1, 1}, 1, Covered},
                                   {{3.5f, 3.5f}, 1, Overlapping},
                                   {{-1, 4}, 1, Overlapping},
                                   {{5, 5}, 1.4f, Apart},
                                   {{12, 0}, 1, Apart},
                                   {{-3, -4}, 5, Overlapping}});
        EXPECT_TRUE(triangle.ContainPoint({12, 0}));
        EXPECT_FALSE(triangle.ContainPoint({0, 12}));
    }
}

TEST_F(ColliderShapesTest, SectorsAndSegmentsOverlapCircles) {
    ExpectRelations(ColliderShapeSector({}, 10, kPi / 2, kNoRotation), {{{0, 5}, 1, Overlapping},
                                                                        {{0, 11}, 1, Overlapping},
                                                                        {{0, 11.1f}, 1, Apart},
                                                                        {{5, -1}, 0.5f, Apart},
                                                                        {{5, 4}, 1, Overlapping},
                                                                        {{-5, 4}, 1, Overlapping},
                                                                        {{-5, 3}, 1, Apart},
                                                                        {{0, -0.009f}, 0, Overlapping}});
    ExpectRelations(ColliderShapeSector({1, 1}, 10, 1, AngleAxis(90, {0, 0, 1})),
                    {{{-5, 1}, 1, Overlapping}, {{7, 1}, 1, Apart}});
    ExpectRelations(ColliderShapeLine({}, {4, 0}), {{{2, 1}, 1, Overlapping},
                                                    {{2, 1.1f}, 1, Apart},
                                                    {{5, 0}, 1, Overlapping},
                                                    {{5, 0.5f}, 1, Apart},
                                                    {{-1, 0.5f}, 1, Apart}});
}

TEST_F(ColliderShapesTest, ASegmentAppendsItsEntryAndExitPoints) {
    const auto hitsOf = [](Vec2 from, Vec2 to) {
        HitResult result;
        const bool hit = ColliderShapeLine(from, to).HitByCircle(Circle({}, 5), result);
        EXPECT_EQ(hit, result.Num() > 0);
        return result.Points();
    };
    EXPECT_THAT(hitsOf({8, 3}, {-4, 3}), ElementsAre(Vec2{4, 3}, Vec2{-4, 3}));
    EXPECT_THAT(hitsOf({8, 3}, {0, 3}), ElementsAre(Vec2{4, 3}));
    EXPECT_THAT(hitsOf({-8, 5}, {8, 5}), ElementsAre(Vec2{0, 5}, Vec2{0, 5}));
    EXPECT_THAT(hitsOf({-1, 0}, {1, 0}), ElementsAre());
    EXPECT_THAT(hitsOf({1, 1}, {1, 1}), ElementsAre());

    HitResult earlier;
    earlier.Add({});
    EXPECT_TRUE(Circle({}, 1).HitByLine(ColliderShapeLine({5, 5}, {6, 6}), earlier));
}

TEST_F(ColliderShapesTest, DegenerateShapesCoverNothing) {
    const std::initializer_list<CircleCase> aroundTheOrigin = {{{1, 0}, 1, Overlapping}, {{9, 9}, 1, Apart}};
    ExpectRelations(ColliderShapeTriangle({}, {}, {}), aroundTheOrigin);
    ExpectRelations(ColliderShapeTriangle({}, {}, {0, 4}), aroundTheOrigin);
    ExpectRelations(ColliderShapeQuad({}, {}, kNoRotation), aroundTheOrigin);
    ExpectRelations(ColliderShapeQuad({}, {-1, 1}, kNoRotation), aroundTheOrigin);
    ExpectRelations(ColliderShapeLine({}, {}), aroundTheOrigin);
    ExpectRelations(ColliderShapeSector({}, 0, 0, {}), aroundTheOrigin);
    ExpectRelations(Circle({}, NAN), {{{}, 1, Apart}});
    ExpectRelations(ColliderShapeQuad({NAN, 0}, {1, 1}, kNoRotation), {{{}, 1, Apart}});
    ExpectRelations(ColliderShapeTriangle({NAN, 0}, {8, 0}, {0, 8}), {{{1, 1}, 1, Apart}});
}

TEST_F(ColliderShapesTest, ARecordAndANodePlaceAShapeInTheWorld) {
    Transform& node = Node::Create()->Transform();
    node.SetLocalPosition({10, 0, 0});
    node.SetLocalScale({2, 2, 3});
    node.SetLocalEuler({0, 0, 90});
    ColliderShapeCircleParams circle;
    circle.SetPosition({1, 0});
    circle.SetRadius(1);
    ColliderShapeQuadParams quad;
    quad.Setoffset({1, 0});
    quad.Setsize({6, 2});
    ColliderShapeTriangleParams triangle;
    triangle.SetPoint1({4, 0});
    triangle.SetPoint2({0, 4});
    const ColliderShapeParamsBase base;

    const auto expectPlaced = [&](const ColliderShapeParamsBase& record, std::initializer_list<CircleCase> cases) {
        const auto shape = ColliderShapeBase::CreateColliderShape(record);
        for (const ColliderShapeParamsBase* params : {&record, &record, &base, decltype(&base){}}) {
            shape->UpdateParmeters(params, node);
            ExpectRelations(*shape, cases);
        }
    };
    expectPlaced(circle, {{{10, 2}, 2.9f, Covered}, {{10, 5.9f}, 1, Overlapping}, {{10, -2.1f}, 1, Apart}});
    expectPlaced(quad, {{{10, 6}, 1.9f, Covered}, {{13.1f, 2}, 1, Apart}});
    expectPlaced(triangle, {{{8, 2}, 1.9f, Covered}, {{12, 2}, 1, Apart}});
}

TEST_F(ColliderShapesTest, RecordsAreStoredAsATypeAndFloats) {
    const auto expectStored = [](ColliderShapeParamsBase& record, const Bytes& bytes) {
        RuvoStream in(bytes.all, true);
        record.Load(in);
        EXPECT_EQ(in.GetRest(), 0u);

        ElementRuvoText written, read;
        record.SaveToTxt(written);
        read.SetText(written.Text());
        const auto copy = record.Clone();
        copy->mType = CST_None;
        copy->LoadFromTxt(read);
        RuvoStream out(MemoryBuffer(), false);
        copy->Save(out);
        EXPECT_THAT(bytes.all, testing::ElementsAreArray(out.GetByteBuffer()));
    };
    ColliderShapeCircleParams circle;
    ColliderShapeQuadParams quad;
    ColliderShapeTriangleParams triangle;
    expectStored(circle, Bytes().Int(0).Float(1, 2, 3));
    expectStored(quad, Bytes().Int(1).Float(1, 2, 3, 4));
    expectStored(triangle, Bytes().Int(2).Float(1, 2, 3, 9, 5, -6));
    EXPECT_EQ(circle.Radius(), 3);
    EXPECT_EQ(quad.size(), (Vec2{3, 4}));
    EXPECT_EQ(triangle.height(), 15);

    ElementRuvoText text;
    text.SetText("0;7;8;radius");
    EXPECT_THROW(circle.LoadFromTxt(text), ParseError);
    EXPECT_EQ(circle.Position(), (Vec2{7, 8}));
}

TEST_F(ColliderShapesTest, ARecordWhoseTypeNamesAnotherClassGivesNoShape) {
    const std::pair<int32_t, eColliderShapeType> stored[] = {
        {-1, CST_None}, {1, CST_Quad}, {2, CST_Triangle}, {3, CST_Sector}, {4, CST_None}, {5, CST_Num}, {6, CST_None}};
    for (const auto& [number, type] : stored) {
        ColliderShapeCircleParams record;
        RuvoStream in(Bytes().Int(number).Float(1, 2, 3).all, true);
        record.Load(in);
        EXPECT_EQ(record.mType, type);
        EXPECT_EQ(ColliderShapeBase::CreateColliderShape(record), nullptr) << number;
    }
}

TEST_F(ColliderShapesTest, CopiesTakeTheFlagsButNotTheCallbacks) {
    ColliderShapeCircleParams circle;
    circle.SetRadius(2);
    circle.isTrigger = false;
    circle.hasRigidBody = true;
    circle.m_OnColliderEnter = [](Collider2D*) {};
    const auto copy = circle.Clone();
    copy->CopyFrom(ColliderShapeQuadParams());
    ASSERT_NE(copy->As<ColliderShapeCircleParams>(), nullptr);
    EXPECT_EQ(copy->As<ColliderShapeCircleParams>()->Radius(), 2);
    EXPECT_TRUE(!copy->isTrigger && copy->hasRigidBody && !copy->m_OnColliderEnter);
    EXPECT_THROW(ColliderShapeParamsBase().Clone(), AbstractMethodError);
}

}  // namespace
