#pragma once
#include "core/engine.h"

class ILoader;
namespace engine {
class Image;
class MeshView;
class Picture;
class RawImage;
class Texture;
}

// Shows somebody's picture as soon as it has come. When there is none it shows its own. On what, a kind of it knows.
class PictureUpdater : public Component {
public:
    // The last one counts, also when an earlier one brings its picture later.
    void SetImageFromLoader(std::shared_ptr<ILoader> loader);
    void OnDestroyed() override { StopWaiting(); }

protected:
    virtual void Show(std::shared_ptr<engine::Texture> texture) = 0;
    virtual void ShowDefault() = 0;

private:
    void OnLoaded(bool hasCome, ILoader*);
    void StopWaiting();
    std::shared_ptr<ILoader> _imageLoader;
};

// In the interface.
class ImageUpdater : public PictureUpdater {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { ShowDefault(); }
    void SetImage(const std::shared_ptr<engine::Texture>& texture);

    Ref<engine::Image> MyImage;

    // Without it the last picture stays.
    std::shared_ptr<engine::Picture> DefaultSprite;

protected:
    void Show(std::shared_ptr<engine::Texture> texture) override { SetImage(texture); }
    void ShowDefault() override;
};

// On a mesh, which has a picture from the beginning.
class MeshTextureUpdater : public PictureUpdater {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void SetTexture(std::shared_ptr<engine::Texture> texture);

    Ref<engine::MeshView> MyTex;

protected:
    void Show(std::shared_ptr<engine::Texture> texture) override { SetTexture(std::move(texture)); }
    void ShowDefault() override { SetTexture(_defaultTexture); }

private:
    std::shared_ptr<engine::Texture> _defaultTexture;
};

// Loads a picture only when its screen opens, and lets it go with the screen.
class LoadImageFromBytes : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    Ref<engine::RawImage> MainImage;

    // Such as "Pictures/World/MendedWell".
    std::string ResourceLocation;
};
