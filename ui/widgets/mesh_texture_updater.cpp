/*
 * Puts a loader's picture on MyTex, at once if it is loaded, otherwise when the loader reports it.
 * Without a loader the picture from creation returns. A failed load leaves what is shown.
 */
#include "ui/mesh_texture_updater.h"
#include "app/player/picture_loader.h"
#include "engine/render/mesh.h"

static const Register<MeshTextureUpdater> registered("MeshTextureUpdater");

void MeshTextureUpdater::Describe(Fields& fields) { fields("MyTex", MyTex); }

void MeshTextureUpdater::OnCreated() {
    if (MyTex) _defaultTexture = MyTex->Image;
}

void MeshTextureUpdater::SetImageFromLoader(std::shared_ptr<ILoader> loader) {
    // The earlier loader is let go first, or its late picture could replace the newer one.
    StopWaiting();
    if (!loader) return SetTexture(_defaultTexture);
    if (auto texture = loader->LoadedObject()) return SetTexture(texture);
    _imageLoader = loader;
    // Registered before loading starts, so that a loader that is done at once is heard.
    loader->LoadCompletedEvent.Register(this, &MeshTextureUpdater::OnLoaded);
    loader->LoadObject();
}

void MeshTextureUpdater::OnLoaded(bool hasCome, ILoader*) {
    // Taken before StopWaiting, which empties _imageLoader.
    auto texture = _imageLoader->LoadedObject();
    StopWaiting();
    if (hasCome && texture) SetTexture(texture);
}

void MeshTextureUpdater::StopWaiting() {
    if (auto loader = std::exchange(_imageLoader, nullptr))
        loader->LoadCompletedEvent.UnRegister(this, &MeshTextureUpdater::OnLoaded);
}

void MeshTextureUpdater::SetTexture(std::shared_ptr<engine::Texture> texture) {
    if (MyTex) MyTex->Image = std::move(texture);
}
