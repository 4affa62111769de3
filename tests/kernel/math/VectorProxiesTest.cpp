/*
 * Checks the small vector, color, material, mesh and plane helpers, with an eye to what they
 * change in place and how they treat edge cases. The vector helpers write to the caller's
 * variable, so the steps of a test build on each other. Flat float arrays are cut into groups of
 * two, three or four numbers, and the tests fix what happens when the count doesn't fit. PlanePlus
 * stores a normal and a distance and picks its arithmetic by the plane's alignment.
 */
#include <gtest/gtest.h>

#include "kernel/math/ColorProxy.h"
#include "kernel/math/DigitProxy.h"
#include "kernel/math/MaterialProxy.h"
#include "kernel/math/MeshQzProxy.h"
#include "kernel/math/PlanePlus.h"
#include "kernel/math/Vector2DProxy.h"
#include "kernel/math/Vector3DProxy.h"
#include "kernel/math/Vector4DProxy.h"
#include "runtime/core/Errors.h"
#include "runtime/graphics/Mesh.h"
#include "tests/kernel/math/Near.h"

namespace LightQz {
namespace {

using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

TEST(VectorProxiesTest, ChangeTheCallersVector) {
    // The first vector is too short to be normalized and stays as it is; the second has length 5.
    Vec2 small{0.00005f, 0}, longer{3, 4};
    Vector2DProxy::Normalize(small);
    Vector2DProxy::Normalize(longer);
    EXPECT_EQ(small, (Vec2{0.00005f, 0}));
    EXPECT_EQ(longer, (Vec2{0.6f, 0.8f}));

    Vec3 v{1, 2, 3};
    // Traced through: {2, 3, 4}, {4, 6, 8}, {0, 6, 8}, and finally the signs turn.
    Vector3DProxy::IncrementBy(v, {1, 1, 1});
    Vector3DProxy::ScaleBy(v, 2);
    Vector3DProxy::DecrementBy(v, {4, 0, 0});
    Vector3DProxy::Negate(v);
    EXPECT_EQ(v, (Vec3{0, -6, -8}));

    Vec4 w{2, 4, 6, 2};
    // Divides x, y and z by w but leaves w itself at 2, so a second call would divide again.
    // Negate does include w.
    Vector4DProxy::Project(w);
    EXPECT_EQ(w, (Vec4{1, 2, 3, 2}));
    Vector4DProxy::Negate(w);
    EXPECT_EQ(w, (Vec4{-1, -2, -3, -2}));
    EXPECT_EQ(ColorProxy::Dev({1, 2, 3, 4}, 2), (runtime::Color{0.5f, 1, 1.5f, 2}));
}

TEST(VectorProxiesTest, NearnessIsStrictAndIgnoresTheSignOfTheTolerance) {
    EXPECT_TRUE(Vector2DProxy::NearEquals({0, 0}, {0.5f, 0}, 1));
    EXPECT_TRUE(Vector2DProxy::NearEquals({0, 0}, {0.5f, 0}, -1));
    // A difference equal to the tolerance is already too much.
    EXPECT_FALSE(Vector2DProxy::NearEquals({0, 0}, {0.5f, 0}, 0.5f));
    EXPECT_FALSE(Vector3DProxy::NearEquals({}, {0, 0, -2}, 1));
    EXPECT_FALSE(Vector4DProxy::NearEquals({}, {0, 0, 0, 2}, 1));
}

TEST(VectorProxiesTest, AngleBetween) {
    EXPECT_FLOAT_EQ(Vector2DProxy::AngleBetween({1, 0}, {0, 1}), runtime::kPi / 2);
    // A zero vector gives a right angle here, whereas Vector3DUtils::GetAngle gives NaN.
    EXPECT_FLOAT_EQ(Vector2DProxy::AngleBetween({1, 0}, {0, 0}), runtime::kPi / 2);
    for (int i = 1; i < 1000; ++i) {  // rounding errors must not give NaN
        const Vec3 v{1, 0.37f * static_cast<float>(i), 3.1f};
        // For parallel vectors the cosine can be rounded to just above 1, outside the range of
        // acos. NaN would fail this check, as it is not less than anything.
        ASSERT_LT(Vector3DProxy::AngleBetween(v, v * 3), 0.001f);
    }
}

TEST(VectorProxiesTest, LimitsOfFloats) {
    EXPECT_GT(DigitProxy::s_minpositive, 0);
    // The smallest positive value is a subnormal number, below the smallest normal one that
    // numeric_limits::min() gives.
    EXPECT_LT(DigitProxy::s_minpositive, std::numeric_limits<float>::min());
    EXPECT_EQ(DigitProxy::s_min, -3.4028235e38f);
}

TEST(VectorProxiesTest, ShaderConstantsAsFloats) {
    const float eight[] = {1, 2, 3, 4, 5, 6, 7, 8};
    EXPECT_EQ(MaterialProxy::ConvertInputVectorDataArray(eight), (std::vector<Vec4>{{1, 2, 3, 4}, {5, 6, 7, 8}}));
    EXPECT_TRUE(MaterialProxy::ConvertInputVectorDataArray({}).empty());
    // Six numbers leave a group of four incomplete, which is an error and isn't padded.
    EXPECT_THROW(MaterialProxy::ConvertInputVectorDataArray(std::span(eight).first(6)), runtime::IndexError);

    // Both calls return the same buffer, so the first result is lost once the second call is made.
    // A caller who needs to keep it must copy it.
    const auto& first = MaterialProxy::ConvertOutputVectorData({1, 2, 3, 4});
    const auto& second = MaterialProxy::ConvertOutputVectorData({5, 6, 7, 8});
    EXPECT_EQ(&first, &second);
    EXPECT_EQ(first, (std::array<float, 4>{5, 6, 7, 8}));
}

TEST(VectorProxiesTest, MeshesAsFlatArrays) {
    const runtime::Ref<runtime::Mesh> mesh = runtime::Make<runtime::Mesh>();
    EXPECT_TRUE(MeshQzProxy::GetColors(*mesh).empty());
    mesh->SetPositions(std::vector<Vec3>(2));
    mesh->SetColors(std::vector<runtime::Color>{{1, 2, 3, 4}, {5, 6, 7, 8}});
    mesh->SetUvs(0, std::vector<Vec2>{{1, 2}, {3, 4}});
    EXPECT_EQ(MeshQzProxy::GetColors(*mesh), (std::vector<float>{1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(MeshQzProxy::GetUV(*mesh), (std::vector<float>{1, 2, 3, 4}));

    const std::vector<float> eight{1, 2, 3, 4, 5, 6, 7, 8};
    // The mesh has two vertices, so six numbers are used and the last two ignored. Five are too
    // few, and the second vertex then keeps its position.
    MeshQzProxy::SetVertices(*mesh, eight);
    EXPECT_EQ(mesh->Positions(), (std::vector<Vec3>{{1, 2, 3}, {4, 5, 6}}));
    MeshQzProxy::SetUV(*mesh, std::span(eight).subspan(4));
    EXPECT_EQ(MeshQzProxy::GetUV(*mesh), (std::vector<float>{5, 6, 7, 8}));
    EXPECT_THROW(MeshQzProxy::SetVertices(*mesh, std::span(eight).first(5)), runtime::IndexError);
    EXPECT_EQ(mesh->Positions()[1], (Vec3{4, 5, 6}));
    runtime::Destroy(mesh.Get());
}

TEST(PlanePlusTest, TakesTheShortWayAlongAnAxis) {
    PlanePlus plane({}, {}, false);
    plane.FromPoints({0, 0, 0}, {1, 0, 0}, {0, 1, 0});
    EXPECT_EQ(plane.normal, (Vec3{0, 0, 1}));
    EXPECT_EQ(plane._alignment, PlanePlus::ALIGN_XY_AXIS);
    EXPECT_EQ(plane.Distance({5, 5, 2}), 2);
    EXPECT_TRUE(plane.GetSide({5, 5, 2}));
    // A point on the plane itself doesn't count as being on its positive side.
    EXPECT_FALSE(plane.GetSide({5, 5, 0}));

    // The arguments are the normal and a point on the plane. The normal keeps its length, so the
    // distance is scaled by it: 2 * 4 - 2 * 3 = 2. The 9s must not matter along the other axes.
    EXPECT_EQ(PlanePlus({2, 0, 0}, {3, 0, 0}, true).Distance({4, 9, 9}), 2);
    EXPECT_EQ(PlanePlus({0, 2, 0}, {0, 3, 0}, true).Distance({9, 4, 9}), 2);
    EXPECT_EQ(PlanePlus({1, 1, 0}, {1, 0, 0}, true).Distance({2, 2, 9}), 3);
    // Comparisons with NaN are false, so the result shows that GetSide asks whether the point is
    // not at or below the plane.
    plane.distance = std::numeric_limits<float>::quiet_NaN();
    EXPECT_TRUE(plane.GetSide({}));
}

TEST(PlanePlusTest, IsTheSamePlaneForTheRuntime) {
    PlanePlus plane({0, 2, 0}, {0, 3, 0}, true);
    EXPECT_EQ(plane.ToString(), "Plane3D [a : 0, b : 2, c : 0, d : 6].");
    // Normalize changes the plane itself, 6 / 2 = 3, and also returns it as a runtime plane. That
    // one adds its distance where PlanePlus subtracts it, yet both must give 5 - 3 = 2 for the
    // point.
    const runtime::Plane same = plane.Normalize();
    EXPECT_EQ(plane.distance, 3);
    EXPECT_EQ(same.DistanceTo({0, 5, 0}), plane.Distance({0, 5, 0}));
}

}  // namespace
}  // namespace LightQz
