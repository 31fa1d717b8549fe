/*
 * Hands the picture request to SocialLogin and passes the outcome first to LoadCompletedEvent,
 * then to the one callback kept in _pendingCallback.
 */
#include "services/social/social_picture_loader.h"
#include "core/log/log.h"
#include "services/service_manager.h"
#include "services/social/social_login.h"

std::string SocialPictureLoader::ToString() const { return "SocialPictureLoader[Url='" + _url + "']"; }

void SocialPictureLoader::LoadObject(Callback callback) {
    if (_pendingCallback) {
        Log::Warning("SocialPictureLoader", "FOUND ZOMBIE CALLBACK");
        // The earlier caller is told of success only if a picture is held already.
        Answer(bool(_loadedObject));
    }
    _pendingCallback = std::move(callback);
    ServiceManager::SocialLogin().RequestPicture(_url, this,
                                                 [this](bool isSuccess, std::shared_ptr<engine::Texture> picture) {
                                                     if (isSuccess) _loadedObject = std::move(picture);
                                                     DispatchResult(isSuccess);
                                                 });
}

void SocialPictureLoader::DispatchResult(bool isSuccess) {
    _isError = !isSuccess;
    // Whoever hears it may let go of this loader.
    engine::Ref<SocialPictureLoader> self(this);
    LoadCompletedEvent.Invoke(isSuccess, this);
    // After a listener has destroyed the loader, no member may be touched.
    if (self) Answer(isSuccess);
}

void SocialPictureLoader::Answer(bool isSuccess) {
    // The member is emptied before the call, so a callback that starts another load doesn't lose
    // the new one.
    if (auto callback = std::exchange(_pendingCallback, nullptr)) callback(*this, isSuccess);
}
