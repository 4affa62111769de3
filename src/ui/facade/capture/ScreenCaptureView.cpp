#include "ui/facade/capture/ScreenCaptureView.h"

#include <algorithm>
#include <cmath>

#include "host/config/BuildConfig.h"
#include "host/platform/PhoneInterface.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/FileUtils.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {

using namespace runtime;

namespace {

/// The phone's photo folder. Here it lies below the writable folder.
constexpr const char* kPhotoFolder = "/storage/emulated/0/DCIM/TavPhotos";
constexpr int32_t kFramePadding = 16;

/// Reads the safe area of the screen, without its last row and column.
Image ReadSafeArea(int32_t x, int32_t y, Rect area) {
    Image image = GraphicsDevice::Current().Read(nullptr, x, y, std::min(ToInt(area.width) - 1, Screen::Width() - x),
                                                 std::min(ToInt(area.height) - 1, Screen::Height() - y));
    // Blending leaves arbitrary alpha values on the screen.
    for (std::size_t alpha = 3; alpha < image.pixels.size(); alpha += 4) {
        image.pixels[alpha] = 255;
    }
    return image;
}

const Texture2D& WatermarkTexture(int32_t findId, int32_t width, int32_t height) {
    const auto* texture = dynamic_cast<const Texture2D*>(UIResFacade::GetTextureByFindId(findId));
    if (texture == nullptr || texture->Width() < width || texture->Height() < height) {
        throw ArgumentError("The watermark texture " + std::to_string(findId) + " is missing or too small.");
    }
    return *texture;
}

void BlendPixel(uint8_t* pixel, Color color) {
    for (const float channel : {color.r, color.g, color.b, color.a}) {
        const float blended = channel * 255 * color.a + static_cast<float>(*pixel) * (1 - color.a);
        *pixel++ = static_cast<uint8_t>(std::clamp(RoundToInt(blended), 0, 255));
    }
}

/// `x` and `y` are the position of a first watermark that has no corner.
void StampWatermarks(Image& image, const CaptureRequest& request, int64_t x, int64_t y) {
    for (const auto* list : {&request.watermarkAlphaIdList, &request.watermarkWidthList, &request.watermarkHeightList,
                             &request.watermarkXList, &request.watermarkYList, &request.watermarkAnchorTypes}) {
        if (list->size() < request.watermarkRGBIdList.size()) {
            throw ArgumentError("A list of watermark settings is too short.");
        }
    }
    for (std::size_t i = 0; i < request.watermarkRGBIdList.size(); ++i) {
        const int32_t width = request.watermarkWidthList[i], height = request.watermarkHeightList[i];
        const int64_t lastX = int64_t{image.width} - width, lastY = int64_t{image.height} - height;
        if (const int32_t corner = request.watermarkAnchorTypes[i]; corner >= 1 && corner <= 4) {
            x = corner <= 2 ? request.watermarkXList[i] : lastX - request.watermarkXList[i];
            y = corner % 2 == 0 ? request.watermarkYList[i] : lastY - request.watermarkYList[i];
        }
        if (width < 0 || height < 0 || x < 0 || y < 0 || x > lastX || y > lastY) {
            throw ArgumentError("The watermark " + std::to_string(i) + " lies outside the screenshot.");
        }
        const Texture2D& colors = WatermarkTexture(request.watermarkRGBIdList[i], width, height);
        const Texture2D& mask = WatermarkTexture(request.watermarkAlphaIdList[i], width, height);
        for (int32_t row = 0; row < height; ++row) {
            for (int32_t column = 0; column < width; ++column) {
                Color color = colors.Pixel(column, colors.Height() - height + row);
                color.a = mask.Pixel(column, mask.Height() - height + row).r;
                BlendPixel(image.At(static_cast<int32_t>(x) + column, static_cast<int32_t>(y) + row), color);
            }
        }
    }
}

/// Returns null if the address is stale or names another kind of widget.
template <class Widget>
Widget* DisplayWidget(const CaptureRequest& request, std::size_t index) {
    if (index >= request.uiTextureFatherIds.size() || index >= request.uiTextureComIds.size()) {
        throw ArgumentError("A screenshot needs the addresses of a texture and of its frame.");
    }
    ZUroz::TemplateBinder* binder = UIResFacade::GetBinderByFindId(request.uiTextureFatherIds[index]);
    return binder != nullptr ? dynamic_cast<Widget*>(binder->GetComponent(request.uiTextureComIds[index])) : nullptr;
}

}  // namespace

void ScreenCaptureView::StartCapture(CaptureRequest request) {
    StartRoutine(this, GetCapture(std::move(request)));
}

Steps ScreenCaptureView::GetCapture(CaptureRequest request) {
    co_yield EndOfFrame();
    CreateCapture(request);
}

void ScreenCaptureView::CreateCapture(const CaptureRequest& request) {
    const Rect area = ZUroz::SafeAreaUtils::Get();
    const int32_t x = ToInt(std::ceil(area.x)), y = ToInt(std::ceil(area.y));
    Image image = ReadSafeArea(x, y, area);
    StampWatermarks(image, request, x, y);
    curPhotoInfos = EncodeJpeg(image);

    auto* display = DisplayWidget<LightQz::UITexture>(request, 0);
    auto* frame = DisplayWidget<LightQz::UISprite>(request, 1);
    if (display != nullptr) {
        display->SetMainTexture(Texture2D::From(image));
        const float aspect = static_cast<float>(image.width) / static_cast<float>(image.height);
        display->Setwidth(RoundToInt(aspect * static_cast<float>(display->height())));
        if (frame != nullptr) {
            frame->Setwidth(ToInt(double{kFramePadding} + display->width()));
        }
    }
    CallBackManager::CallOnFinished(request.callBackID);
}

void ScreenCaptureView::SaveFile() const {
    if (curPhotoInfos.empty()) {
        return;
    }
    // The content is JPEG, whatever the extension says.
    const std::string fileName = "TavScreenshot_" + FormatLocalTime("yyyyMdHms") + ".png";
    const std::string folder = ZUroz::BuildConfig::GetWritePath() + kPhotoFolder;
    Log::Information("Native Call Android SavePictureFile Path : " + folder + "/" + fileName);
    if (ZUroz::FileUtils::CreateFile(folder + "/", fileName, curPhotoInfos)) {
        Log::Information("Native Call Android SavePictureFile Start One");
        ZUroz::PhoneInterface::CallStaticParm("SavePictureFile", folder);
    }
}

void ScreenCaptureView::Describe(TypeInfo<ScreenCaptureView>& type) {
    type.Name("ZUroz.UI.ScreenCaptureView").Base<Behaviour>();
}

void ScreenCaptureMgr::ExecuteCapture(CaptureRequest request) {
    if (Node* game = Node::FindByTag("Game")) {
        captureView = game->GetOrAdd<ScreenCaptureView>();
        captureView->StartCapture(std::move(request));
    }
}

void ScreenCaptureMgr::DestroyCaptureView() {
    Destroy(captureView.Get());
}

void ScreenCaptureMgr::SaveFile() {
    if (captureView) {
        captureView->SaveFile();
    }
}

}  // namespace luaBridge
