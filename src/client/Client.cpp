/*
 * Runs the game or a single test scene, with or without a window, and ends a headless run that
 * cannot start. The constructor checks the package, opens the devices and loads the first scene;
 * Run then repeats a start-up check and a frame until the loop stops or the requested frames have
 * passed. Log lines reach OnLogLine, which notes errors and awaited texts for CheckStartUp and the
 * frame counts to use. The destructor takes everything down, scene before devices.
 */
#include "client/Client.h"

#include <malloc.h>

#include "app/platform/SefraMsgReceiver.h"
#include "app/startup/FirstMeet.h"
#include "app/startup/Game.h"
#include "host/config/BuildConfig.h"
#include "host/util/Global.h"
#include "runtime/bundle/BuiltIn.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Window.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Scene.h"
#include "runtime/sound/AudioSource.h"
#include "runtime/sound/SoundDevice.h"
#include "tools/scenes/EngineTestScene.h"

using namespace runtime;
using LightQz::EngineTestScene;
using ZUroz::Global;

namespace {

constexpr int32_t kWaitLimitSeconds = 60;
/// An X server closes the connection of a client whose icon has 2048 by 2048 pixels.
constexpr int32_t kMaxIconSize = 1024;

void BuildFirstScene(const std::string& testScene) {
    Node* node = Node::Create("Game");
    node->SetTag("Game");
    if (!testScene.empty()) {
        // A test scene takes the place of the game, so none of the game's components are added.
        node->Add(Required(EngineTestScene::FindScene(testScene)));
        return;
    }
    node->Add<ZUroz::Game>();
    node->Add<ZUroz::SefraMsgReceiver>();
    node->Add<AudioSource>();  // Voice messages need it.
}

/// Only a client with a window is heard.
bool HasWindow(const Options& options) {
    return options.openGl && !options.headless;
}

std::string AbsolutePath(const std::string& path) {
    return path.empty() ? "" : std::filesystem::absolute(path).lexically_normal().string();
}

/// Shows the package's icon, if it has one.
void ShowIcon() {
    const std::string file = Files::StreamingFolder() + "/icon.png";
    if (!Files::Exists(file)) {
        return;
    }
    try {
        // A damaged or oversized icon only costs a warning; it must not keep the client from
        // starting.
        Window::SetIcon(DecodeImage(Files::Read(file), kMaxIconSize));
    } catch (const Error& error) {
        Log::Warning("The window has no icon. " + file + ": " + error.what());
    }
}

/// Logins, chats and logs lie in this folder, so it is created for the player's own account only.
void MakeWritableFolder() {
    const std::string& folder = Files::PersistentFolder();
    // This is read before the folder is made, so that a folder which already existed keeps the
    // permissions it has.
    const bool isNew = !Files::FolderExists(folder);
    Files::MakeFolder(folder);
    if (isNew) {
        std::error_code ignored;  // of a file system without permissions
        std::filesystem::permissions(Files::Path(folder), std::filesystem::perms::owner_all, ignored);
    }
}

}  // namespace

// The package is checked before any device is opened, because the destructor does not run when a
// constructor throws.
Client::Client(Options options) : options_(std::move(options)), waitingSince_(Time::Real()) {
    Files::SetFolders(AbsolutePath(options_.data), AbsolutePath(options_.content));
    if (!Files::FolderExists(Files::StreamingFolder())) {
        throw ApplicationError("There is no package in " + Files::StreamingFolder() + "; see --help.");
    }
    if (!Files::Exists(ZUroz::BuildConfig::steramAssetPath()) && !BuiltIn::LoadText("buildconfig.txt")) {
        throw ApplicationError("The package in " + Files::StreamingFolder() + " has no buildconfig.txt.");
    }
    MakeWritableFolder();
    if (options_.openGl) {
        GraphicsDevice::Install(MakeGlDevice({options_.width, options_.height, "Client", !options_.headless}));
    } else {
        // Without a fixed threshold, the C library soon serves images and meshes from the heap, which then fragments.
        // The OpenGL device sets its own.
        mallopt(M_MMAP_THRESHOLD, 128 * 1024);
    }
    if (HasWindow(options_)) {
        SoundDevice::Open();
        ShowIcon();
    }
    Device::Current().keepScreenSize = true;
    // The listener is added before the first scene loads, so errors logged during loading are
    // already noticed.
    Log::Listeners().Add(Bind<&Client::OnLogLine>(this));

    Scene::Register("First", [scene = options_.scene] { BuildFirstScene(scene); });
    Scene::Load("First");
    mainNode_ = Node::FindByTag("Game");
    testScene_ = mainNode_->Get<EngineTestScene>();
    if (!testScene_) {
        DesktopPlugin::StartSdk();
    }
}

Client::~Client() {
    // The listener goes first, so lines logged during the shutdown no longer reach this object.
    Log::Listeners().Remove(Bind<&Client::OnLogLine>(this));
    if (FrameLoop::Running()) {
        LifeCycle::Quit();
    }
    // The main node goes first, so that the scripts and the services shut down while their nodes still exist.
    Destroy(mainNode_.Get());
    FrameLoop::Reset();
    if (HasWindow(options_)) {
        SoundDevice::Close();
    }
    if (options_.openGl) {
        GraphicsDevice::Install(nullptr);
    }
}

void Client::Frame() {
    if (HasLoaded()) {
        ++framesAfterLoading_;
        for (const Options::Click& click : options_.clicks) {
            // The counter rises by one per loaded frame, so a click with a positive frame number
            // matches once. It is reported before the frame runs, which can then react to it.
            if (click.frame == FramesAfter(click.after)) {
                Click(click.x, click.y);
            }
        }
    }
    FrameLoop::Frame();
}

void Client::RunUntil(const std::function<bool()>& done) {
    while (FrameLoop::Running() && !done()) {
        CheckStartUp();
        Frame();
    }
}

void Client::Run() {
    try {
        // Without a positive frame count this condition never holds, and the client runs until the
        // frame loop stops.
        RunUntil([this] { return options_.frames > 0 && FramesAfter(options_.framesAfter) >= options_.frames; });
    } catch (const ApplicationError&) {
        // The picture is stored before the error goes on, so it shows the screen at which the
        // client got stuck.
        StoreShot();
        throw;
    }
    StoreShot();
}

bool Client::HasLoaded() const {
    return testScene_ ? testScene_->HasEngineStarted() : Global::HasEnterSelectServer();
}

std::optional<std::string> Client::FindFailure() const {
    return testScene_ ? testScene_->FindStartUpFailure() : ZUroz::FirstMeet::FindFailure();
}

void Client::CheckStartUp() {
    // In a window the player reads a dialog and answers it.
    if (options_.headless || ZUroz::FirstAlert::Instance == nullptr) {
        if (std::optional<std::string> failure = FindFailure()) {
            if (options_.headless) {
                throw ApplicationError(*failure);
            }
            // The same failure is logged once, but the dialog returns for as long as the failure
            // lasts and no alert is open.
            if (failure != loggedFailure_) {
                Log::Error(*failure);
            }
            if (!testScene_) {
                ZUroz::FirstMeet::ShowFailure(*failure);
            }
            loggedFailure_ = std::move(failure);
        }
    }
    // OnLogLine only stores the error. It is thrown here, outside the logging call in which it was
    // noticed.
    if (options_.headless && startUpError_) {
        throw ApplicationError(*startUpError_);
    }
    // The wait is counted from the construction or from the last awaited line found, so each
    // awaited line gets the full limit.
    if (Time::Real() - waitingSince_ > kWaitLimitSeconds) {
        const std::string limit = " within " + std::to_string(kWaitLimitSeconds) + " s.";
        if (options_.frames > 0 && !HasLoaded()) {
            throw ApplicationError("The loading screen did not end" + limit);
        }
        // marks_ has one entry more than the lines found so far. With two awaited texts and one
        // found it holds two entries, and index 1 names the missing one; with both found it holds
        // three and the limit no longer applies.
        if (marks_.size() <= options_.awaited.size()) {
            throw ApplicationError("The log did not show \"" + options_.awaited[marks_.size() - 1] + "\"" + limit);
        }
    }
}

void Client::OnLogLine(const LogLine& line) {
    // Scripts catch errors in their callbacks themselves, and log the traceback.
    if (!startUpError_ && !HasLoaded() &&
        (line.level == LogLevel::Exception || line.text.find("\nstack traceback:") != std::string::npos)) {
        // Only the first error before loading ends is kept, cut to its first line; a text without
        // a line break is kept whole.
        startUpError_ = "The start-up failed: " + line.text.substr(0, line.text.find('\n'));
    }
    // The texts are awaited in order, and one log line can satisfy only the next of them, even if
    // it contains several.
    const std::size_t next = marks_.size() - 1;
    if (next < options_.awaited.size() && line.text.find(options_.awaited[next]) != std::string::npos) {
        marks_.push_back(framesAfterLoading_);
        waitingSince_ = Time::Real();
    }
}

// Counts frames since a mark. With 120 loaded frames and marks 0 and 100, a count of 1 gives 20,
// while 2 has no mark yet and gives 0.
int64_t Client::FramesAfter(std::size_t count) const {
    return count < marks_.size() ? framesAfterLoading_ - marks_[count] : 0;
}

void Client::StoreShot() const {
    if (!options_.shot.empty()) {
        Files::Write(options_.shot, EncodePng(Screenshot()));
    }
}

Image Client::Screenshot() {
    // A window does not keep an image that it has presented.
    Camera::RenderAll();
    // The overlays follow the cameras, so that they lie on top as on the screen.
    FrameLoop::DrawOverCameras();
    return GraphicsDevice::Current().Read(nullptr, 0, 0, Screen::Width(), Screen::Height());
}

void Client::Click(int32_t x, int32_t y) {
    // Options count y from the top, the input from the bottom: at a height of 720, y 0 becomes 719
    // and y 719 becomes 0.
    Input::ReportMouse({static_cast<float>(x), static_cast<float>(Screen::Height() - 1 - y)});
    Input::ReportKey(Key::Mouse0, true);
    Input::ReportKey(Key::Mouse0, false);
}
