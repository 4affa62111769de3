/*
 * Loads, adds, unloads and resets scenes that are built by functions registered under a name, and
 * checks which nodes outlive each step. The fixture registers three builders before a test and
 * puts null in their place afterwards, because the registry is static and outlives the fixture.
 * Most tests hold nodes in a Ref, which turns false once its node is destroyed, so a node can be
 * asked about after its scene has gone.
 */
#include "runtime/scene/Scene.h"

#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

struct Waker : Behaviour {
    void Wake() override { woken = true; }
    // Makes a node while the old scene is being torn down, so unloading the town also has to cope
    // with newcomers.
    void OnNodeDestroyed() override { Node::Create("left behind"); }
    bool woken = false;
};

class SceneTest : public SceneFixture {
protected:
    SceneTest() {
        Scene::Register("town", [] { Node::Create("house")->Add<Waker>(); });
        Scene::Register("field", [] { Node::Create("tree"); });
        // Throws after it has made a node, so that a failed load has something to clear away.
        Scene::Register("broken", [] {
            Node::Create("half");
            throw ParseError("broken scene");
        });
    }
    ~SceneTest() override {
        for (const char* name : {"town", "field", "broken"}) {
            Scene::Register(name, nullptr);
        }
    }
};

TEST_F(SceneTest, LoadReplacesEverythingButTheKept) {
    Scene::Load("town");
    const Ref<Node> house = Node::Find("house");
    EXPECT_TRUE(house->Get<Waker>()->woken);
    Node* box = Node::Create("box", house.Get());
    const Ref<Node> kept = Node::Create("kept", box);
    // The node sits two levels below a house that the next load destroys, so keeping it has to
    // detach it from its parent first.
    Scene::KeepAcrossScenes(kept.Get());
    EXPECT_EQ(kept->Parent(), nullptr);

    // An unknown name is refused before anything is destroyed.
    EXPECT_THROW(Scene::Load("nowhere"), ArgumentError);
    EXPECT_TRUE(house);
    Scene::Load("field");
    EXPECT_EQ(Scene::ActiveName(), "field");
    EXPECT_FALSE(house);
    EXPECT_TRUE(kept);
    EXPECT_EQ(Node::Find("kept"), kept.Get());
    EXPECT_NE(Node::Find("tree"), nullptr);
    Scene::Reset();
    EXPECT_FALSE(kept);
    EXPECT_EQ(Node::Find("tree"), nullptr);
}

TEST_F(SceneTest, AddsAndUnloadsScenes) {
    Scene::Load("field");
    Scene* town = Scene::LoadAdditive("town");
    EXPECT_EQ(Scene::ActiveName(), "field");
    ASSERT_EQ(town->Roots().size(), 1u);
    const Ref<Node> house = town->Roots()[0];
    EXPECT_TRUE(house->Get<Waker>()->woken);
    // A child goes into the scene of its parent, although the field is still the active one.
    EXPECT_EQ(&Node::Create("chair", house.Get())->Scene(), town);
    Node* visitor = Node::Create("visitor");
    visitor->SetParent(house.Get(), Keep::Local);
    EXPECT_EQ(&visitor->Scene(), town);

    EXPECT_THROW(Scene::LoadAdditive("broken"), ParseError);
    EXPECT_EQ(Scene::ActiveName(), "field");
    EXPECT_EQ(Node::Find("half"), nullptr);

    EXPECT_TRUE(Scene::SetActive("town"));
    EXPECT_EQ(&Node::Create("late")->Scene(), town);
    // Unloading is put off until the next frame: the house still lives here, and a second request
    // finds the scene already on its way out.
    EXPECT_TRUE(Scene::UnloadAsync("town"));
    EXPECT_FALSE(Scene::UnloadAsync("town"));
    EXPECT_TRUE(house);
    Frames();
    EXPECT_FALSE(house);
    EXPECT_EQ(Node::Find("late"), nullptr);
    EXPECT_EQ(Scene::ActiveName(), "field");
}

TEST_F(SceneTest, AnUpdateMayChangeTheScene) {
    struct Door : Behaviour {
        void Update() override {
            Scene::Load("field");
            EXPECT_EQ(GetNode().Scene().Name(), "town");  // still readable where the code stands
        }
    };
    Scene::Load("town");
    Node::Find("house")->Add<Door>();
    Frames(2);
    EXPECT_EQ(Scene::ActiveName(), "field");
    EXPECT_EQ(Node::Find("house"), nullptr);
}

TEST_F(SceneTest, NodesThatComeBackDoNotKeepAResetBusy) {
    // Static because a local struct cannot use the automatic variables of its function; it is set
    // again below so that a repeated run starts alike.
    static bool rises;
    rises = true;
    struct Phoenix : Component {
        void OnNodeDestroyed() override {
            if (rises) {
                Node::Create("phoenix")->Add<Phoenix>();
            }
        }
    };
    Node::Create("phoenix")->Add<Phoenix>();
    // Each destroyed phoenix makes another, so the reset has to end without waiting for the last
    // node to go.
    Scene::Reset();
    Scene::Load("field");  // the newcomer goes into the new scene
    EXPECT_NE(Node::Find("phoenix"), nullptr);
    rises = false;
}

}  // namespace
