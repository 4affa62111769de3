#pragma once

#include "sample/servers/HttpServer.h"

/// The HTTP server for tests of everything that loads from the network.
using TestServer = sample::HttpServer;
