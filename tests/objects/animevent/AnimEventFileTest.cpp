#include <gmock/gmock.h>

#include "kernel/core/EngineErrors.h"
#include "objects/animevent/AnimationEventGroup.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventResouce.h"
#include "objects/animevent/AnimationEventTree.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using testing::ElementsAre;

class AnimEventFileTest : public SceneFixture {
protected:
    ~AnimEventFileTest() override {
        AnimationEventResouce::Clear();
        AnimationEventGroup::Reset();
    }

    static void Read(const Bytes& file) {
        RuvoStream stream = file.Stream();
        AnimationEventResouce::LoadFromStream(stream);
    }
    static Bytes Leaf(int version, int event, const Bytes& replacement, int children) {
        Bytes leaf = Bytes().Int(event);
        if (version >= 1) {
            leaf.Add(replacement);
        }
        if (version == 3) {
            leaf.Int(77);
        }
        return leaf.Int(children);
    }
    /// Tree 2, whose root has the child 5, and the node 5.
    static Bytes File(int version, const Bytes& groups = Bytes().Int(0, 0, 0)) {
        Bytes file = Bytes().Int(version);
        if (version == 2) {
            file.Int(1, 2).Text("tree").Int(1).Text("calm");
        } else {
            file.Int(1, 0).Text("calm").Int(1, 2).Text("tree");
        }
        file.Add(Leaf(version, 1, Bytes().Int(0), 1)).Add(Leaf(version, 5, Bytes().Int(-1, 2, 8, 9), 0));
        file.Int(1, 5, 0, 1, 0, 3).Float(2, 0.25f, 0.2f).Text("attack@12").Byte(1);
        if (version >= 4) {
            file.Int(6);
        }
        return version >= 3 ? file.Add(groups) : file;
    }

    const runtime::ScopedAssign<bool> develop_{GlobalConfig::s_UseDevelop, false};
};

TEST_F(AnimEventFileTest, EveryVersionIsRead) {
    for (const int version : {-3, 0, 1, 2, 3, 4}) {
        SCOPED_TRACE(version);
        Read(File(version));
        ASSERT_EQ(AnimationEventTree::s_AllAnimationEventTree.size(), 3u);
        EXPECT_EQ(AnimationEventTree::Find(1), nullptr);
        const auto tree = AnimationEventTree::Find(2);
        EXPECT_THAT(tree->m_vStateName, ElementsAre("calm"));
        const AnimationEventLeaf* leaf = tree->StateRoot(0)->Child(5);
        ASSERT_NE(leaf, nullptr);
        EXPECT_EQ(leaf->m_parent, tree->StateRoot(0));
        const std::vector<int32_t> animations(leaf->GetAnim().begin(), leaf->GetAnim().end());
        EXPECT_EQ(animations, version >= 1 ? std::vector({8, 9}) : std::vector({1}));
        EXPECT_EQ(leaf->Node()->m_strName, "attack");
        EXPECT_EQ(leaf->GetConcomitantID(), 12);
        EXPECT_EQ(leaf->Node()->m_uBreakLevel, 3);
        EXPECT_EQ(leaf->Node()->m_nGroup, version >= 4 ? 6 : 0);
    }
}

TEST_F(AnimEventFileTest, ASavedNodeIsReadBack) {
    Read(File(4));
    AnimationEventNode node = *AnimationEventNode::Find(5);
    node.m_AnimEventID = 6;
    node.m_uAnimationID = {4, 2};
    RuvoStream out(MemoryBuffer(), false);
    node.SaveNode(out);
    RuvoStream in(out.PopBuffer().Take(), true);
    AnimationEventNode::LoadNode(in);
    EXPECT_THAT(AnimationEventNode::Find(6)->m_uAnimationID, ElementsAre(4, 2));
    EXPECT_EQ(AnimationEventNode::Find(6)->m_uConcomitantID, 12);
    EXPECT_EQ(AnimationEventNode::Find(6)->m_nGroup, 6);
}

TEST_F(AnimEventFileTest, FadesOutsideTheFastTableDoNotOverwriteOthers) {
    Read(File(4, Bytes().Int(2, 0 * 256 + 1).Float(0.3f).Int(8 * 256 + 0).Float(0.9f).Int(1, 1).Float(0.25f).Int(0)));
    EXPECT_TRUE(log.Contains("out of rance"));
    EXPECT_FLOAT_EQ(AnimationEventGroup::GetFadeTime(0, 1, 4), 0.3f);
    EXPECT_EQ(AnimationEventGroup::GetFadeTime(1, 0, 4), 0);
    EXPECT_EQ(AnimationEventGroup::GetFadeTime(8, 0, 4), 0);
    EXPECT_EQ(AnimationEventGroup::GetFadeTime(-1, 1, 4), 0);
    GlobalConfig::s_UseDevelop = true;
    EXPECT_FLOAT_EQ(AnimationEventGroup::GetFadeTime(8, 0, 4), 0.9f);
    AnimationEventGroup::SetUseFadeTime(false);
    EXPECT_FLOAT_EQ(AnimationEventGroup::GetFadeTime(0, 1, 4), 1);
}

TEST_F(AnimEventFileTest, IdsOutsideTheTablesAreSkippedAndDamageThrows) {
    Bytes file = Bytes().Int(0, 1, 0).Text("").Int(2, 1000000).Text("").Int(1, 0);
    Read(file.Int(0).Text("").Int(1, 2, 128, 0, 3, 0).Int(0));
    ASSERT_EQ(AnimationEventTree::s_AllAnimationEventTree.size(), 1u);
    EXPECT_NE(AnimationEventTree::Find(0)->StateRoot(0)->Child(3), nullptr);
    EXPECT_EQ(log.Lines().size(), 2u);

    const Bytes whole = File(4);
    for (std::size_t length = 0; length < whole.all.size(); ++length) {
        Bytes cut = whole;
        cut.all.resize(length);
        EXPECT_THROW(Read(cut), OutOfRanceError) << length;
    }
    Bytes deep = Bytes().Int(0, 1, 0).Text("").Int(1, 0).Text("");
    for (int depth = 0; depth < 200; ++depth) {
        deep.Int(1, 1);
    }
    EXPECT_THROW(Read(deep.Int(1, 0, 0)), OutOfRanceError);
}

}  // namespace
}  // namespace LightQz
