// A download of 200 MB from the loopback interface to disk with its MD5, against libcurl and OpenSSL alone.

#include <arpa/inet.h>
#include <curl/curl.h>
#include <openssl/evp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <thread>

#include "bench/Ratio.h"
#include "resources/download/HttpFileDownload.h"
#include "runtime/platform/Files.h"

namespace {

// The size is 209,715,200 bytes, a whole number of megabytes, so the blocks that `Serve` sends add
// up exactly to the announced length.
constexpr int64_t kMegabyte = 1 << 20, kFileSize = 200 * kMegabyte;
constexpr long kMaxGrowthKilobytes = 8 * 1024;

/// Answers every request with the same body, which it never holds whole, so that it does not count in the memory.
class Origin {
public:
    // The port stays 0, so the system picks a free one. `getsockname` then writes it into
    // `address`, where the URL takes it from. The thread starts last, when the members that it
    // uses are ready.
    Origin() : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        auto* generic = reinterpret_cast<sockaddr*>(&address);
        if (bind(listener_, generic, size) != 0 || listen(listener_, 4) != 0 ||
            getsockname(listener_, generic, &size) != 0) {
            std::abort();
        }
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/file";
        thread_ = std::thread([this] { Serve(); });
    }
    ~Origin() {
        // On Linux this makes the waiting `accept` fail, which ends the loop in `Serve`. Without
        // it `join` would wait forever. The descriptor is closed after the thread has stopped
        // using it.
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }

    std::string url;

private:
    void Serve() const {
        const std::string head =
            "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(kFileSize) + "\r\n\r\n";
        // Clients are served one after another. The `close` in the loop header runs after each
        // response, whether it was complete or not.
        for (int client; (client = accept(listener_, nullptr, nullptr)) >= 0; close(client)) {
            char request[4096];
            // The request's content doesn't matter. `MSG_NOSIGNAL` turns a connection that the
            // client has closed into an error, where a SIGPIPE would end the process.
            bool open = recv(client, request, sizeof request, 0) > 0 &&
                        send(client, head.data(), head.size(), MSG_NOSIGNAL) > 0;
            for (int64_t sent = 0; open && sent < kFileSize; sent += kMegabyte) {
                // The same block goes out 200 times. A short or failed send ends the response
                // early.
                open = send(client, block_.data(), block_.size(), MSG_NOSIGNAL) == kMegabyte;
            }
        }
    }

    const int listener_;
    const std::string block_ = std::string(kMegabyte, 'x');
    std::thread thread_;
};

void DownloadByHand(const std::string& url, const std::string& path) {
    struct Sink {
        std::FILE* file;
        EVP_MD_CTX* digest;
    } sink{std::fopen(path.c_str(), "wb"), EVP_MD_CTX_new()};
    EVP_DigestInit(sink.digest, EVP_md5());
    // libcurl passes 1 as the second argument and the number of bytes as the third. A return value
    // below that number makes the transfer fail, so a full disk ends in the abort below.
    const curl_write_callback write = [](char* bytes, std::size_t, std::size_t size, void* target) {
        EVP_DigestUpdate(static_cast<Sink*>(target)->digest, bytes, size);
        return std::fwrite(bytes, 1, size, static_cast<Sink*>(target)->file);
    };
    CURL* curl = curl_easy_init();
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, write);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &sink);
    if (curl_easy_perform(curl) != CURLE_OK) {
        std::abort();
    }
    curl_easy_cleanup(curl);
    unsigned char digest[EVP_MAX_MD_SIZE];
    EVP_DigestFinal(sink.digest, digest, nullptr);
    EVP_MD_CTX_free(sink.digest);
    // Closing writes out what is still buffered, so this cost belongs to the measured time as
    // well.
    std::fclose(sink.file);
}

long PeakKilobytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
}

}  // namespace

int main() {
    using runtime::Files;
    const Origin origin;
    // The process id keeps runs at the same time from writing to one file.
    const std::string path = std::filesystem::temp_directory_path() / ("bench-download-" + std::to_string(getpid()));
    const auto byHand = [&] {
        DownloadByHand(origin.url, path);
        Files::Delete(path);
    };
    const auto download = [&] {
        LightQz::HttpFileDownload transfer(origin.url, {}, path);
        transfer.Run();
        // A download that failed or stopped early would look fast, so both the digest and the full
        // size are required.
        if (transfer.Digest().empty() || Files::Size(path) != kFileSize) {
            std::abort();
        }
        Files::Delete(path);
    };

    byHand();  // loads the libraries
    // The first download by hand has already raised the peak, so the memory of libcurl and OpenSSL
    // is in this value and not in the growth.
    const long before = PeakKilobytes();
    const bool fast = WithinRatio("200 MB to disk with MD5", 1.3, download, byHand);
    // The peak belongs to the whole process, so the growth covers both sides and the server
    // thread. Holding the file in memory would add about 200 MB and break the limit.
    const long growth = PeakKilobytes() - before;
    std::printf("peak memory grew by %ld KB (at most %ld)\n", growth, kMaxGrowthKilobytes);
    return fast && growth <= kMaxGrowthKilobytes ? 0 : 1;
}
