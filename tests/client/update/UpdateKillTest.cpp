#include <gmock/gmock.h>

#include <cstdlib>
#include <iostream>
#include <map>
#include <mutex>
#include <random>
#include <set>

#include "host/util/Md5.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Process.h"
#include "sample/program/Sample.h"
#include "tests/support/HostFixture.h"

namespace {

using runtime::Files;

/// Kills the program "client" while it updates the sample. UPDATE_KILLS in the environment sets how often.
class UpdateKillTest : public HostFixture {
protected:
    using State = std::map<std::string, std::string>;
    static constexpr int kAtLogin = 0, kRestart = 3, kKilled = -1;

    UpdateKillTest() {
        sample.Bake("include 'update.lua'");
        const std::string folder = root + "/sample/origin";
        for (const std::string& file : Files::List(folder)) {
            const std::string path = file.substr(folder.size());
            sample.origin.Set(path, [this, path](const sample::HttpServer::Request& request) {
                auto answer = sample.origin.FileAnswer(path);
                answer.pieceSize = answer.body.size() / 4 + 1;  // so that kills also hit the transfers
                answer.pieceMilliseconds = 3;
                NoteRequest(request.method, path);
                return answer;
            });
        }
    }

    /// Starts the client and kills it some time after its given request to the origin, unless it has ended before. So
    /// the kills follow its progress on any machine. Returns the exit status or `kKilled`.
    int Run(int lastRequest = INT32_MAX, std::chrono::microseconds delay = {}) {
        requests_ = 0;
        runtime::Process client(sample.ClientCommand({"--headless", "--frames", "1", "--size", "64x36"}), output);
        while (requests_ < lastRequest && !client.HasEnded()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        std::this_thread::sleep_for(delay);
        return client.HasEnded() ? client.Wait() : kKilled;
    }

    /// The digest of each file that the client has written, except its logs and "settings", and the value of each
    /// stored version.
    State Installed() const {
        State state;
        for (const std::string& path : Files::List(sample.DataFolder(), true)) {
            const std::string name = path.substr(sample.DataFolder().size());
            if (name == "/tavtg.a") {
                for (const std::string& line : runtime::text::Split(Files::ReadText(path), "\n")) {
                    if (const std::size_t tab = line.find('\t'); tab != std::string::npos && IsVersionKey(line)) {
                        state[line.substr(0, tab)] = line.substr(tab + 1);
                    }
                }
            } else if (!name.starts_with("/CLOG") && !name.starts_with("/settings")) {
                state[name] = ZUroz::Md5::OfFile(path);
            }
        }
        return state;
    }
    static bool IsVersionKey(const std::string& line) { return line.find("Version_") != std::string::npos; }

    /// Records the downloads that the client has completed: a module, a library or scripts whose version is stored, and
    /// every part of the resource diff that is whole on disk.
    void NoteFinishedDownloads() {
        State state = Installed();
        const std::lock_guard lock(mutex_);
        for (const auto& [key, version, path] : {std::tuple("_codeVersion_", "1", "/GameCode_1.dll"),
                                                 std::tuple("_nlibVersion_", "1", "/nlibDiff_0to1_x86_64.zip"),
                                                 std::tuple("_luacodeVersion_", "2", "/LuaDiff64_1to2.zip")}) {
            if (state[key] == version) {
                finished_.insert(path);
            }
        }
        for (const auto& [name, digest] : state) {
            if (name.starts_with("/diff_1to2") && digest == ZUroz::Md5::OfFile(root + "/sample/origin" + name)) {
                finished_.insert(name);
            }
        }
    }
    /// Installs version 1 again. Returns the finished downloads that the client has repeated.
    std::vector<std::string> Reinstall() {
        Files::DeleteFolder(sample.DataFolder());
        const std::lock_guard lock(mutex_);
        finished_ = {"/LuaDiff64_0to2.zip"};  // No kill may cost the player the installed scripts.
        return std::exchange(repeated_, {});
    }

private:
    void NoteRequest(const std::string& method, const std::string& path) {
        const std::lock_guard lock(mutex_);
        ++requests_;
        if (path == "/ver.txt") {
            measured_.clear();
        }
        // In each start, the first GET of a part of the resource diff only reads its length from the headers.
        const bool asksForLength = method == "HEAD" || (path.starts_with("/diff_") && measured_.insert(path).second);
        if (!asksForLength && finished_.contains(path)) {
            repeated_.push_back(path);
        }
    }

    std::mutex mutex_;
    std::set<std::string> finished_, measured_;
    std::vector<std::string> repeated_;
    std::atomic<int> requests_ = 0;

protected:
    sample::Sample sample{root + "/sample"};
    const std::string output = root + "/output.txt";
};

TEST_F(UpdateKillTest, AnUpdateThatIsKilledAtAnyMomentEndsLikeAnUncutOne) {
    int status = kRestart;
    while (status == kRestart) {
        status = Run();
    }
    ASSERT_EQ(status, kAtLogin) << Files::ReadText(output);
    const State uncut = Installed();
    Reinstall();

    const char* setting = std::getenv("UPDATE_KILLS");
    const int wanted = setting != nullptr ? runtime::ParseInt(setting).value() : 3;
    const unsigned seed = std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    int kills = 0, updates = 0;
    for (; kills < wanted; ++updates) {
        do {
            // A start makes up to 17 requests, and the first two fetch the configuration.
            const int lastRequest = kills < wanted ? 2 + static_cast<int>(random() % 12) : INT32_MAX;
            status = Run(lastRequest, std::chrono::microseconds(random() % (random() % 2 ? 40'000 : 200'000)));
            kills += status == kKilled;
            NoteFinishedDownloads();
        } while (status == kKilled || status == kRestart);
        ASSERT_EQ(status, kAtLogin) << Files::ReadText(output);
        EXPECT_THAT(Files::ReadText(output), testing::HasSubstr("The festival has begun."));
        EXPECT_THAT(Installed(), testing::ContainerEq(uncut));
        EXPECT_THAT(Reinstall(), testing::IsEmpty());
    }
    if (setting != nullptr) {
        std::cout << kills << " kills in " << updates << " updates\n";
    }
}

}  // namespace
