#pragma once

#include <cstdint>
#include <vector>

#include "runtime/scene/Component.h"
#include "runtime/scene/Routine.h"
#include "script/callbacks/CallbackId.h"

namespace luaBridge {

/// What a script asks of a screenshot.
struct CaptureRequest {
    using Ints = std::vector<int32_t>;

    /// The addresses of the UI texture that shows the image, and of the sprite that frames it.
    Ints uiTextureFatherIds, uiTextureComIds;
    CallbackId callBackID;
    // Each of the remaining lists has one entry for each watermark.
    /// The find ids of two textures: the colours, and a mask whose red is the opacity. Their top left corners are used.
    Ints watermarkRGBIdList, watermarkAlphaIdList;
    Ints watermarkWidthList, watermarkHeightList;
    /// The distance in pixels from a corner: 1 is top left, 2 bottom left, 3 top right and 4 bottom right. Any other
    /// anchor type repeats the previous position.
    Ints watermarkXList, watermarkYList, watermarkAnchorTypes;
};

/// Takes a screenshot at the end of the frame, stamps watermarks on it, shows it in the UI and keeps it for saving.
/// `ScreenCaptureMgr` puts it on the application's root node.
class ScreenCaptureView : public runtime::Behaviour {
public:
    /// Queues the finished event when the image is shown. An invalid request is logged and gives no event.
    void StartCapture(CaptureRequest request);
    /// Writes the last capture, if there is one, into the photo folder and notifies the phone's album.
    void SaveFile() const;
    static void Describe(runtime::TypeInfo<ScreenCaptureView>& type);

private:
    runtime::Steps GetCapture(CaptureRequest request);
    void CreateCapture(const CaptureRequest& request);

    /// The last capture as a JPEG file.
    std::vector<uint8_t> curPhotoInfos;
};

/// The entry points of the screenshot bridge.
class ScreenCaptureMgr {
public:
    /// Does nothing unless a node is tagged "Game".
    static void ExecuteCapture(CaptureRequest request);
    static void DestroyCaptureView();
    static void SaveFile();

private:
    static inline runtime::Ref<ScreenCaptureView> captureView;
};

}  // namespace luaBridge
