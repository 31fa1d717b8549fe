#pragma once
#include "core/engine.h"

class CurrentLevel;
namespace engine {
class TextField;
class UIRect;
}

ENGINE_ENUM(LevelSelectType, Select, SelectAndPlay)

// The list of all levels, for developers. A tap makes a level the next one, or plays it at once.
class LevelSelectController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // Makes the list anew.
    void LoadType(int type);

    // Shows the levels whose names contain the text.
    void OnFilterUpdated();

    // The level that was chosen to be the next one, whatever comes after it in the game. It is told once.
    static std::shared_ptr<CurrentLevel> TakeChosen();

    // Names with a numbered world come last. Within a world they go by number, and those without one come last.
    static bool IsBefore(std::string_view x, std::string_view y);

    // The model of the buttons, with a label.
    Ref<SceneObject> LevelButtonClone;

    Ref<engine::UIRect> ContentRT;
    Ref<engine::TextField> FilterInput;

private:
    static void assignLevel(const std::string& name);
    void Choose(const std::string& name, LevelSelectType type);
    std::vector<Ref<SceneObject>> _buttons;
};
