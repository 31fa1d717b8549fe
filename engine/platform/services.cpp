/*
 * Supplies forms of the platform's services that work without a phone. A new table starts with
 * forms that append each request to Services->Calls, apart from the partner's, which does nothing.
 * UseDesktop swaps the browser and the clipboard for forms that hand the request to SDL and log a
 * failure, so these two are no longer recorded. TellObject goes the other way and carries a
 * message from the platform to an object of the game.
 */
#include "engine/platform/services.h"
#include "engine/base/log.h"
#include "engine/base/registry.h"
#include "engine/base/work.h"
#include "engine/scene/object.h"

#include <SDL.h>

namespace engine {

namespace {
// Writes to the table behind Services, not to the one that owns this form, so requests to a
// separate table land there too.
struct RecordingBrowser final : WebBrowser {
    void Open(std::string_view address) override { Services->Calls.push_back("Browser.Open " + std::string(address)); }
};

struct DesktopBrowser final : WebBrowser {
    void Open(std::string_view address) override {
        // SDL answers 0 for success. It needs text that ends with a zero, which a string_view
        // doesn't promise, hence the copy.
        if (SDL_OpenURL(std::string(address).c_str())) Log->Warning(std::string("Nothing opens it: ") + SDL_GetError());
    }
};

struct RecordingClipboard final : Clipboard {
    void Set(std::string_view text) override { Services->Calls.push_back("Clipboard.Set " + std::string(text)); }
};

struct DesktopClipboard final : Clipboard {
    void Set(std::string_view text) override {
        if (SDL_SetClipboardText(std::string(text).c_str()))
            Log->Warning(std::string("The clipboard takes nothing: ") + SDL_GetError());
    }
};

struct RecordingHaptics final : Haptics {
    void Play(HapticStyle style) override { Services->Calls.push_back("Haptics.Play " + std::string(NameOf(style))); }
    void Vibrate() override { Services->Calls.push_back("Haptics.Vibrate"); }
};

struct RecordingRotation final : ScreenRotation {
    void Set(ScreenOrientation orientation) override {
        Services->Calls.push_back("Rotation.Set " + std::string(NameOf(orientation)));
    }
    void Allow(const std::vector<ScreenOrientation>& orientations) override {
        // The whole list becomes one entry, with a space before each name. An empty list leaves
        // the bare "Rotation.Allow".
        std::string call = "Rotation.Allow";
        for (auto each : orientations) call += " " + std::string(NameOf(each));
        Services->Calls.push_back(call);
    }
};

struct RecordingClasses final : PlatformClasses {
    static const StandInClass* Find(std::string_view className) {
        // The newest registration stands first, so of two classes with one name the later one is
        // found.
        for (auto* each = StandInClass::first; each; each = each->next)
            if (each->name == className) return each;
        return nullptr;
    }
    std::shared_ptr<PlatformObject> Make(std::string_view className, const PlatformValues& arguments) override {
        // Recorded before the search, so that a request for a class nobody registered shows up as
        // well.
        Services->Calls.push_back("Classes.Make " + std::string(className));
        auto* standIn = Find(className);
        return standIn ? standIn->make(arguments) : nullptr;
    }
    PlatformValue CallStatic(std::string_view className, std::string_view method,
                             const PlatformValues& arguments) override {
        Services->Calls.push_back("Classes.Call " + std::string(className) + " " + std::string(method));
        auto* standIn = Find(className);
        // The maker runs anew for each static call, with an empty list, and has to return an
        // object even then. An unknown class gives the empty value.
        return standIn ? standIn->make({})->Call(method, arguments) : PlatformValue();
    }
};

struct NoPartner final : PartnerService {
    void SetListener(PartnerListener*) override {}
    void ShowButton(bool) override {}
    void SetLocale(const std::string&, const std::string&, const std::string&) override {}
};
}

ServiceTable::ServiceTable()
    : Browser(std::make_unique<RecordingBrowser>()), Clipboard(std::make_unique<RecordingClipboard>()),
      Haptics(std::make_unique<RecordingHaptics>()), Rotation(std::make_unique<RecordingRotation>()),
      Classes(std::make_unique<RecordingClasses>()), Partner(std::make_unique<NoPartner>()) {}

// This destroys the earlier forms, so a plain pointer taken from Browser or Clipboard before is no
// longer valid.
void ServiceTable::UseDesktop() {
    Browser = std::make_unique<DesktopBrowser>();
    Clipboard = std::make_unique<DesktopClipboard>();
}

void TellObject(std::string object, std::string operation, std::string text) {
    struct Message {
        std::string object, operation, text;
    };
    auto message = std::make_shared<Message>(Message{std::move(object), std::move(operation), std::move(text)});
    Post(Nobody, [message] {
        // The object is looked up when the message is delivered, not when it is sent. If there is
        // none by then, the message is dropped without a word.
        if (auto receiver = FindObject(message->object, Hidden::Include))
            receiver->Send(message->operation, Argument(message->text));
    });
}
}
