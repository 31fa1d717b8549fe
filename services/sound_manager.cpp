/*
 * Chooses the sound or piece of music for a situation in the game and hands it to AudioManager.
 * Effects and stings are dropped while the player has muted them, whereas music is started without
 * asking MusicMuted. The choosers for world, title screen and board first ask isPlayingPlaylist,
 * so a piece that already plays isn't begun again.
 */
#include "services/sound_manager.h"
#include "app/config/biome_config.h"
#include "app/config/local_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/player/story_progress.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "services/audio_manager.h"

using enum MatchCombo::SpecialCombos;
using enum MatchCombo::MatchTypes;

// The story task that makes the lion well.
static constexpr auto lionHealed = "ch1_liamheal";

static bool IsMuted(std::string_view key) {
    // The configured default counts as long as the player has chosen nothing, and without a
    // configuration it is false.
    auto config = LocalConfig::instance();
    return PlayerState::GetBool(key, config && config->AudioMutedByDefault);
}
bool SoundManager::MusicMuted() { return IsMuted(GameConst::PLAYER_MUTED_MUSIC); }
bool SoundManager::SFXMuted() { return IsMuted(GameConst::PLAYER_MUTED_SFX); }
void SoundManager::SetMusicMuted(bool muted) {
    // The choice is stored for IsMuted to read and also passed to AudioManager. One without the
    // other would leave the two disagreeing.
    PlayerState::SetValue(GameConst::PLAYER_MUTED_MUSIC, muted);
    AudioManager::MuteMusic(muted);
}
void SoundManager::SetSFXMuted(bool muted) {
    PlayerState::SetValue(GameConst::PLAYER_MUTED_SFX, muted);
    AudioManager::MuteSFX(muted);
}

void SoundManager::PlaySFX(std::string_view name) { PlaySFX(name, 0); }
void SoundManager::PlaySFX(std::string_view name, float delay, engine::Ref<engine::SceneObject> object, bool loop) {
    auto manager = AudioManager::instance();
    if (!manager || SFXMuted()) return;
    if (!object) return manager->PlaySFX(name, delay, loop);
    // The name is copied, since the view may not last as long as the delay. The manager is looked
    // up again when the time has come, and gets a delay of 0 because the waiting is already done.
    engine::After(object, delay, [effect = std::string(name), loop] {
        if (auto manager = AudioManager::instance()) manager->PlaySFX(effect, 0, loop);
    });
}
void SoundManager::StopSFX(std::string_view name) {
    if (!SFXMuted()) StopSting(name);
}

void SoundManager::PlayMatchSFX(MatchCombo::SpecialCombos combo) {
    // Every case returns, so only a value without one reaches the warning below. Some pairs share
    // the sound of a single piece: a line or a bomb with a rainbow is heard as the rainbow alone.
    switch (combo) {
    case LINE: PlaySFX(SFXNames::BREAK_BOMB); return PlaySFX(SFXNames::TURTLE_ICON_FLY, 0.15f);
    case LINE_LINE: return PlaySFX(SFXNames::COMBINE_LINE_AND_LINE);
    case LINE_BOMB: PlaySFX(SFXNames::COMBINE_BOMB_AND_LINE); return PlaySFX(SFXNames::TURTLE_ICON_FLY, 0.95f);
    case LINE_RAINBOW:
    case BOMB_RAINBOW:
    case RAINBOW: return PlaySFX(SFXNames::BREAK_RAINBOW);
    case LINE_BUTTERFLY: PlaySFX(SFXNames::BUTTERFLY_FLY); return PlaySFX(SFXNames::COMBINE_BUTTERFLY_AND_LINE);
    case BOMB: return PlaySFX(SFXNames::BREAK_BOMB);
    case BOMB_BOMB: return PlaySFX(SFXNames::COMBINE_BOMB_BOMB);
    case BOMB_BUTTERFLY:
    case BUTTERFLY_BUTTERFLY: PlaySFX(SFXNames::BUTTERFLY_FLY); return PlaySFX(SFXNames::COMBINE_BUTTERFLY_AND_BOMB);
    case BUTTERFLY: PlaySFX(SFXNames::BREAK_BUTTERFLY); return PlaySFX(SFXNames::BUTTERFLY_FLY);
    case RAINBOW_RAINBOW: return PlaySFX(SFXNames::COMBINE_DOUBLE_RAINBOW);
    }
    Log::Warning(nullptr, "MatchCombo sound effect could not be played for: " + std::to_string(int(combo)));
}

void SoundManager::PlayComboSFX(const MatchCombo* combo, int cascadeAmount) {
    // Without a combo there is no note of the cascade either.
    if (!combo) return;
    switch (combo->type) {
    case MATCH_3:
        // The notes of the cascade are those of a match, only higher.
        if (cascadeAmount <= 1) PlaySFX(SFXNames::MATCH_3);
        break;
    case MATCH_4_SQUARE: PlaySFX(SFXNames::CREATE_BUTTERFLY); break;
    case MATCH_5:
    case MATCH_6_7: PlaySFX(SFXNames::CREATE_RAINBOW); break;
    case MATCH_L: PlaySFX(SFXNames::CREATE_BOMB); break;
    case MATCH_4_COLUMN:
    case MATCH_4_ROW:
    case MATCH_T: PlaySFX(SFXNames::CREATE_LINE); break;
    }
    PlayCascade(cascadeAmount);
}
void SoundManager::PlayCascade(int cascade) {
    constexpr int highest = 8;
    // The first pass adds nothing. Pass 2 plays cascade_01, pass 9 plays cascade_08, and pass 12
    // still cascade_08. The limit also keeps the number to one digit, which the fixed 0 in the
    // name relies on.
    if (cascade > 1) PlaySFX("cascade_0" + std::to_string(std::min(cascade - 1, highest)));
}

bool SoundManager::isPlayingPlaylist(std::string_view name) {
    auto manager = AudioManager::instance();
    auto source = manager ? manager->GetMusicSource() : nullptr;
    // The text is looked for in the name of the object that carries the music source, so a part of
    // the name is enough.
    return source && source->Object().Name().find(name) != std::string::npos;
}
void SoundManager::PlayMusic(std::string_view name, float fadeTime, bool playIntro, bool randomStart) {
    auto manager = AudioManager::instance();
    if (!manager) return;
    // The rain below goes straight to the manager, because PlaySFX and StopSFX of this class do
    // nothing while effects are muted. Its delay is the fade time.
    manager->PlayMusic(name, fadeTime, playIntro, randomStart);
    // It rains with the sad piece. Muted rain is started and stopped like any other, or it would be heard later on.
    if (name == SFXNames::BGM_SAD)
        manager->PlaySFX(SFXNames::AMBIENT_RAIN, fadeTime, true);
    else
        manager->StopSFX(SFXNames::AMBIENT_RAIN);
}

// He is from the moment on when his well has water, while its story still goes on.
static bool IsLionWell() {
    return StoryUtil::IsTaskComplete(lionHealed) ||
           PlayerState::GetInt(StateKey(GameConst::WORLD_TASK, lionHealed)) != 0;
}
void SoundManager::PlayWorldMusic() {
    std::string music = IsLionWell() ? BiomeConfig::GetWorldMusicName() : SFXNames::BGM_SAD;
    // Once the lion is well the name differs from the sad piece, so the next call changes the
    // music.
    if (!isPlayingPlaylist(music)) PlayMusic(music, 1.5f, false, true);
}
void SoundManager::PlayTitleScreenMusic() {
    if (!isPlayingPlaylist(SFXNames::BGM_TITLESCREEN)) PlayMusic(SFXNames::BGM_TITLESCREEN, 0.5f, true, false);
}
void SoundManager::PlayBoardMusic() {
    auto* land = BiomeConfig::GetLevelBackground();
    // BGM_BOARD stands in both for a missing background and for one without a MusicName.
    std::string music = land && !land->MusicName.empty() ? land->MusicName : SFXNames::BGM_BOARD;
    if (!isPlayingPlaylist(music)) PlayMusic(music, 1.5f, false, false);
}
void SoundManager::StopPlaylist() {
    if (auto manager = AudioManager::instance()) manager->StopMusic();
}

void SoundManager::PlaySting(std::string_view name, bool lowerMusic, float delay, bool loop) {
    auto manager = AudioManager::instance();
    // These tests come before the lowering, or the music would be turned down for a sting that
    // isn't played. This method doesn't raise it again; that takes a call of RaiseMusic.
    if (!manager || SFXMuted() || isPlayingPlaylist(SFXNames::BGM_SAD)) return;
    if (lowerMusic) manager->LowerMusicVolume();
    manager->PlaySFX(name, delay, loop);
}
void SoundManager::StopSting(std::string_view name) {
    // Muting isn't asked here, so a sting begun before the effects were muted can still be
    // stopped.
    if (auto manager = AudioManager::instance()) manager->StopSFX(name);
}
void SoundManager::RaiseMusic() {
    if (auto manager = AudioManager::instance()) manager->RaiseMusicVolume();
}
