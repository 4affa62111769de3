#pragma once

#include <memory>
#include <string>

namespace LightQz {

/// Parses a URL on a logic worker. A download helper runs it before an HTTP request.
class UriProcessor {
public:
    void Start(const std::string& url);
    bool isDone() const;
    // The results, once it is done. Exactly one of them is empty.
    const std::string& error() const;
    const std::string& uri() const;

private:
    struct Job;

    std::shared_ptr<Job> m_job;
};

}  // namespace LightQz
