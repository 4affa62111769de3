#include "render/effects/control/OrderLoad.h"

#include "render/effects/control/EffectCommon.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"

namespace LightQz {

std::size_t PreviewFolder::Collect(std::string_view folder) {
    paths_ = EffectCommon::GetFileList(folder, ".template", false);
    return paths_.size();
}

runtime::Node* PreviewFolder::Show(std::size_t index) {
    bundle_ = index < paths_.size() ? runtime::Bundle::FromFile(paths_[index]) : nullptr;
    if (!bundle_) {
        return nullptr;
    }
    for (const std::string& name : bundle_->Names()) {
        if (auto* tree = bundle_->Load<runtime::Node>(name)) {
            shown_ = runtime::Clone(tree);
            return Shown();
        }
    }
    runtime::Log::Error("There is no effect in " + paths_[index]);
    return nullptr;
}

void PreviewFolder::Hide() {
    runtime::Destroy(Shown());
    if (bundle_) {
        bundle_->Unload(true);
    }
    bundle_ = nullptr;
}

runtime::Node* PreviewFolder::Shown() const {
    return shown_.Get();
}

static const runtime::Described<OrderLoad> describedOrderLoad;
static const runtime::Described<OrderCompare> describedOrderCompare;

void OrderLoad::Describe(runtime::TypeInfo<OrderLoad>& type) {
    type.Name("Talo.EffectMake.OrderLoad").Base<OrderPreview>().Field("m_ObjPath", &OrderLoad::m_ObjPath);
}

void OrderCompare::Describe(runtime::TypeInfo<OrderCompare>& type) {
    type.Name("Talo.EffectMake.OrderCompare")
        .Base<OrderPreview>()
        .Field("m_ObjPath1", &OrderCompare::m_ObjPath1)
        .Field("m_ObjPath2", &OrderCompare::m_ObjPath2);
}

std::size_t OrderCompare::Collect() {
    second_.Collect(m_ObjPath2);
    return first_.Collect(m_ObjPath1);
}

void OrderCompare::Show(std::size_t index) {
    if (runtime::Node* shown = first_.Show(index)) {
        shown->Transform().SetLocalPosition({2, 0, 0});
    }
    if (runtime::Node* shown = second_.Show(index)) {
        shown->Transform().SetLocalPosition({-2, 0, 0});
    }
}

void OrderCompare::Hide(std::size_t /*index*/) {
    first_.Hide();
    second_.Hide();
}

}  // namespace LightQz
