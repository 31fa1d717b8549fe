#include "core/constants/sfx_names.h"
#include "engine/audio/audio.h"
#include "engine/audio/device.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "services/sound_manager.h"
#include "tests/support/source_dir.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {

// All that is heard at once stays below full scale, where a device would distort it.
class SoundMixTest : public testing::Test {
protected:
    SoundMixTest() {
        ResetEngine();
        Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
        Time->SetStepped(true);
        Audio->Recording = true;
    }
    ~SoundMixTest() override { ResetEngine(); }

    // The loudest moment of all that was played, where 1 is full scale. What loops is taken as if it never ended.
    static float Peak() {
        constexpr std::size_t channels = 2;
        auto end = std::size_t(Time->AudioTime() * Sound::Rate) + 1;
        std::vector<float> mix(end * channels);
        std::map<std::string, std::vector<std::int16_t>> rendered;
        for (auto& played : Audio->Played) {
            auto sound = Resources->Load<Sound>(played.path);
            auto& samples = rendered[played.path];
            if (samples.empty()) samples = sound->Render();
            auto from = std::size_t(sound->Channels()), frames = samples.size() / from;
            // Music fades in, so it is silent when it begins.
            float volume = played.path.starts_with("Sounds/Music/") ? 1 : played.volume;
            auto first = std::size_t(played.time * Sound::Rate),
                 last = sound->RingsOn() ? end : std::min(end, first + frames);
            for (std::size_t i = first; i < last; i++)
                for (std::size_t channel = 0; channel < channels; channel++)
                    mix[i * channels + channel] +=
                        float(samples[(i - first) % frames * from + channel % from]) / 32768 * volume;
        }
        float peak = 0;
        for (float value : mix) peak = std::max(peak, std::abs(value));
        return peak * SoundDevice::Headroom;
    }
    static std::ptrdiff_t TimesPlayed(std::string_view path) {
        return std::ranges::count(Audio->Played, path, &PlayedSound::path);
    }
};

// The loudest of forty games: bombs and butterflies go off in two frames.
TEST_F(SoundMixTest, AWholeLevel) {
    ASSERT_TRUE(LoadScene("Board"));
    Random->Seed(13);
    Chance->Seed(13);
    RunSeconds(60);
    EXPECT_GT(TimesPlayed("Sounds/Match1"), 5);
    EXPECT_LT(Peak(), 1);
}

// Ten moves are left, and go off together.
TEST_F(SoundMixTest, AWin) {
    ASSERT_TRUE(LoadScene("LevelEnd"));
    RunSeconds(30);
    EXPECT_EQ(TimesPlayed("Sounds/Win"), 1);
    EXPECT_EQ(TimesPlayed("Sounds/ExtraMove"), 10);
    EXPECT_LT(Peak(), 1);
}

TEST_F(SoundMixTest, ThreeCascadesOfNine) {
    Instantiate("Prefabs/Audio");
    RunFrames(1);
    SoundManager::PlayBoardMusic();
    for (int pass = 1; pass <= 9; pass++) {
        for (auto type :
             {MatchCombo::MatchTypes::MATCH_3, MatchCombo::MatchTypes::MATCH_L, MatchCombo::MatchTypes::MATCH_5}) {
            MatchCombo combo;
            combo.type = type;
            SoundManager::PlayComboSFX(&combo, pass);
            SoundManager::PlaySFX(SFXNames::BREAK_PIECE);
        }
        RunSeconds(0.5f);
    }
    EXPECT_EQ(TimesPlayed("Sounds/Match9"), 1);
    EXPECT_LT(Peak(), 1);
}
}
