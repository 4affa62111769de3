#include "lua_api/ui/WidgetBridge.h"
#include "ui/facade/capture/ScreenCaptureView.h"

namespace luaBridge {

namespace {

using IntList = const CaptureRequest::Ints&;

void ExecuteCapture(IntList fatherIds, IntList componentIds, int32_t callBackId, IntList rgbIds, IntList alphaIds,
                    IntList widths, IntList heights, IntList xs, IntList ys, IntList anchorTypes) {
    ScreenCaptureMgr::ExecuteCapture(
        {fatherIds, componentIds, callBackId, rgbIds, alphaIds, widths, heights, xs, ys, anchorTypes});
}

/// Lets scripts take, show and save screenshots.
const auto kScreenCaptureBridge = WidgetBridge<ScreenCaptureView>("ScreenCaptureBridge")
                                      .Static("ExecuteCapture", &ExecuteCapture)
                                      .Static("DestroyCaptureView", &ScreenCaptureMgr::DestroyCaptureView)
                                      .Static("SaveFile", &ScreenCaptureMgr::SaveFile);

}  // namespace

}  // namespace luaBridge
