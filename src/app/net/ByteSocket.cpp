#include "app/net/ByteSocket.h"

#include <algorithm>
#include <system_error>
#include <utility>

#include "app/net/CSMessagePool.h"
#include "app/net/Frames.h"
#include "app/net/MessageManager.h"
#include "app/net/Messages.h"
#include "app/net/PoolMessageManage.h"
#include "app/net/SocketUtils.h"
#include "app/net/TcpConnection.h"
#include "kernel/app/EventMgr.h"
#include "kernel/parallel/WorkerThread.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Device.h"

namespace ZUroz {
namespace {

/// The arrival of this message lifts the whitelist.
constexpr int16_t kClearWhitelistId = static_cast<int16_t>(64429);
/// How often a receive thread checks whether it may go on while it is held back.
constexpr int kHoldMilliseconds = 2;

void RaiseSocketEvent(std::string_view name, const runtime::Value& argument) {
    if (EventMgr::Inst == nullptr) {
        throw runtime::NullReferenceError("The event bus does not exist!");
    }
    EventMgr::Inst->RaiseEvent(name, argument);
}

}  // namespace

/// The work of a receive thread on one connected socket. Unread bytes and partial frames end with it, so nothing of a
/// lost connection reaches the next one.
class ByteSocket::Receiver {
public:
    Receiver(ByteSocket& owner, std::shared_ptr<TcpConnection> socket) : owner(owner), socket(std::move(socket)) {}

    /// Returns when the socket is closed. Throws when the connection or its framing fails.
    void Run() {
        std::vector<uint8_t> block(64 * 1024);
        while (socket->Connected()) {
            if (IsWaitingForSchema()) {
                socket->Pause(kHoldMilliseconds);
            } else if (const std::optional<int16_t> id = frames.Next(frame)) {
                while (socket->Connected() && !ReadPackage(*id)) {
                    socket->Pause(kHoldMilliseconds);
                }
            } else {
                frames.Append(std::span(block).first(socket->Receive(block)));
            }
        }
    }

private:
    /// The frames after a schema must not be decoded with the one before it.
    bool IsWaitingForSchema() {
        if (!schemaMessage.expired()) {
            return true;
        }
        const bool waiting = isMsgProtoCome && !MessageManager::isInited;
        if (waiting && schemaDropped) {
            socket->CheckPeer();  // this wait may never end, but a hang-up must still be reported
        }
        return waiting;
    }

    /// Decodes the frame. Returns false if the pools have no room for it yet.
    bool ReadPackage(int16_t id) {
        const std::lock_guard lock(SocketUtils::poolLock);
        if (SocketUtils::poolData.IsFull()) {
            return false;
        }
        std::optional<std::vector<int32_t>>& whitelist = owner.unigoreMsg;
        if (id == kClearWhitelistId) {
            whitelist.reset();
        } else if (id == SM_MessageVersion::ID) {
            isMsgProtoCome = true;
            schemaDropped = true;  // until it is queued
        }
        if (whitelist && std::ranges::find(*whitelist, id) == whitelist->end()) {
            runtime::Log::Warning("主动忽略协议，id:" + std::to_string(id));
        } else {
            Decode(id);
        }
        return true;
    }

    void Decode(int16_t id) {
        const bool hasBody = frame.Remaining() > 0;
        try {
            if (!CSMessagePool::Inst().IsCSMessage(id)) {
                SocketUtils::poolData.source = socket->id;
                PoolMessageManage::read(frame, id);
            } else if (auto message = CSMessagePool::Inst().Receive(id, frame, socket->id);
                       id == SM_MessageVersion::ID) {
                schemaMessage = message;
                schemaDropped = false;
            }
        } catch (const std::exception& error) {
            runtime::Log::Error("消息解析过程中出现问题，消息id为:" + std::to_string(id) + "错误细节为" + error.what());
            if (id == SM_MessageVersion::ID && hasBody) {
                socket->Close();  // The scripts would wait for the schema for ever.
            }
        }
    }

    ByteSocket& owner;
    const std::shared_ptr<TcpConnection> socket;
    FrameReader frames{isMessageCompress};
    RuvoStreamQuick frame{false, isMessageCompress};
    std::weak_ptr<CSMessage> schemaMessage;  // expires when the main thread has handled it
    bool schemaDropped = false;              // the last schema frame did not reach the main thread
};

ByteSocket::~ByteSocket() {
    F_Close(false);
}

void ByteSocket::F_Connect(std::string_view pIp, int32_t pPort) {
    if (pIp.empty()) {
        return;
    }
    if (m_socket != nullptr) {
        if (m_socket->Connected()) {
            m_isAnnounced = false;
        }
        return;
    }
    if (!MessageManager::isInited) {
        isMsgProtoCome = false;  // the last connection brought no usable schema
    }
    try {
        m_socket = std::make_shared<TcpConnection>(std::string(pIp), pPort);
        m_state = State::Connecting;
        isCreateThread = true;
        m_isAnnounced = false;
        m_isError = false;  // the error of the last connection must not close this one
        ReceiveThread = std::thread(&ByteSocket::ReveiveSorket, this, m_socket);
    } catch (const SocketException& error) {
        runtime::Log::Error(error.what());
        RecordError(error.code);
    } catch (const std::system_error& error) {
        runtime::Log::Error(error.what());
        RecordError(SocketError::NetworkUnreachable);
    }
}

uint32_t ByteSocket::SocketId() const {
    return m_socket != nullptr ? m_socket->id : 0;
}

void ByteSocket::RecordError(SocketError code) {
    m_errorMsg = code;
    m_isError = true;
}

void ByteSocket::ReveiveSorket(const std::shared_ptr<TcpConnection>& socket) {
    LightQz::SetCurrentThreadPriority(LightQz::ThreadPriority::Highest);
    try {
        if (socket->WaitUntilConnected()) {
            m_state = State::Connected;
            isCreateThread = false;
            Receiver(*this, socket).Run();
        }
    } catch (const SocketException& error) {
        runtime::Log::Error(error.what());
        m_errorMsg = error.code;
    } catch (const std::exception& error) {
        runtime::Log::Error(error.what());
    }
    socket->Close();
    isCreateThread = false;
    m_state = IsConnected() ? State::Lost : State::Refused;
}

bool ByteSocket::F_ConnectState() {
    return m_socket != nullptr && (isCreateThread = m_socket->Connected());
}

bool ByteSocket::F_Send(int32_t proId) {
    if (m_socket == nullptr) {
        runtime::Log::Information("发送协议失败，设置error标志位，以便抛出socketerror事件");
        RecordError(SocketError::NetworkUnreachable);
        return false;
    }
    if (!m_socket->Connected()) {
        return false;  // It is still connecting, or its loss is about to be reported.
    }
    if (runtime::Device::Current().reachability == 0) {
        runtime::Log::Information("net work unreachable");
        F_Close(true);
        return false;
    }
    m_socket->Send(MakeFrame(proId, SocketUtils::WriteProtoStreamBuffer.GetBuffer(), isMessageCompress).GetBuffer());
    return true;
}

void ByteSocket::F_Close(bool isEvt) {
    if (m_socket == nullptr) {
        return;
    }
    m_socket->Close();
    if (ReceiveThread.joinable()) {
        ReceiveThread.join();
    }
    setReadMsg({});  // The whitelist could keep the schema of the next connection out.
    m_socket = nullptr;
    m_state = State::Closed;
    isCreateThread = false;
    m_isError = isEvt;
}

void ByteSocket::setReadMsg(std::optional<std::vector<int32_t>> msg) {
    const std::lock_guard lock(SocketUtils::poolLock);
    unigoreMsg.swap(msg);
}

void ByteSocket::RaiseConnectEvent() {
    if (IsConnected() && !std::exchange(m_isAnnounced, true)) {
        RaiseSocketEvent(isMainSocket ? eGlobalEvent::SocketConnect : eGlobalEvent::CrossServerConnect, {});
    }
}

void ByteSocket::RaiseErrorEvent() {
    if (!std::exchange(m_isError, false)) {
        return;
    }
    F_Close(false);
    runtime::Log::Information("SocketError m_errorMsg=" + SocketErrorName(m_errorMsg));
    RaiseSocketEvent(isMainSocket ? eGlobalEvent::SocketError : eGlobalEvent::CrossServerConnectError,
                     static_cast<int32_t>(m_errorMsg));
}

}  // namespace ZUroz
