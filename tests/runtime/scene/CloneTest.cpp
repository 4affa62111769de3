/*
 * Checks that Clone copies a node with its children and components, and that references into the
 * copied tree lead to the matching copies while references to anything else stay as they were.
 * Part supplies the fields to be copied, and its Wake hook records what was already filled in when
 * it ran. The first test builds a tree with inner, outer and null references and compares the copy
 * piece by piece; the second covers objects that are destroyed or due to be.
 */
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

// Belongs to no node, so a copied Part must go on sharing the same Asset.
struct Asset : Object {};

struct Link {
    Ref<Node> node;
    int32_t weight = 0;
    bool operator==(const Link&) const = default;
    static void Describe(TypeInfo<Link>& type) { type.Field("node", &Link::node).Field("weight", &Link::weight); }
};

/// Has a field of every kind that a copy must look into.
class Part : public Behaviour {
public:
    inline static std::string heard;

    int32_t number = 0;
    std::string text;
    Ref<Asset> asset;
    Ref<Part> other;
    Ref<runtime::Transform> place;
    Link link;
    std::vector<Ref<Node>> nodes;
    std::vector<Link> links;
    Value value;
    // Left out of Describe, so a copy starts with 0 even though the original holds 7.
    int32_t runTime = 0;  // not described

    const Ref<Node>& Target() const { return target_; }
    void SetTarget(const Ref<Node>& target) { target_ = target; }
    const std::vector<Link>& Targets() const { return targets_; }
    void SetTargets(std::vector<Link> targets) { targets_ = std::move(targets); }

    // Writes the node's name, the number, then a plus or minus for other and for the target. "a3++
    // " thus means node a, number 3, both references set.
    void Wake() override {
        heard += GetNode().Name() + std::to_string(number) + (other ? "+" : "-") + (target_ ? "+ " : "- ");
    }
    static void Describe(TypeInfo<Part>& type) {
        type.Name("Test.Part")
            .Base<Behaviour>()
            .Field("number", &Part::number)
            .Field("text", &Part::text)
            .Field("asset", &Part::asset)
            .Field("other", &Part::other)
            .Field("place", &Part::place)
            .Field("link", &Part::link)
            .Field("nodes", &Part::nodes)
            .Field("links", &Part::links)
            .Field("value", &Part::value)
            .Property("target", &Part::Target, &Part::SetTarget)
            .Property("targets", &Part::Targets, &Part::SetTargets);
    }

private:
    // Described as a property, not as a field, so a copy has to go through Target and SetTarget.
    Ref<Node> target_;
    std::vector<Link> targets_;
};

class CloneTest : public SceneFixture {
protected:
    CloneTest() { Part::heard.clear(); }
};

TEST_F(CloneTest, CopiesTheTreeAndPointsIntoTheCopy) {
    Node* outside = Node::Create("outside");
    Node* parent = Node::Create("parent");
    Node* root = Node::Create("root", parent);
    Node* a = Node::Create("a", root);
    Node* b = Node::Create("b", root);
    a->SetLayer(5);
    a->SetTag("Tag");
    a->Transform().SetLocalEuler({0, 400, 0});
    a->Transform().SetLocalScale({1, 2, 3});
    b->SetActive(false);
    Part* first = a->Add<Part>();
    Part* second = b->Add<Part>();
    second->SetEnabled(false);
    second->SetName("own");
    Asset* asset = Make<Asset>();
    first->number = 3;
    first->text = "text";
    first->asset = asset;
    first->other = second;
    first->place = &root->Transform();
    first->link = {b, 9};
    first->nodes = {a, outside, nullptr, b};
    first->links = {{root, 1}, {outside, 2}};
    first->value = b;
    first->runTime = 7;
    first->SetTarget(root);
    first->SetTargets({{b, 4}});
    // Drops the "a0-- " that was written when the Part was added to the active node a, before its
    // fields were set. The Part on b has not woken, because b was inactive by then.
    Part::heard.clear();

    std::unordered_map<int32_t, Object*> made;
    Node* copy = Clone(root, &made);
    EXPECT_EQ(Part::heard, "a3++ ");  // every field was there when the hooks ran
    // The original sits below parent, but its copy becomes a root.
    EXPECT_EQ(copy->Parent(), nullptr);
    EXPECT_EQ(copy->Name(), "root");
    ASSERT_EQ(copy->ChildCount(), 2);
    Node* a2 = copy->ChildAt(0);
    Node* b2 = copy->ChildAt(1);
    EXPECT_EQ(a2->Layer(), 5);
    EXPECT_EQ(a2->Tag(), "Tag");
    // The angle must come back as the 400 that was set, not as an equal angle within one turn.
    EXPECT_EQ(a2->Transform().LocalEuler(), (Vec3{0, 400, 0}));
    EXPECT_EQ(a2->Transform().LocalScale(), (Vec3{1, 2, 3}));
    EXPECT_FALSE(b2->Active());

    Part* first2 = a2->Get<Part>();
    Part* second2 = b2->Get<Part>();
    EXPECT_FALSE(second2->Enabled());
    EXPECT_EQ(second2->Name(), "own");
    EXPECT_EQ(first2->text, "text");
    EXPECT_EQ(first2->asset.Get(), asset);
    EXPECT_EQ(first2->other.Get(), second2);
    EXPECT_EQ(first2->place.Get(), &copy->Transform());
    EXPECT_EQ(first2->link.node.Get(), b2);
    EXPECT_EQ(first2->link.weight, 9);
    // Inner nodes are swapped for their copies, while the outer node, the null entry and the order
    // stay.
    EXPECT_EQ(first2->nodes, (std::vector<Ref<Node>>{a2, outside, nullptr, b2}));
    EXPECT_EQ(first2->links[0].node.Get(), copy);
    EXPECT_EQ(first2->links[1].node.Get(), outside);
    EXPECT_EQ(first2->value.AsObject(), b2);
    EXPECT_EQ(first2->runTime, 0);
    EXPECT_EQ(first2->Target().Get(), copy);
    EXPECT_EQ(first2->Targets()[0].node.Get(), b2);
    // The original's own list still points to b, so redirecting the copy did not write through to
    // it.
    EXPECT_EQ(first->Targets()[0].node.Get(), b);
    EXPECT_EQ(made.at(root->Id()), copy);
    EXPECT_EQ(made.at(second->Id()), second2);
    // Three nodes, their three transforms and the two Parts make eight entries, each keyed by the
    // original's id.
    EXPECT_EQ(made.size(), 8u);
}

TEST_F(CloneTest, LeavesOutWhatIsOnItsWayOut) {
    Node* root = Node::Create("root");
    DestroyLater(root->Add<Part>());
    DestroyLater(Node::Create("child", root));
    Destroy(root->Add<Part>());
    Node* copy = Clone(root);
    Frames();
    EXPECT_EQ(copy->ChildCount(), 0);
    // The one component left is the transform. Neither the Part destroyed at once nor the one that
    // was still waiting for the frame's end was copied.
    EXPECT_EQ(copy->Components().size(), 1u);
    EXPECT_THROW(Clone(nullptr), NullReferenceError);
}

}  // namespace
