#pragma once
#include "core/engine.h"

class LevelEditorController;
class TileModel;
namespace engine {
class Label;
class LineLayout;
}

// Says in words what a picture of the editor shows, or a cell of its board, when the pointer rests there.
class PieceTip : public Component {
public:
    void Describe(Fields& fields) override;
    void OnUpdate() override;

    // "coconut (flan_2)": what players would call it, and its name in the editor.
    static std::string WordsFor(std::string_view name);

    // "coconut". Empty when there are no words for it.
    static std::string KindOf(std::string_view name);

    Ref<LevelEditorController> Editor;
    Ref<engine::LineLayout> Plate;
    Ref<engine::Label> Text;

private:
    std::string TextAt(Vector2 screenPoint) const;
    static std::string TextFor(const TileModel& tile);
    void Show(const std::string& text, Vector2 screenPoint);

    // For how long the pointer has rested. Nothing shows before it moves.
    float _rest = 0;
    bool _isWaiting = false;
};
