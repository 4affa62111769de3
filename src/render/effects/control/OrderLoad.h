#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "render/effects/control/OrderPreview.h"

namespace runtime {
class Bundle;
}

namespace LightQz {

/// The template files below one folder of the shipped content, of which `OrderLoad` and `OrderCompare` instantiate one
/// at a time. A template file has the extension ".template" and is a bundle whose first tree is the effect.
class PreviewFolder {
public:
    /// Lists the files and returns their number.
    std::size_t Collect(std::string_view folder);
    /// Instantiates a template. Returns null if there is no such index, or if the file is damaged, which is logged.
    runtime::Node* Show(std::size_t index);
    /// Destroys the instance and unloads its assets.
    void Hide();
    runtime::Node* Shown() const;

private:
    std::vector<std::string> paths_;
    runtime::Ref<runtime::Bundle> bundle_;
    runtime::Ref<runtime::Node> shown_;
};

/// Previews the template files of a folder.
class OrderLoad final : public OrderPreview {
public:
    static void Describe(runtime::TypeInfo<OrderLoad>& type);

    std::string m_ObjPath = "Resources/skill";

private:
    std::size_t Collect() override { return folder_.Collect(m_ObjPath); }
    void Show(std::size_t index) override { folder_.Show(index); }
    void Hide(std::size_t /*index*/) override { folder_.Hide(); }
    runtime::Node* NodeToLog(std::size_t /*next*/) const override { return folder_.Shown(); }
    void OnNodeDestroyed() override { folder_.Hide(); }

    PreviewFolder folder_;
};

/// Previews the template files of two folders side by side. The series is as long as the first folder's list.
class OrderCompare final : public OrderPreview {
public:
    static void Describe(runtime::TypeInfo<OrderCompare>& type);

    std::string m_ObjPath1 = "Resources/skill";
    std::string m_ObjPath2 = "Resources/skill1";

private:
    std::size_t Collect() override;
    void Show(std::size_t index) override;
    void Hide(std::size_t index) override;
    runtime::Node* NodeToLog(std::size_t /*next*/) const override { return first_.Shown(); }
    void OnNodeDestroyed() override { Hide(0); }

    PreviewFolder first_, second_;
};

}  // namespace LightQz
