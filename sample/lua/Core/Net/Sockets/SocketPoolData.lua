-- The client writes the values of the received messages into these lists, from index 0. SocketManager reads them.
SocketPoolData = {poolIntList = {}, poolFloatList = {}, poolStringList = {}, poolUIntList = {}}
