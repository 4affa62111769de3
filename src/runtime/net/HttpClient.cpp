/*
 * Fetches http and https addresses through libcurl and reads local files, and feeds both into a
 * Receiver, which applies ranges, the size limit and the caller's handlers. For the network, Fetch
 * takes a Transfer from the idle pool, runs it on the calling thread and gives it back unless
 * something was thrown, so that its connections can serve a later request. During a run, libcurl
 * calls OnHeader and OnBody, which reach the Receiver through the Transfer; BeginBody has to come
 * before the first block. An IoError becomes the response's error text, while other exceptions
 * reach the caller.
 */
#include "runtime/net/HttpClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <csignal>
#include <cstdlib>
#include <exception>
#include <fstream>
#include <memory>
#include <mutex>
#include <string_view>
#include <utility>

#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace runtime {

namespace {

using Clock = std::chrono::steady_clock;

// Setting the abort flag does not wake a waiting transfer, so this bounds how long an abort can go
// unnoticed while waiting.
constexpr int kAbortCheckMilliseconds = 20;
constexpr std::size_t kIdleTransfers = 8;

bool StartsWith(std::string_view url, std::string_view scheme) {
    // `substr` stops at the end of a short address, so no length check is needed.
    return text::EqualNoCase(url.substr(0, scheme.size()), scheme);
}

/// URLs come as people write them, with spaces and Chinese names.
std::string EscapeUrl(std::string_view url) {
    std::string escaped;
    for (const char c : url) {
        // Bytes of 128 and up fail one of the two comparisons whether `char` is signed or not, so
        // UTF-8 is escaped byte by byte. A '%' is kept, because escaping it would double the
        // escapes already there: "a b%20c" becomes "a%20b%20c".
        const bool plain = c > ' ' && c < 127 && std::string_view("\"<>\\^`{|}").find(c) == std::string_view::npos;
        escaped += plain ? std::string(1, c) : UrlEncode({&c, 1});
    }
    return escaped;
}

/// Takes an answer in: the range that was asked for goes to the caller's handler or into the response.
class Receiver {
public:
    explicit Receiver(const HttpRequest& request) : request_(request) {}

    // Relaxed order is enough, as the flag is read for its own value and no other data is
    // published through it.
    bool Aborted() const { return request_.abort != nullptr && request_.abort->load(std::memory_order_relaxed); }

    /// A status line begins a new answer: after a redirect, the one before counts no more.
    void Begin() {
        response.headers.clear();
        response.body.clear();
    }

    /// The body begins. `length` is -1 when the server does not tell.
    void BeginBody(int32_t status, int64_t length) {
        begun_ = true;
        response.status = status;
        if (status == 200 && (request_.rangeFrom || request_.rangeTo)) {
            // The server sends everything: keep what was asked for, and answer as if it had been cut there.
            skip_ = std::max<int64_t>(request_.rangeFrom.value_or(0), 0);
            // Both ends of a range are inclusive: 100 to 199 skips 100 bytes and leaves 100. An
            // end before the start leaves 0, and INT64_MAX stands for no end.
            left_ = request_.rangeTo ? std::max<int64_t>(*request_.rangeTo - skip_ + 1, 0) : INT64_MAX;
            response.status = 206;
            if (length >= 0) {
                // The length is cut like the body: with 100 to 199 asked for, 1000 bytes become
                // 100, and 150 become 50.
                length = std::min(std::max<int64_t>(length - skip_, 0), left_);
                response.headers["content-length"] = ToText(length);
            }
        }
        // Progress handlers get 0 for an unknown length, while `contentLength` keeps the -1.
        total_ = std::max<int64_t>(length, 0);
        response.contentLength = length;
        // Called last, so that the handler sees the adjusted status and length. Its refusal is
        // remembered here and acted on by OnHeader or ReadFile.
        refused_ = request_.onHead && !request_.onHead(response);
    }
    bool Begun() const { return begun_; }

    /// How long the server may stay silent at this stage of the response.
    int32_t StallMilliseconds() const {
        // There are three stages: waiting for the headers, for the first wanted byte, and for the
        // rest. A stage without a positive limit of its own falls back to the general one.
        const int32_t limit = !begun_          ? request_.responseMilliseconds
                              : received_ == 0 ? request_.firstBlockMilliseconds
                                               : 0;
        return limit > 0 ? limit : request_.stallMilliseconds;
    }

    /// False ends the transfer.
    bool Take(std::span<const uint8_t> block) {
        // With 100 bytes to skip and 100 wanted, blocks of 150 pass on 50, then 50, then nothing.
        // That third block returns false, which stops the download early; Run sees from Complete
        // that this is no failure.
        const int64_t skipped = std::min<int64_t>(skip_, static_cast<int64_t>(block.size()));
        skip_ -= skipped;
        block = block.subspan(static_cast<std::size_t>(skipped));
        block = block.first(static_cast<std::size_t>(std::min<int64_t>(left_, static_cast<int64_t>(block.size()))));
        left_ -= static_cast<int64_t>(block.size());
        if (block.empty()) {
            return left_ > 0;
        }
        received_ += static_cast<int64_t>(block.size());
        // The body of an error answer is kept in the response even if there is a block handler, so
        // the handler does not mistake an error page for content. The size limit applies to what
        // is collected here, not to what a handler takes.
        if (request_.onBlock && response.status < 400) {
            if (!request_.onBlock(block)) {
                refused_ = true;
                return false;
            }
        } else if (received_ > request_.maxBytes) {
            throw IoError("The response is longer than " + ToText(request_.maxBytes) + " bytes.");
        } else {
            response.body.insert(response.body.end(), block.begin(), block.end());
        }
        if (request_.onProgress) {
            request_.onProgress(received_, total_);
        }
        return true;
    }
    bool Refused() const { return refused_; }
    /// Nothing that may still come is wanted.
    bool Complete() const { return left_ == 0; }

    HttpResponse response;

private:
    const HttpRequest& request_;
    int64_t skip_ = 0;
    int64_t left_ = INT64_MAX;
    int64_t received_ = 0;
    int64_t total_ = 0;
    bool begun_ = false;
    bool refused_ = false;
};

/// One request at a time; kept for the next one, with its open connections.
class Transfer {
public:
    // The multi handle lets Perform wait in short steps and holds the open connections; the easy
    // handle carries the options of the current request.
    Transfer() : all_(curl_multi_init()), one_(curl_easy_init()) {
        if (all_ == nullptr || one_ == nullptr) {
            throw IoError("The network library could not start.");
        }
    }
    ~Transfer() {
        curl_easy_cleanup(one_);
        curl_multi_cleanup(all_);
    }
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    void Run(const HttpRequest& request, Receiver& receiver);

private:
    struct ListEnd {
        void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    };
    using List = std::unique_ptr<curl_slist, ListEnd>;

    void SetUp(const HttpRequest& request, const List& headers);
    CURLcode Perform(const HttpRequest& request);
    static List Headers(const HttpRequest& request);
    static std::size_t OnHeader(char* text, std::size_t, std::size_t size, void* self);
    static std::size_t OnBody(char* bytes, std::size_t, std::size_t size, void* self);
    void OnHeadersComplete();
    /// Runs a step for the library, which must not see an exception. Returns false if the transfer must end.
    template <class Step>
    bool Guarded(const Step& step) {
        // The exception is parked here because it must not unwind through C code. Run throws it
        // again once libcurl has returned.
        try {
            return step();
        } catch (...) {
            exception_ = std::current_exception();
            return false;
        }
    }
    template <class T>
    T Fact(CURLINFO name) {
        // `T` must be the exact type that libcurl documents for `name`, since the call writes
        // through an untyped pointer. If the fact is not available, the zero value remains.
        T value{};
        curl_easy_getinfo(one_, name, &value);
        return value;
    }

    CURLM* all_;
    CURL* one_;
    // Both point to objects of the caller of Run and are meant for the callbacks during that run;
    // they must not be used after it.
    const HttpRequest* request_ = nullptr;
    Receiver* receiver_ = nullptr;
    std::exception_ptr exception_;  // of a handler: it may not pass through the library
    char message_[CURL_ERROR_SIZE];
};

Transfer::List Transfer::Headers(const HttpRequest& request) {
    List list;
    const auto add = [&list](const std::string& line) {
        // Appending to a list that is not empty returns the same head. The old pointer is
        // therefore released before the reset, which would otherwise free the list it is about to
        // hold. On failure the old list is untouched and still owned.
        curl_slist* longer = curl_slist_append(list.get(), line.c_str());
        if (longer == nullptr) {
            throw std::bad_alloc();
        }
        (void)list.release();
        list.reset(longer);
    };
    add("Expect:");  // otherwise large bodies wait for servers that never ask for them
    for (const auto& [name, value] : request.headers) {
        // A line break would start another header, and a zero byte would cut the line short in
        // `c_str()`. The explicit length of 3 keeps that zero byte in the search set.
        if ((name + value).find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos) {
            throw IoError("The header " + name + " holds a line break.");
        }
        // For libcurl, "Name;" sends a header with an empty value, whereas "Name:" would remove
        // the header.
        add(value.empty() ? name + ";" : name + ": " + value);
    }
    return list;
}

void Transfer::SetUp(const HttpRequest& request, const List& headers) {
    // Drops the options of the previous request but keeps open connections, so everything needed
    // must be set again below. Strings are copied by libcurl, except for the POST data: the
    // request's body has to stay in place until the transfer ends.
    curl_easy_reset(one_);
    // Run prefers this text when it reports an error, so a message from an earlier request must
    // not linger.
    message_[0] = '\0';
    const auto set = [this](CURLoption option, auto value) {
        if (const CURLcode code = curl_easy_setopt(one_, option, value); code != CURLE_OK) {
            throw IoError(curl_easy_strerror(code));
        }
    };
    set(CURLOPT_URL, EscapeUrl(request.url).c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, request.keepHttps && StartsWith(request.url, "https://") ? "https" : "http,https");
    set(CURLOPT_SSL_VERIFYPEER, 1L);
    set(CURLOPT_SSL_VERIFYHOST, 2L);
    // A variable that is set but empty counts as not set and leaves the library's default
    // authorities in force.
    if (const char* authorities = std::getenv("SSL_CERT_FILE"); authorities != nullptr && *authorities != '\0') {
        set(CURLOPT_CAINFO, authorities);
    }
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // an aborted request does not wait for the name server
    set(CURLOPT_ERRORBUFFER, message_);
    set(CURLOPT_HTTPHEADER, headers.get());
    set(CURLOPT_FOLLOWLOCATION, request.followRedirects ? 1L : 0L);
    set(CURLOPT_MAXREDIRS, 20L);
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
    if (!request.useProxy) {
        set(CURLOPT_PROXY, "");
    }
    if (request.https10 && StartsWith(request.url, "https://")) {
        set(CURLOPT_HTTP_VERSION, long{CURL_HTTP_VERSION_1_0});
    }
    // A connect timeout of 0 would mean libcurl's default of 300 seconds, so "no limit" is passed
    // as INT_MAX milliseconds, nearly 25 days.
    const auto limit = [](int32_t milliseconds) { return milliseconds > 0 ? long{milliseconds} : long{INT_MAX}; };
    set(CURLOPT_CONNECTTIMEOUT_MS, limit(request.connectMilliseconds));
    set(CURLOPT_TIMEOUT_MS, limit(request.totalMilliseconds));

    // Giving libcurl a body makes the request a POST, whatever its method. The next step puts the
    // real name back, for example for PUT or for a GET with a body. HEAD comes first, so a body
    // given with it is not sent.
    if (request.method == "HEAD") {
        set(CURLOPT_NOBODY, 1L);
    } else if (request.method == "POST" || !request.body.empty()) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.empty() ? "" : reinterpret_cast<const char*>(request.body.data()));
    }
    if (request.method != "GET" && request.method != "HEAD" && request.method != "POST") {
        set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
    } else if (request.method == "GET" && !request.body.empty()) {
        set(CURLOPT_CUSTOMREQUEST, "GET");
    }
    if (request.rangeFrom || request.rangeTo) {
        // An open end gives "100-", and an end alone counts from the start, as in "0-99". A server
        // may ignore the range and answer 200; BeginBody then does the cutting.
        const std::string to = request.rangeTo ? ToText(*request.rangeTo) : "";
        set(CURLOPT_RANGE, (ToText(request.rangeFrom.value_or(0)) + "-" + to).c_str());
    }
    set(CURLOPT_HEADERFUNCTION, &OnHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, &OnBody);
    set(CURLOPT_WRITEDATA, this);
}

// Called by libcurl for one header line at a time, not zero-terminated. Returning a count other
// than `size` ends the transfer.
std::size_t Transfer::OnHeader(char* text, std::size_t, std::size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    const std::string_view line = text::Trim({text, size});
    HttpResponse& response = transfer.receiver_->response;
    // Trimming removes the line break, so the blank line that closes a header block is empty here.
    if (line.empty()) {
        const bool goOn = transfer.Guarded([&] {
            transfer.OnHeadersComplete();
            return !transfer.receiver_->Refused();
        });
        return goOn ? size : 0;
    }
    if (line.starts_with("HTTP/")) {
        transfer.receiver_->Begin();
    } else if (const std::size_t colon = line.find(':'); colon != std::string_view::npos) {
        // Names are stored in lower case, which the lookups in OnHeadersComplete depend on.
        // Repeated headers are joined: "a" and then "b" become "a, b".
        std::string& value = response.headers[text::ToLower(line.substr(0, colon))];
        value.append(value.empty() ? "" : ", ").append(text::Trim(line.substr(colon + 1)));
    }
    return size;
}

// Runs at the end of every header block, which includes interim 1xx answers, redirects that will
// be followed and trailers after a chunked body. Only the final answer may begin the body, and
// only once, hence the three conditions below.
void Transfer::OnHeadersComplete() {
    const auto status = static_cast<int32_t>(Fact<long>(CURLINFO_RESPONSE_CODE));
    const auto& headers = receiver_->response.headers;
    const auto header = [&headers](const char* name) {
        const auto found = headers.find(name);
        return found != headers.end() ? std::string_view(found->second) : std::string_view();
    };
    const bool redirect = status / 100 == 3 && request_->followRedirects && !header("location").empty();
    if (status >= 200 && !redirect && !receiver_->Begun()) {
        // An empty optional compares as less than 0, so a missing or unreadable length also ends
        // up as -1. With a transfer encoding, the header does not tell the size of the body.
        const std::optional<int64_t> length = ParseInt64(header("content-length"));
        receiver_->BeginBody(status, length >= 0 && header("transfer-encoding").empty() ? *length : -1);
    }
}

std::size_t Transfer::OnBody(char* bytes, std::size_t, std::size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    const std::span block(reinterpret_cast<const uint8_t*>(bytes), size);
    return transfer.Guarded([&] { return transfer.receiver_->Take(block); }) ? size : 0;
}

// Drives the transfer until libcurl finishes it, the caller aborts or the server stalls, and
// returns the matching result code. The stall clock runs from the last change in the byte counts,
// not from the start.
CURLcode Transfer::Perform(const HttpRequest& request) {
    Clock::time_point lastByte = Clock::now();
    curl_off_t bytes = 0;
    for (;;) {
        int running = 0;
        if (curl_multi_perform(all_, &running) != CURLM_OK) {
            return CURLE_OUT_OF_MEMORY;
        }
        // There is one handle in the set, so when nothing runs any more, the first message holds
        // its result.
        if (running == 0) {
            int rest = 0;
            const CURLMsg* done = curl_multi_info_read(all_, &rest);
            return done != nullptr ? done->data.result : CURLE_RECV_ERROR;
        }
        if (receiver_->Aborted()) {
            return CURLE_ABORTED_BY_CALLBACK;
        }
        int wait = request.abort != nullptr ? kAbortCheckMilliseconds : 1000;
        if (const int32_t stall = receiver_->StallMilliseconds(); stall > 0) {
            // Headers and uploaded bytes count as progress too; otherwise a long upload would look
            // like a silent server.
            const curl_off_t now = Fact<curl_off_t>(CURLINFO_SIZE_DOWNLOAD_T) + Fact<long>(CURLINFO_HEADER_SIZE) +
                                   Fact<curl_off_t>(CURLINFO_SIZE_UPLOAD_T);
            if (now != bytes) {
                bytes = now;
                lastByte = Clock::now();
            }
            const auto left = std::chrono::milliseconds(stall) - (Clock::now() - lastByte);
            if (left <= left.zero()) {
                return CURLE_OPERATION_TIMEDOUT;
            }
            // The cast rounds down, so 0.4 ms left would give a wait of 0 and a busy loop until
            // the limit passes. The extra millisecond prevents that.
            wait = std::min<int>(wait, 1 + std::chrono::duration_cast<std::chrono::milliseconds>(left).count());
        }
        curl_multi_poll(all_, nullptr, 0, wait, nullptr);
    }
}

void Transfer::Run(const HttpRequest& request, Receiver& receiver) {
    request_ = &request;
    receiver_ = &receiver;
    exception_ = nullptr;
    // libcurl keeps a pointer to this list instead of a copy, so it has to live until the transfer
    // is over.
    const List headers = Headers(request);
    SetUp(request, headers);
    curl_multi_add_handle(all_, one_);
    const CURLcode code = Perform(request);

    HttpResponse& response = receiver.response;
    if (const char* url = Fact<char*>(CURLINFO_EFFECTIVE_URL)) {
        response.url = url;
    }
    // Tested before the result code, because an abort or a refusal also makes libcurl report a
    // failure. A failure after the wanted range is complete is expected: Take caused it by
    // declining further data.
    if (receiver.Aborted() || receiver.Refused()) {
        response.error = "The request was aborted.";
    } else if (code != CURLE_OK && !receiver.Complete()) {
        response.error = message_[0] != '\0'                ? message_
                         : code == CURLE_OPERATION_TIMEDOUT ? "The server sent nothing for too long."
                                                            : curl_easy_strerror(code);
        response.timedOut = code == CURLE_OPERATION_TIMEDOUT;
    } else if (!receiver.Begun()) {
        response.error = "The response ended within its headers.";
    }
    // Detached before anything is thrown again, so the easy handle is free when the exception
    // destroys this Transfer.
    curl_multi_remove_handle(all_, one_);
    if (exception_) {
        std::rethrow_exception(std::exchange(exception_, nullptr));
    }
}

/// Transfers that wait for the next request. Never destroyed: threads may fetch until the very end.
class IdleTransfers {
public:
    static IdleTransfers& Get() {
        // A local static is initialised once even if several threads arrive together, so the
        // library's global setup runs once and before the pool makes its first Transfer.
        static IdleTransfers& idle = *new IdleTransfers;
        return idle;
    }
    std::unique_ptr<Transfer> Take() {
        {
            const std::lock_guard lock(mutex_);
            if (!transfers_.empty()) {
                std::unique_ptr<Transfer> transfer = std::move(transfers_.back());
                transfers_.pop_back();
                return transfer;
            }
        }
        // Created after the lock is gone, so that starting a handle does not hold up other
        // threads.
        return std::make_unique<Transfer>();
    }
    void GiveBack(std::unique_ptr<Transfer> transfer) {
        const std::lock_guard lock(mutex_);
        // When the pool is full, the transfer is destroyed and its connections close.
        if (transfers_.size() < kIdleTransfers) {
            transfers_.push_back(std::move(transfer));
        }
    }

private:
    IdleTransfers() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        // A peer that hangs up would end the process: without signals of its own, the library leaves this one be.
        std::signal(SIGPIPE, SIG_IGN);
    }

    std::mutex mutex_;
    std::vector<std::unique_ptr<Transfer>> transfers_;
};

/// The path behind a plain path or a "file://" address. Callers often put a path behind "file://" as it is, so an
/// address is unescaped only when nothing has the name that stands there.
std::string PathOf(std::string_view url) {
    if (!StartsWith(url, "file://")) {
        return std::string(url);
    }
    url.remove_prefix(7);
    if (StartsWith(url, "localhost/")) {
        url.remove_prefix(9);
    }
    return Files::Exists(url) ? std::string(url) : UrlDecode(url);
}

void ReadFile(const HttpRequest& request, Receiver& receiver) {
    HttpResponse& response = receiver.response;
    response.url = request.url;
    const std::string path = PathOf(request.url);
    const int64_t size = Files::Size(path);
    std::ifstream file(Files::Path(path), std::ios::binary);
    if (!file || !Files::Exists(path)) {
        throw IoError("Cannot open " + path);
    }
    const int64_t from = std::clamp<int64_t>(request.rangeFrom.value_or(0), 0, size);
    // The inclusive end becomes exclusive by adding 1 and is then held within the file: 900 to
    // 1999 of 1000 bytes leaves 100. A start at or past the end leaves 0.
    int64_t left = std::clamp<int64_t>(request.rangeTo.value_or(size - 1) + 1, from, size) - from;
    const bool part = request.rangeFrom || request.rangeTo;
    response.headers["content-length"] = ToText(left);
    // An empty file read whole is a normal 200, but a range without bytes is 416. The range is
    // already applied here, and since a part is not reported as 200, BeginBody does not cut it a
    // second time.
    receiver.BeginBody(!part ? 200 : left > 0 ? 206 : 416, left);
    if (receiver.Refused()) {
        response.error = "The request was aborted.";
        return;
    }
    if (request.method == "HEAD") {
        return;
    }
    file.seekg(from);
    std::vector<uint8_t> block(static_cast<std::size_t>(std::min<int64_t>(left, 256 * 1024)));
    while (left > 0 && file) {
        file.read(reinterpret_cast<char*>(block.data()), std::min<int64_t>(left, std::ssize(block)));
        left -= file.gcount();
        if (receiver.Aborted() || !receiver.Take({block.data(), static_cast<std::size_t>(file.gcount())})) {
            response.error = "The request was aborted.";
            return;
        }
    }
    // Reached when the file yields fewer bytes than its size promised, for instance because it
    // shrank meanwhile.
    if (left > 0) {
        throw IoError("Cannot read " + path);
    }
}

}  // namespace

// Runs the one-time setup ahead of the first request; further calls change nothing.
void PrepareFetch() {
    IdleTransfers::Get();
}

// What arrived before an IoError stays in the response next to the error text. A Transfer whose
// run threw is destroyed instead of going back to the pool.
HttpResponse Fetch(const HttpRequest& request) {
    Receiver receiver(request);
    try {
        if (StartsWith(request.url, "http://") || StartsWith(request.url, "https://")) {
            std::unique_ptr<Transfer> transfer = IdleTransfers::Get().Take();
            transfer->Run(request, receiver);
            IdleTransfers::Get().GiveBack(std::move(transfer));
        } else if (StartsWith(request.url, "file://") || request.url.find("://") == std::string::npos) {
            ReadFile(request, receiver);
        } else {
            throw IoError("Nothing loads from " + request.url);
        }
    } catch (const IoError& error) {
        receiver.response.error = error.what();
    }
    // Needs the explicit move: a member of a local object is not moved on return by itself.
    return std::move(receiver.response);
}

std::string NormalizeUrl(std::string_view url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), &curl_url_cleanup);
    char* text = nullptr;
    // Escaped first, because libcurl's parser rejects addresses with spaces by default.
    CURLUcode code = curl_url_set(parsed.get(), CURLUPART_URL, EscapeUrl(url).c_str(), 0);
    if (code == CURLUE_OK) {
        code = curl_url_get(parsed.get(), CURLUPART_URL, &text, 0);
    }
    if (code != CURLUE_OK) {
        throw ParseError(curl_url_strerror(code));
    }
    // The text was allocated by libcurl and must be freed by it, which happens after the return
    // value has been copied from it.
    const std::unique_ptr<char, decltype(&curl_free)> owner(text, &curl_free);
    return text;
}

std::string UrlEncode(std::string_view text) {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string encoded;
    for (const char c : text) {
        const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
                           c == '_' || c == '.' || c == '~';
        if (plain) {
            encoded += c;
        } else {
            // Without the cast, a negative `char` would shift to a negative index. Byte 0xE4 gives
            // digits 14 and 4, so "%E4".
            const auto byte = static_cast<uint8_t>(c);
            encoded += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
        }
    }
    return encoded;
}

std::string UrlDecode(std::string_view text) {
    // Gives -1 past the end as well, so an escape that is cut off, as in "100%" or "%4", is copied
    // unchanged.
    const auto digit = [&](std::size_t i) {
        const char c = i < text.size() ? text[i] : '\0';
        return c >= '0' && c <= '9'   ? c - '0'
               : c >= 'a' && c <= 'f' ? c - 'a' + 10
               : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                      : -1;
    };
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && digit(i + 1) >= 0 && digit(i + 2) >= 0) {
            // "%41" gives 4 * 16 + 1 = 65, the letter A. A '+' is not turned into a space.
            decoded += static_cast<char>(digit(i + 1) * 16 + digit(i + 2));
            i += 2;
        } else {
            decoded += text[i];
        }
    }
    return decoded;
}

}  // namespace runtime
