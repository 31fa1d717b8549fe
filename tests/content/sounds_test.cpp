/*
 * Holds the sounds that ship against the code and content that ask for them, and against targets
 * for loudness and pitch. The fixture loads the audio prefab, whose catalogue ties names to clips.
 * Names are gathered by searching the source tree for the calls and fields that play something,
 * and are compared with the catalogue both ways. Loudness is measured on the rendered samples,
 * which pass through filters for the ear and a small speaker before their energy is summed. The
 * last tests look at the notes in the recipes and at the form of the music.
 */
#include "app/config/animals/animal_sfx.h"
#include "core/constants/sfx_names.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "services/audio_manager.h"
#include "tests/support/source_dir.h"
#include "world/animals/animal_low_res.h"
#include <cmath>
#include <filesystem>
#include <gtest/gtest.h>
#include <numbers>
#include <set>
#include <sndfile.h>

using namespace engine;
using Samples = std::vector<std::int16_t>;

namespace {

class SoundsTest : public testing::Test {
protected:
    SoundsTest() {
        ResetEngine();
        // The folders have to be set before the prefab is loaded from them.
        Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
        catalogue = Instantiate("Prefabs/Audio")->Find<AudioManager>();
    }
    ~SoundsTest() override { ResetEngine(); }
    Ref<AudioManager> catalogue;
};

// ---------------------------------------------------------------------- Names

// Each word that follows the mark.
std::vector<std::string> WordsAfter(std::string_view text, std::string_view mark) {
    // A word is made of letters, digits and underscores, and may be empty. With the mark PlaySFX("
    // the text PlaySFX("Tap") gives Tap.
    std::vector<std::string> words;
    for (auto at = text.find(mark); at != text.npos; at = text.find(mark, at + 1)) {
        auto rest = text.substr(at + mark.size());
        auto end = std::ranges::find_if_not(rest, [](char each) { return std::isalnum(each) || each == '_'; });
        words.emplace_back(rest.begin(), end);
    }
    return words;
}

std::string ReadSource(const std::filesystem::path& file) { return *Files->Read(file.string()); }

// The texts of the constants, by their names.
std::map<std::string, std::string> Constants() {
    // A line like constexpr auto TAP = "tap"; enters tap under TAP. The closing quotation mark
    // yields a second, empty word, so the first is taken. Every such line needs a quoted text, or
    // front() has nothing to return.
    std::map<std::string, std::string> constants;
    auto header = ReadSource(SourceDir("/core/constants/sfx_names.h"));
    for (auto line : Split(header, '\n'))
        for (auto& name : WordsAfter(line, "constexpr auto ")) constants[name] = WordsAfter(line, "\"").front();
    return constants;
}

// What the sources and the content ask for. Names that end with a number are put together while the game runs.
std::set<std::string> PlayedNames() {
    std::set<std::string> names;
    auto constants = Constants();
    // These count as played without a search for their use.
    for (auto& [constant, name] : constants)
        if (name.starts_with("Attaboy_")) names.insert(name);
    // A zero is put in front only where the numbers go beyond 9: BahBah_Song_3, but pgwin_03 and
    // pgwin_18.
    for (auto [start, last] :
         {std::pair("cascade_0", 8), {"rainbow_booster_land", 7}, {"BahBah_Song_", 3}, {"pgwin_", 18}})
        for (int i = 1; i <= last; i++)
            names.insert(start + std::string(last > 9 && i < 10 ? "0" : "") + ToText(std::int64_t(i)));
    for (std::filesystem::recursive_directory_iterator file(SourceDir()), end; file != end; ++file) {
        auto name = file->path().filename().string(), ending = file->path().extension().string();
        // Depth 0 is directly below the source folder, so a folder called tests further down is
        // still searched. Leaving out the tests keeps names that only they mention from counting
        // as played.
        if (file.depth() == 0 && (name == "tests" || name == "build" || name[0] == '.'))
            file.disable_recursion_pending();
        static const std::set<std::string> endings{".cpp",        ".h",     ".timeline", ".template",
                                                   ".controller", ".scene", ".record",   ".txt"};
        if (!endings.contains(ending)) continue;
        auto text = ReadSource(file->path());
        for (auto& constant : WordsAfter(text, "SFXNames::"))
            if (auto known = constants.find(constant); known != constants.end()) names.insert(known->second);
        // Most marks end with the opening quotation mark, so names held in variables aren't found
        // this way. The last one begins with a line break and matches only at the start of a line.
        for (auto mark : {"PlaySFX(\"", "PlaySting(\"", "PlaySound(\"", "StopSFX(\"", "\"SFXName\": \"",
                          "\"VoiceOverName\": \"", "\"PlaySoundOverride\": \"", "\"MusicName\": \"", "\nmusic "})
            for (auto& played : WordsAfter(text, mark)) names.insert(played);
    }
    // The first two are the beginnings of the numbered names above, which the search picks up as
    // if they were whole. The empty one comes from a mark with no word behind it.
    for (auto other : {"cascade_0", "rainbow_booster_land", "", "world"}) names.erase(other);
    return names;
}

TEST_F(SoundsTest, WhateverTheGamePlaysIsInTheCatalogueOnce) {
    // Counts clips, not entries: a name without a clip is known but stays at 0, and one listed
    // twice with clips reaches 2. Both fail the check for 1 below.
    std::map<std::string, int> known;
    for (auto& entry : catalogue->Music) known[entry.Name] += entry.AudioClip ? 1 : 0;
    for (auto& entry : catalogue->SFX) known[entry.Name] += entry.AudioClip ? 1 : 0;
    auto played = PlayedNames();
    EXPECT_GT(played.size(), 150u);
    for (auto& name : played) EXPECT_TRUE(known.contains(name)) << "nothing sounds for " << name;
    for (auto& [name, times] : known) {
        EXPECT_EQ(times, 1) << name;
        EXPECT_TRUE(played.contains(name)) << "nobody plays " << name;
    }
}

TEST_F(SoundsTest, EachAnimalThatCanBeTouchedHasAVoice) {
    int animals = 0;
    for (auto& figure : Resources->LoadFolder<Template>("Figures")) {
        auto animal = figure->Root().Find<AnimalLowRes>();
        if (!animal) continue;
        animals++;
        auto voice = animal->Object().Find<AnimalSFX>();
        EXPECT_TRUE(voice && voice->Tap) << figure->Path();
    }
    // Without this, the test would pass if no figure were found at all.
    EXPECT_GE(animals, 3);
}

// Whoever changes what a recipe sounds like has to count up Sound::RenderVersion, or old samples would ship.
TEST_F(SoundsTest, WhatShipsIsWhatTheRecipesSay) {
    auto sounds = Resources->LoadFolder<Sound>("");
    // Finds samples that were left behind by a sound that is gone, as well as missing ones.
    EXPECT_EQ(Files->List(Sound::SamplesFolder()).size(), sounds.size());
    for (auto& sound : sounds) {
        // Music ships with some loss.
        if (sound->Length() > 5) continue;
        SF_INFO info{};
        SNDFILE* file = sf_open(sound->SamplesFile().c_str(), SFM_READ, &info);
        // The shipped file is read as two channels, whatever the recipe has, while the rendered
        // samples have as many as the sound. That is why frames are compared below, not samples.
        Samples shipped(std::size_t(info.frames) * 2), rendered = sound->Render();
        sf_read_short(file, shipped.data(), info.frames * 2);
        sf_close(file);
        auto channels = std::size_t(sound->Channels());
        ASSERT_EQ(shipped.size() / 2, rendered.size() / channels) << sound->Path();
        int off = 0;
        // Compares the first channel only. For a sound of one channel, frame 5 is sample 10 in the
        // file and sample 5 in the rendering.
        for (std::size_t i = 0; i < shipped.size() / 2; i++)
            off = std::max(off, std::abs(shipped[i * 2] - rendered[i * channels]));
        EXPECT_LT(off, 10) << sound->Path();
    }
}

// ---------------------------------------------------------------------- Loudness

// A filter of second order, by its place in the plane of complex pitches: (b2 s² + b1 s + b0) / (s² + s / q + 1).
class Filter {
public:
    // The bilinear transform puts (1 - z) / (1 + z) / k in place of s, where z is a delay of one
    // sample; the tangent makes the corner fall exactly on hertz. Dividing by 1 + k / q + k²
    // leaves the current output a factor of 1, so _out needs only two entries. With b2 = 1 and the
    // others 0, _in is share times 1, -2 and 1: the sum is 0, so a constant input fades to
    // silence.
    Filter(double hertz, double q, double b2, double b1, double b0) {
        double k = std::tan(std::numbers::pi * hertz / Sound::Rate), share = 1 / (1 + k / q + k * k);
        _in = {(b2 + b1 * k + b0 * k * k) * share, 2 * (b0 * k * k - b2) * share, (b2 - b1 * k + b0 * k * k) * share};
        _out = {2 * (k * k - 1) * share, (1 - k / q + k * k) * share};
    }
    // _first and _second carry what earlier samples still add to later ones. Samples must
    // therefore come in order, and one filter can't serve two channels.
    double Next(double in) {
        double out = _in[0] * in + _first;
        _first = _in[1] * in - _out[0] * out + _second;
        _second = _in[2] * in - _out[1] * out;
        return out;
    }

private:
    std::array<double, 3> _in;
    std::array<double, 2> _out;
    double _first = 0, _second = 0;
};

struct Loudness {
    // Of the loudest 0.4 seconds, and of all, in LUFS.
    double loudest = 0, mean = 0;
};

// As ears hear it (ITU-R BS.1770) from the small speaker of a phone, which gives little below 450 Hertz.
Loudness Measure(const Sound& sound) {
    // 0.4 seconds in samples: two fifths of the rate.
    constexpr std::size_t window = Sound::Rate * 2 / 5;
    auto samples = sound.Render();
    auto channels = std::size_t(sound.Channels()), frames = samples.size() / channels;
    // One window of silence is added at the end, so that a sound shorter than the window is still
    // summed as a whole. Its energy is divided by the full window: 0.1 seconds of an even tone
    // measure about 6 dB lower than a long one.
    std::vector<double> energy(frames + window);
    for (std::size_t channel = 0; channel < channels; channel++) {
        // New filters for each channel, as they remember its past. For high pitches head
        // approaches b2, a gain of 1.5849 or 4 dB, and for low ones b0, which is 1. The other two
        // are high passes.
        Filter head(1681.97, 0.7072, 1.5849, 1.2585 / 0.7072, 1), low(38.135, 0.5003, 1, 0, 0),
            speaker(450, 0.7072, 1, 0, 0);
        for (std::size_t i = 0; i < frames; i++) {
            double heard = speaker.Next(low.Next(head.Next(samples[i * channels + channel] / 32768.)));
            // A sound of one channel comes from both sides.
            energy[i] += heard * heard * (channels == 1 ? 2 : 1);
        }
    }
    // The lower bound keeps the logarithm finite: silence gives about -120.7.
    auto toLufs = [](double power) { return -0.691 + 10 * std::log10(std::max(power, 1e-12)); };
    double now = 0, most = 0, all = 0;
    for (std::size_t i = 0; i < energy.size(); i++) {
        all += energy[i];
        // A running sum over the last window: the new value comes in and the one that is a window
        // old goes out. Before the window is full, nothing goes out.
        now += energy[i] - (i < window ? 0 : energy[i - window]);
        most = std::max(most, now);
    }
    // The mean is taken over the real frames, without the silence added above. Quiet stretches
    // count in it.
    return {toLufs(most / window), toLufs(all / double(frames))};
}

TEST_F(SoundsTest, EachFamilyHasItsLoudness) {
    struct Family {
        double lufs;
        std::string_view clips;
    };
    constexpr double voice = -20;
    const Family families[] = {
        // Matches, special pieces that are made, that are fired, and two together.
        {-20, "Match1 Match2 Match3 Match4 Match5 Match6 Match7 Match8 Match9 RainbowLand1 RainbowLand2 RainbowLand3 "
              "RainbowLand4 RainbowLand5 RainbowLand6 RainbowLand7"},
        {-19, "CreateLine CreateBomb CreateButterfly CreateRainbow"},
        {-17, "BreakBomb BreakButterfly BreakRainbow AmuletBlast BoosterBlast BoosterLand CrossBooster"},
        {-13, "CombineLines CombineBombAndLine CombineBombs CombineButterflyAndLine CombineButterflyAndBomb "
              "CombineRainbows"},
        // Obstacles that are hit, and those that are gone.
        {-25, "KnockWood KnockStone KnockShell PetalLight WellFill WellRises SpreadVine BasketShakes CloudComes "
              "CloudScatters FallLight TapChest"},
        {-22, "BreakWood BreakStone BreakMat BreakIce BreakSnow BreakLeaves BreakShell BreakCloud ButterflyLand "
              "RainbowBurst WellThrow WaterRises WaterCloses FallHeavy ChestDrop"},
        // What comes all the time, and what goes on beside something else.
        {-40, "Land"},
        {-28, "BreakPiece Brook CloudMoves Footsteps ParakeetLand PandaIdle Scrub Shower Tap TortoiseStep Typing "
              "WinLoop"},
        // Buttons, paper and air.
        {-26, "Press Swap InvalidSwap Hint PopupOpen PopupClose LeavesClose LeavesOpen BannerIn BannerOut ListRolls "
              "SpeechBubble FlyUp ButterflyFly AnimalJump Disappear Whirl Sigh Blow MessageSend"},
        // Something arrives; a reward; the win.
        {-23, "Counter BreakToken ExtraMove LeafArrives GrassSpreads ChatNews"},
        {-18, "RewardTaken MeterFull GiftLand LeafEarned BarFills ChestOpen AppearScale AppearPoof AnimalToButton "
              "CardTurns Hearts NewFriend BoosterStart PowerStart Pregame TutorialBegins ChapterBegins Lose OutOfMoves "
              "TortoiseWins VillageBell"},
        {-14, "Win"},
        // Animals, as loud as all the voices.
        {voice, "Hooray1 Hooray2 Hooray3 HareHappy HareReady HareSnores TortoisePopsOut TortoiseTap BirdCall "
                "ParakeetBreakFree ParakeetFly PenguinEggHatch"}};
    // Targets by path without ending, as Load takes it. The clips in the families get theirs by
    // name, the voices by their folder.
    std::map<std::string, double> wanted;
    for (auto& family : families)
        for (auto clip : Split(family.clips, ' ')) wanted["Sounds/" + std::string(clip)] = family.lufs;
    for (auto& file : Resources->Paths())
        if (file.starts_with("Sounds/Voices/")) wanted[file.substr(0, file.find('.'))] = voice;
    std::map<std::string, double> measured;
    for (auto& [path, lufs] : wanted) {
        auto sound = Resources->Load<Sound>(path);
        ASSERT_TRUE(sound) << path;
        // The measured value is kept, so that the catalogue below needn't render the clip again.
        EXPECT_NEAR(measured[path] = Measure(*sound).loudest, lufs, 2) << path;
    }
    for (auto& entry : catalogue->SFX) {
        std::string path(entry.AudioClip->Path());
        // The volume in decibels: 1 gives 0, 0.8 gives -1.9 and 0.5 gives -6. A clip that meets
        // its target exactly may thus be turned down to 0.8, but not to 0.7, which gives -3.1.
        double quieter = 20 * std::log10(double(entry.Volume));
        // It goes on below the music, and is measured like it.
        if (entry.Name == SFXNames::AMBIENT_RAIN) {
            EXPECT_NEAR(Measure(*entry.AudioClip).mean + quieter, -36, 1);
            continue;
        }
        // Has to come before wanted[path] is read, which would enter 0 for an unknown path.
        ASSERT_TRUE(wanted.contains(path)) << path << " belongs to no family";
        EXPECT_NEAR(measured[path] + quieter, wanted[path], 2) << entry.Name;
        // Variations are measured by themselves, without the volume of the entry.
        for (auto& variation : entry.Variations)
            EXPECT_NEAR(Measure(*variation).loudest, wanted[path], 2) << variation->Path();
    }
}

TEST_F(SoundsTest, MusicStaysBelowWhatHappens) {
    // Music is judged by its mean, effects by their loudest moment. The piece of the film gains
    // -3.1 dB from its 0.7, so its samples should measure about -18.9.
    for (auto& entry : catalogue->Music) EXPECT_NEAR(Measure(*entry.AudioClip).mean, -27, 1) << entry.Name;
    // That of the film is played at 0.7.
    EXPECT_NEAR(Measure(*Resources->Load<Sound>("Sounds/Music/Thornvale")).mean + 20 * std::log10(0.7), -22, 1);
}

// ---------------------------------------------------------------------- Notes

// Five notes that fit nearly every chord of the music.
TEST_F(SoundsTest, EffectsKeepToOneScale) {
    for (auto& file : Resources->Paths()) {
        if (!file.starts_with("Sounds/") || file.starts_with("Sounds/Music/")) continue;
        auto recipe = Json::Parse(*Files->Read(Files->Content() + "/" + file), file);
        for (auto& part : recipe.Find("parts")->items) {
            // Notes are either one text or a list of bars. Both end up in one text, with a space
            // before each bar so that notes of two bars don't run together.
            auto& notes = *part.Find("notes");
            std::string text = notes.text;
            for (auto& bar : notes.items) text += " " + bar.text;
            // A chord such as C4+E4 becomes two notes, each checked by itself.
            std::ranges::replace(text, '+', ' ');
            for (auto note : Split(text, ' ')) {
                // Two signs are a letter and its octave: C4 fits, F4 and B4 don't. Three signs, as
                // in C#4, never fit, and a single one isn't taken for a note.
                bool fits =
                    note.size() < 2 || (note.size() == 2 && std::string("CDEGA").find(note[0]) != std::string::npos);
                EXPECT_TRUE(fits) << file << " has " << note;
            }
        }
    }
}

// How alike two stretches of samples sound, from 0 to 1.
double Likeness(const Samples& samples, std::size_t first, std::size_t second, std::size_t count) {
    // A correlation that doesn't depend on volume: 1, 2 against 2, 4 gives 10 / sqrt(5 * 20) = 1.
    // A stretch turned upside down is as alike as the same one. If either is silent the result is
    // no number, and a comparison with it fails.
    double both = 0, one = 0, other = 0;
    for (std::size_t i = 0; i < count; i++) {
        double a = samples[first + i], b = samples[second + i];
        both += a * b;
        one += a * a;
        other += b * b;
    }
    return std::abs(both) / std::sqrt(one * other);
}

// It is heard for hours.
TEST_F(SoundsTest, TheMusicOfALevelHasFourGroupsOfBars) {
    // Found by its place in the catalogue; the check of its length notices when another piece has
    // moved there.
    auto& meadow = *catalogue->Music[2].AudioClip;
    EXPECT_NEAR(meadow.Length(), 87, 0.1);
    auto samples = meadow.Render();
    std::size_t group = samples.size() / 4;
    // Neighbours are compared, and the last group with the first: 0 and 1, 1 and 2, 2 and 3, 3 and
    // 0.
    for (std::size_t i = 0; i < 4; i++) EXPECT_LT(Likeness(samples, i * group, (i + 1) % 4 * group, group), 0.3) << i;
}

// Where the intro of a piece ends, the piece begins on the beat. It covers the last tenth of a second.
TEST_F(SoundsTest, TheTitleGoesOnInItsBeat) {
    // A beat lasts 0.29 seconds. An intro of 2.42 seconds would give (2.42 - 0.1) / 0.29 = 8
    // beats.
    double beats = (double(catalogue->Music[0].Intro->Length()) - 0.1) / 0.29;
    EXPECT_NEAR(beats, std::round(beats), 0.01);
}
}
