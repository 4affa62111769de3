#include "resources/core/ResourceUse.h"

#include <gmock/gmock.h>

#include "tests/resources/core/ProbeResource.h"

using namespace LightQz;
using testing::ElementsAre;

namespace {

struct Answers {
    ResourceUse::OnEnded Recorder() {
        return [this](bool loaded) { list.push_back(loaded); };
    }
    std::vector<bool> list;
};

using ResourceUseTest = ProbeFixture;

TEST_F(ResourceUseTest, AnswersEachRequestOnce) {
    const struct {
        const char* name;
        std::string_view text;  // empty for a file that is missing
        ProbeResource::Mode mode;
        bool loads;
    } cases[] = {
        {"good", "ok", ProbeResource::AtOnce, true},
        {"good, on a worker", "ok", ProbeResource::Parallel, true},
        {"good, in slices", "ok", ProbeResource::Sliced, true},
        {"damaged", "bad", ProbeResource::AtOnce, false},
        {"damaged, on a worker", "bad", ProbeResource::Parallel, false},
        {"its parser throws", "throw", ProbeResource::Sliced, false},
        {"missing", "", ProbeResource::AtOnce, false},
    };
    int32_t id = 1000;
    for (const auto& row : cases) {
        if (row.text.empty()) {
            catalogue.rows.push_back(ProbeRow(id));
        } else {
            AddProbe(id, row.mode, row.text);
        }
        ++id;
    }
    LoadCatalogue();

    id = 1000;
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        Answers answers;
        ResourceUse first, second, late;
        first.Request(id, answers.Recorder());
        second.Request(id, answers.Recorder());
        FramesUntil([&] { return first.HasEnded() && second.HasEnded(); });
        late.Request(id, answers.Recorder());
        Frames(2);
        EXPECT_THAT(answers.list, ElementsAre(row.loads, row.loads, row.loads));
        EXPECT_EQ(late.IsLoaded(), row.loads);
        ++id;
    }
    Answers answers;
    ResourceUse unknown;
    unknown.Request(999, answers.Recorder());
    EXPECT_THAT(answers.list, ElementsAre(false));
    EXPECT_FALSE(unknown);
}

TEST_F(ResourceUseTest, EndsWithItsOwner) {
    AddProbe(1000);
    LoadCatalogue();
    ResourceUse existing;
    EXPECT_FALSE(existing.TakeExisting(1000));
    Answers answers;
    std::optional<ResourceUse> released(std::in_place), moved(std::in_place);
    released->Request(1000, answers.Recorder());
    moved->Request(1000, answers.Recorder());
    const std::shared_ptr<Resource> resource = moved->Get();
    ResourceUse kept = std::move(*moved);
    moved.reset();
    released.reset();
    // A callback may drop the use that it belongs to.
    std::optional<ResourceUse> dropped(std::in_place);
    dropped->Request(1000, [&dropped](bool) { dropped.reset(); });
    FramesUntil([&] { return kept.HasEnded(); });
    EXPECT_THAT(answers.list, ElementsAre(true));
    EXPECT_FALSE(dropped);
    EXPECT_EQ(resource->GetRef(), 2);
    EXPECT_TRUE(existing.TakeExisting(1000));
    EXPECT_EQ(existing.Get(), resource);
    existing.Release();
    kept.Release();
    EXPECT_EQ(resource->GetRef(), 1);
}

}  // namespace
