/*
 * Converts text through iconv and substitutes what cannot be converted. `Convert` stops at the
 * first such place and returns the rest; `Encode` and `Decode` add a replacement, skip the
 * offending input and call it again until nothing is left.
 */
#include "runtime/core/Encoding.h"

#include <iconv.h>

#include <cerrno>

#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"

namespace runtime::text {
namespace {

/// Converts strings from one encoding to another.
class Transcoder {
public:
    Transcoder(const std::string& from, const std::string& to) : handle_(iconv_open(to.c_str(), from.c_str())) {
        if (handle_ == reinterpret_cast<iconv_t>(-1)) {
            // The destructor does not run after a throw here, so `iconv_close` never receives the
            // invalid handle.
            throw ArgumentError("Text cannot be converted from " + from + " to " + to + ".");
        }
    }
    ~Transcoder() { iconv_close(handle_); }
    Transcoder(const Transcoder&) = delete;
    Transcoder& operator=(const Transcoder&) = delete;

    /// Appends to `output` and returns the rest of the input from the first character that cannot be converted.
    std::string_view Convert(std::string_view input, std::string& output) {
        char* next = const_cast<char*>(input.data());
        std::size_t left = input.size();
        while (left > 0) {
            char block[4096];
            char* end = block;
            std::size_t room = sizeof block;
            // E2BIG only means that the block is full. iconv has advanced `next` and `left`, so
            // another round continues from there.
            const bool stopped = iconv(handle_, &next, &left, &end, &room) == SIZE_MAX && errno != E2BIG;
            output.append(block, end);
            if (stopped) {
                break;
            }
        }
        return {next, left};
    }

private:
    iconv_t handle_;
};

}  // namespace

std::string Encode(std::string_view text, const std::string& encoding) {
    if (EqualNoCase(encoding, "utf-8")) {
        return std::string(text);
    }
    Transcoder transcoder("utf-8", encoding);
    std::string bytes;
    while (!(text = transcoder.Convert(text, bytes)).empty()) {
        // The question mark is converted as well, because its bytes depend on the target encoding.
        // Example: "a€b" in iso-8859-1 becomes "a?b".
        transcoder.Convert("?", bytes);
        std::size_t size = 0;
        Next(text, size);
        text.remove_prefix(size);
    }
    return bytes;
}

std::string Decode(std::string_view bytes, const std::string& encoding) {
    if (EqualNoCase(encoding, "utf-8")) {
        return std::string(bytes);
    }
    Transcoder transcoder(encoding, "utf-8");
    std::string text;
    while (!(bytes = transcoder.Convert(bytes, text)).empty()) {
        text += "\uFFFD";
        // Only one byte is dropped, so a valid character right after it survives; a character cut
        // off at the end gives one U+FFFD per leftover byte.
        bytes.remove_prefix(1);
    }
    return text;
}

}  // namespace runtime::text
