/*
 * Loads a picture once, on construction, and answers later load requests from that.
 */
#include "services/social/local_picture_loader.h"
#include "engine/render/texture.h"
#include "engine/scene/resources.h"

// _imagePath must stay declared before _loadedObject, which loads from the member because the
// parameter is already moved from.
LocalPictureLoader::LocalPictureLoader(std::string imagePath)
    : _imagePath(std::move(imagePath)), _loadedObject(engine::Resources->Load<engine::Texture>(_imagePath)) {}

void LocalPictureLoader::LoadObject(Callback callback) {
    if (callback) callback(*this, true);
    LoadCompletedEvent.Invoke(true, this);
}
