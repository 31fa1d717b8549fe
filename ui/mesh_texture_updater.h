#pragma once
#include "core/engine.h"

class ILoader;
namespace engine {
class MeshView;
class Texture;
}

// Shows somebody's picture on a mesh. Until it has come, and when there is none, the mesh keeps its own.
class MeshTextureUpdater : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override { StopWaiting(); }

    // The last one counts, also when an earlier one brings its picture later.
    void SetImageFromLoader(std::shared_ptr<ILoader> loader);
    void SetTexture(std::shared_ptr<engine::Texture> texture);

    Ref<engine::MeshView> MyTex;

private:
    void OnLoaded(bool hasCome, ILoader*);
    void StopWaiting();
    std::shared_ptr<engine::Texture> _defaultTexture;
    std::shared_ptr<ILoader> _imageLoader;
};
