#pragma once
#include "app/player/picture_loader.h"
#include "engine/base/owner.h"
#include <functional>
#include <string>

// Brings the picture of somebody from the social network, by the id there.
class SocialPictureLoader : public ILoader, public engine::Owner {
public:
    // Hears whether the picture has come.
    using Callback = std::function<void(SocialPictureLoader& loader, bool isSuccess)>;

    explicit SocialPictureLoader(std::string userId) : _url(std::move(userId)) {}
    std::string ToString() const;

    // The same for the same picture.
    const std::string& LocationKey() const { return _url; }

    std::shared_ptr<engine::Texture> LoadedObject() const override { return _loadedObject; }

    // The last load has failed. What an earlier one brought stays.
    bool IsError() const { return _isError; }

    void LoadObject() override { LoadObject(Callback()); }

    // Whoever still waits for an earlier load is answered first.
    void LoadObject(Callback callback);

    void ReleaseLoadedObject() { _loadedObject = nullptr; }

private:
    void DispatchResult(bool isSuccess);
    void Answer(bool isSuccess);

    const std::string _url;
    std::shared_ptr<engine::Texture> _loadedObject;
    Callback _pendingCallback;
    bool _isError = false;
};
