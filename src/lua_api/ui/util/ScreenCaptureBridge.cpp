#include "lua_api/ui/WidgetBridge.h"
#include "ui/facade/capture/ScreenCaptureView.h"

namespace luaBridge {

namespace {

using IntList = const CaptureRequest::Ints&;

void ExecuteCapture(IntList fatherIds, IntList componentIds, CallbackId callBackId, IntList rgbIds, IntList alphaIds,
                    IntList widths, IntList heights, IntList xs, IntList ys, IntList anchorTypes) {
    ScreenCaptureMgr::ExecuteCapture(
        {fatherIds, componentIds, callBackId, rgbIds, alphaIds, widths, heights, xs, ys, anchorTypes});
}

/// Lets scripts take, show and save screenshots.
const auto kScreenCaptureBridge = WidgetBridge<ScreenCaptureView>("ScreenCaptureBridge")
                                      // Takes a screenshot and shows it. The first two arrays are the addresses of a
                                      // texture and of the sprite that frames it. The callback is called when it is
                                      // shown. The other arrays have one element for each watermark, as
                                      // ScreenCaptureView.h explains.
                                      .Static("ExecuteCapture", &ExecuteCapture)
                                      .Static("DestroyCaptureView", &ScreenCaptureMgr::DestroyCaptureView)
                                      // Stores the last screenshot in the phone's album.
                                      .Static("SaveFile", &ScreenCaptureMgr::SaveFile);

}  // namespace

}  // namespace luaBridge
