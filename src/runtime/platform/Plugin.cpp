#include "runtime/platform/Plugin.h"

#include <map>
#include <string>
#include <utility>

#include "runtime/core/Errors.h"
#include "runtime/platform/DesktopPlugin.h"

namespace runtime {

namespace {

struct Answers {
    std::map<std::string, std::map<std::string, Plugin::Answer, std::less<>>, std::less<>> byClass;

    Answers() {
        DesktopPlugin::Install(
            [this](auto className, auto method, auto answer) { Set(className, method, std::move(answer)); });
    }
    void Set(std::string_view className, std::string_view method, Plugin::Answer answer) {
        byClass[std::string(className)].insert_or_assign(std::string(method), std::move(answer));
    }
    static Answers& Get() {
        static Answers answers;
        return answers;
    }
};

}  // namespace

Value Plugin::Call(std::string_view className, std::string_view method, std::span<const Value> arguments) {
    const Answers& answers = Answers::Get();
    const auto found = answers.byClass.find(className);
    if (found != answers.byClass.end()) {
        auto answer = found->second.find(method);
        if (answer == found->second.end()) {
            answer = found->second.find("");
        }
        if (answer != found->second.end()) {
            const Answer call = answer->second;  // a copy, because the call may replace the handler
            return call(arguments);
        }
    }
    throw NotSupportedError("Nobody answers the phone's " + std::string(className) + "." + std::string(method));
}

void Plugin::Set(std::string_view className, std::string_view method, Answer answer) {
    Answers::Get().Set(className, method, std::move(answer));
}

void Plugin::Reset() {
    Answers::Get() = Answers();
}

}  // namespace runtime
