#pragma once

#include <string_view>
#include <vector>

#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// The top of a UI tree. It chooses the virtual screen height that the UI is laid out for, and scales its node so that
/// this height fills a view of two units. Widgets, panels and controls ask it for the size of a screen pixel.
class UIRoot : public StreamDataBehaviour {
public:
    /// Every enabled root.
    static std::vector<runtime::Ref<UIRoot>>& list();
    /// Sends a named message to all nodes of all enabled roots.
    static void Broadcast(std::string_view message);
    /// A parameter without a value is logged as an error, and nothing is sent.
    static void BroadcastParam(std::string_view message, const runtime::Value& parameter);
    /// Returns the adjustment of the root above the node, or 1 if there is none.
    static float GetPixelSizeAdjustmentForSceneNode(const runtime::Node* node);

    UIEnum::eRootConstraint constraint() const;
    UIEnum::eScaling activeScaling() const;
    /// Whether the constrained styles make the design width fill the screen, and not the design height.
    bool IsFittedToWidth() const;
    /// The virtual screen height.
    int activeHeight() const;
    /// The number of UI units in one screen pixel.
    float pixelSizeAdjustment() const;
    float GetPixelSizeAdjustment(int height) const;
    void UpdateScale();

    /// Disables a `UIOrthoCamera` below the root, because both would scale the UI.
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIRoot>& type);

    UIEnum::eScaling scalingStyle = UIEnum::eScaling::eFlexible;
    // The design size of the constrained styles, and which of its sides must fit on the screen.
    int manualWidth = 1280;
    int manualHeight = 720;
    bool fitWidth = false;
    bool fitHeight = true;
    // The flexible style uses the screen's own height within these limits.
    int minimumHeight = 320;
    int maximumHeight = 1536;
    bool adjustByDPI = false;
    /// Whether a portrait screen gets a larger virtual height.
    bool shrinkPortraitUI = false;

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    int FlexibleHeight(float screenHeight, float aspect) const;

    /// The adjustment in the last update, or 0 before the first one.
    float mLastAdjustment = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIRoot>();
