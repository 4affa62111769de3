/*
 * Checks lists of event delegates, whose entries are either callbacks added from code or stored
 * pairs of a target and a message name. The callback tests write each entry's id to a string, so
 * one comparison shows which entries ran and in what order. The stored entries are read from a
 * stream, resolved to an object and then run against an owner that records its calls. The last
 * test looks up by name the messages that stored entries may send to controls.
 */
#include "ui/input/EventDelegate.h"

#include "data/stream/RuvoStream.h"
#include "tests/support/Bytes.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;

class DelegateOwner : public StreamDataBehaviour {
public:
    void Ring(int32_t userID) { rings.push_back(userID); }
    static void Describe(runtime::TypeInfo<DelegateOwner>& type) {
        type.Name("Tests.DelegateOwner")
            .Base<StreamDataBehaviour>()
            .Field("list", &DelegateOwner::list)
            .Message("Ring", &DelegateOwner::Ring);
    }
    // Described as a field above, so cloning the owner takes the list along.
    EventDelegateList list;
    std::vector<int32_t> rings;
};

class EventDelegateTest : public SceneFixture {
protected:
    // Writes the id before it runs the action, so an entry that throws or edits the list still
    // shows up in the result. The callback is returned because RemoveCall finds entries by it.
    EventCallback Add(int32_t id, bool oneShot, std::function<void()> action = {}) {
        const EventCallback callback = [this, action](int32_t userID) {
            calls += std::to_string(userID);
            action ? action() : void();
        };
        EventDelegate::AddCallShot(list, callback, luaBridge::CallbackId(id), oneShot);
        return callback;
    }
    // Clears the text first, so the result covers a single Execute.
    std::string Run() {
        calls.clear();
        EventDelegate::Execute(list);
        return calls;
    }

    EventDelegateList list;
    std::string calls;
};

TEST_F(EventDelegateTest, OneShotEntriesRunOnceEvenIfTheyThrow) {
    Add(1, true);
    Add(2, true, [] { throw runtime::ArgumentError("broken callback"); });
    const EventCallback lasting = Add(3, false);
    // The same callback is already in the list, so this adds nothing: 9 never shows up, and the
    // entry for 3 stays lasting.
    EventDelegate::AddCallShot(list, lasting, luaBridge::CallbackId(9), true);
    // An entry appended during the run still gets its turn in that run, hence the 5 at the end.
    Add(4, true, [&] { Add(5, true); });
    EXPECT_EQ(Run(), "12345");
    EXPECT_TRUE(log.Contains("broken callback"));
    EXPECT_EQ(Run(), "3");
    EXPECT_TRUE(EventDelegate::RemoveCall(list, lasting));
    EXPECT_FALSE(EventDelegate::RemoveCall(list, lasting));
}

// The list changes under the running loop. Entry 2 removes one that has already run, 3 erases the
// front, and 4 empties the list before adding 6. The cleared 5 must not run, and 6 waits for the
// next Execute.
TEST_F(EventDelegateTest, ACallbackMayRemoveEntriesOrRefillTheList) {
    const EventCallback first = Add(1, false);
    Add(2, true, [&] { EventDelegate::RemoveCall(list, first); });
    Add(3, false, [&] { list.erase(list.begin()); });
    Add(4, true, [&] {
        list.clear();
        Add(6, true);
    });
    Add(5, false);
    EXPECT_EQ(Run(), "1234");
    EXPECT_EQ(Run(), "6");
}

TEST_F(EventDelegateTest, RemovingACallbackEntryRemovesThatOne) {
    Add(1, false);
    EventDelegate second;
    // Add has already put this callback in the list. The separate delegate must match that entry
    // and not merely the first callback entry.
    second.SetCall(Add(2, false));
    EXPECT_TRUE(EventDelegate::RemoveDelegate(list, second));
    EXPECT_EQ(Run(), "1");
}

TEST_F(EventDelegateTest, AStoredEntrySendsItsMessageAndFollowsAClone) {
    auto* owner = runtime::Node::Create()->Add<DelegateOwner>();
    // The layout is target id, message name, parameter count, then the field name of the
    // parameter. Until BuildRef maps id 12 to the owner, the entry equals null.
    RuvoStream stream = Bytes().Int(12).Text("Ring").Int(1).Text("volume").Stream();
    EventDelegate entry;
    ASSERT_TRUE(entry.UnSerializable(stream));
    EXPECT_TRUE(entry.Equals(nullptr));
    EXPECT_TRUE(entry.BuildRef({{12, owner}}));
    EXPECT_EQ(entry.ToString(), "DelegateOwner/Ring");
    EXPECT_EQ(entry.parameters().at(0).field, "volume");

    EventDelegate::AddEventDelegate(owner->list, entry);
    // Adding an equal entry again has no effect, so the owner rings once with 0 for it, followed
    // by 8 from the callback.
    EventDelegate::AddEventDelegate(owner->list, entry);
    EventDelegate::AddCallShot(owner->list, runtime::Bind<&DelegateOwner::Ring>(owner), luaBridge::CallbackId(8),
                               false);
    // Stored entries reach a disabled owner too.
    owner->SetEnabled(false);
    auto* clone = runtime::Clone(&owner->GetNode())->Get<DelegateOwner>();
    EventDelegate::Execute(clone->list);
    EventDelegate::Execute(owner->list);
    // The clone's stored entry now targets the clone, and callback 8 was not carried over.
    EXPECT_EQ(clone->rings, std::vector{0});
    EXPECT_EQ(owner->rings, (std::vector{0, 8}));
    EventDelegateList copies = EventDelegate::CloneList(owner->list);
    EventDelegate::Execute(copies);
    EXPECT_EQ(owner->rings, (std::vector{0, 8, 0})) << "A copied list has only the stored entries.";

    // The count promises far more parameters than the stream holds, so reading has to fail with an
    // exception.
    RuvoStream damaged = Bytes().Int(-1).Text("").Int(INT32_MAX).Stream();
    EXPECT_ANY_THROW(entry.UnSerializable(damaged));
}

TEST_F(EventDelegateTest, StoredEntriesReachTheOperationsOfControls) {
    const std::pair<const char*, const char*> cases[] = {
        {"LightQz.CommonSystem.UICommon.Interaction.UIGrid", "Reposition"},
        {"LightQz.CommonSystem.UICommon.Interaction.UITable", "Reposition"},
        {"LightQz.CommonSystem.UICommon.UI.UIInput", "SaveValue"},
        {"LightQz.CommonSystem.UICommon.Tweening.TweenAlpha", "SetCurrentValueToEnd"},
        {"LightQz.CommonSystem.UICommon.Tweening.TweenRotation", "SetStartToCurrentValue"},
        {"WgtExtend.List.MyUIGrid", "CallReposition"},
        {"ZUroz.UI.AutoBoxCollider", "Adjust"},
    };
    // Stored entries name their target's message as text, so renaming or dropping one of these
    // registrations would break saved data without a compile error.
    for (const auto& [type, operation] : cases) {
        const runtime::Type* found = runtime::Types::Find(type);
        ASSERT_NE(found, nullptr) << type;
        EXPECT_NE(found->FindMessage(operation), nullptr) << type << " " << operation;
    }
}

}  // namespace
