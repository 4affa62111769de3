/*
 * Loads a new catalogue file in three stages, so that the slow parsing stays off the calling
 * thread. Read asks the resource service for the file, and its callback wraps the stream in a
 * separate resource and queues the worker. Run inflates and parses there, and Use then puts the
 * result in place of the old catalogue. An error in the first two stages is kept as text and
 * thrown by Use.
 */
#include "resources/update/NewCatalogue.h"

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

std::shared_ptr<NewCatalogue> NewCatalogue::Read(const std::string& path) {
    const auto catalogue = std::make_shared<NewCatalogue>();
    // The callback shares ownership, so the object lives until the file arrives even if the caller
    // drops it.
    const auto onLoaded = [catalogue](std::shared_ptr<RuvoStream> stream) {
        if (stream == nullptr) {
            catalogue->m_error = "The file of the new catalogue cannot be read.";
            // No worker is queued on this path, so done has to be set here or the caller would
            // wait forever.
            catalogue->done = true;
            return;
        }
        catalogue->TakeFile(std::move(stream));
        Queue(catalogue, eWorkerThreadType::eWorkerLogic);
    };
    const bool accepted = ResourceSingleton::Inst->DownDynamicResource(
        ResInfo::s_writablePath + "/bytes/resinfo_temp.bytes", path, false, onLoaded, 0, true);
    return accepted ? catalogue : nullptr;
}

void NewCatalogue::TakeFile(std::shared_ptr<RuvoStream> stream) {
    stream->Seek(0);
    // The catalogue in use keeps its own resource, so nobody else touches this one.
    const auto inUse = ResourceSingleton::Inst->GetResInfoManager()->GetBaseResource();
    m_pack = Resource::Make<ResinfoResource>(inUse->GetResInfo());
    m_pack->SetForceReload(true);
    m_pack->SetSkipCompressOnSetStream(true);  // The worker inflates the bytes.
    m_pack->SetStream(std::move(stream));
}

void NewCatalogue::Run() {
    try {
        if (m_pack->Compress()) {
            m_pack->GetStream()->UncompressFromFunctionNameNew(GlobalConfig::s_CompressFunctionName,
                                                               m_pack->MaxInflatedSize());
            if (m_pack->GetStream()->IsTruncated()) {
                throw runtime::ParseError("The file of the new catalogue has lost its end.");
            }
        }
        m_pack->LoadCustomByParallel({});
    } catch (const std::exception& failure) {
        m_error = failure.what();
    }
}

void NewCatalogue::Use() {
    // This check must come first: m_pack is still null if the file could not be read.
    if (!m_error.empty()) {
        throw runtime::ParseError(m_error);
    }
    if (!m_pack->LoadCustom()) {
        throw runtime::ParseError("The new catalogue cannot be read.");
    }
}

}  // namespace LightQz
