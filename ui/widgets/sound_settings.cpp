/*
 * Links two toggles to the sound manager, which stores muted where a toggle says on, so each value
 * is inverted on its way in and out.
 */
#include "ui/widgets/sound_settings.h"
#include "engine/ui/toggle.h"
#include "services/sound_manager.h"

static const Register<SoundSettings> registered("SoundSettings");

void SoundSettings::Describe(Fields& fields) {
    fields("Music", Music);
    fields("Sound", Sound);
    fields("SetMusic", &SoundSettings::SetMusic);
    fields("SetSound", &SoundSettings::SetSound);
}

// Either toggle may be missing; the other is still set.
void SoundSettings::OnStart() {
    if (Music) Music->SetSilently(!SoundManager::MusicMuted());
    if (Sound) Sound->SetSilently(!SoundManager::SFXMuted());
}

void SoundSettings::SetMusic(bool on) { SoundManager::SetMusicMuted(!on); }
void SoundSettings::SetSound(bool on) { SoundManager::SetSFXMuted(!on); }
