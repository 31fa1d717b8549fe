/*
 * Lists tutorial files and writes the edits of a panel back into the text of one. With parses the
 * text, and Changes compares the edited parts with the same parts of the original panel and puts
 * the differences into a copy of the parsed file. JsonEdit then gets the text together with both
 * states. Objects are matched by their path below the panel, components by their type.
 */
#include "tools/editors/tutorial/tutorial_file.h"
#include "core/constants/tutorials.h"
#include "core/text/localize.h"
#include "engine/base/record.h"
#include "engine/platform/files.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_pointer.h"
#include "story/tutorials/ftue_scrim.h"
#include "story/tutorials/pointer.h"
#include "tools/editors/json_edit.h"

using engine::Json;

static constexpr std::string_view ending = ".template";

std::string TutorialFile::PathOf(const std::string& name) {
    return engine::Files->Content() + "/" + GameConst::USED_TUTORIAL_PATH + "/" + name + std::string(ending);
}
std::vector<std::string> TutorialFile::Names() {
    std::vector<std::string> names;
    // Files with another ending are passed over. "intro.template" gives "intro", the form that
    // PathOf takes.
    for (auto& file : engine::Files->List(engine::Files->Content() + "/" + GameConst::USED_TUTORIAL_PATH))
        if (file.ends_with(ending)) names.push_back(file.substr(0, file.size() - ending.size()));
    return names;
}

namespace {

// The member of an object, which is appended when it is missing.
Json& Member(Json& object, const std::string& key) {
    // keys and items run in parallel, so the place of a key is also that of its value. Appending
    // may move the other items, so don't keep a reference from an earlier call on the same object.
    auto found = std::ranges::find(object.keys, key);
    if (found != object.keys.end()) return object.items[std::size_t(found - object.keys.begin())];
    object.keys.push_back(key);
    auto& added = object.items.emplace_back();
    added.kind = Json::Object;
    return added;
}

class Changes {
public:
    Changes(Json& file, const SceneObject& edited, const SceneObject& original)
        : _file(file), _edited(edited), _original(original) {}

    void Add(const SceneObject& object) {
        // PlaceOf adds what is missing on the way, so it is called after a difference is found;
        // otherwise unchanged objects would leave empty entries in the file.
        if (auto* old = OriginalOf(object); old && old->Active() != object.Active())
            Set(Member(PlaceOf(object), "active"), object.Active());
    }
    void Add(const Component& part) {
        auto* object = OriginalOf(part.Object());
        auto old = object ? Same(part, *object) : nullptr;
        // Without a counterpart in the original there is nothing to compare with, and the part is
        // left out.
        if (!old) return;
        std::string type(part.GetType().Name());
        if (old->Enabled() != part.Enabled())
            Set(Member(Member(PlaceOf(part.Object()), type), "enabled"), part.Enabled());
        for (auto& field : part.GetType().AllFields()) {
            if (engine::EqualValues(field.In(&part), field.In(old.Get()), *field.kind)) continue;
            std::string text;
            engine::WriteValue(text, field.In(&part), *field.kind);
            // Writing the field as text and parsing it turns a value of whatever kind into Json,
            // which replaces the old value whole.
            Member(Member(PlaceOf(part.Object()), type), std::string(field.name)) =
                Json::Parse(text, "a changed field");
        }
    }

    // Its name at the top of the file leads to the text of every panel.
    void AddTerm(const Localize& text) {
        auto* object = OriginalOf(text.Object());
        auto old = object ? object->Find<Localize>() : nullptr;
        if (!old || old->Term == text.Term) return;
        auto& term = Member(_file, "Term");
        term = Json();
        term.kind = Json::Text;
        term.text = text.Term;
    }

private:
    static void Set(Json& value, bool on) {
        value = Json();
        value.kind = Json::Bool;
        value.boolean = on;
    }
    // The exact type has to match; a derived component doesn't count.
    static Ref<Component> Same(const Component& part, const SceneObject& object) {
        for (auto& other : object.Components())
            if (&other->GetType() == &part.GetType()) return other;
        return nullptr;
    }

    // "Screen/BottomPanel". Empty for the panel itself.
    std::string PathTo(const SceneObject& object) const {
        // Built from the object upwards: first "BottomPanel", then "Screen/BottomPanel". The
        // edited panel's own name stays out, so the suffix from SetToEditState doesn't disturb the
        // search in the original.
        std::string path;
        for (const SceneObject* at = &object; at && at != &_edited; at = at->Parent().Get())
            path = at->Name() + (path.empty() ? "" : "/") + path;
        return path;
    }
    const SceneObject* OriginalOf(const SceneObject& object) const {
        auto path = PathTo(object);
        return path.empty() ? &_original : _original.Child(path).Get();
    }
    Json& PlaceOf(const SceneObject& object) {
        auto path = PathTo(object);
        return path.empty() ? _file : Member(Member(_file, "changes"), path);
    }

    Json& _file;
    const SceneObject &_edited, &_original;
};
}

std::string TutorialFile::With(const std::string& text, const FtueBoardEditWrapper& edited,
                               const SceneObject& original) {
    // The edited panel must be valid, since its parts are used untested. Changes go into the copy
    // alone, because JsonEdit needs the state before them as well.
    auto before = Json::Parse(text, "a tutorial"), after = before;
    Changes changes(after, *edited.Instance, original);
    changes.Add(*edited.FtueAllowInput);
    changes.Add(*edited.FtueHintDisplay);
    changes.Add(edited.FtueScrim->Object());
    changes.Add(*edited.FtueScrim);
    // The colour decides whether the Scrim is compared at all: while it is unchanged, other
    // differences of that component stay out of the file.
    Color dark = edited.MyScrim->ScrimColor;
    if (auto old = original.FindBelow<Scrim>(Self::Include, Hidden::Include); old && old->ScrimColor != dark)
        changes.Add(*edited.MyScrim);
    changes.Add(edited.FtuePointer->Object());
    changes.Add(*edited.FtuePointer);
    changes.Add(*edited.Pointer);
    changes.Add(*edited.FtuePopup);
    changes.Add(*edited.FtueContinueButton);
    changes.AddTerm(*edited.Loc);
    return JsonEdit().Apply(text, before, after);
}
