#include "app/net/ByteSocketManager.h"

#include "app/net/ByteSocket.h"
#include "app/net/CSMessagePool.h"
#include "app/net/MessageManager.h"
#include "app/net/PoolMessageManage.h"
#include "app/net/PoolTxtData.h"
#include "app/net/SocketUtils.h"
#include "app/net/UnpackManager.h"
#include "kernel/core/SingletonDeclare.h"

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
    ByteSocket::isMsgProtoCome = false;
    MessageManager::isInited = false;
}

void ByteSocketManager::SingletonUpdate(float /*fTime*/, float /*fDTime*/) {
    for (const std::shared_ptr<ByteSocket>* slot : {&mainSocket, &crossSocket}) {
        // A copy, because Lua may drop the connection from inside its update.
        if (const std::shared_ptr<ByteSocket> socket = *slot) {
            socket->SingletonUpdate();
        }
    }
    UnpackManager::SingletonUpdate();
    UnpackManager::Deliver();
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
