/*
 * Hands what the two connections have decoded to the C++ handlers and to Lua, once per logic
 * frame, and routes connects, sends and closes to the connection that a flag chooses. Decoded data
 * waits in the queue of `CSMessagePool` and in `SocketUtils::poolData`, and both are emptied here.
 * The id of the source socket is checked at delivery, so what a closed connection left behind is
 * dropped. Within a frame losses are noted first, then messages are delivered, then the events are
 * raised, so that Lua learns of a connection before its messages and of a loss after them.
 */
#include "app/net/ByteSocketManager.h"

#include "app/net/ByteSocket.h"
#include "app/net/CSMessagePool.h"
#include "app/net/MessageManager.h"
#include "app/net/Messages.h"
#include "app/net/PoolMessageManage.h"
#include "app/net/PoolTxtData.h"
#include "app/net/SocketUtils.h"
#include "app/net/TcpConnection.h"
#include "app/net/UnpackManager.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Log.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

ByteSocketManager* ByteSocketManager::Inst() {
    CSMessagePool::Inst();  // created first, so that it outlives the threads that the manager ends at exit
    static ByteSocketManager instance;
    return &instance;
}

ByteSocketManager::ByteSocketManager()
    : Singleton(true, LightQz::eGameSingletonDeclare::eByteSocket, LightQz::eGameSingletonDeclare::eByteSocket),
      mainSocket(std::make_shared<ByteSocket>(true)) {}

ByteSocketManager::~ByteSocketManager() {
    UnpackManager::clear();
}

// The connections are closed first, because `F_Close` waits for the receive thread. After that
// neither connection can add to the pools while they are emptied. A new main connection takes the
// old one's place, since the other methods use `mainSocket` without a null check.
void ByteSocketManager::UnInitSingleton() {
    mainSocket->F_Close(false);
    F_Close(false, false, false);
    mainSocket = std::make_shared<ByteSocket>(true);
    UnpackManager::clear();

    while (CSMessagePool::Inst().TakeReceived()) {
    }
    SocketUtils::poolData.Reset();
    ResetWriteProtoStreamBuffer();
    PoolMessageManage::SetjsonData(nullptr);
    PoolTxtData::Inst().SetMessageTxt("");
    // Both flags go back together. If only `isInited` were cleared, the next connection would read
    // no frame, as the schema would seem to have come already.
    ByteSocket::isMsgProtoCome = false;
    MessageManager::isInited = false;
}

// The delivery ---------------------------------------------------------------------------------------------------

void ByteSocketManager::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    // A loss that happens during the delivery waits for the next frame, because its last messages
    // may have arrived after the pools were taken.
    ForBoth(&ByteSocket::NoteLoss);
    HandleClassMessages();
    DeliverPools();
    ForBoth(&ByteSocket::RaiseConnectEvent);
    ForBoth(&ByteSocket::RaiseErrorEvent);
    UnpackManager::SingletonUpdate();
    UnpackManager::Deliver();
}

// Each slot is read only when its turn comes, so a cross-server connection that Lua makes or drops
// during the event of the main one is seen as it then stands.
void ByteSocketManager::ForBoth(void (ByteSocket::*operation)()) {
    for (const std::shared_ptr<ByteSocket>* slot : {&mainSocket, &crossSocket}) {
        // A copy, because Lua may drop the connection from inside its event.
        if (const std::shared_ptr<ByteSocket> socket = *slot) {
            try {
                (*socket.*operation)();
            } catch (...) {
                runtime::Log::Caught("The event of a connection");
            }
        }
    }
}

bool ByteSocketManager::IsOpen(uint32_t socketId) const {
    // A closed connection has the socket id 0, so without this test a source of 0 would match it.
    return socketId != 0 &&
           (socketId == mainSocket->SocketId() || (crossSocket != nullptr && socketId == crossSocket->SocketId()));
}

void ByteSocketManager::HandleClassMessages() {
    CSMessagePool& pool = CSMessagePool::Inst();
    // Messages are taken one at a time, so if a handler closes a connection, the rest of its
    // messages fail the check below.
    while (const std::optional<CSMessagePool::Received> received = pool.TakeReceived()) {
        // The events come after the message is taken, because its connection may have been made just before.
        ForBoth(&ByteSocket::RaiseConnectEvent);
        // A source of 0 names no connection, and such a message is handled even when both are
        // closed.
        if (received->source != 0 && !IsOpen(received->source)) {
            continue;  // The connection has been closed.
        }
        const int16_t id = received->message->getId();
        try {
            pool.F_SendHandler(id, *received->message);
        } catch (...) {
            runtime::Log::Caught("The handler of message " + std::to_string(id));
            // The handler may have closed the connection itself, so it is checked again. This also
            // ensures that the inner `GetSocket` does not return null.
            if (id == SM_MessageVersion::ID && IsOpen(received->source)) {
                // Without the schema the scripts would wait for ever.
                GetSocket(received->source == mainSocket->SocketId())->GetSocket()->Close();
            }
        }
    }
}

void ByteSocketManager::DeliverPools() {
    // The pools are swapped out, so that Lua runs without the lock and may close a connection.
    static CCSocketPoolData batch;
    // The swap below puts this batch into the shared pool, so anything left in it would be
    // delivered again.
    batch.Reset();
    {
        const std::lock_guard lock(SocketUtils::poolLock);
        if (SocketUtils::poolData.Empty()) {
            return;
        }
        std::swap(batch, SocketUtils::poolData);
    }
    ForBoth(&ByteSocket::RaiseConnectEvent);
    // The check follows the connect events, because Lua may close a connection inside one of them.
    batch.KeepMessages([this](uint32_t source) { return IsOpen(source); });
    try {
        if (!batch.Empty()) {
            CsCallLuaMgr::ReceiveSocketMessage(batch.Columns());
        }
    } catch (...) {
        runtime::Log::Caught("ReceiveSocketMessage");
    }
}

void ByteSocketManager::F_Connect(std::string_view pIp, int32_t pPort, bool /*pIslogin*/, bool /*pForceQuit*/,
                                  bool isMainSocket) {
    if (!isMainSocket && crossSocket == nullptr) {
        crossSocket = std::make_shared<ByteSocket>(false);
    }
    GetSocket(isMainSocket)->F_Connect(pIp, pPort);
}

bool ByteSocketManager::F_Send(int32_t proId, bool isMainSocket) {
    return GetSocket(isMainSocket || crossSocket == nullptr)->F_Send(proId);
}

void ByteSocketManager::F_Close(bool isEvt, bool /*isNotPop*/, bool isMainSocket) {
    if (isMainSocket) {
        mainSocket->F_Close(isEvt);
    } else if (crossSocket != nullptr) {
        crossSocket->F_Close(false);
        crossSocket = nullptr;
    }
}

bool ByteSocketManager::F_ConnectState(bool isMainSocket) {
    ByteSocket* socket = GetSocket(isMainSocket);
    return socket != nullptr && socket->F_ConnectState();
}

bool ByteSocketManager::IsConnected(bool isMainSocket) const {
    const ByteSocket* socket = GetSocket(isMainSocket);
    return socket != nullptr && socket->IsConnected();
}

bool ByteSocketManager::IsCreateThread(bool isMainSocket) const {
    const ByteSocket* socket = GetSocket(isMainSocket);
    return socket != nullptr && socket->IsCreateThread();
}

// A cross-server connection that is made later starts without a list, and accepts all ids until
// this is called again.
void ByteSocketManager::setReadMsg(const std::optional<std::vector<int32_t>>& msg) {
    mainSocket->setReadMsg(msg);
    if (crossSocket != nullptr) {
        crossSocket->setReadMsg(msg);
    }
}

void ByteSocketManager::ResetWriteProtoStreamBuffer() {
    SocketUtils::WriteProtoStreamBuffer.Reset();
}

}  // namespace ZUroz
