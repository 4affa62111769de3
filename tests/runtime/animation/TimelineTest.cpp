/*
 * Plays timelines through a real player and compares, word for word, which callbacks the clips
 * received. Starting the player makes each NoterClip create a Noter, and the Noters write into one
 * list held by the fixture. Heard() hands that list over and empties it, so an expectation covers
 * just what happened since the last call. A test can also hang an action on a clip, which lets a
 * callback throw, stop, destroy or re-enable the player in the middle of its own update.
 */
#include "runtime/animation/TimelinePlayer.h"
#include "runtime/core/Errors.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

using Words = std::vector<std::string>;

/// Writes down what it is told, and calls `act` with it.
class Noter final : public TimelineBehaviour {
public:
    std::string name;
    Words* heard = nullptr;
    std::function<void(const std::string&)> act;

    void OnStart() override { Note("start"); }
    void OnStop() override { Note("stop"); }
    void OnPlay() override { Note("play"); }
    void OnFrame() override { Note("frame"); }
    void OnPause() override { Note("pause"); }

private:
    // The word is stored before `act` runs, so a callback that throws or destroys the player still
    // leaves its trace in the list.
    void Note(const std::string& what) {
        heard->push_back(name + " " + what);
        if (act) {
            act(heard->back());
        }
    }
};

class NoterClip final : public TimelineClip {
public:
    std::string name;
    Words* heard = nullptr;
    std::function<void(const std::string&)> act;

    /// Named after what its reference "target" is for this player.
    TimelineBehaviour* CreatePlayable(TimelinePlayer& player, Node& owner) override {
        EXPECT_EQ(&owner, &player.GetNode());
        auto* noter = Make<Noter>();
        const Node* target = player.Resolve<Node>("target");
        noter->name = target != nullptr ? target->Name() + name : name;
        noter->heard = heard;
        noter->act = act;
        return noter;
    }
};

class TimelineTest : public SceneFixture {
protected:
    TimelineTest() {
        root = Node::Create("root");
        player = root->Add<TimelinePlayer>();
        player->timeline = Make<Timeline>();
    }
    // Clips are appended in call order, and the returned clip can still be given an `act` before
    // Play().
    NoterClip* Add(std::string_view name, float start, float length) {
        auto* clip = Make<NoterClip>();
        clip->name = name;
        clip->heard = &heard;
        player->timeline->clips.push_back({start, length, clip});
        return clip;
    }
    Words Heard() { return std::exchange(heard, {}); }

    Words heard;
    Node* root;
    TimelinePlayer* player;
};

TEST_F(TimelineTest, ClipsPlayInTheirTime) {
    Add("b", 1, 1);
    Add("a", 0, 1);
    Add("brief", 1.25f, 0.25f);
    player->Play();
    // Starts follow the clips' start times, not the order in which they were added.
    EXPECT_EQ(Heard(), Words({"a start", "b start", "brief start"}));
    Frames(1, 0.5);
    Frames(1, 0.25);
    EXPECT_EQ(Heard(), Words({"a play", "a frame", "a frame"}));
    // Time goes from 0.75 to 1.75, past both ends of the brief clip (1.25 to 1.5). It gets play
    // and pause, but no frame.
    Frames(1, 1);  // over the whole of the brief one
    EXPECT_EQ(Heard(), Words({"a pause", "b play", "b frame", "brief play", "brief pause"}));

    player->SetTime(0.5f);
    EXPECT_EQ(Heard(), Words({"b pause", "a play", "a frame"}));
    player->SetTime(0.75f);
    EXPECT_EQ(Heard(), Words({"a frame"}));
    player->SetTime(1.75f);
    Heard();
    // 1.75 + 0.5 lies beyond the last end at 2, so the player stops by itself and its time returns
    // to 0.
    Frames(1, 0.5);
    EXPECT_EQ(Heard(), Words({"b pause", "a stop", "b stop", "brief stop"}));
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(player->Time(), 0);
}

TEST_F(TimelineTest, EachPlayerResolvesItsOwnReferences) {
    Add("", 0, 1);
    player->references = {{"target", Node::Create("door", root)}};
    EXPECT_EQ(player->Resolve<Component>("target"), nullptr);
    EXPECT_EQ(player->Resolve<Node>("other"), nullptr);
    // Renaming before cloning shows that the reference holds the node and not its name, and that
    // the copy points to its own child.
    root->Child("door")->SetName("gate");
    Node* copy = Clone(root);  // which plays when it is enabled
    EXPECT_EQ(copy->Get<TimelinePlayer>()->Resolve<Node>("target"), copy->Child("gate"));
    EXPECT_EQ(Heard(), Words({"gate start"}));
    Frames();
    copy->SetActive(false);
    EXPECT_EQ(Heard(), Words({"gate play", "gate frame", "gate pause", "gate stop"}));
    copy->Get<TimelinePlayer>()->Play();
    EXPECT_EQ(Heard(), Words());
}

TEST_F(TimelineTest, ClipsMayFailStopOrEndThePlayer) {
    NoterClip* first = Add("a", 0, 1);
    Add("b", 0, 1);
    first->act = [](const std::string& what) {
        if (what == "a frame") {
            throw ArgumentError("no such picture");
        }
    };
    player->Play();
    // The error of "a" is logged, and "b" still gets its play and frame in the same update.
    Frames();
    EXPECT_EQ(Heard(), Words({"a start", "b start", "a play", "a frame", "b play", "b frame"}));
    EXPECT_TRUE(log.Contains("no such picture"));
    player->Stop();
    Heard();

    // Stopping comes first because destroying the root also ends the player. Either way "a" gets
    // no frame, and "b" is stopped without having played.
    for (const bool ends : {false, true}) {
        first->act = [&](const std::string& what) {
            if (what == "a play") {
                ends ? Destroy(root) : player->Stop();
            }
        };
        player->Play();
        Frames();
        EXPECT_EQ(Heard(), Words({"a start", "b start", "a play", "a pause", "a stop", "b stop"}));
    }
}

TEST_F(TimelineTest, AClipMayEnableItsPlayerAgain) {
    NoterClip* clip = Add("a", 0, 10);
    bool enables = true;
    clip->act = [&](const std::string& what) {
        // The exchange yields true once. The first disabling is therefore answered by enabling
        // again, which starts the clip anew, and the second one lasts.
        if (what == "a stop" && std::exchange(enables, false)) {
            player->SetEnabled(true);
        }
    };
    player->Play();
    player->SetEnabled(false);
    EXPECT_TRUE(player->Playing());
    player->SetEnabled(false);
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(Heard(), Words({"a start", "a stop", "a start", "a stop"}));
}

}  // namespace
