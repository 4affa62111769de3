/*
 * Stores, loads and runs the entries that a control calls to announce an event. An entry from UI
 * data is read with the id of its target, which `BuildRef` later turns into an object, while one
 * added by code carries a callback. Running a list relies on serial numbers to find its place
 * again after a callback has changed the list. The serials within a list must therefore differ,
 * and the functions here that add to a list give the added entry a new one.
 */
#include "ui/input/EventDelegate.h"

#include <algorithm>

#include "data/stream/ReadCount.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"

// The header declares this instantiation `extern`, so users of the type link against the one made
// here.
template const runtime::Type& runtime::TypeOf<LightQz::EventDelegateList>();

namespace LightQz {
namespace {

const runtime::Described<UIParameter> describedUIParameter;
const runtime::Described<EventDelegate> describedEventDelegate;

template <class Wanted>
EventDelegateList::iterator FindEntry(EventDelegateList& list, const Wanted& wanted) {
    // The type of `wanted` picks the overload of `Equals`. A callback matches just entries without
    // a target, whereas an entry is compared by target, name and callback.
    return std::ranges::find_if(list, [&](const EventDelegate& entry) { return entry.Equals(wanted); });
}

template <class Wanted>
bool RemoveEntry(EventDelegateList& list, const Wanted& wanted) {
    const auto found = FindEntry(list, wanted);
    if (found == list.end()) {
        return false;
    }
    list.erase(found);
    return true;
}

}  // namespace

void UIParameter::Describe(runtime::TypeInfo<UIParameter>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIParameter")
        .Field("obj", &UIParameter::obj)
        .Field("field", &UIParameter::field);
}

std::string UIParameter::type() const {
    return mValue.IsNone() ? "null" : std::string(mValue.Kind().ShortName());
}

bool UIParameter::UnSerializable(RuvoStream& stream) {
    field = stream.ReadString();
    return true;
}

// One entry.

void EventDelegate::Describe(runtime::TypeInfo<EventDelegate>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.EventDelegate")
        .Field("TargetIdQz", &EventDelegate::TargetIdQz)
        .Field("mTarget", &EventDelegate::mTarget)
        .Field("mMethodName", &EventDelegate::mMethodName)
        .Field("mParameters", &EventDelegate::mParameters)
        .Field("m_userID", &EventDelegate::m_userID)
        .Field("oneShot", &EventDelegate::oneShot);
}

// The user id, the one-shot flag and the serial survive this, and so they do in `Clear` and
// `SetCall`, which come through here.
void EventDelegate::Set(StreamDataBehaviour* newTarget, std::string newMethodName) {
    mTarget = newTarget;
    mMethodName = std::move(newMethodName);
    mParameters.clear();
    mCachedCallback = nullptr;
}

void EventDelegate::SetCall(EventCallback callback) {
    // Must precede the assignment, because clearing also drops the callback.
    Clear();
    mCachedCallback = std::move(callback);
}

bool EventDelegate::Execute() const {
    // The call works on copies, because it may remove this entry.
    if (const EventCallback callback = mCachedCallback) {
        callback(m_userID);
        return true;
    }
    // Reached only without a callback, which takes precedence over target and name.
    if (!isValid()) {
        return false;
    }
    mTarget->GetNode().Send(std::string(mMethodName), int32_t{m_userID});
    return true;
}

bool EventDelegate::Equals(const EventDelegate& other) const {
    // The user id and the one-shot flag do not count, so entries that differ only in these are
    // duplicates for `AddDelegateShot`.
    return mTarget == other.mTarget && mMethodName == other.mMethodName && mCachedCallback == other.mCachedCallback;
}

std::string EventDelegate::ToString() const {
    if (!mTarget) {
        return mCachedCallback ? "[delegate]" : "";
    }
    return std::string(mTarget->ExactType().ShortName()) + "/" + (mMethodName.empty() ? "[delegate]" : mMethodName);
}

bool EventDelegate::UnSerializable(RuvoStream& stream) {
    // The order of the reads is the layout of the data: id, name, number of parameters,
    // parameters.
    TargetIdQz = stream.ReadInt();
    mMethodName = stream.ReadString();
    mParameters.clear();
    for (int32_t left = ReadCountOrZero(stream, sizeof(int16_t)); left > 0; --left) {
        mParameters.emplace_back().UnSerializable(stream);
    }
    return true;
}

bool EventDelegate::BuildRef(const InstedObjects& instedObjects) {
    // An id of -1 or one that is not in the map leaves the target as it was. An object that is no
    // `StreamDataBehaviour` sets it to null.
    if (const auto found = instedObjects.find(TargetIdQz); TargetIdQz != -1 && found != instedObjects.end()) {
        mTarget = dynamic_cast<StreamDataBehaviour*>(found->second.Get());
    }
    return true;
}

// Lists.

EventDelegateList::EventDelegateList(const EventDelegateList& other) : vector(other) {
    // Entries with a target and a name stay in the copy, with their user ids, flags and serials.
    std::erase_if(*this, [](const EventDelegate& entry) { return entry.mCachedCallback != EventCallback(); });
}

void EventDelegate::Execute(EventDelegateList& list) {
    const auto indexOf = [&list](uint64_t serial) -> std::size_t {
        return std::ranges::find(list, serial, &EventDelegate::mSerial) - list.begin();
    };
    for (std::size_t i = 0; i < list.size();) {
        const uint64_t serial = list[i].mSerial;
        // Serials start at 1, so 0 matches no entry. Searching for it yields the size of the list,
        // which ends the loop.
        const uint64_t nextSerial = i + 1 < list.size() ? list[i + 1].mSerial : 0;
        try {
            list[i].Execute();
        } catch (...) {
            runtime::Log::Caught();
        }

        // The callback may have moved or removed entries, for example by restarting the tween that owns the list.
        if (i >= list.size() || list[i].mSerial != serial) {
            i = indexOf(serial);
        }
        // The entry that ran is gone, so the one that used to follow it is next. If B removes
        // itself from A, B, C, the search finds C at its new index 1. If C was removed too, the
        // loop ends.
        if (i == list.size()) {
            i = indexOf(nextSerial);
        } else if (list[i].oneShot) {
            // The index stays, since the following entry has moved into this place.
            list.erase(list.begin() + i);
        } else {
            ++i;
        }
    }
}

bool EventDelegate::IsValid(const EventDelegateList& list) {
    return std::ranges::any_of(list, &EventDelegate::isValid);
}

EventDelegate& EventDelegate::SetCallback(EventDelegateList& list, EventCallback callback) {
    list.clear();
    return AddCallShot(list, std::move(callback), {}, false);
}

void EventDelegate::SetEventDelegate(EventDelegateList& list, EventDelegate entry) {
    // The parameter is a copy that still has the serial of its source, so it gets its own. Being a
    // copy, it also survives the clearing if it came from this very list.
    entry.mSerial = ++s_lastSerial;
    list.clear();
    list.push_back(std::move(entry));
}

EventDelegate& EventDelegate::AddCallShot(EventDelegateList& list, EventCallback callback, luaBridge::CallbackId userID,
                                          bool oneShot) {
    if (const auto found = FindEntry(list, callback); found != list.end()) {
        return *found;
    }
    EventDelegate& entry = list.emplace_back();
    entry.mCachedCallback = std::move(callback);
    entry.m_userID = userID;
    entry.oneShot = oneShot;
    return entry;
}

void EventDelegate::AddEventDelegate(EventDelegateList& list, const EventDelegate& entry) {
    AddDelegateShot(list, entry, entry.oneShot);
}

void EventDelegate::AddDelegateShot(EventDelegateList& list, const EventDelegate& entry, bool oneShot) {
    // An entry without a complete target is identified by its callback alone.
    if (!entry.mTarget || entry.mMethodName.empty()) {
        AddCallShot(list, entry.mCachedCallback, entry.m_userID, oneShot);
    } else if (FindEntry(list, entry) == list.end()) {
        // Built anew instead of copied, which gives it a serial of its own.
        EventDelegate& added = list.emplace_back();
        added.Set(entry.target(), entry.mMethodName);
        added.mParameters = entry.mParameters;
        added.oneShot = oneShot;
    }
}

bool EventDelegate::RemoveCall(EventDelegateList& list, const EventCallback& callback) {
    return RemoveEntry(list, callback);
}

bool EventDelegate::RemoveDelegate(EventDelegateList& list, const EventDelegate& entry) {
    return RemoveEntry(list, entry);
}

EventDelegateList EventDelegate::CloneList(const EventDelegateList& source) {
    EventDelegateList clones;
    for (const EventDelegate& entry : source) {
        EventDelegate& clone = clones.emplace_back();
        // An entry that held just a callback becomes an empty one, so the result has as many
        // entries as the source.
        clone.Set(entry.target(), entry.mMethodName);
        clone.mParameters = entry.mParameters;
        clone.TargetIdQz = entry.TargetIdQz;
    }
    return clones;
}

}  // namespace LightQz
