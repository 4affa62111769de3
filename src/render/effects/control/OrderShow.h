#pragma once

#include <vector>

#include "render/effects/control/OrderPreview.h"

namespace LightQz {

/// Previews the children of its node by activating them in turn. The space key logs the child that comes next.
class OrderShow final : public OrderPreview {
public:
    static void Describe(runtime::TypeInfo<OrderShow>& type);

private:
    std::size_t Collect() override;
    void Show(std::size_t index) override { SetChildActive(index, true); }
    void Hide(std::size_t index) override { SetChildActive(index, false); }
    runtime::Node* NodeToLog(std::size_t next) const override;
    void SetChildActive(std::size_t index, bool active);

    std::vector<runtime::Ref<runtime::Node>> children_;
};

}  // namespace LightQz
