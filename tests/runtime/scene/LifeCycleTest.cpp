/*
 * Checks which life cycle hooks run, in which order, and what happens when a hook throws, restarts
 * its component or destroys objects around it. Probe writes every hook into a shared list that the
 * tests take and compare, while Counted and Killer keep balances per component id to prove that
 * enabling, disabling and ending stay paired. Waking and enabling happen inside Add or SetActive
 * on active nodes; Start and the updates need a frame, which the fixture's Frames supplies. The
 * lists are static, so they are emptied before each test or round.
 */
#include <functional>
#include <map>

#include "runtime/animation/Animated.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Routine.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

/// Writes down which of its hooks ran.
class Probe : public Behaviour {
public:
    inline static std::vector<std::string> heard;
    // Name of the hook that is to throw. Empty matches no hook, so nothing throws.
    inline static std::string throwIn;

    std::string label;

    void Wake() override { Hear("Wake"); }
    void OnEnable() override { Hear("OnEnable"); }
    void OnDisable() override { Hear("OnDisable"); }
    void OnNodeDestroyed() override { Hear("OnNodeDestroyed"); }
    void Start() override { Hear("Start"); }
    void Update() override { Hear("Update"); }
    void LateUpdate() override { Hear("LateUpdate"); }

    // Records the hook before it throws, so a failing hook still counts as heard.
    void Hear(const std::string& hook) {
        heard.push_back(label + GetNode().Name() + "." + hook);
        if (throwIn == hook) {
            throw ArgumentError("thrown in " + hook);
        }
    }
    // Returns the list and leaves an empty one, so each check sees just what happened since the
    // last one.
    static std::vector<std::string> Take() { return std::exchange(heard, {}); }
};

using Heard = std::vector<std::string>;

class LifeCycleTest : public SceneFixture {
protected:
    LifeCycleTest() {
        Probe::throwIn.clear();
        Probe::heard.clear();
    }
};

TEST_F(LifeCycleTest, HooksComeInOrder) {
    Node* a = Node::Create("a");
    a->Add<Probe>();
    EXPECT_EQ(Probe::Take(), (Heard{"a.Wake", "a.OnEnable"}));

    Node* b = Node::Create("b", a);
    b->SetActive(false);
    Probe* late = b->Add<Probe>();
    // This happens while b is inactive, so the Probe has neither woken nor been enabled, and no
    // OnDisable is due.
    late->SetEnabled(false);
    Node::Create("c", b)->Add<Probe>();
    EXPECT_EQ(Probe::Take(), Heard());

    b->SetActive(true);  // a disabled component wakes, too
    EXPECT_EQ(Probe::Take(), (Heard{"b.Wake", "c.Wake", "c.OnEnable"}));
    Frames();
    // All Starts come before the first Update, and all Updates before the first LateUpdate. The
    // disabled Probe on b takes no part.
    EXPECT_EQ(Probe::Take(), (Heard{"a.Start", "c.Start", "a.Update", "c.Update", "a.LateUpdate", "c.LateUpdate"}));

    late->SetEnabled(true);
    // Enabling what is already enabled must not call OnEnable again.
    late->SetEnabled(true);
    EXPECT_EQ(Probe::Take(), Heard{"b.OnEnable"});
    a->SetActive(false);
    a->SetActive(true);
    EXPECT_EQ(Probe::Take(),
              (Heard{"a.OnDisable", "b.OnDisable", "c.OnDisable", "a.OnEnable", "b.OnEnable", "c.OnEnable"}));
    Frames();
    // b was enabled after the previous frame, so its Start is still due. Those of a and c have
    // run, and switching the tree off and on does not bring them back.
    EXPECT_EQ(Probe::Take()[0], "b.Start");  // once each

    Destroy(a);
    // The whole tree is disabled first, and only then does any node hear of its end.
    EXPECT_EQ(Probe::Take(), (Heard{"a.OnDisable", "b.OnDisable", "c.OnDisable", "a.OnNodeDestroyed",
                                    "b.OnNodeDestroyed", "c.OnNodeDestroyed"}));
}

TEST_F(LifeCycleTest, WhatNeverWokeOnlyHearsItsEnd) {
    Node* node = Node::Create("n");
    node->SetActive(false);
    node->Add<Probe>();
    Frames(2);
    Destroy(node);
    // Destroying the node a second time must not bring a second OnNodeDestroyed.
    Destroy(node);
    EXPECT_EQ(Probe::Take(), Heard{"n.OnNodeDestroyed"});
}

TEST_F(LifeCycleTest, AnErrorEndsOneHookAlone) {
    const std::vector<std::string> hooks = {"Wake",       "OnEnable",  "Start",          "Update",
                                            "LateUpdate", "OnDisable", "OnNodeDestroyed"};
    for (const std::string& hook : hooks) {
        SCOPED_TRACE(hook);
        log.Clear();
        Probe::throwIn = hook;
        Node* node = Node::Create("n");
        node->Add<Probe>()->label = "1";
        node->Add<Probe>()->label = "2";
        Frames();
        Destroy(node);
        const Heard heard = Probe::Take();
        // Two Probes with seven hooks each make 14 entries. An error that also stopped the other
        // Probe or a later hook would leave fewer.
        EXPECT_EQ(heard.size(), 2 * hooks.size());
        EXPECT_TRUE(log.Contains("thrown in " + hook));
    }
}

TEST_F(LifeCycleTest, WhatAnUpdateMakesStartsAndUpdatesInTheSameFrame) {
    struct Maker : Behaviour {
        void Update() override {
            // Makes one child only, so later updates add nothing to the list.
            if (GetNode().ChildCount() == 0) {
                Node::Create("made", &GetNode())->Add<Probe>();
            }
        }
    };
    Node::Create("maker")->Add<Maker>();
    Frames();
    EXPECT_EQ(Probe::Take(), (Heard{"made.Wake", "made.OnEnable", "made.Start", "made.Update", "made.LateUpdate"}));
}

TEST_F(LifeCycleTest, WhoRestartsItselfUpdatesOnceAFrame) {
    struct Restarter : Behaviour {
        void Update() override {
            // Switching off and on could queue the component again within the same frame. The
            // limit of 100 lets such a loop end with a wrong count instead of hanging the test.
            if (++updates < 100) {
                SetEnabled(false);
                SetEnabled(true);
            }
        }
        int updates = 0;
    };
    struct Mover : Animated {
        void Step(float) override {
            if (++steps < 100) {
                SetEnabled(false);
                SetEnabled(true);
            }
        }
        int steps = 0;
    };
    const auto* restarter = Node::Create("n")->Add<Restarter>();
    const auto* mover = Node::Create("n")->Add<Mover>();
    Frames(3);
    EXPECT_EQ(restarter->updates, 3);
    EXPECT_EQ(mover->steps, 3);
}

TEST_F(LifeCycleTest, DestroyLaterHidesTheComponentUntilTheFrameEnds) {
    Node* node = Node::Create("n");
    // Held as a Ref, since it has to tell later whether the component is gone.
    const Ref<Probe> old = node->Add<Probe>();
    DestroyLater(old.Get());
    // The old Probe is still alive but no longer found, so GetOrAdd makes a new one.
    Probe* fresh = node->GetOrAdd<Probe>();
    EXPECT_NE(fresh, old.Get());
    EXPECT_TRUE(old);
    Frames();
    EXPECT_FALSE(old);
    EXPECT_EQ(node->Get<Probe>(), fresh);

    DestroyLater(&node->Transform());  // it lives as long as its node
    DestroyLater(fresh, 0.05f);
    // Two frames are shorter than the delay of 0.05, so the Probe is still there; the third frame
    // passes it.
    Frames(2);
    EXPECT_EQ(node->Get<Transform>(), &node->Transform());
    EXPECT_EQ(node->Get<Probe>(), fresh);
    Frames();
    EXPECT_EQ(node->Get<Probe>(), nullptr);
}

// Any hook may destroy anything around it. ---------------------------------------------------------------------

struct Count {
    int working = 0;
    int ended = 0;
};
// Kept outside the components, keyed by their ids, so the balances can be read after the
// components are destroyed.
std::map<int32_t, Count> counts;

class Counted : public Behaviour {
public:
    void OnEnable() override { ++counts[Id()].working; }
    // A missing or doubled call leaves working off zero: an OnDisable without its OnEnable, for
    // example, gives -1.
    void OnDisable() override { --counts[Id()].working; }
    void OnNodeDestroyed() override { ++counts[Id()].ended; }
    void Update() override { ++updates; }
    int updates = 0;
};

/// Destroys its victim in one of its hooks, then uses what it stands on.
class Killer : public Counted {
public:
    inline static std::string when;
    inline static std::function<Object*(Killer&)> victim;

    // Acts in the hook named by when. After the kill it still writes to its own member and reads
    // its node's name and its type, so all of these must stay usable until the hook returns, even
    // if they are what was destroyed.
    void Do(std::string_view hook) {
        if (hook == when) {
            Destroy(victim(*this));
            after += GetNode().Name() + ExactType().Name();
        }
    }
    void Wake() override { Do("Wake"); }
    void OnEnable() override {
        // Counts first, because Do may destroy this very component and run its OnDisable before
        // returning.
        Counted::OnEnable();
        Do("OnEnable");
    }
    void OnDisable() override {
        Counted::OnDisable();
        Do("OnDisable");
    }
    void OnNodeDestroyed() override {
        Counted::OnNodeDestroyed();
        Do("OnNodeDestroyed");
    }
    void Start() override { Do("Start"); }
    void FixedUpdate() override { Do("FixedUpdate"); }
    void Update() override { Do("Update"); }
    void LateUpdate() override { Do("LateUpdate"); }
    void OnFocus(bool) override { Do("OnFocus"); }
    void Hear() { Do("Message"); }
    Steps Walk() {
        Do("FirstStep");
        co_yield NextFrame();
        Do("Step");
        // Reads a member after the kill and keeps the text in the coroutine, which is released
        // when the routine is dropped.
        const std::string held = after;
        co_yield EndOfFrame();
        // Reached only if the host survived. A routine whose host died must not be resumed here.
        EXPECT_TRUE(LifeOf(this).alive) << "went on after its host's end";
    }
    static void Describe(TypeInfo<Killer>& type) { type.Message("Hear", &Killer::Hear); }

    std::string after;
};

TEST_F(LifeCycleTest, AnyHookMayDestroyAnythingAroundIt) {
    const std::map<std::string, std::function<Object*(Killer&)>> victims = {
        {"itself", [](Killer& killer) { return &killer; }},
        {"its node", [](Killer& killer) { return &killer.GetNode(); }},
        {"its parent", [](Killer& killer) { return killer.GetNode().Parent(); }},
        {"its child", [](Killer& killer) { return killer.GetNode().Child("child"); }},
        {"the component before", [](Killer& killer) { return killer.GetNode().Components()[1]; }},
        {"the component after", [](Killer& killer) { return killer.GetNode().Components()[3]; }},
    };
    for (const char* when : {"Wake", "OnEnable", "OnDisable", "OnNodeDestroyed", "Start", "FixedUpdate", "Update",
                             "LateUpdate", "OnFocus", "Message", "FirstStep", "Step"}) {
        // Twelve hooks and six victims give 72 rounds, each with a fresh tree.
        for (const auto& [what, victim] : victims) {
            SCOPED_TRACE(std::string(when) + " destroys " + what);
            counts.clear();
            Killer::when = when;
            Ref<Object> doomed;
            Killer::victim = [&](Killer& killer) -> Object* {
                // The victim is chosen once. A hook that runs again would otherwise look it up
                // anew, and with the first one gone the same index or parent could name something
                // else. WasSet tells "not chosen yet" from "chosen and already gone".
                if (!doomed.WasSet()) {
                    doomed = victim(killer);
                }
                return doomed.Get();
            };

            Node* top = Node::Create("top");
            const auto bystander = Node::Create("bystander", top)->Add<Counted>();
            Node* parent = Node::Create("parent", top);
            parent->Add<Counted>();
            // Keeps everything below asleep until the tree is complete, so that even Wake finds
            // its child and both neighbours.
            parent->SetActive(false);
            Node* node = Node::Create("node", parent);
            node->Add<Counted>();
            const Ref<Killer> killer = node->Add<Killer>();
            node->Add<Counted>();
            Node::Create("child", node)->Add<Counted>();
            parent->SetActive(true);

            // Matches both "FirstStep", which runs inside StartRoutine, and "Step", which runs in
            // the next frame.
            if (std::string_view(when).ends_with("Step") && killer) {
                StartRoutine(killer.Get(), killer->Walk());
            }
            if (killer) {
                killer->GetNode().Broadcast("Hear");
            }
            LifeCycle::Focus(true);
            Frames(2);
            if (killer) {
                // Triggers OnDisable for a Killer that is still there; the Destroy below does the
                // same for OnNodeDestroyed. By then each of the twelve hooks has had its chance.
                killer->SetEnabled(false);
            }
            Destroy(killer.Get());
            EXPECT_TRUE(doomed.WasSet());
            EXPECT_FALSE(doomed);
            Frames(2);
            // Two runs of two frames. The bystander hangs below top, outside every victim, so it
            // must not miss an update.
            EXPECT_EQ(bystander->updates, 4);
            Destroy(top);
            Frames();
            for (const auto& [id, count] : counts) {
                EXPECT_EQ(count.working, 0) << id;
                EXPECT_EQ(count.ended, 1) << id;
            }
            // The text after the check is evaluated only if the check fails, so an empty log is
            // not indexed.
            EXPECT_EQ(log.Lines().size(), 0u) << log.Lines()[0].text;
            log.Clear();
        }
    }
}

TEST_F(LifeCycleTest, ADyingTreeTakesNothingInAndLetsNothingOut) {
    struct Rescuer : Component {
        void OnNodeDestroyed() override {
            Node& node = GetNode();
            // While its parent is being destroyed, the child cannot be moved out to save it.
            EXPECT_FALSE(node.ChildAt(0)->SetParent(nullptr, Keep::Local));
            EXPECT_THROW(Node::Create("late", &node), ObjectDisposedError);
            EXPECT_THROW(node.Add<Probe>(), ObjectDisposedError);
            // Switching the node on again is accepted without an error but does not revive it.
            node.SetActive(true);
            EXPECT_FALSE(node.ActiveInTree());
        }
    };
    Node* node = Node::Create("n");
    const Ref<Node> child = Node::Create("child", node);
    node->Add<Rescuer>();
    Destroy(node);
    EXPECT_FALSE(child);
    EXPECT_TRUE(Scene::Active().Roots().empty());
}

}  // namespace
