/*
 * Takes pictures from a camera or the whole screen, finds a path for each and writes them to the
 * device. CaptureAndSave puts a ScreenshotCoroutine on the game root, which captures the finished
 * frame, passes it to SaveScreenShot and removes itself. Without a game root nothing is taken.
 */
#include "services/plugins/camera_photo_util.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/render/camera.h"
#include "engine/render/photo.h"
#include "services/plugins/native_share.h"
#include <set>

static const Register<ScreenshotCoroutine> registered("ScreenshotCoroutine");

// The paths that photos of this run have got. Their files may still be on the way.
static constinit Global<std::set<std::string>> taken;

std::shared_ptr<engine::Texture> CameraPhotoUtil::CaptureScreenshot(const Ref<engine::Camera>& camera,
                                                                    int captureHeight, int captureWidth) {
    if (!camera) return engine::CaptureFrame();
    // Make wants the width first, the parameters bring the height first: 600, 800 gives a picture
    // 800 wide and 600 high.
    auto picture = engine::RenderTexture::Make(captureWidth, captureHeight);
    auto usual = std::exchange(camera->Target, picture);
    camera->DrawOnce();
    // Without this the camera would go on drawing into the photo.
    camera->Target = usual;
    return picture;
}

std::string CameraPhotoUtil::uniqueFilename(Format format, const std::string& animalName) {
    std::string folder = engine::Files->Persistent() + "/screenshots/",
                ending = "." + engine::ToLower(engine::NameOf(format));
    std::string name = (animalName.empty() ? "critterra" : animalName) + "_photo";
    int number = 0;
    // The count is only a first guess at a free number. If Lion_photo_0.png and Lion_photo_2.png
    // are left, it is 2, which exists, so the loop goes on to 3.
    for (auto& file : engine::Files->List(folder)) number += file.starts_with(name) && file.ends_with(ending);
    // One in the middle may have been deleted.
    for (;; number++) {
        auto path = folder + name + "_" + std::to_string(number) + ending;
        // The insertion fails for a path given out before, so two requests in a row get different
        // numbers though neither file exists yet.
        if (!engine::Files->Exists(path) && taken->insert(path).second) return path;
    }
}

static std::string Encoded(const engine::Texture& texture, CameraPhotoUtil::Format format) {
    if (format == CameraPhotoUtil::Format::PNG) return engine::EncodePng(texture);
    if (format == CameraPhotoUtil::Format::JPG) return engine::EncodeJpeg(texture);
    auto pixels = texture.ReadPixels();
    // RAW is what ReadPixels answers and nothing more, so width and height aren't in the file.
    return {pixels.begin(), pixels.end()};
}

std::string CameraPhotoUtil::SaveScreenShot(const engine::Texture& texture, Format format,
                                            const std::string& animalName, std::string filename) {
    if (filename.empty()) filename = uniqueFilename(format, animalName);
    // The texture is encoded before this call returns, and only the writing goes on later. The
    // callback therefore needs its own copy of the name, but not the texture.
    engine::Files->ReplaceAsync(engine::Nobody, filename, Encoded(texture, format), [filename](bool isWritten) {
        if (!isWritten) Log::Error("CameraPhotoUtil", "The photo {0} can't be written", filename);
    });
    return filename;
}

void CameraPhotoUtil::CaptureAndSave(Format format) {
    if (GameManager->GameRoot) GameManager->GameRoot->Add<ScreenshotCoroutine>()->SaveScreenshot(format);
}

void CameraPhotoUtil::ShareScreenShot(const std::string& photoPath, std::string title, std::string message) {
    if (title.empty()) title = Localizer::Key("photo_share_title");
    if (message.empty()) message = Localizer::Key("photo_share_message");
    // It hears what the player has decided, unless the next photo is shared before.
    static constinit Global<std::unique_ptr<NativeShare>> sharing;
    *sharing = std::make_unique<NativeShare>();
    (*sharing)->Share({title, message, GameConfig::instance().SocialLinksConfig->InviteURL, {photoPath}});
}

void ScreenshotCoroutine::SaveScreenshot(CameraPhotoUtil::Format format) {
    Start(&ScreenshotCoroutine::SaveScreenshotTexture, format);
}

engine::Routine ScreenshotCoroutine::SaveScreenshotTexture(CameraPhotoUtil::Format format) {
    co_await engine::EndOfFrame();
    if (auto picture = engine::CaptureFrame()) CameraPhotoUtil::SaveScreenShot(*picture, format);
    // Each photo adds a component, so it has to go even when no frame could be captured.
    engine::Destroy(this);
}
