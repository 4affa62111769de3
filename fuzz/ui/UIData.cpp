// The UI data file with its script records. Every UI is built in the smallest steps and instantiated, and destroying
// the resource must leave no node behind.

#include "components/option/ComponentFunc.h"
#include "fuzz/resources/SectionFuzzing.h"
#include "kernel/data/GF.h"
#include "kernel/data/WorldType.h"
#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/core/Scope.h"
#include "ui/resources/UIDataResource.h"

static const FuzzTarget kUIDataTarget("UIData", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    FuzzedSection input(bytes);
    ComponentFunc components;
    const runtime::ScopedAssign<IComponentFunc*> installed(GF::s_ComFunc, &components);
    const std::size_t nodes = runtime::Loaded<runtime::Node>().size();

    const auto data =
        Resource::Make<UIDataResource>(std::make_shared<ResInfo>("ui", "ui/", 1, eResType::eUIData, 0, 18));
    data->SetSkipCompressOnSetStream(true);
    data->SetStream(std::make_shared<RuvoStream>(std::move(input.stream)));
    data->SetLoadTimeOut(-1);
    for (int32_t uiId = 0; uiId < 4; ++uiId) {
        UIInstBundle bundle;
        data->TryGetUIInstBundle(uiId, bundle);
    }
    // Every step reads a byte, or builds something that was read.
    for (std::size_t step = 0; step < 2 * bytes.size() && !data->LoadCustomByTimeOut(0, 0); ++step) {
    }
    for (const UIInstBundle& bundle : data->GetAllBundles()) {
        if (bundle.UIData != nullptr) {
            bundle.UIData->LoadRelativeResource({});
            runtime::Destroy(bundle.UIInstantiates->Instantiate(eCullLayerDefine::eCL_UI));
        }
    }
    data->Destroy();
    input.Require(runtime::Loaded<runtime::Node>().size() == nodes);
});
