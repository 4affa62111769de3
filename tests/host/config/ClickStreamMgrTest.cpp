/*
 * Checks how click and error events leave the host: as single requests to the host of the
 * configured area, and as items collected into a batch that is uploaded on demand. The fixture
 * pins the clock, device and plugin answers so whole URLs and bodies can be compared, and a local
 * server records what arrives. Single requests are sent as frames run, so tests wait for them; the
 * batch upload has arrived by the time its call returns.
 */
#include "host/config/ClickStreamMgr.h"

#include <gmock/gmock.h>

#include "host/util/HttpUtils.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

using testing::HasSubstr;
using testing::Not;

class ClickStreamMgrTest : public HostFixture {
protected:
    ClickStreamMgrTest() {
        runtime::Time::SetUtc(1709222709007, 0);  // 2024-02-29 16:05:09.007
        runtime::Device::Current().operatingSystem = "OS";
        // The answer G__P is split at the double underscore into gid G and pid P, which show up in
        // the URLs and batch headers below.
        runtime::Plugin::Set(PhoneInterface::PLUGINPATH, "getGid", [](auto) { return "G__P"; });
        runtime::Plugin::Set(PhoneInterface::PLUGINPATH, "GetIMEI", [](auto) { return "D"; });
        // The device id stays empty until this status is 1, and the expected texts need imei D.
        PhoneInterface::sdkInitStatus = 1;
        BuildConfig::SetAreaType(1);
        server.Set("/batch", TestServer::Answer());
    }

    std::string UploadedBatch() {
        ClickStreamMgr::SendClickStream2BSD(server.Url("/batch"));
        return server.Requests().back().body;
    }

    TestServer server;
    const std::string deviceFields =
        ",gid:G,imei:D,device:desktop,,net:WIFI,serverId:,appVersionStr:1,codeVersion:0,resVersion:0, systemVersion:OS";
};

TEST_F(ClickStreamMgrTest, AnEventGoesToTheHostOfTheAreaEvenWithoutTheBatch) {
    BuildConfig::SetAreaType(2);
    BuildConfig::WEclickStreamHost = server.Url("");
    ClickStreamMgr::SetIsSend2BSD(false);
    ClickStreamMgr::SendClickData(120100);
    FramesUntil([] { return Global::ClientLog.find("http请求错误 url：") != std::string::npos; });  // the 404
    EXPECT_EQ(server.Requests().at(0).path,
              "/click?type=120100&account=&time=1709222709007&plat=europe&sid=&pid=P&gid=G&traceId=D");

    // The event was sent while the batch was off, so turning the batch on afterwards must not
    // bring it back.
    ClickStreamMgr::SetIsSend2BSD(true);
    EXPECT_THAT(UploadedBatch(), Not(HasSubstr("120100")));
}

TEST_F(ClickStreamMgrTest, NothingIsSentWithoutAHostOrInTheDevelopmentNetwork) {
    EXPECT_EQ(BuildConfig::uploadLogUrl, "");
    // The fixture chose area 1, which reads the NA hosts, so setting the WE ones still leaves no
    // target.
    BuildConfig::WEclickStreamHost = BuildConfig::WEerrorReportHost = server.Url("");  // of the other area
    ClickStreamMgr::SendClickData(1);
    ClickStreamMgr::SendErrorDataToBSD("error");
    BuildConfig::NAclickStreamHost = server.Url("");
    BuildConfig::isInnerNet = true;
    ClickStreamMgr::SendClickData(200);

    EXPECT_EQ(game->Get<HttpUtils>(), nullptr);  // the first request would have added it
    // Event 1 had no host but still joined the batch; event 200, from the inner network, did not.
    EXPECT_THAT(UploadedBatch(), AllOf(HasSubstr("{id:1,"), Not(HasSubstr("{id:200,"))));
}

TEST_F(ClickStreamMgrTest, TheBatchHasAHeaderItemsAndALimit) {
    // Zero and the empty text are dropped. Numeric and text items differ in spacing and line
    // breaks, and the upload itself adds the closing item.
    ClickStreamMgr::AppedClickStream(0);
    ClickStreamMgr::AppedClickStream("");
    ClickStreamMgr::AppedClickStream(7);
    ClickStreamMgr::AppedClickStream("text");
    EXPECT_EQ(UploadedBatch(), "IMEI:D\n{\r\nid:tav,account=,pid:P" + deviceFields +
                                   "ids:[{id:7, time:02-29 16:05:09:0070},\r\n{id:text,time:02-29 16:05:09:0070},"
                                   "{id:游戏退出, time:02-29 16:05:09:0070}]\r\n}");

    // These items come to 3,000,000 characters, so the batch must leave some out to stay under the
    // limit.
    for (int i = 0; i < 30; ++i) {
        ClickStreamMgr::AppedClickStream(std::string(100000, 'x'));
    }
    EXPECT_LT(UploadedBatch().size(), 1200000u);
}

TEST_F(ClickStreamMgrTest, AnErrorReportCarriesTheDeviceFields) {
    BuildConfig::NAerrorReportHost = "logs.example";
    EXPECT_EQ(ClickStreamMgr::ErrorReportUrl(), "https://logs.example/tav_usa_client");

    BuildConfig::NAerrorReportHost = server.Url("");
    ClickStreamMgr::SendErrorDataToBSD("what happened");
    FramesUntil([&] { return !server.Requests().empty(); });
    EXPECT_EQ(server.Requests().at(0).body, deviceFields + ",content:what happened");
}

TEST_F(ClickStreamMgrTest, AFailureDoesNotReachTheCaller) {
    BuildConfig::NAclickStreamHost = server.Url("");
    runtime::Destroy(game);  // Requests need it.
    ClickStreamMgr::SendClickData(1);
    EXPECT_TRUE(log.Contains("click stream failed"));
}

}  // namespace
}  // namespace ZUroz
