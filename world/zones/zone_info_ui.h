#pragma once
#include "core/engine.h"
#include "world/tiles/world_data_util.h"

class ChapterNode;
class WorldManager;
struct ChapterPOI;
namespace engine {
class Image;
class Label;
class Picture;
}

// A sign over the land of a chapter that is still under fog: its number, name and picture. It keeps its size on the
// screen, and swells when somebody asks for that land.
class ZoneInfoUI : public Component {
public:
    // The latest one.
    static inline constinit Global<Ref<ZoneInfoUI>> instance;

    // The object that is put in place, and the one that grows and shrinks with the camera's zoom.
    Ref<SceneObject> WorldUIObject, ScalePanel;

    Ref<engine::Label> DescText, ChapterText, UnlockText;
    Ref<engine::Image> Icon;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void Init(const TilePtr& tile, Vector3 pos);

    // For one of the chapter's places.
    void InitPOI(const TilePtr& tile, Vector3 pos, const ChapterPOI& poi);

    void Close();

private:
    void Show(const TilePtr& tile, Vector3 pos, const std::string& descTerm,
              const std::shared_ptr<engine::Picture>& icon);
    void HUDChanged();
    void ChapterPressed(int chapter);
    void ChapterUnlocked(int chapter);
    void onMenuPopped(const std::string& menuName);
    void setUnlockText();
    void FadeUnlockText(float from, float to);
    TilePtr _tile;

    // It swells just now.
    bool _pressed = false;
};
