#pragma once

#include <string>
#include <vector>

#include "runtime/core/Delegate.h"
#include "ui/core/IUIScriptDataStruct.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

using EventCallback = runtime::Delegate<void(luaBridge::CallbackId userID)>;

/// A parameter that UI data stores with an `EventDelegate`. It is carried along, but not passed to the target.
class UIParameter : public IUIScriptDataStruct {
public:
    runtime::Value Value() const { return mValue.IsNone() ? runtime::Value(obj) : mValue; }
    /// The class name of `mValue`, or "null".
    std::string type() const;

    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<UIParameter>& type);

    runtime::Ref<runtime::Object> obj;
    std::string field;
    runtime::Value mValue;
};

class EventDelegateList;

/// One entry of a list through which a control announces an event, such as `UIButton::onClick`. It is either a callback
/// that code registered, or a target and a message name from UI data. Both receive the user id, which for Lua is the
/// callback id.
class EventDelegate : public IUIScriptDataStruct {
public:
    // Setting the target or the name drops the callback and the parameters.
    StreamDataBehaviour* target() const { return mTarget.Get(); }
    void Settarget(StreamDataBehaviour* value) { Set(value, mMethodName); }
    const std::string& methodName() const { return mMethodName; }
    void SetmethodName(std::string value) { Set(target(), std::move(value)); }
    void Set(StreamDataBehaviour* newTarget, std::string newMethodName);
    void SetCall(EventCallback callback);
    void Clear() { Set(nullptr, {}); }
    const std::vector<UIParameter>& parameters() const { return mParameters; }

    bool isValid() const { return mCachedCallback || (mTarget && !mMethodName.empty()); }
    bool isEnabled() const { return mCachedCallback || (mTarget && mTarget->Enabled()); }
    /// Calls the callback, or sends the message to all components of the target's node. Returns false if the entry is
    /// not valid.
    bool Execute() const;
    bool Equals(std::nullptr_t) const { return !isValid(); }
    bool Equals(const EventCallback& callback) const { return !mTarget && mCachedCallback == callback; }
    bool Equals(const EventDelegate& other) const;
    std::string ToString() const;

    // Operations on lists. A returned entry is valid until its list changes.
    /// Runs the entries in order and removes the one-shot ones. An exception is logged and the next entry runs. A
    /// callback may change the list: entries that it appends run too, unless it also removed the remaining entries.
    static void Execute(EventDelegateList& list);
    static bool IsValid(const EventDelegateList& list);
    static bool IsValidFun(const EventCallback& callback) { return static_cast<bool>(callback); }
    // These two replace all entries.
    static EventDelegate& SetCallback(EventDelegateList& list, EventCallback callback);
    static void SetEventDelegate(EventDelegateList& list, EventDelegate entry);
    /// If the callback is already listed, its entry keeps its user id and its one-shot flag.
    static EventDelegate& AddCallShot(EventDelegateList& list, EventCallback callback, luaBridge::CallbackId userID,
                                      bool oneShot);
    static void AddEventDelegate(EventDelegateList& list, const EventDelegate& entry);
    static void AddDelegateShot(EventDelegateList& list, const EventDelegate& entry, bool oneShot);
    static bool RemoveCall(EventDelegateList& list, const EventCallback& callback);
    static bool RemoveDelegate(EventDelegateList& list, const EventDelegate& entry);
    /// Copies targets, names and parameters, but no callbacks, user ids or one-shot flags.
    static EventDelegateList CloneList(const EventDelegateList& source);

    bool UnSerializable(RuvoStream& stream) override;
    bool BuildRef(const InstedObjects& instedObjects) override;
    static void Describe(runtime::TypeInfo<EventDelegate>& type);

    /// The id of the target in the UI data, or -1.
    int32_t TargetIdQz = -1;
    luaBridge::CallbackId m_userID;
    bool oneShot = false;

private:
    friend class EventDelegateList;

    static inline uint64_t s_lastSerial = 0;

    runtime::Ref<StreamDataBehaviour> mTarget;
    std::string mMethodName;
    std::vector<UIParameter> mParameters;
    EventCallback mCachedCallback;
    /// Identifies the entry after a callback has changed its list.
    uint64_t mSerial = ++s_lastSerial;
};

/// The entries of one event of a control. A copy leaves out the callbacks, so that a cloned control does not call those
/// who registered with the original.
class EventDelegateList : public std::vector<EventDelegate> {
public:
    EventDelegateList() = default;
    EventDelegateList(const EventDelegateList& other);
    EventDelegateList(EventDelegateList&&) = default;
    EventDelegateList& operator=(const EventDelegateList& other) { return *this = EventDelegateList(other); }
    EventDelegateList& operator=(EventDelegateList&&) = default;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::EventDelegateList>();
