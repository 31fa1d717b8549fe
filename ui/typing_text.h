#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "ui/text/typed_text.h"

namespace engine {
class Label;
class UIRect;
}

// Types a text onto a label, to the sound of it. How the text can be marked stands in ui/text/typed_text.h.
class TypingText : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(TextLabel); }
    void OnDestroyed() override { Silence(); }
    Ref<engine::Label> TextLabel;

protected:
    // Runs until the text is there.
    Routine RevealText(TypedText text, float interval);
    void Silence();

    // The rest of the text is shown already.
    bool _skipped = false;
};

// The same for the dialogue box: it is given each text.
class ZkTypingText : public TypingText {
public:
    void Describe(Fields& fields) override;

    // Begins a quarter of a second later.
    void Init(std::string text);

    // Ends it without a word.
    void StopAndClear();

    OzmEvent<> TypingComplete;

    // Letters in a second.
    float LetterSpeed = 200;

    // Whether the text names the player.
    bool ReferencesPlayer = false;

private:
    Routine init();
    std::string _origText;
};

// The same for panels of tutorials: it types what stands on the label, and can jump to the end.
class AutoTypingText : public TypingText {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    void SkipToEnd();

    // Some seconds after the whole text is there, if that is wanted.
    OzmEvent<> AutoCompleteEvent;
    bool IsAutoCompleting = false;
    float AutoCompleteEventDelay = 1;

    // The panel behind the text, which can be as high as the text needs.
    Ref<engine::UIRect> TextPanel;
    bool AutoAdjustPanelHeight = false;

    // Shown once the text is there.
    Ref<SceneObject> ContinueObject;

    // Seconds for a letter.
    float LetterDelay = 0.005f;

    // Shows the whole text at once.
    bool SkipTyping = false;

    bool IsDone = false;

private:
    Routine init();
    void Prepare();
    void Finish();
    void showContinueObject(bool show);
    std::string _origText;
};
