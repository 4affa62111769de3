// The element data in its binary or its text form. What was read is copied, written as text and played. All inputs play
// in one world, which the fuzzer often searches for leaks in vain; with -detect_leaks=0 it runs three times as many.

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <optional>
#include <string>

#include "data/stream/ElementRuvoText.h"
#include "fuzz/Driver.h"
#include "tests/support/ElementFixture.h"

using namespace LightQz;

namespace {

class FuzzedElements : public ElementFixture {
public:
    FuzzedElements() { Start(); }

    void ReadAndPlay(std::span<const uint8_t> bytes) {
        ElementCombineResource& resource = *Elements().GetElementResource();
        if ((bytes[0] & 1) != 0) {
            ElementRuvoText text;
            text.SetText(std::string(bytes.begin() + 1, bytes.end()));
            resource.ReadFromeTxt(text);
        } else {
            RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
            resource.ReadFromStream(stream);
        }
        if (resource.AllCombines().empty()) {
            return;
        }

        Caster().SetPosXYZ(0, 0, 0);
        Target().SetPosXYZ(0, 0, 2);
        Registry().SetMVPObject(caster);
        for (const auto& [id, data] : resource.AllCombines()) {
            ElementRuvoText text;
            data->Clone()->SaveToTxt(text);
            ElementCombineLocation& request = Request(id);
            request._uDropItemHandleID = request._uItemFlyHandleID = target;
            request._uOthers = {target};
            Play(request);
        }
        Frames(4, 0.3);
        Elements()._ClearAllElementCombine(true, (bytes[0] & 2) != 0);
        events.clear();
    }

private:
    void TestBody() override {}
};

/// Under the fuzzer one world serves all inputs. A test program has other worlds, so each input gets its own there.
FuzzedElements* lastingWorld = nullptr;

void ReadElementData(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    std::optional<FuzzedElements> own;
    (lastingWorld != nullptr ? *lastingWorld : own.emplace()).ReadAndPlay(bytes);
}

const FuzzTarget fuzzElementData("ElementData", &ReadElementData);

}  // namespace

#ifdef WITH_LIBFUZZER
extern "C" int LLVMFuzzerInitialize(int* /*argc*/, char*** /*argv*/) {
    // The world is never destroyed, because its shutdown would use thread-local variables that have gone at exit.
    static const std::string folder =
        std::filesystem::temp_directory_path() / ("fuzz-elements-" + std::to_string(getpid()));
    runtime::Files::SetFolders(folder, folder);
    std::atexit([] { runtime::Files::DeleteFolder(folder); });
    lastingWorld = new FuzzedElements();
    return 0;
}
#endif
