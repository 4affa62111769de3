#include <gmock/gmock.h>

#include "components/option/ComponentFunc.h"
#include "kernel/data/GF.h"
#include "kernel/data/WorldType.h"
#include "resources/loaders/templates/SplitTemplateLoader.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/graphics/Light.h"
#include "runtime/graphics/Texture.h"
#include "runtime/text/Font.h"
#include "tests/support/ResourceFixture.h"
#include "tests/support/TemplateWriter.h"
#include "ui/resources/FontResource.h"

namespace LightQz {
namespace {

using runtime::Node;
using runtime::Ref;
using testing::ElementsAre;

/// It is not registered, so only the fields that hold it tell its type.
struct StoredPart {
    int32_t number = 0;
    Ref<Node> target;
    std::vector<Ref<Node>> targets;
    std::vector<StoredPart> parts;

    static void Describe(runtime::TypeInfo<StoredPart>& type) {
        type.Name("Test.StoredPart")
            .Field("number", &StoredPart::number)
            .Field("target", &StoredPart::target)
            .Field("targets", &StoredPart::targets)
            .Field("parts", &StoredPart::parts);
    }
};

struct StoredWidget : runtime::Behaviour {
    runtime::Rect area;
    runtime::FontStyle style{};
    std::vector<float> stops;
    StoredPart part;
    std::vector<StoredPart> parts;
    Ref<StoredWidget> other;
    std::vector<Ref<runtime::Transform>> anchors;
    Ref<runtime::Texture> texture;
    Ref<runtime::Light> atlas;  // Any component stands for an atlas.
    Ref<runtime::Font> font;

    static void Describe(runtime::TypeInfo<StoredWidget>& type) {
        type.Name("Test.StoredWidget")
            .Base<runtime::Behaviour>()
            .Field("area", &StoredWidget::area)
            .Field("style", &StoredWidget::style)
            .Field("stops", &StoredWidget::stops)
            .Field("part", &StoredWidget::part)
            .Field("parts", &StoredWidget::parts)
            .Field("other", &StoredWidget::other)
            .Field("anchors", &StoredWidget::anchors)
            .Field("texture", &StoredWidget::texture)
            .Field("atlas", &StoredWidget::atlas)
            .Field("font", &StoredWidget::font);
    }
};
const runtime::Described<StoredWidget> describedStoredWidget;

/// A loaded resource whose content the test chooses.
template <class Base>
struct ResourceWithContent : Base {
    using Base::Base;
    bool IsLoaded() const override { return true; }
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine /*layer*/) override { return content.Get(); }
    Ref<runtime::Object> content;
};

class UIScriptConstructorTest : public ResourceFixture {
protected:
    static Bytes Field(std::string_view name, int token) { return Bytes().Text(name).Int(token); }
    static Bytes Part(const std::vector<Bytes>& fields) { return Bytes().Text("Test.StoredPart").Add(Counted(fields)); }
    static Bytes PartList(const std::vector<Bytes>& parts) {
        Bytes list = Field("parts", 605).Int(611, parts.size()).Text("Test.StoredPart");
        for (const Bytes& part : parts) {
            list.Add(part);
        }
        return list;
    }
    static Bytes Widget(int id, const std::vector<Bytes>& fields) {
        return Bytes().Int(560, id).Add(Blob(Bytes().Text("Test.StoredWidget").Text("w").Byte(0).Add(Counted(fields))));
    }

    /// Loads a UI whose root has a widget with these fields. Its child has the ids 2 and 1002, and the widget 8.
    bool LoadUI(const std::vector<Bytes>& fields) {
        master.reset();
        RuvoStream stream = TemplateSection{.nodes = {{1, "ui", -1, Widget(7, fields)}, {2, "child", 1, Widget(8, {})}}}
                                .Write()
                                .Stream();
        loader.emplace("ui", &stream, true, true);
        loader->ProceedParsing(0, 0);
        return loader->IsVaild() && master.emplace("ui", loader->GetResult())._TimeOutInstantiateTemplate(0, 1000);
    }
    StoredWidget& NewWidget() { return *master->Instantiate(eCullLayerDefine::eCL_UI)->Get<StoredWidget>(); }

    template <class Base = Resource>
    void AddResource(int id, runtime::Object* content) {
        const auto resource = Resource::Make<ResourceWithContent<Base>>(
            std::make_shared<ResInfo>("res" + std::to_string(id), "res/", 1, eResType::eCustom, 0, id));
        resource->content = content;
        related.Add(resources.emplace_back(resource));
    }

    ComponentFunc components;
    const runtime::ScopedAssign<IComponentFunc*> installed{GF::s_ComFunc, &components};
    std::vector<std::shared_ptr<Resource>> resources;
    RelatedResources related;
    std::optional<SplitTemplateLoader> loader;
    std::optional<TemplateMaster> master;
};

TEST_F(UIScriptConstructorTest, ValuesRecordsAndReferencesReachEveryInstance) {
    const Bytes inner = Part({Field("number", 521).Short(5), Field("targets", 605).Int(606, 2, -1, 1002)});
    ASSERT_TRUE(LoadUI({Field("area", 613).Float(1, 2, 3, 4),
                        Field("style", 539).Text("NativeEngine.FontStyle").Text("Italic").Int(77),
                        Field("stops", 605).Int(523, 2).Float(0.25, 0.5),
                        Field("part", 611).Add(Part({Field("target", 606).Int(1002)})),
                        PartList({Part({Field("target", 606).Int(-1)}), Part({PartList({inner})})}),
                        Field("other", 606).Int(8), Field("anchors", 605).Int(606, 3).Text("dropped").Int(2, 55, -1)}));
    for (int i = 0; i < 2; ++i) {
        const StoredWidget& widget = NewWidget();
        Node* child = widget.GetNode().Child("child");
        EXPECT_EQ(widget.Name(), "w");
        EXPECT_FALSE(widget.Enabled());
        EXPECT_EQ(widget.area, (runtime::Rect{1, 2, 3, 4}));
        EXPECT_EQ(widget.style, runtime::FontStyle::Italic);
        EXPECT_THAT(widget.stops, ElementsAre(0.25, 0.5));
        EXPECT_EQ(widget.part.target, child);
        ASSERT_EQ(widget.parts.size(), 2u);
        EXPECT_EQ(widget.parts[1].parts.at(0).number, 5);
        EXPECT_THAT(widget.parts[1].parts.at(0).targets, ElementsAre(nullptr, child));
        EXPECT_EQ(widget.other, child->Get<StoredWidget>());
        EXPECT_THAT(widget.anchors, ElementsAre(&child->Transform(), nullptr));
    }
    EXPECT_TRUE(log.Contains("w中anchors引用了外部UI实例id（55)"));
}

TEST_F(UIScriptConstructorTest, ResourcesAreResolvedAfterParsingAndCheckedAgainstTheirFields) {
    ASSERT_TRUE(LoadUI({Field("texture", 607).Int(1), Field("atlas", 609).Int(2), Field("font", 612).Int(3, 24)}));
    auto* texture = runtime::Make<runtime::Texture2D>(1, 1);
    auto* atlas = Node::Create()->Add<runtime::Light>();
    auto* font = runtime::Make<runtime::Font>();
    AddResource(1, texture);
    AddResource(2, &atlas->GetNode());
    EXPECT_FALSE(loader->GetResult().LoadRelativeResource(related));
    EXPECT_TRUE(log.Contains("template has 3 resource but missing in resourcerelationship csv -->scriptName(w)"));

    AddResource<FontResource>(3, font);
    ASSERT_TRUE(loader->GetResult().LoadRelativeResource(related));
    const StoredWidget& widget = NewWidget();
    EXPECT_EQ(widget.texture, texture);
    EXPECT_EQ(widget.atlas, atlas);
    EXPECT_EQ(widget.font, font);

    AddResource(1, font);
    AddResource(2, Node::Create());
    AddResource(3, font);  // It is not a font resource.
    ASSERT_TRUE(loader->GetResult().LoadRelativeResource(related));
    const StoredWidget& wrong = NewWidget();
    EXPECT_FALSE(wrong.texture || wrong.atlas || wrong.font);
    EXPECT_TRUE(log.Contains("逻辑错误，域类型不对应 w"));
    EXPECT_TRUE(log.Contains("资源读取错误 w"));
}

TEST_F(UIScriptConstructorTest, DamagedFieldsAreLoggedAndFailTheTemplateUnlessNothingFollows) {
    const Bytes badPart = Part({Field("number", 607).Int(1)});
    const std::string badPartMessage = "读取UI脚本数据集Test.StoredPart时遭遇未知的Token607 域 number";
    Bytes deep = Part({});
    for (int i = 0; i < 64; ++i) {
        deep = Part({PartList({deep})});
    }
    const Bytes following = Field("other", 606).Int(8);
    const std::tuple<std::vector<Bytes>, bool, std::string> cases[] = {
        {{Field("unknown", 522).Int(1)}, false, "脚本Test.StoredWidget不存在属性 unknown"},
        {{Field("stops", 534).Int(0)}, false, "读取UI脚本Test.StoredWidget时遭遇未知的Token534 域 stops"},
        {{Field("stops", 605).Int(607, 1, 1)}, false, "读取UI脚本w时遭遇未知的Token607 域 stops"},
        {{Field("stops", 605).Int(607, 0), following}, true, "逻辑错误，错误的Token:607"},
        {{PartList({badPart, Part({})})}, false, badPartMessage},
        {{PartList({badPart}), following}, false, badPartMessage},
        {{PartList({badPart})}, true, badPartMessage},
        {{PartList({deep}), following}, false, "nested too deeply"},
    };
    for (const auto& [fields, loads, message] : cases) {
        log.Clear();
        EXPECT_EQ(LoadUI(fields), loads) << message;
        EXPECT_TRUE(log.Contains(message)) << message;
    }
    EXPECT_THROW(LoadUI({Field("style", 539).Text("NativeEngine.FontStyle").Text("italic").Int(2)}),
                 runtime::ArgumentError);
}

}  // namespace
}  // namespace LightQz
