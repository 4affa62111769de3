#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

/// A small HTTP server on 127.0.0.1 for tests of everything that loads from the network. It ends with its object,
/// whatever it is doing.
class TestServer {
public:
    struct Request {
        std::string method;
        std::string path;  // with the query
        std::string version;
        std::map<std::string, std::string> headers;  // names in lower case
        std::string body;
    };
    struct Answer {
        int status = 200;
        std::string body{};
        std::map<std::string, std::string> headers{};
        bool ranges = true;               // cuts the body to the range that was asked for
        bool chunked = false;             // in place of a length
        int delayMilliseconds = 0;        // before the first byte
        int bodyDelayMilliseconds = 0;    // between the headers and the body
        std::size_t pieceSize = 0;        // sends the body in pieces of this size,
        int pieceMilliseconds = 0;        // waiting so long after each
        std::size_t cutAfter = SIZE_MAX;  // closes the connection after so many bytes of the body
    };

    TestServer();
    ~TestServer();

    /// What is not set answers 404.
    void Set(std::string path, Answer answer);
    void Set(std::string path, std::function<Answer(const Request&)> answer);
    std::string Url(std::string_view path) const;
    int Port() const { return port_; }
    std::vector<Request> Requests() const;

private:
    struct Connection {
        int socket = -1;
        std::thread thread;
    };
    void Accept();
    void Serve(int socket);
    bool ReadRequest(int socket, std::string& buffer, Request& request) const;
    bool Send(int socket, const Request& request, const Answer& answer) const;
    bool SendAll(int socket, std::string_view bytes) const;
    bool Wait(int milliseconds) const;  // false when the server ends

    int listener_ = -1;
    int port_ = 0;
    std::atomic<bool> ending_ = false;
    mutable std::mutex mutex_;
    std::map<std::string, std::function<Answer(const Request&)>, std::less<>> answers_;
    std::vector<Request> requests_;
    std::list<Connection> connections_;
    std::thread thread_;
};
