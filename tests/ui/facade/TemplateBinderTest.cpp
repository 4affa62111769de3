#include "ui/facade/TemplateBinder.h"

#include "data/stream/RuvoStream.h"
#include "tests/support/UIFixture.h"
#include "ui/facade/ComponentType.h"

namespace {

using ZUroz::ComponentType;
using ZUroz::TemplateBinder;

class TemplateBinderTest : public UIFixture {
protected:
    static void Bind(TemplateBinder* binder, int32_t id, runtime::Node* node, std::string_view typeName) {
        ZUroz::TemplateVariable& variable = binder->Variables.emplace_back();
        variable.Id = id;
        variable.gObj = node;
        variable.TypeName = typeName;
    }
    TemplateBinder* Nest(TemplateBinder* binder, int32_t id) {
        auto* nested = Add<TemplateBinder>(&binder->GetNode());
        Bind(binder, id, &nested->GetNode(), ComponentType::TemplateBinder);
        return nested;
    }
    QuadWidget* BindQuad(TemplateBinder* binder, int32_t id) {
        auto* quad = AddQuad(&binder->GetNode());
        Bind(binder, id, &quad->GetNode(), ComponentType::UIWidget);
        return quad;
    }

    TemplateBinder* const outer = Add<TemplateBinder>();
};

TEST_F(TemplateBinderTest, ReadsTwoDigitsForEachLevel) {
    TemplateBinder* second = Nest(outer, 1);
    TemplateBinder* third = Nest(second, 2);
    const std::pair<int32_t, QuadWidget*> cases[] = {
        {199, BindQuad(second, 99)},  // Before 99, because each binder has a cache of its own.
        {99, BindQuad(outer, 99)},
        {0, BindQuad(outer, 0)},
        {100, BindQuad(second, 0)},
        {10200, BindQuad(third, 0)},
        {1020304, BindQuad(Nest(third, 3), 4)},
        {123000005, BindQuad(Nest(Nest(Nest(outer, 123), 0), 0), 5)},
    };
    for (const auto& [index, quad] : cases) {
        EXPECT_EQ(outer->GetComponent(index), quad) << index;
        EXPECT_EQ(outer->GetSceneNode(index), index == 0 ? &outer->GetNode() : &quad->GetNode()) << index;
    }
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(TemplateBinderTest, LogsWhatDoesNotResolve) {
    outer->GetNode().SetName("view");
    root->SetName("top");
    BindQuad(outer, 5);
    BindQuad(Nest(outer, 1), 2);
    Bind(outer, 6, root, ComponentType::SceneNode);
    Bind(outer, 7, nullptr, ComponentType::UIWidget);
    const std::pair<int32_t, const char*> cases[] = {
        {7, "template error, id:7 Alias:type:LightQz"},
        {-1, "scenenode : view,  find error bind variable id : -1 parent = top"},
        {6, "variable id : 6"},
        {801, "variable id : 8"},
        {503, "scenenode : view,  it's not a templatebinder id : 5"},
        {10203, "it's not templatebinder id : 1 subid:2"},
        {INT32_MAX, "variable id : 2147"},
    };
    for (const auto& [index, text] : cases) {
        log.Clear();
        EXPECT_EQ(outer->GetComponent(index), nullptr) << index;
        EXPECT_TRUE(log.Contains(text)) << text;
    }
    EXPECT_EQ(outer->GetSceneNode(6), root);
}

TEST_F(TemplateBinderTest, FirstDuplicateWinsAndComponentsAreFoundAgain) {
    QuadWidget* first = BindQuad(outer, 4);
    BindQuad(outer, 4);
    Bind(outer, 9, root, ComponentType::Transform);
    EXPECT_EQ(outer->GetComponent(4), first);
    EXPECT_TRUE(log.Contains("the same id:4"));
    EXPECT_EQ(outer->GetComponent(9), &root->Transform());

    runtime::Node& node = first->GetNode();
    runtime::Destroy(first);
    EXPECT_EQ(outer->GetComponent(4), nullptr);
    const QuadWidget* replacement = node.Add<QuadWidget>();
    EXPECT_EQ(outer->GetComponent(4), replacement);

    runtime::Node* copy = runtime::Clone(&outer->GetNode());
    EXPECT_EQ(&copy->Get<TemplateBinder>()->GetComponent(4)->GetNode(), copy->ChildAt(0));

    outer->Destory();
    EXPECT_EQ(outer->GetSceneNode(4), nullptr);
}

TEST_F(TemplateBinderTest, VariableIsReadFromUIData) {
    LightQz::RuvoStream stream(std::vector<uint8_t>{7, 0, 0, 0, 3, 0, 0, 0, 2, 0, 'a', 'b'}, true);
    ZUroz::TemplateVariable variable;
    variable.UnSerializable(stream);
    EXPECT_EQ(variable.Id, 3);
    EXPECT_EQ(variable.TypeName, "ab");
    variable.BuildRef({{7, root}});
    EXPECT_EQ(variable.SceneNode(), root);
    variable.BuildRef({{7, outer}});
    EXPECT_EQ(variable.SceneNode(), nullptr);
}

}  // namespace
