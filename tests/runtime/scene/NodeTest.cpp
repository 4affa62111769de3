/*
 * Checks the node tree: order and moves of children, searches by path and tag, component lookup by
 * type, and messages sent by name. The small component types form a family with derived kinds and
 * a shared interface, so lookups can be tried with exact and with base types. Receiver writes each
 * message into a static text, which shows who heard it and in which order. Many checks are
 * repeated after a node is switched off, since the searches differ in whether they see inactive
 * nodes.
 */
#include "runtime/scene/Node.h"

#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

struct Shape : Switchable {
    static void Describe(TypeInfo<Shape>& type) { type.Name("Test.Shape").Base<Switchable>(); }
};
struct Box : Shape {};
struct Polygon : Component {
    Polygon();
};
struct Rectangle : Polygon {};
struct Square : Rectangle {};
// Defined down here because the search needs Rectangle to be complete. While this constructor
// runs, the object's dynamic type is still Polygon, so it does not count as a Rectangle yet.
Polygon::Polygon() {
    Loaded<Rectangle>();  // sees this object before it is one
}
struct Colored {  // an interface that components share
    virtual ~Colored() = default;
    int color = 7;
};
struct RedBox : Box, Colored {};

/// Writes down the messages it gets.
struct Receiver : Component {
    inline static std::string heard;

    void Number(int32_t value) { heard += GetNode().Name() + std::to_string(value) + " "; }
    void Bare() { heard += GetNode().Name() + " "; }
    void Fail() { throw ArgumentError("no"); }
    void EndNode() {
        // Writes the name before destroying the node it is read from.
        Bare();
        Destroy(&GetNode());
    }
    static void Describe(TypeInfo<Receiver>& type) {
        type.Message("Number", &Receiver::Number)
            .Message("Bare", &Receiver::Bare)
            .Message("Fail", &Receiver::Fail)
            .Message("EndNode", &Receiver::EndNode);
    }
};

// Joins the names without a gap, so "abc" stands for three nodes in that order.
std::string Names(std::span<Node* const> nodes) {
    std::string names;
    for (const Node* node : nodes) {
        names += node->Name();
    }
    return names;
}

class NodeTest : public SceneFixture {
protected:
    NodeTest() { Receiver::heard.clear(); }
};

TEST_F(NodeTest, ChildrenKeepTheirOrder) {
    Node* top = Node::Create("top");
    Node* a = Node::Create("a", top);
    Node* b = Node::Create("b", top);
    Node* c = Node::Create("c", top);
    EXPECT_EQ(Names(top->Children()), "abc");
    // Setting the same parent again succeeds and moves the child to the end: abc becomes bca.
    EXPECT_TRUE(a->SetParent(top, Keep::Local));
    EXPECT_EQ(Names(top->Children()), "bca");
    a->SetSiblingIndex(0);
    // An index past the end is clamped: b goes last, at index 2 of three children.
    b->SetSiblingIndex(99);
    EXPECT_EQ(Names(top->Children()), "acb");
    EXPECT_EQ(b->SiblingIndex(), 2);
    EXPECT_THROW(top->ChildAt(3), IndexError);
    EXPECT_THROW(top->ChildAt(-1), IndexError);

    EXPECT_FALSE(top->SetParent(top, Keep::Local));
    EXPECT_TRUE(b->SetParent(c, Keep::Local));
    // b is below c and c below top, so this would close a circle. It is refused with false, as is
    // making a node its own parent.
    EXPECT_FALSE(top->SetParent(b, Keep::World));
    EXPECT_EQ(&b->Root(), top);
    const Ref<Node> gone = c;
    const Ref<Transform> place = &b->Transform();
    // Takes b along, since b is now a child of c, and even the reference to b's transform turns
    // empty.
    Destroy(c);
    EXPECT_FALSE(gone);
    EXPECT_FALSE(place);
    EXPECT_EQ(Names(top->Children()), "a");
    EXPECT_EQ(Names(Scene::Active().Roots()), "top");
}

TEST_F(NodeTest, FindsNodesByPathAndTag) {
    Node* hidden = Node::Create("arm");
    Node::Create("hand", hidden);
    hidden->SetActive(false);
    Node* body = Node::Create("body");
    Node* arm = Node::Create("arm", body);
    Node* hand = Node::Create("hand", arm);
    hand->SetTag("Grip");

    // Searches see active nodes only, paths below a node all of them.
    EXPECT_EQ(Node::Find("hand"), hand);
    EXPECT_EQ(Node::Find("arm/hand"), hand);
    EXPECT_EQ(Node::Find("/body/arm"), arm);
    // The arm at the root is inactive, and the active one is no root.
    EXPECT_EQ(Node::Find("/arm"), nullptr);
    // Each step of a path must be a direct child, and hand lies below arm.
    EXPECT_EQ(Node::Find("body/hand"), nullptr);
    EXPECT_EQ(Node::FindByTag("Grip"), hand);
    arm->SetActive(false);
    // hand itself is still switched on, but its parent is not, which hides it from the search.
    EXPECT_EQ(Node::Find("hand"), nullptr);
    EXPECT_EQ(Node::FindByTag("Grip"), nullptr);
    EXPECT_EQ(body->Child("arm/hand"), hand);
    EXPECT_EQ(body->Child("arm/foot"), nullptr);
}

TEST_F(NodeTest, LooksComponentsUp) {
    Node* top = Node::Create("top");
    Node* below = Node::Create("below", top);
    Node* leaf = Node::Create("leaf", below);
    Box* box = top->Add<Box>();
    RedBox* red = top->Add<RedBox>();
    Shape* shape = leaf->Add<Shape>();

    EXPECT_EQ(top->Components()[0], &top->Transform());
    EXPECT_EQ(top->Get<Shape>(), box);  // derived kinds match, the first added wins
    EXPECT_EQ(top->GetExact<Shape>(), nullptr);
    EXPECT_EQ(top->GetExact<RedBox>(), red);
    EXPECT_EQ(top->Get<Colored>()->color, 7);
    EXPECT_EQ(leaf->GetAbove<Box>(), box);
    // The search upwards begins at the node itself, so the leaf's own Shape comes before the Box
    // on top.
    EXPECT_EQ(leaf->GetAbove<Shape>(), shape);
    EXPECT_EQ(below->GetBelow<Shape>(), shape);
    EXPECT_EQ(top->GetAllBelow<Shape>(), (std::vector<Shape*>{box, red, shape}));
    EXPECT_EQ(All<Shape>().size(), 3u);
    below->SetActive(false);
    EXPECT_EQ(top->GetAllBelow<Shape>().size(), 2u);
    EXPECT_EQ(top->GetAllBelow<Shape>(true).size(), 3u);
    EXPECT_EQ(below->GetBelow<Shape>(), nullptr);
    // The leaf is now inactive through its parent, so its own Shape is passed over and the first
    // match on an active node is the Box on top.
    EXPECT_EQ(leaf->GetAbove<Shape>(), box);
    EXPECT_EQ(leaf->GetAbove<Shape>(true), shape);
    // All leaves out the Shape below the inactive node, while Loaded still counts it.
    EXPECT_EQ(All<Shape>().size(), 2u);
    EXPECT_EQ(Loaded<Shape>().size(), 3u);

    Shape* loose = Make<Shape>();  // on no node
    loose->SetEnabled(false);
    EXPECT_EQ(All<Shape>().size(), 2u);
    // Without a name of its own a component shows its node's name, so one on no node has an empty
    // name.
    EXPECT_EQ(loose->Name(), "");
    Destroy(loose);

    EXPECT_THROW(top->Add(TypeOf<Transform>()), ArgumentError);
    EXPECT_THROW(top->Add(TypeOf<Node>()), ArgumentError);
    EXPECT_EQ(box->Name(), "top");
    box->SetName("own");
    EXPECT_EQ(box->Name(), "own");
    EXPECT_THROW(top->SetLayer(32), ArgumentError);
    EXPECT_EQ(Node::LayerNamed("Posteffect"), 18);
    EXPECT_EQ(Node::LayerNamed("Nothing"), -1);
}

TEST_F(NodeTest, AConstructorsSearchDoesNotHideItsType) {
    Node* node = Node::Create("n");
    auto* square = node->Add<Square>();
    // The search in Polygon's constructor saw this object before it was a Rectangle. An answer
    // remembered from then would hide it here.
    EXPECT_EQ(node->Get<Rectangle>(), square);
}

TEST_F(NodeTest, SendsMessagesByName) {
    Node* top = Node::Create("top");
    top->Add<Receiver>();
    Node* child = Node::Create("child", top);
    child->Add<Receiver>();
    Node* asleep = Node::Create("asleep", top);
    asleep->SetActive(false);
    // Added below an inactive node, so it has not woken. The Receiver on child woke before its
    // node was switched off, and therefore still hears broadcasts.
    asleep->Add<Receiver>();
    child->SetActive(false);

    top->Send("Number", 5);
    top->Send("Unknown", 5);
    // Bare takes no argument, so the one sent is dropped and the method still runs.
    top->Send("Bare", "dropped");
    EXPECT_EQ(std::exchange(Receiver::heard, ""), "top5 top ");
    top->Broadcast("Bare");  // inactive nodes hear it, what never woke does not
    EXPECT_EQ(std::exchange(Receiver::heard, ""), "top child ");
    // An error thrown by a receiver reaches the sender, as does an argument of the wrong type.
    EXPECT_THROW(top->Send("Fail"), ArgumentError);
    EXPECT_THROW(top->Send("Number", "text"), ArgumentError);

    Node::Create("other", top)->Add<Receiver>();
    child->Broadcast("EndNode");
    EXPECT_EQ(std::exchange(Receiver::heard, ""), "child ");
    // top hears it first and destroys itself together with other, which therefore writes nothing.
    top->Broadcast("EndNode");  // nobody below hears it any more
    EXPECT_EQ(Receiver::heard, "top ");
}

}  // namespace
