#pragma once
#include "core/engine.h"

class FTUEAllowInput;
class FTUEHintDisplay;
class FTUEObject;
class FTUEPointer;
class FTUEScrim;
class Localize;

// A panel of a tutorial that is being edited, with the parts that the editor's windows change. The panel itself stays
// hidden: the board shows what it says.
class FtueBoardEditWrapper {
public:
    static constexpr auto SCRIM_NAME = "Scrim", POINTER_NAME = "Pointer", POPUP_NAME = "BottomPanel",
                          CONTINUE_BUTTON_NAME = "ContinueButton", CLONE_SUFFIX = "(Clone)";

    explicit FtueBoardEditWrapper(Ref<SceneObject> instance);

    // Whether it has every part. Panels of another build don't.
    bool IsValid = false;

    Ref<SceneObject> Instance;
    Ref<FTUEObject> FtueObject;
    Ref<FTUEAllowInput> FtueAllowInput;
    Ref<FTUEScrim> FtueScrim;
    Ref<class Scrim> MyScrim;
    Ref<FTUEPointer> FtuePointer;
    Ref<class Pointer> Pointer;
    Ref<FTUEHintDisplay> FtueHintDisplay;

    // The panel with the text, the button that leads on, and the text itself.
    Ref<SceneObject> FtuePopup, FtueContinueButton;
    Ref<Localize> Loc;

    // Hidden, and with the name of a copy.
    void SetToEditState() const;
};
