#pragma once
#include "app/player/picture_loader.h"

// A picture that ships with the app. It is there from the beginning, so every load succeeds at once.
class LocalPictureLoader : public ILoader {
public:
    explicit LocalPictureLoader(std::string imagePath);
    std::string LocationKey() const override { return _imagePath; }

    // None when there is no such picture, and after its release.
    std::shared_ptr<engine::Texture> LoadedObject() const override { return _loadedObject; }
    bool IsError() const override { return false; }
    using ILoader::LoadObject;
    void LoadObject(Callback callback) override;
    void ReleaseLoadedObject() override { _loadedObject = nullptr; }

private:
    const std::string _imagePath;
    std::shared_ptr<engine::Texture> _loadedObject;
};
