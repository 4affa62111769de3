#include "tests/support/UIInputFixture.h"
#include "ui/controls/navigation/UIKeyBinding.h"
#include "ui/controls/navigation/UIKeyNavigation.h"
#include "ui/controls/navigation/UIShowControlScheme.h"
#include "ui/input/UIEventListener.h"

namespace {

using namespace LightQz;
namespace Key = runtime::Key;

class NavigationTest : public UIInputFixture {
protected:
    ~NavigationTest() override { UIKeyNavigation::mLastFrame = 0; }

    runtime::Node* AddStop(float x, float y) { return &AddTarget({x, y, 0})->Add<UIKeyNavigation>()->GetNode(); }

    UIKeyNavigation* origin = AddStop(0, 0)->Get<UIKeyNavigation>();
};

TEST_F(NavigationTest, TheNearestNodeWithin45DegreesIsTheNeighbour) {
    runtime::Node* steep = AddStop(100, 104);
    EXPECT_EQ(origin->GetRight(), nullptr);
    EXPECT_EQ(origin->GetUp(), steep);
    runtime::Node* diagonal = AddStop(100, -100);
    EXPECT_EQ(origin->GetRight(), diagonal);
    runtime::Node* straight = AddStop(200, 0);
    runtime::Node* later = AddStop(200, 0);
    EXPECT_EQ(origin->GetRight(), later);
    later->Get<UIWidget>()->SetAlpha(0);
    EXPECT_EQ(origin->GetRight(), straight);

    origin->constraint = UIEnum::eConstraint::eVertical;
    EXPECT_EQ(origin->GetRight(), nullptr);
    origin->onRight = steep;
    EXPECT_EQ(origin->GetRight(), steep);
}

TEST_F(NavigationTest, ArrowKeysStartAtTheFirstNodeAndShowTheControllerHint) {
    runtime::Node* right = AddStop(200, 0);
    runtime::Node* below = AddStop(200, -200);
    runtime::Node* hint = AddTarget({0, 200, 0});
    auto* scheme = Add<UIShowControlScheme>();
    scheme->target = hint;
    scheme->OnScheme();
    EXPECT_FALSE(hint->Active());

    TypeKey(Key::Right);
    EXPECT_EQ(UICamera::hoveredObject(), right);
    EXPECT_TRUE(hint->Active());
    Pause();
    TypeKey(Key::Down);
    EXPECT_EQ(UICamera::controllerNavigationObject(), below);
}

TEST_F(NavigationTest, ABoundKeyClicksOnlyWithItsModifier) {
    int clicks = 0;
    UIEventListener::Get(&origin->GetNode())->RegistonClick([&clicks](runtime::Node*, int32_t) { ++clicks; });
    auto* binding = origin->GetNode().Add<UIKeyBinding>();
    binding->keyCode = 'b';
    binding->modifier = UIEnum::eModifier::eNone;
    EXPECT_TRUE(UIKeyBinding::IsBound('b'));
    TypeKey('b');
    SetKey(Key::RightShift, true);
    TypeKey('b');
    EXPECT_EQ(clicks, 1);
    binding->modifier = UIEnum::eModifier::eShift;
    TypeKey('b');
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(binding->ToString(), "eShift+B");
}

TEST_F(NavigationTest, NeighboursOfOlderDataAreConverted) {
    runtime::Node* node = AddTarget({0, 200, 0});
    node->SetActive(false);
    auto* keys = node->Add<UIButtonKeys>();
    keys->selectOnRight = keys->selectOnClick = AddTarget({-200, 0, 0})->Add<UIButtonKeys>();
    runtime::Node* target = &keys->selectOnRight->GetNode();
    node->SetActive(true);
    EXPECT_EQ(keys->GetRight(), target);
    UICamera::Notify(node, "OnClick");
    EXPECT_EQ(UICamera::hoveredObject(), target);
}

}  // namespace
