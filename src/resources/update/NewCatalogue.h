#pragma once

#include <memory>
#include <string>

#include "resources/download/WorkerJob.h"

namespace LightQz {

class ResinfoResource;
class RuvoStream;

/// A catalogue file that is about to replace the catalogue in use, after an update or during a deep repair. A worker
/// reads its rows, because there can be hundreds of thousands.
class NewCatalogue : public WorkerJob {
public:
    /// Starts to read the file. `done` is set once `Use` may be called. Returns null if the resource service is busy.
    static std::shared_ptr<NewCatalogue> Read(const std::string& path);
    /// Replaces the rows and tables in use. Throws ParseError if the file cannot be read.
    void Use();

    /// Called by the worker.
    void Run();

private:
    void TakeFile(std::shared_ptr<RuvoStream> stream);

    std::shared_ptr<ResinfoResource> m_pack;
    std::string m_error;
};

}  // namespace LightQz
