#pragma once
#include "animals/animal_emotion_icons.h"
#include "core/engine.h"

namespace engine {
class Animator;
class Image;
class Label;
}
class AutoTypingText;
class FTUEObject;

// The speech box of a panel: an animal's face, its name, and a text that types itself. A press shows the whole text, the
// next one leads on. Without a portrait the text leads nowhere.
class FTUETalkingPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The panel that goes on. Without one the box closes its own menu.
    Ref<FTUEObject> Controller;

    // Plays "StoryIntroExit" before it goes, where a new task was shown.
    Ref<engine::Animator> Animator;

    Ref<engine::Image> AnimalImage;
    Ref<AutoTypingText> TypingText;
    Ref<engine::Label> AnimalName;

    // Presses count only after so many seconds.
    float DelayAllowInput = 0.5f;

    // What the player has been through then, and what can be used from then on.
    std::string TutorialCompleteKey, FeatureUnlockKey;

    // Who speaks, the lion without a name, and in what mood.
    std::string TutorialAnimalOverride;
    DialogueAnimType AnimType = DialogueAnimType::HAPPY;

    // One press leads on where no text is typed.
    bool HasNoTypingText = false;

    Ref<SceneObject> NewTaskObj;

    void PanelPressed();

    // Leads on at once.
    void PanelPressedNoAnimal();

    void SetText(const std::string& text);
    void SetNewTask(const std::string& task);
    void UpdateInput() { _canSkip = true; }

private:
    void ShowSpeaker();
    void Complete();
    Routine LeadOn();
    void Continue();

    int _pressedCount = 0;
    bool _canSkip = false;
};
