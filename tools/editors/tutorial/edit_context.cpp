/*
 * Finds the parts of a tutorial panel that the editor's windows change, and notes whether the set
 * is complete. Some sit on the panel itself, others on children that are looked up by name.
 * SetToEditState hides the panel, and does nothing unless the set is complete.
 */
#include "tools/editors/tutorial/edit_context.h"
#include "core/text/localize.h"
#include "core/util/objects.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/ftue_pointer.h"
#include "story/tutorials/ftue_scrim.h"
#include "story/tutorials/pointer.h"

FtueBoardEditWrapper::FtueBoardEditWrapper(Ref<SceneObject> instance) : Instance(instance) {
    if (!instance) return;
    FtueObject = instance->Find<FTUEObject>();
    FtueAllowInput = instance->Find<FTUEAllowInput>();
    FtueHintDisplay = instance->Find<FTUEHintDisplay>();
    if (auto scrim = CGUtil::FindChildRecursive(instance, SCRIM_NAME)) {
        FtueScrim = scrim->Find<FTUEScrim>();
        MyScrim = scrim->Find<Scrim>();
    }
    if (auto pointer = CGUtil::FindChildRecursive(instance, POINTER_NAME)) {
        FtuePointer = pointer->Find<FTUEPointer>();
        Pointer = pointer->Find<class Pointer>();
    }
    FtuePopup = CGUtil::FindChildRecursive(instance, POPUP_NAME);
    FtueContinueButton = CGUtil::FindChildRecursive(instance, CONTINUE_BUTTON_NAME);
    if (FtuePopup) Loc = FtuePopup->FindBelow<Localize>(Self::Include, Hidden::Include);
    // One missing part makes the wrapper invalid, so whoever has checked this can use the parts
    // without testing them for null.
    IsValid = FtueObject && FtueAllowInput && FtueScrim && FtuePointer && FtueHintDisplay && Pointer && FtuePopup &&
              FtueContinueButton && MyScrim && Loc;
}

void FtueBoardEditWrapper::SetToEditState() const {
    if (!IsValid) return;
    Instance->SetActive(false);
    // The suffix is added once; a second call leaves the name alone.
    if (Instance->Name().find(CLONE_SUFFIX) == std::string::npos) Instance->SetName(Instance->Name() + CLONE_SUFFIX);
}
