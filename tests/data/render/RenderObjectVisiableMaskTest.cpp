/*
 * Tests which objects the visibility mask lets through, how pooled render states are reset and how
 * a matrix is applied to a transform. The mask hides by shared bits, whereas a count limits one
 * exact value until ClearROVCurCount starts the next round. Another test pins down that several
 * render classes accept calls without any effect, so callers must not rely on them to sort, cull
 * or allocate.
 */
#include "data/render/RenderObjectVisiableMask.h"

#include "data/render/RenderObjectList.h"
#include "data/render/RenderObjectState.h"
#include "data/render/ShadowMapManager.h"
#include "data/render/TransformHelper.h"
#include "data/render/VertexBufferManager.h"
#include "kernel/math/MatrixProxy.h"
#include "tests/support/SceneFixture.h"

namespace LightQz {
namespace {

using Mask = RenderObjectVisiableMask;

class RenderObjectVisiableMaskTest : public SceneFixture {
protected:
    // Mask and counts are static and outlive the test. Without this reset a bit left open here
    // would hide objects in the next test.
    ~RenderObjectVisiableMaskTest() override {
        Mask::s_ROVMask = 0;
        Mask::s_ROVCount.clear();
    }
};

TEST_F(RenderObjectVisiableMaskTest, SwitchesHideByBitsAndLimitsByValue) {
    // 5 sets the bits 1 and 4, and closing 4 leaves 1. An object is hidden if it shares a bit with
    // the mask, so 3 (bits 1 and 2) is hidden while 2 and 4 are shown.
    Mask::OpenMask(5);
    Mask::CloseMask(4);
    EXPECT_EQ(Mask::s_ROVMask, 1u);
    EXPECT_FALSE(Mask::TryShow(1) || Mask::TryShow(3));
    EXPECT_TRUE(Mask::TryShow(0) && Mask::TryShow(2) && Mask::TryShow(4));

    Mask::CloseMask(1);
    // Unlike the mask, the limit belongs to the value 3 as a whole: 1 and 2 share bits with it and
    // are still shown without limit.
    Mask::SetROVCount(3, 2);
    for (int update = 0; update < 2; ++update) {
        int shown = 0;
        for (int i = 0; i < 5; ++i) {
            // A successful call adds 1, so five attempts against a limit of 2 must give 2, in both
            // rounds.
            shown += Mask::TryShow(3);
            EXPECT_TRUE(Mask::TryShow(1) && Mask::TryShow(2));
        }
        EXPECT_EQ(shown, 2);
        Mask::ClearROVCurCount();
    }
    EXPECT_TRUE(Mask::TryShow(3));
    Mask::SetROVCount(3, 1);  // the object that was already counted remains counted
    EXPECT_FALSE(Mask::TryShow(3));
    Mask::DelROVCount(3);
    EXPECT_TRUE(Mask::TryShow(3));
    // A limit of 0 is valid and hides the value altogether; the value 0 itself is refused with a
    // log line below.
    Mask::SetROVCount(8, 0);
    EXPECT_FALSE(Mask::TryShow(8));

    EXPECT_TRUE(log.Lines().empty());
    Mask::SetROVCount(0, 5);
    Mask::DelROVCount(7);
    ASSERT_EQ(log.Lines().size(), 2u);
    EXPECT_EQ(log.Lines()[0].text, "RenderObjectVisiableMask.SetROVCount rovVal = 0!");
    EXPECT_EQ(log.Lines()[1].text, "RenderObjectVisiableMask.DelROVCount rov 不存在，rovVla = 7");
}

TEST_F(RenderObjectVisiableMaskTest, RenderStatesAreResetWhenTheyLeaveTheirPool) {
    const auto pool = MakePool<RenderObjectStatePool>();
    EXPECT_EQ(pool->IdleCount(), 512);
    auto* state = static_cast<RenderObjectState*>(pool->Create());
    state->_cur = runtime::Node::Create("drawn");
    state->_depth = 3;
    state->_MatID = 4;
    pool->Delete(state);
    // The pool hands out the state that was just returned, which makes the reset visible on the
    // same object.
    ASSERT_EQ(pool->Create(), state);
    EXPECT_FALSE(state->_cur);
    EXPECT_EQ(state->_depth, 0);
    // The material number survives the reset, so whoever takes a state from the pool must set it
    // before reading it.
    EXPECT_EQ(state->_MatID, 4);
    pool->Delete(state);
}

TEST_F(RenderObjectVisiableMaskTest, WhatTheRuntimeTookOverDoesNothing) {
    RenderObjectList list("list");
    // The switch has no effect; OpenCull still answers false below.
    list.SetOpenCull(true);
    RenderObjectState state;
    list.m_vRenderList = {&state};
    list.Sort(RenderObjectList::SORTBYMESHID, RenderObjectList::NOTSORT);
    EXPECT_FALSE(list.OpenCull());
    EXPECT_EQ(list.m_vRenderList.size(), 1u);
    VisibleCuller().Cull(nullptr, nullptr);
    VertexBufferManager buffers;
    EXPECT_EQ(buffers.CreateVertexBuffer(4, 0, 0, eVertexType::ePosition), nullptr);
    EXPECT_EQ(ShadowMapManager::GetBound(1, 1), runtime::Bounds());
}

TEST_F(RenderObjectVisiableMaskTest, AMatrixPlacesANode) {
    runtime::Transform& transform = runtime::Node::Create()->Transform();
    const auto place = [&](runtime::Vec3 position, runtime::Quat rotation, runtime::Vec3 scale) {
        const runtime::Mat4 matrix = runtime::Trs(position, rotation, scale);
        TransformHelper::SetLocalTransform(transform, runtime::Transpose(matrix));  // with the axes as rows
    };
    place({1, 2, 3}, runtime::FromEuler({0, 0, 0}), {2, 3, 4});
    EXPECT_LT(Length(transform.LocalPosition() - runtime::Vec3{1, 2, 3}), 1e-5f);
    EXPECT_LT(Length(transform.LocalScale() - runtime::Vec3{2, 3, 4}), 1e-5f);
    // The x axis has no x component.
    place({}, runtime::FromEuler({0, 90, 0}), {1, 1, 1});
    // The lengths of the rows must be used: after a quarter turn the diagonal entries for x and z
    // are about 0, which would give a scale of 0.
    EXPECT_LT(Length(transform.LocalScale() - runtime::Vec3{1, 1, 1}), 1e-5f);
    // Only the size of the angle counts, so 90 and -90 both pass.
    EXPECT_LT(std::abs(std::abs(transform.LocalEuler().y) - 90), 1e-3f);
}

}  // namespace
}  // namespace LightQz
