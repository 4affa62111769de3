/*
 * Drives the parsing of a token stream. It handles the version and end tokens itself and passes
 * the others to the subclass until the section ends, the loader fails or the time is used up. The
 * position lives in the stream and the members, so the next call continues there.
 */
#include "resources/loaders/ResourceLoaderBase.h"

#include <cmath>
#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "runtime/core/Errors.h"

namespace LightQz {

ResourceLoaderBase::ResourceLoaderBase(std::string resourceName, RuvoStream* stream)
    : m_sResourceName(std::move(resourceName)), m_stream(stream) {}

void ResourceLoaderBase::Destroy() {
    m_stream = nullptr;
}

bool ResourceLoaderBase::ProceedParsing(double lastFrameTime, float timeOut) {
    if (m_bParseFinished || !m_bIsVaild) {
        return true;
    }
    m_fLastTime = lastFrameTime;
    m_fTimeout = timeOut;
    try {
        ParseTokens();
    } catch (...) {
        // Later calls then return at once and do not parse on from an undefined position.
        m_bIsVaild = false;
        throw;
    }
    return m_bParseFinished || !m_bIsVaild;
}

void ResourceLoaderBase::ParseTokens() {
    if (m_stream == nullptr) {
        throw runtime::NullReferenceError("The loader of " + m_sResourceName + " has no stream!");
    }
    do {
        // The pause is used up here, so a step that is still unfinished must set it again.
        if (!std::exchange(m_bParsePause, false)) {
            m_token = _LoadFlag();
        }
        // Tested before the check for remaining bytes, because the end token may be the last thing
        // in the stream.
        if (m_token == EndToken()) {
            ParseFinish();
            return;
        }
        if (m_stream->GetRest() == 0) {
            SendEOFError();
        }
        if (m_token == FLAG_VERSION_TOKEN) {
            m_version = m_stream->ReadInt();
            OnSetResourceVersion();
        } else {
            _Parse(m_token);
        }
    } while (m_bIsVaild && (ParseAtOnce() || GF::RealTimer() - m_fLastTime < m_fTimeout));
}

int32_t ResourceLoaderBase::_LoadFlag() {
    return m_stream->ReadInt();
}

void ResourceLoaderBase::SendEOFError() {
    m_bIsVaild = false;
    throw runtime::ApplicationError("Unexpected end of file");
}

void ResourceLoaderBase::Fail(const std::string& message) {
    LDebug::Error(message);
    m_bIsVaild = false;
}

void ResourceLoaderBase::FailOnUnknownToken(int32_t token) {
    Fail("未知Token" + std::to_string(token) + " 资源" + m_sResourceName);
}

runtime::Vec3 ResourceLoaderBase::ReadVector() {
    return m_stream->ReadVector3();
}

runtime::Vec2 ResourceLoaderBase::ReadVector2() {
    return m_stream->ReadVector2();
}

runtime::Quat ResourceLoaderBase::ReadQuat() {
    const runtime::Vec3 v = ReadVector();  // The quaternion was scaled so that its w is 1.
    // For a unit quaternion the stored vector is (x, y, z) / w, which gives this w. The vector (1,
    // 0, 0) gives w = 0.707 and x = 0.707, a quarter turn about x.
    const float w = 1 / std::sqrt(1 + v.x * v.x + v.y * v.y + v.z * v.z);
    return {v.x * w, v.y * w, v.z * w, w};
}

}  // namespace LightQz
