#pragma once
#include "core/engine.h"

namespace engine {
class Font;
class Label;
}

// Stands beside a label that shows what a player has typed: a name, or a message. It is shown as it stands, without tags.
// Where the game's typeface lacks a letter, the label takes another one for good. Call TextUpdated after each change of
// the text.
class NameFieldDetection : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Label); }
    void TextUpdated();

    // Sets the text on the label of one, if there is one.
    static void Show(const Ref<NameFieldDetection>& name, std::string text);
    bool ShouldBeArial() const;
    Ref<engine::Label> Label;

private:
    int _fontSize = 12;
    std::shared_ptr<engine::Font> _startFont;
    bool _arialSet = false;
};
