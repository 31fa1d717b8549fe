#pragma once
#include "core/engine.h"
#include "engine/base/routine.h"

namespace engine {
class Camera;
class Texture;
}

// Photos of the game: taken, kept in the folder "screenshots", and shared.
//     auto photo = CameraPhotoUtil::CaptureScreenshot(camera, 600, 800);
//     CameraPhotoUtil::ShareScreenShot(CameraPhotoUtil::SaveScreenShot(*photo, CameraPhotoUtil::Format::PNG, "Lion"));
class CameraPhotoUtil {
public:
    ENGINE_INNER_ENUM(Format, RAW, JPG, PNG)

    // What the camera sees. Without one it is the whole screen, as large as that is.
    static std::shared_ptr<engine::Texture> CaptureScreenshot(const Ref<engine::Camera>& camera, int captureHeight,
                                                              int captureWidth);

    // The path of the next photo. Nobody else gets it, even if the photo is never saved.
    static std::string uniqueFilename(Format format, const std::string& animalName = {});

    // Answers the path at once. The photo is written meanwhile.
    static std::string SaveScreenShot(const engine::Texture& texture, Format format, const std::string& animalName = {},
                                      std::string filename = {});

    // The finished frame.
    static void CaptureAndSave(Format format);

    // Without a title or a message the game says something of its own.
    static void ShareScreenShot(const std::string& photoPath, std::string title = {}, std::string message = {});
};

// Waits for the end of the frame and saves it.
class ScreenshotCoroutine : public Component {
public:
    void SaveScreenshot(CameraPhotoUtil::Format format);

private:
    engine::Routine SaveScreenshotTexture(CameraPhotoUtil::Format format);
};
