/*
 * Runs HTTP requests on a pool of worker threads and hands the answers back to the main thread.
 * Sending puts the shared half of a request into a locked queue, and the request itself into a
 * list that only the main thread touches. A worker fetches, decodes the image if one is wanted,
 * and sets `finished`. The next `Deliver` moves the response into the request and calls its
 * handler, so the accessors show an empty response until then.
 */
#include "runtime/net/WebRequest.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <exception>
#include <mutex>
#include <random>
#include <thread>

#include "runtime/bundle/Bundle.h"
#include "runtime/core/Encoding.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Routine.h"
#include "runtime/sound/AudioClip.h"

namespace runtime {

/// What the main thread and the waiting thread both see. Once sent, the request does not change any more; the response
/// belongs to the waiting thread until `finished`.
struct WebRequest::Shared {
    /// The URL up to the path, which is empty for a local file.
    std::string_view Server() const {
        const std::string_view url = request.url;
        const std::size_t scheme = url.find("://");
        // The search starts behind "://", whose slashes would otherwise end the result too early.
        // Without a path, `substr` runs to the end of the URL. A port stays part of the result, so
        // two ports of a host count as two servers.
        return scheme != std::string_view::npos ? url.substr(0, url.find_first_of("/?#", scheme + 3)) : "";
    }

    // Runs on the worker thread, before `finished` is set. If `DecodeImage` throws, the catch in
    // `Work` turns that into the response's error, and the request fails although its status may
    // be 200.
    void DecodeBody() {
        if (isImage && response.Ok()) {
            const bool isRemote = text::EqualNoCase(Server().substr(0, 4), "http");
            image = DecodeImage(response.body, isRemote ? kMaxWebImageSize : kMaxImageSize);
        }
    }

    HttpRequest request;
    HttpResponse response;
    bool isImage = false;
    Image image;
    std::atomic<bool> abort = false;
    // Stored with release and loaded with acquire, so that a main thread that sees it set also
    // sees the complete response and image.
    std::atomic<bool> finished = false;
    std::atomic<float> progress = 0;
};

/// The requests in flight and the threads that wait for their answers.
class WebRequest::Waiting {
public:
    static Waiting& Get() {
        static Waiting waiting;
        return waiting;
    }
    ~Waiting() { End(); }

    void Send(std::shared_ptr<WebRequest> request) {
        const std::lock_guard lock(mutex_);
        queue_.push_back(request->shared_);
        inFlight.push_back(std::move(request));
        // A thread that was notified but has not woken up yet still counts as idle, and its
        // request is still queued. Comparing the two numbers therefore works for quick
        // successions: with one idle thread, the first of two requests starts no thread, and the
        // second starts one.
        if (idle_ < queue_.size() && threads_.size() < kThreads) {
            threads_.emplace_back([this] { Work(); });
        }
        wake_.notify_one();
    }

    // The abort flags come first, because `join` would otherwise wait for the running transfers to
    // complete. Requests that are still queued are dropped without being fetched.
    void End() {
        for (const std::shared_ptr<WebRequest>& request : inFlight) {
            request->shared_->abort = true;
        }
        {
            // Without the lock, a worker that has just found nothing to do but is not yet waiting
            // would miss the notification, and `join` would block.
            const std::lock_guard lock(mutex_);
            ending_ = true;
        }
        wake_.notify_all();
        for (std::thread& thread : threads_) {
            thread.join();
        }
        threads_.clear();
        queue_.clear();
        // No worker is left to read this, so no lock is needed. Clearing it lets a later `Send`
        // start new threads.
        ending_ = false;
        // Their delegates may hold the last word on other requests.
        std::exchange(inFlight, {});
    }

    std::vector<std::shared_ptr<WebRequest>> inFlight;  // the main thread's, in the order of sending

private:
    // A server that never answers occupies a thread for minutes, and must not hold up the requests to other servers.
    static constexpr std::size_t kThreads = 64, kThreadsForOneServer = kThreads / 2;

    // Runs before the first worker exists, as `PrepareFetch` demands.
    Waiting() { PrepareFetch(); }

    /// The first request whose server may occupy one more thread, or the end of the queue.
    std::deque<std::shared_ptr<Shared>>::iterator FindNext() {
        return std::ranges::find_if(queue_, [this](const std::shared_ptr<Shared>& shared) {
            const auto busy = busyThreads_.find(shared->Server());
            return busy == busyThreads_.end() || busy->second < kThreadsForOneServer;
        });
    }

    void Work() {
        std::unique_lock lock(mutex_);
        for (;;) {
            ++idle_;
            // The condition is checked before sleeping. A worker that has just freed a place for
            // its server thus finds a request held back by the limit without being notified.
            wake_.wait(lock, [this] { return ending_ || FindNext() != queue_.end(); });
            --idle_;
            if (ending_) {
                return;
            }
            // The lock has been held since the condition was met, so this finds a request again
            // and is not the end.
            const auto next = FindNext();
            const std::shared_ptr<Shared> shared = std::move(*next);
            queue_.erase(next);
            // The reference stays valid while the lock is released, because a map does not move
            // its entries when others are added, and none are erased.
            std::size_t& busyThreads = busyThreads_[std::string(shared->Server())];
            ++busyThreads;
            lock.unlock();
            // A request that was released while it was queued costs no transfer.
            if (!shared->abort) {
                try {
                    shared->response = Fetch(shared->request);
                    shared->DecodeBody();
                } catch (const std::exception& error) {
                    shared->response.error = error.what();
                }
            }
            shared->finished.store(true, std::memory_order_release);
            lock.lock();
            --busyThreads;
        }
    }

    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<std::shared_ptr<Shared>> queue_;
    std::map<std::string, std::size_t, std::less<>> busyThreads_;  // by server
    std::vector<std::thread> threads_;
    std::size_t idle_ = 0;
    bool ending_ = false;
};

WebRequest::WebRequest(HttpRequest request) : shared_(std::make_shared<Shared>()) {
    shared_->request = std::move(request);
}
WebRequest::~WebRequest() = default;

std::shared_ptr<WebRequest> WebRequest::Create(HttpRequest request) {
    // `make_shared` could not reach the private constructor.
    return std::shared_ptr<WebRequest>(new WebRequest(std::move(request)));
}

std::shared_ptr<WebRequest> WebRequest::Get(std::string_view url) {
    HttpRequest request;
    request.url = url;
    return Create(std::move(request));
}

std::shared_ptr<WebRequest> WebRequest::GetImage(std::string_view url) {
    const std::shared_ptr<WebRequest> get = Get(url);
    get->shared_->isImage = true;
    return get;
}

std::shared_ptr<WebRequest> WebRequest::Head(std::string_view url) {
    const std::shared_ptr<WebRequest> head = Get(url);
    head->shared_->request.method = "HEAD";
    return head;
}

std::shared_ptr<WebRequest> WebRequest::Post(std::string_view url, std::vector<uint8_t> body,
                                             std::string_view contentType) {
    const std::shared_ptr<WebRequest> post = Get(url);
    post->shared_->request.method = "POST";
    post->shared_->request.body = std::move(body);
    post->SetHeader("Content-Type", contentType);
    return post;
}

std::shared_ptr<WebRequest> WebRequest::PostForm(std::string_view url, const std::vector<FormPart>& parts) {
    std::random_device random;
    char boundary[48];
    // The boundary takes 5 + 4 * 8 = 37 characters and the terminator. It is random because the
    // parts are not searched for it: if it occurred in one, the receiver would split the part
    // there.
    std::snprintf(boundary, sizeof boundary, "form-%08x%08x%08x%08x", random(), random(), random(), random());

    std::vector<uint8_t> body;
    const auto add = [&body](std::string_view text) { body.insert(body.end(), text.begin(), text.end()); };
    // A line break in a name would end the header line, and a quotation mark would end the value,
    // so both are written as percent escapes.
    const auto quoted = [](std::string text) {
        text = text::Replace(text::Replace(text, "\r", "%0D"), "\n", "%0A");
        return "\"" + text::Replace(text, "\"", "%22") + "\"";
    };
    for (const FormPart& part : parts) {
        add(std::string("--") + boundary + "\r\nContent-Disposition: form-data; name=" + quoted(part.name));
        if (!part.fileName.empty()) {
            add("; filename=" + quoted(part.fileName));
        }
        if (!part.contentType.empty()) {
            add("\r\nContent-Type: " + text::Replace(text::Replace(part.contentType, "\r", ""), "\n", ""));
        }
        add("\r\n\r\n");
        body.insert(body.end(), part.bytes.begin(), part.bytes.end());
        // This line break belongs to the boundary that follows, not to the bytes of the part.
        add("\r\n");
    }
    add(std::string("--") + boundary + "--\r\n");
    return Post(url, std::move(body), std::string("multipart/form-data; boundary=") + boundary);
}

std::shared_ptr<WebRequest> WebRequest::PostFields(std::string_view url, const std::vector<FormField>& fields) {
    std::string body;
    for (const FormField& field : fields) {
        // Even a field with an empty name and value adds "=", so the body is empty only before the
        // first field. The fields a = 1 and b = "x y" give "a=1&b=x%20y".
        body += (body.empty() ? "" : "&") + UrlEncode(field.name) + "=" + UrlEncode(field.value);
    }
    return Post(url, {body.begin(), body.end()}, "application/x-www-form-urlencoded");
}

std::shared_ptr<WebRequest> WebRequest::Put(std::string_view url, std::vector<uint8_t> body,
                                            std::string_view contentType) {
    const std::shared_ptr<WebRequest> put = Post(url, std::move(body), contentType);
    put->shared_->request.method = "PUT";
    return put;
}

// Replaces an earlier value of the same name. Call it before `Send`, since a worker reads the
// headers without a lock afterwards.
void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    shared_->request.headers.insert_or_assign(std::string(name), std::string(value));
}

void WebRequest::Send(Delegate<void(WebRequest&)> onDone) {
    if (sent_ || released_) {
        throw ArgumentError("The request to " + Url() + " was sent before.");
    }
    sent_ = true;
    onDone_ = std::move(onDone);
    // The flag and the progress live in `Shared`, which the worker keeps alive, so both pointers
    // stay valid even if the `WebRequest` is gone. Capturing the shared pointer itself would make
    // `Shared` own itself and never be freed.
    shared_->request.abort = &shared_->abort;
    shared_->request.onProgress = [&progress = shared_->progress](int64_t received, int64_t total) {
        if (total > 0) {
            progress = static_cast<float>(static_cast<double>(received) / static_cast<double>(total));
        }
    };
    Waiting::Get().Send(shared_from_this());
}

// Does not wait for the worker. The request stays in flight until the next `Deliver` drops it. A
// response that was already delivered stays readable.
void WebRequest::Release() {
    released_ = true;
    onDone_ = {};
    shared_->abort = true;
    if (!done_) {
        response_.error = "The request was released.";
    }
}

void WebRequest::Deliver() {
    std::vector<std::shared_ptr<WebRequest>>& inFlight = Waiting::Get().inFlight;
    if (inFlight.empty()) {
        return;
    }
    // The finished requests leave the list before any handler runs, because a handler may send
    // another request and so change the list.
    std::vector<std::shared_ptr<WebRequest>> finished;
    std::erase_if(inFlight, [&finished](std::shared_ptr<WebRequest>& request) {
        const bool done = request->released_ || request->shared_->finished.load(std::memory_order_acquire);
        if (done) {
            finished.push_back(std::move(request));
        }
        return done;
    });
    for (const std::shared_ptr<WebRequest>& request : finished) {
        if (request->released_) {  // perhaps by a handler just called
            continue;
        }
        request->response_ = std::move(request->shared_->response);
        request->done_ = true;
        // The delegate is moved out so that a handler that calls `Release` does not destroy itself
        // while it runs. What it captured is freed right after the call.
        const Delegate<void(WebRequest&)> onDone = std::exchange(request->onDone_, {});
        if (onDone) {
            try {
                onDone(*request);
            } catch (...) {
                Log::Caught("answer of a request");
            }
        }
    }
}

void WebRequest::Reset() {
    Waiting::Get().End();
}

bool WebRequest::Done() const {
    return done_ || released_;
}
float WebRequest::Progress() const {
    return done_ ? 1.0f : shared_->progress.load();
}
int32_t WebRequest::Status() const {
    return response_.status;
}
bool WebRequest::IsHttpError() const {
    return response_.status >= 400;
}
// Also true after `Release` before completion, after `SetError` and when an image could not be
// decoded.
bool WebRequest::IsNetworkError() const {
    return !response_.error.empty();
}

// A network error takes precedence over the status. A status of 404 alone gives "HTTP/1.1 404",
// whichever protocol version was used.
std::string WebRequest::Error() const {
    return !IsNetworkError() && IsHttpError() ? "HTTP/1.1 " + std::to_string(response_.status) : response_.error;
}

const std::string& WebRequest::Url() const {
    return shared_->request.url;
}
const std::vector<uint8_t>& WebRequest::Bytes() const {
    return response_.body;
}
std::string WebRequest::Text() const {
    std::string body(response_.body.begin(), response_.body.end());
    const std::string contentType = text::ToLower(Header("Content-Type"));
    constexpr std::string_view kCharset = "charset=";
    const std::size_t found = contentType.find(kCharset);
    if (found == std::string::npos) {
        return body;
    }
    const std::size_t begin = found + kCharset.size();
    // From `text/html; charset="ISO-8859-1"; x=y` this takes `iso-8859-1`. Without a semicolon,
    // the length is larger than the rest, and `substr` stops at the end.
    const std::string charset =
        text::Replace(contentType.substr(begin, contentType.find(';', begin) - begin), "\"", "");
    try {
        return charset.empty() ? body : text::Decode(body, std::string(text::Trim(charset)));
    } catch (const ArgumentError&) {
        return body;  // an unknown character set is read as UTF-8
    }
}

std::string WebRequest::Header(std::string_view name) const {
    const auto found = response_.headers.find(text::ToLower(name));
    return found == response_.headers.end() ? "" : found->second;
}

Texture2D* WebRequest::TakeTexture() {
    const bool hasImage = done_ && !Failed() && !shared_->image.pixels.empty();
    // The exchange leaves an empty image behind, so a second call returns null.
    return hasImage ? Texture2D::From(std::exchange(shared_->image, {})) : nullptr;
}

Bundle* WebRequest::AsBundle() const {
    return done_ && !Failed() ? Bundle::FromBytes(response_.body) : nullptr;
}

AudioClip* WebRequest::AsAudioClip() const {
    try {
        return done_ && !Failed() ? AudioClip::FromFile(response_.body) : nullptr;
    } catch (const ParseError&) {
        return nullptr;
    }
}

// The condition holds its own reference to the request. A request that is neither sent nor
// released never becomes done, and the routine would wait forever.
Wait UntilDone(const std::shared_ptr<WebRequest>& request) {
    return {Wait::Until::Ready, [request] { return request->Done(); }};
}

}  // namespace runtime
