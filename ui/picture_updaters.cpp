/*
 * Gets a texture from a loader, at once if it is loaded already and otherwise when the loader's
 * event fires, and hands it to the virtual Show of an image or a mesh. At most one loader is
 * waited for: a new request first unregisters from the one before. Apart from that, a small
 * component loads a texture by its path on start and takes it off its image when destroyed.
 */
#include "ui/picture_updaters.h"
#include "app/player/picture_loader.h"
#include "engine/render/mesh.h"
#include "engine/render/picture.h"
#include "engine/ui/image.h"

static const Register<ImageUpdater> imageUpdater("ImageUpdater");
static const Register<MeshTextureUpdater> meshTextureUpdater("MeshTextureUpdater");
static const Register<LoadImageFromBytes> loadImageFromBytes("LoadImageFromBytes");

// ---------------------------------------------------------------------- Waiting

void PictureUpdater::SetImageFromLoader(std::shared_ptr<ILoader> loader) {
    StopWaiting();
    if (!loader) return ShowDefault();
    if (auto texture = loader->LoadedObject()) return Show(texture);
    _imageLoader = loader;
    // Registered before LoadObject, so that a loader which completes within that call is heard as
    // well.
    loader->LoadCompletedEvent.Register(this, &PictureUpdater::OnLoaded);
    loader->LoadObject();
}

void PictureUpdater::OnLoaded(bool hasCome, ILoader*) {
    // Read before StopWaiting, which empties _imageLoader. After a failure what was shown stays;
    // the default doesn't come back.
    auto texture = _imageLoader->LoadedObject();
    StopWaiting();
    if (hasCome && texture) Show(texture);
}

void PictureUpdater::StopWaiting() {
    if (auto loader = std::exchange(_imageLoader, nullptr))
        loader->LoadCompletedEvent.UnRegister(this, &PictureUpdater::OnLoaded);
}

// ---------------------------------------------------------------------- Showing

void ImageUpdater::Describe(Fields& fields) { ENGINE_FIELDS(MyImage, DefaultSprite); }
void ImageUpdater::ShowDefault() {
    if (MyImage && DefaultSprite) MyImage->SetPicture(DefaultSprite);
}
void ImageUpdater::SetImage(const std::shared_ptr<engine::Texture>& texture) {
    if (!MyImage || !texture) return;
    engine::Rect whole{0, 0, float(texture->Width()), float(texture->Height())};
    MyImage->SetPicture(engine::Picture::From(texture, whole, {0, 0}));
}

void MeshTextureUpdater::Describe(Fields& fields) { ENGINE_FIELDS(MyTex); }
void MeshTextureUpdater::OnCreated() {
    // Kept before a request can replace it, since ShowDefault puts this texture back.
    if (MyTex) _defaultTexture = MyTex->Image;
}
void MeshTextureUpdater::SetTexture(std::shared_ptr<engine::Texture> texture) {
    if (MyTex) MyTex->Image = std::move(texture);
}

void LoadImageFromBytes::Describe(Fields& fields) { ENGINE_FIELDS(MainImage, ResourceLocation); }
void LoadImageFromBytes::OnStart() {
    if (MainImage && !ResourceLocation.empty())
        MainImage->Source = engine::Resources->Load<engine::Texture>(ResourceLocation);
}
void LoadImageFromBytes::OnDestroyed() {
    if (MainImage) MainImage->Source = nullptr;
}
