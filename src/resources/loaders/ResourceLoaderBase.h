#pragma once

#include <string>

#include "resources/loaders/ResourceToken.h"
#include "runtime/math/Rotation.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class RuvoStream;

/// Base of the readers of the token-stream format. It reads tokens and passes each to _Parse until the end token
/// arrives, in one call or spread over frames. The typed resources own their loaders and drive them.
class ResourceLoaderBase : public ResourceToken {
public:
    /// The stream is not owned and must stay valid until parsing has ended.
    ResourceLoaderBase(std::string resourceName, RuvoStream* stream);
    void Destroy() override;

    /// Parses until `timeOut` seconds of real time after `lastFrameTime`. Returns true when the loader has finished or
    /// has become invalid, and false when it must be called again. An exception leaves the loader invalid.
    bool ProceedParsing(double lastFrameTime, float timeOut);
    bool IsVaild() const { return m_bIsVaild; }
    bool IsFinifshed() const { return m_bParseFinished; }
    /// Whether the whole section was read without an error.
    bool IsComplete() const { return m_bParseFinished && m_bIsVaild; }

protected:
    virtual int32_t EndToken() const = 0;
    /// Whether the loader ignores the time budget.
    virtual bool ParseAtOnce() const = 0;
    virtual void OnSetResourceVersion() {}
    /// Reads the next token.
    virtual int32_t _LoadFlag();
    virtual void _Parse(int32_t /*token*/) {}
    /// Throws ApplicationError.
    virtual void SendEOFError();
    virtual void ParseFinish() { m_bParseFinished = true; }

    /// Logs the error and makes the loader invalid.
    void Fail(const std::string& message);
    void FailOnUnknownToken(int32_t token);

    runtime::Vec3 ReadVector();
    runtime::Vec2 ReadVector2();
    /// Reads a rotation that is stored as three floats.
    runtime::Quat ReadQuat();

    int32_t m_version = 0;
    std::string m_sResourceName;
    RuvoStream* m_stream;
    double m_fLastTime = 0;
    float m_fTimeout = 0;
    bool m_bIsVaild = true;
    bool m_bParseFinished = false;
    /// A parse step sets it to receive the same token again in the next pass, which may be in a later frame.
    bool m_bParsePause = false;

private:
    void ParseTokens();

    int32_t m_token = 0;  // The token that was dispatched last.
};

}  // namespace LightQz
