/*
 * Fills the panel once, at its start, from the music and sound lists of the AudioManager. Without
 * a manager no buttons are made, and the templates stay as they are.
 */
#include "ui/dev/audio_test_panel.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "services/audio_manager.h"

static const Register<AudioTestPanel> registered("AudioTestPanel");

void AudioTestPanel::Describe(Fields& fields) { ENGINE_FIELDS(MusicButton, SFXButton); }

// Each button plays its entry, by its name.
template <class Entry, class Play>
static void MakeButtons(const Ref<engine::Button>& button, const std::vector<Entry>& entries, Play play) {
    constexpr std::size_t most = 10;
    if (!button) return;
    for (std::size_t i = 0; i < std::min(entries.size(), most); i++) {
        auto copy = engine::Copy(&button->Object(), button->Object().Parent());
        CGUtil::SetText(copy->FindBelow<engine::Label>(), entries[i].Name);
        // The name is captured by value, so a later click doesn't depend on the entry that it came
        // from.
        copy->Find<engine::Button>()->Clicked.Register(copy, [play, name = entries[i].Name] { play(name); });
    }
    // Hidden only after the loop, so the copies are taken from a template that hasn't been
    // switched off here.
    button->Object().SetActive(false);
}

void AudioTestPanel::OnStart() {
    auto manager = AudioManager::instance();
    if (!manager) return;
    MakeButtons(MusicButton, manager->Music,
                [manager](const std::string& name) { manager->PlayMusic(name, 0.2f, true, false); });
    MakeButtons(SFXButton, manager->SFX, [manager](const std::string& name) { manager->PlaySFX(name); });
}
