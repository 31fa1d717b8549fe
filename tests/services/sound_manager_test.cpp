/*
 * Plays music and effects through SoundManager and AudioManager on the real audio prefab and
 * checks what comes out. Effects are read from the engine's record of sounds that began, which
 * Played empties on each call, while Music looks at the sources that are playing at this moment.
 * Time passes only when a test runs frames, so fades, delays and repeats can be checked at exact
 * points.
 */
#include "app/player/player_state.h"
#include "core/constants/sfx_names.h"
#include "engine/base/text.h"
#include "services/audio_manager.h"
#include "services/sound_manager.h"
#include "tests/support/player_test.h"
#include "ui/dev/audio_test_panel.h"

using enum MatchCombo::SpecialCombos;

namespace {

// The frame in the constructor gives the prefab a chance to start before a test uses it. Without
// Recording the list that Played reads would have nothing to show.
class SoundManagerTest : public PlayerTest {
protected:
    SoundManagerTest() {
        manager = engine::Instantiate("Prefabs/Audio")->Find<AudioManager>();
        engine::RunFrames(1);
        engine::Audio->Recording = true;
    }

    // What began to play since the last call, by file name.
    std::string Played(float seconds = 0.1f) {
        engine::RunSeconds(seconds);
        std::string names;
        // The exchange leaves an empty list behind, so a sound is reported by one call only. Names
        // stand in the order in which the sounds began.
        for (auto& sound : std::exchange(engine::Audio->Played, {})) {
            if (!names.empty()) names += " ";
            names += sound.path.substr(sound.path.rfind('/') + 1);
        }
        return names;
    }

    // The piece of music that is heard, and how loud it is.
    std::string Music() {
        std::string text;
        // Two pieces at once would both end up in the text, so an expected text with one name also
        // proves that nothing else in the group is playing.
        for (auto& child : manager->Object().Children())
            if (auto source = child->Find<engine::AudioSource>(); source->Group == "Music" && source->Playing())
                text += child->Name() + " " + engine::Fixed(double(source->Volume), 1);
        return text;
    }
    Ref<AudioManager> manager;
};

// The figures fit an even fade-out of 0.75 seconds: after 0.375 seconds half the volume is left,
// and after 0.625 seconds a sixth, 0.17, which is shown as 0.2. A fade begun anew by one of the
// requests in between would still be louder at that point.
TEST_F(SoundManagerTest, MusicEndsAtItsRightVolumeWhateverHappensMeanwhile) {
    manager->Music[2].Volume = 0.8f;
    SoundManager::PlayMusic("StoneyChilled", 0, false, false);
    EXPECT_EQ(Music(), "MusicIntro-StoneyChilled 1.0");
    SoundManager::PlayBoardMusic();
    engine::RunSeconds(0.375f);
    EXPECT_EQ(Music(), "MusicIntro-StoneyChilled 0.5");
    // An unknown piece changes nothing, and another one in the middle of the fade goes on from there.
    SoundManager::PlayMusic("Nothing", 1, false, false);
    SoundManager::PlayMusic("StoneyChilled", 1, false, false);
    SoundManager::PlayMusic("BoardBGM", 1, false, false);
    engine::RunSeconds(0.25f);
    EXPECT_EQ(Music(), "MusicIntro-StoneyChilled 0.2");
    engine::RunSeconds(0.75f);
    EXPECT_EQ(Music(), "MusicIntro-BoardBGM 0.4");
    // A sting lowers it, also while it still comes in.
    SoundManager::PlaySting(SFXNames::CREATE_RAINBOW, true);
    // The second sting must not lower the music again: half of the 0.8 set at the start is 0.4,
    // and halving twice would give 0.2.
    SoundManager::PlaySting(SFXNames::CREATE_RAINBOW, true);
    engine::RunSeconds(1);
    EXPECT_EQ(Music(), "MusicIntro-BoardBGM 0.4");
    // The lowering outlasts a change of piece. The new one comes in at 0.5 and stays there until
    // RaiseMusic, which works at once, as no frame runs before the check.
    SoundManager::PlayMusic("TitleScreen", 0.2f, false, false);
    engine::RunSeconds(1);
    EXPECT_EQ(Music(), "MusicIntro-TitleScreen 0.5");
    SoundManager::RaiseMusic();
    EXPECT_EQ(Music(), "MusicIntro-TitleScreen 1.0");
}

// The stop comes 0.2 seconds after the start, in the middle of the change. The five seconds after
// it would reveal a fade that goes on and brings the music back.
TEST_F(SoundManagerTest, StoppedMusicStaysSilentAndCanBeginAgain) {
    SoundManager::PlayBoardMusic();
    engine::RunSeconds(0.2f);
    SoundManager::StopPlaylist();
    engine::RunSeconds(5);
    EXPECT_EQ(Music(), "");
    // The second round starts the music directly after the stop, with no frame in between, so a
    // stop that is still under way must not silence the new start.
    for (int i = 0; i < 2; i++) {
        SoundManager::PlayBoardMusic();
        engine::RunSeconds(3);
        EXPECT_EQ(Music(), "MusicIntro-BoardBGM 1.0");
        SoundManager::StopPlaylist();
    }
}

TEST_F(SoundManagerTest, AnIntroLeadsIntoItsPiece) {
    SoundManager::PlayTitleScreenMusic();
    EXPECT_EQ(Played(0.5f), "SunriseIntro");
    EXPECT_TRUE(SoundManager::isPlayingPlaylist("TitleScreen"));
    // Half a second of the intro has already passed, so this wait ends just where the intro does.
    // The piece itself then has 0.3 seconds to begin, and the playlist counts as playing even
    // during the intro.
    float length = manager->GetMusic("TitleScreen")->Intro->Length();
    EXPECT_EQ(Played(length - 0.5f), "");
    EXPECT_EQ(Played(0.3f), "Sunrise");
}

TEST_F(SoundManagerTest, EachMatchAndSpecialPieceHasItsSound) {
    struct Case {
        MatchCombo::SpecialCombos combo;
        std::string played;
    };
    // A full second per row also catches sounds that begin late and keeps one row from running
    // into the next. The number after the check tells which row failed.
    for (auto& [combo, played] : {Case{LINE, "BreakBomb FlyUp"},
                                  {LINE_LINE, "CombineLines"},
                                  {LINE_BOMB, "CombineBombAndLine FlyUp"},
                                  {LINE_RAINBOW, "BreakRainbow"},
                                  {LINE_BUTTERFLY, "ButterflyFly CombineButterflyAndLine"},
                                  {BOMB, "BreakBomb"},
                                  {BOMB_BOMB, "CombineBombs"},
                                  {BOMB_RAINBOW, "BreakRainbow"},
                                  {BOMB_BUTTERFLY, "ButterflyFly CombineButterflyAndBomb"},
                                  {BUTTERFLY, "BreakButterfly ButterflyFly"},
                                  {BUTTERFLY_BUTTERFLY, "ButterflyFly CombineButterflyAndBomb"},
                                  {RAINBOW, "BreakRainbow"},
                                  {RAINBOW_RAINBOW, "CombineRainbows"}}) {
        SoundManager::PlayMatchSFX(combo);
        EXPECT_EQ(Played(1), played) << int(combo);
    }
    struct Match {
        MatchCombo::MatchTypes type;
        int cascade;
        std::string played;
    };
    using enum MatchCombo::MatchTypes;
    // The match sound climbs with the cascade and stops at the ninth, so cascade 12 still plays
    // Match9. In these rows a special piece sounds alone at cascade 0 or 1 and together with the
    // match sound at 9 and 12.
    for (auto& [type, cascade, played] : {Match{MATCH_3, 1, "Match1"},
                                          {MATCH_3, 2, "Match2"},
                                          {MATCH_4_SQUARE, 1, "CreateButterfly"},
                                          {MATCH_4_ROW, 9, "CreateLine Match9"},
                                          {MATCH_T, 12, "CreateLine Match9"},
                                          {MATCH_L, 0, "CreateBomb"},
                                          {MATCH_6_7, 1, "CreateRainbow"}}) {
        MatchCombo combo;
        combo.type = type;
        SoundManager::PlayComboSFX(&combo, cascade);
        EXPECT_EQ(Played(), played) << int(type);
    }
}

TEST_F(SoundManagerTest, EffectsShareTheirSources) {
    // One sound that plays and NumAudioSources - 1 that wait for their delay ask for as many
    // sources as there are. The swap that comes on top must be heard nevertheless.
    manager->PlaySFX("music_rainbirds", 0, true);
    for (int i = 1; i < manager->NumAudioSources; i++) manager->PlaySFX("cascade_01", 5 + 0.1f * float(i));
    manager->PlaySFX("invalid_swap");
    EXPECT_EQ(Played(), "RainAndBirds InvalidSwap");
    // Part of a name is enough to stop a sound, and those still waiting for their delay are
    // dropped as well. The first of them was due after 5.1 seconds, so six seconds of silence show
    // it.
    manager->StopSFX("cascade");
    EXPECT_EQ(Played(6), "");
    // A delay can belong to an object.
    auto button = SceneObject::Make("Button");
    SoundManager::PlaySFX("swap", 0.5f, button);
    SoundManager::PlaySFX("button_press", 0.5f, SceneObject::Make("Other"));
    // The button goes before its half second is over and takes its sound along. The sound of the
    // other object is still heard.
    engine::Destroy(button);
    EXPECT_EQ(Played(1), "Press");
}

// Twenty calls become three sounds: BreakBomb now, BreakLeaves once for both of its names, and
// BreakBomb again after 0.15 seconds. The same sound at another delay is not a repeat.
TEST_F(SoundManagerTest, WhatIsAskedForTwiceAtOnceIsHeardOnce) {
    for (int i = 0; i < 5; i++) {
        manager->PlaySFX("break_bomb");
        manager->PlaySFX("break_bomb", 0.15f);
        // Two names of one sound.
        manager->PlaySFX("break_goo");
        manager->PlaySFX("break_vine");
    }
    EXPECT_EQ(Played(1), "BreakBomb BreakLeaves BreakBomb");
    // One after the other, in every frame.
    for (int i = 0; i < 6; i++) {
        // Two starts in six frames fit a pause of three to five frames between repeats. A sound
        // asked for all the time is thinned out, not silenced.
        manager->PlaySFX("break_bomb");
        engine::RunFrames(1);
    }
    EXPECT_EQ(Played(1), "BreakBomb BreakBomb");
    manager->PlaySFX("break_bomb");
    manager->StopSFX("break_bomb");
    manager->PlaySFX("break_bomb");
    EXPECT_EQ(Played(), "BreakBomb");
    // Its variations count as one, too.
    std::set<std::string> heard;
    // If two variations began in one round, their names would form one string such as "Swap Swap3"
    // and spoil the set. With an even choice, the chance that fifty rounds miss one of the four is
    // about two in a million.
    for (int i = 0; i < 50; i++) {
        for (int copy = 0; copy < 3; copy++) manager->PlaySFX("swap");
        heard.insert(Played(0.2f));
    }
    EXPECT_EQ(heard, (std::set<std::string>{"Swap", "Swap2", "Swap3", "Swap4"}));
}

TEST_F(SoundManagerTest, WhatThePlayerMutedIsNotPlayed) {
    // This music brings the sound of rain with it, which is an effect and not a second piece of
    // music.
    SoundManager::PlayMusic("SadMusic", 0, false, false);
    EXPECT_EQ(Played(), "Rainy RainAndBirds");
    SoundManager::PlaySting("swap", false);
    EXPECT_EQ(Played(), "");
    SoundManager::SetSFXMuted(true);
    SoundManager::PlaySFX("swap");
    // The rain ends with its music, although it can't be heard.
    SoundManager::PlayMusic("BoardBGM", 0, false, false);
    EXPECT_EQ(Played(), "Meadow");
    // Played tells only what begins. A rain that went on unheard would show up only here, as a
    // source that is still playing.
    for (auto& child : manager->Object().Children())
        EXPECT_EQ(child->Find<engine::AudioSource>()->Playing(), child->Name() == "MusicIntro-BoardBGM");
    // The choice is also kept in the player's state, and muting the effects leaves the music
    // alone.
    EXPECT_TRUE(PlayerState::GetBool("muted_sfx") && SoundManager::SFXMuted() && !SoundManager::MusicMuted());
}

TEST_F(SoundManagerTest, ThePanelPlaysTheFirstEntries) {
    auto panel = engine::InstantiateScene(engine::Resources->Load<Template>("Scenes/Sounds")).back();
    engine::RunFrames(1);
    auto content = panel->Child("Screen/Effects/View/Content");
    // The first of the eleven children is inactive, so the entries to press begin at index 1.
    ASSERT_EQ(content->ChildCount(), 11);
    EXPECT_FALSE(content->Child(0)->Active());
    content->Child(2)->Find<engine::Button>()->Press();
    EXPECT_EQ(Played(), "Match2");
}
}
