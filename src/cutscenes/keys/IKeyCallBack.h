#pragma once

#include "cutscenes/items/CutSceneItem.h"
#include "runtime/core/Required.h"
#include "runtime/scene/Node.h"

namespace LightQz {

/// Plays one key track of an item. The item owns it, and calls it only while it has a scene node.
class IKeyCallBack {
public:
    explicit IKeyCallBack(CutSceneItem& item) : mItem(item) {}
    virtual ~IKeyCallBack() = default;
    IKeyCallBack(const IKeyCallBack&) = delete;
    IKeyCallBack& operator=(const IKeyCallBack&) = delete;

    /// A key has become current. Of several keys that the clock passes in one update, only the last is entered.
    virtual void KeyEnter(const CutSceneKeyBase& key) = 0;
    /// Called in every update while a key is current, with the cut's clock and the progress towards the next key.
    virtual void Interpolate(float /*time*/, float /*coe*/) {}
    /// Called before `KeyEnter` for every key but the first.
    virtual void OnKeyEnd() {}
    virtual void OnKeyPause() {}
    virtual void OnKeyResume() {}
    /// Releases what the callback holds. The item calls it when it is destroyed, possibly without a node.
    virtual void Destroy() {}

protected:
    // An object item replaces its node when its display object has loaded, so these are not cached.
    DisplayObjectQz* DisplayObj() const { return mItem.displayObj(); }
    runtime::Transform& Target() const { return runtime::Required(mItem.ItemSceneNode()).Transform(); }

    CutSceneItem& mItem;
};

}  // namespace LightQz
