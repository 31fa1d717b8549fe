#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"

class BlockModel;
class ResourceTrackerModel;
class TileModel;
namespace engine {
class Image;
class Label;
class Picture;
}

// What the level collects beside its goals: one view for each resource.
class ResourceTrackerView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // In the popup form only a resource that was found shows, and stands still.
    void InitFromResourceTracker(ResourceTrackerModel& tracker, bool isPopup);

    Ref<engine::Image> ResourceImage;
    Ref<engine::Label> ResourceText;

private:
    void updateResourceTextFromModel();
    void onCollectResource(TileModel* tile, BlockModel* block, float delay);
    Ref<ResourceTrackerModel> _resourceTracker;
    bool _animateTextOnUpdate = true;
};

class ResourcePanel : public Component {
public:
    void Describe(Fields& fields) override;
    void InitFromResourceTrackers(const std::vector<std::shared_ptr<ResourceTrackerModel>>& trackers);
    std::vector<Ref<ResourceTrackerView>> ResourceTrackerViews;
};

// A kind of resource, for lists.
struct ResourceEntry {
    std::string name;
    ResourceType type = ResourceType::Coins;
    std::shared_ptr<engine::Picture> sprite;
    std::string description;
};
