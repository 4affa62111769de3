#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "runtime/lua/Userdata.h"
#include "runtime/scene/Routine.h"

namespace runtime {
class Node;
}
namespace LightQz {
class UIPlayTween;
}

namespace luaBridge {

class UIToSceneComponent;

/// Animates the opening and closing of views for `UIShowFacade`. The edges of the game screen consist of 15 bands,
/// numbered from 1, which slide out while a view that asks for it is open; scripts can also move single bands. It also
/// plays a view's own tween, and places and shows a view in the frame after its opening.
class UIPanelTweenExpand : public runtime::lua::Shared, public std::enable_shared_from_this<UIPanelTweenExpand> {
public:
    using View = std::shared_ptr<UIToSceneComponent>;
    using Layers = std::map<int32_t, runtime::Ref<runtime::Node>>;
    static constexpr int32_t tweenCount = 15;

    /// Finds the bands in the layers. Its routines run on `root`.
    UIPanelTweenExpand(runtime::Component& root, Layers layers);
    ~UIPanelTweenExpand() override;

    // All bands.
    /// Slides all bands out except `noTweenDirIndex`, or all in except those that were moved singly.
    void PlayAnim(bool isOpen, int32_t noTweenDirIndex);
    bool IsPlayingTween() const;
    /// Whether PlayAnim last sent the bands out.
    bool isOut() const { return m_isOut; }

    // Single bands.
    /// Throws IndexError for a number that names no band.
    void PlaySingleDirectionAnim(int32_t dir, bool isHide);
    /// Makes a band that was moved singly follow the open views again.
    void RemoveSingleDirectionAnim(int32_t dir);
    void RemoveAllSingleDirectionAnim();
    /// A number that names no band is ignored.
    void SetDirVisible(int32_t dir, bool visible);
    // A band counts as hidden while a view holds the bands out, and after it was moved singly in either direction.
    std::vector<int32_t> GetAllHideUIDirection() const;
    bool IsAllDefaultUIHide() const { return GetAllHideUIDirection().size() == tweenCount; }
    bool IsAnyDefaultUIHide() const { return !GetAllHideUIDirection().empty(); }
    bool IsSingleDirectionHide(int32_t dir) const;

    // Views.
    /// Returns the band of that name in the layer, or else the layer's own node. Null for an unknown layer.
    runtime::Node* GetLayerDirectionTran(int32_t layerType, std::string_view aniDir) const;
    /// Places and shows the view in the next frame.
    void AddWaitToAdjustPosUI(const View& view);
    /// Plays the animations for a view that opens, or that hides or closes.
    void DealAnim(const View& view, bool isOpen, bool isHideClose, bool isKilledClose);
    void DelayReShowView(const View& view);
    /// Closes the view without an animation, and cancels its placing.
    void CloseNow(const View& view);
    /// For a view whose instance is destroyed. If it was the last to hold the bands out, they slide in.
    void Forget(const View& view);
    /// Drops all views and their pending closes.
    void ForgetAllViews();

    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<UIPanelTweenExpand>& type);

private:
    /// A view that is closed once its own tween has ended.
    struct PendingClose {
        View view;
        int32_t timer;
    };

    void PlayBand(int32_t dir, bool out);
    bool IsHeldOut() const;
    /// If the view was the last to hold the bands out, they slide in.
    void ReleaseBands(const View& view);
    void SlideInUnlessHeld();
    /// Cancels the pending closes of the uid. Another instance than the one that opens is closed at once.
    void EndPendingCloses(const View& opening);
    void DelayClose(const View& view);
    void FinishClose(const View& view);
    static runtime::Steps AdjustNextFrame(std::weak_ptr<UIPanelTweenExpand> expander);
    void AdjustWaitingViews();

    runtime::Ref<runtime::Component> uiroot;
    Layers m_layerDic;
    std::array<runtime::Ref<LightQz::UIPlayTween>, tweenCount> panelTweens;
    /// The nodes of the open views that hold the bands out, by find id.
    std::map<int32_t, runtime::Ref<runtime::Node>> animationPanel;
    /// The bands that were moved singly, in the order of their first move.
    std::vector<int32_t> singleAnimationDir;
    std::vector<View> waitAdjustPanel;
    std::vector<PendingClose> m_pendingCloses;
    /// Counts the views' own tweens, each of which gets a tween group of its own.
    int32_t animId = 0;
    bool m_isOut = false;
};

}  // namespace luaBridge
