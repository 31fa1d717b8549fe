#pragma once
#include "app/player/picture_loader.h"
#include "engine/base/owner.h"

// Brings the picture of somebody from the social network, by the id there.
class SocialPictureLoader : public ILoader, public engine::Owner {
public:
    explicit SocialPictureLoader(std::string userId) : _url(std::move(userId)) {}
    std::string ToString() const;
    std::string LocationKey() const override { return _url; }
    std::shared_ptr<engine::Texture> LoadedObject() const override { return _loadedObject; }
    bool IsError() const override { return _isError; }

    // Whoever still waits for an earlier load is answered first.
    using ILoader::LoadObject;
    void LoadObject(Callback callback) override;
    void ReleaseLoadedObject() override { _loadedObject = nullptr; }

private:
    void DispatchResult(bool isSuccess);
    void Answer(bool isSuccess);

    const std::string _url;
    std::shared_ptr<engine::Texture> _loadedObject;
    Callback _pendingCallback;
    bool _isError = false;
};
