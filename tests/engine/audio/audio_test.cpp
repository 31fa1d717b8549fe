#include "engine/audio/audio.h"
#include "engine/audio/device.h"
#include "engine/platform/app.h"
#include "tests/engine/scene/content_folder.h"
#include <csignal>
#include <sys/resource.h>

using namespace engine;

namespace {

// Sounds of half a second and of one second, on an audio clock that only frames move.
class Audios : public ContentFolderTest {
protected:
    Audios() {
        Time->SetStepped(true);
        Time->SetAudioTime(10);
        Write(
            "Half.sound",
            R"({"step": 0.5, "voices": {"V": {"hold": 1, "release": 0}}, "parts": [{"voice": "V", "notes": "C4"}], "loop": true})");
        Write(
            "One.sound",
            R"({"step": 0.5, "voices": {"V": {"hold": 1, "release": 0}}, "parts": [{"voice": "V", "notes": "C4 -"}], "loop": true})");
        half = Resources->Load<Sound>("Half");
        one = Resources->Load<Sound>("One");
        Audio->Recording = true;
    }
    Ref<AudioSource> Source(std::shared_ptr<Sound> clip) {
        auto source = Make("source")->Add<AudioSource>();
        source->Clip = std::move(clip);
        return source;
    }
    // A frame takes 1/64 s, which adds up exactly.
    void Frames(int count) {
        for (; count > 0; count--) RunFrame(1.f / 64);
    }
    std::string Played() {
        std::string text;
        for (auto& played : std::exchange(Audio->Played, {}))
            text += (text.empty() ? "" : ", ") + played.path + " " + ToText(played.time) + " " + ToText(played.volume);
        return text;
    }
    std::shared_ptr<Sound> half, one;
};

TEST_F(Audios, SourcesStartAndEndOnTheAudioClock) {
    EXPECT_FALSE(Audio->HasDevice());
    auto source = Source(half);
    // It begins as a button would begin it.
    source->Object().Send("Play");
    EXPECT_TRUE(source->Playing());
    Frames(31);
    EXPECT_TRUE(source->Playing());
    EXPECT_EQ(source->Position(), 31.f / 64);
    Frames(1);
    EXPECT_FALSE(source->Playing());
    EXPECT_EQ(Played(), "Half 10 1");

    // It begins at 10.75.
    source->Play(0.25f);
    EXPECT_TRUE(source->Playing());
    Frames(15);
    EXPECT_EQ(Played(), "");
    EXPECT_EQ(source->Position(), 0);
    // One long frame goes over all of it.
    RunFrame(2);
    EXPECT_EQ(Played(), "Half 10.75 1");
    EXPECT_FALSE(source->Playing());

    // Who begins anew is heard once.
    source->Play(0.25f);
    source->Play(0.5f);
    Frames(33);
    EXPECT_EQ(Played(), "Half " + ToText(Time->AudioTime() - 1. / 64) + " 1");

    source->PlayAt(Time->AudioTime() + 1);
    source->Stop();
    // A moment that has passed means now.
    source->PlayAt(1);
    Frames(2);
    EXPECT_EQ(Played(), "Half " + ToText(Time->AudioTime() - 2. / 64) + " 1");
    source->Object().SetActive(false);
    EXPECT_FALSE(source->Playing());
    source->Play();
    EXPECT_FALSE(source->Playing());
}

TEST_F(Audios, PitchLoopsAndPositions) {
    auto source = Source(one);
    source->Loop = true;
    source->SetPosition(0.5f);
    source->Play();
    Frames(48);
    EXPECT_EQ(source->Position(), 0.25f);
    // The pitch counts from the next frame on.
    source->Pitch = 2;
    Frames(1 + 16);
    EXPECT_EQ(source->Position(), 0.25f + 1.f / 64 + 0.5f);
    // A game that stands still sets the pitch to 0. The source waits.
    source->Pitch = 0;
    Frames(100);
    EXPECT_TRUE(source->Playing());
    source->Pitch = 1;
    source->Loop = false;
    source->SetPosition(0.5f);
    Frames(33);
    EXPECT_FALSE(source->Playing());

    source->Loop = true;
    source->Play();
    Frames(64 * 2 + 32);
    // It ends with its third round.
    source->Loop = false;
    Frames(31);
    EXPECT_TRUE(source->Playing());
    Frames(1);
    EXPECT_FALSE(source->Playing());
}

TEST_F(Audios, GroupsSetVolumesAndMute) {
    auto groups = Audio->GroupsOf("Master");
    // The first three are all, music and effects.
    ASSERT_GE(groups.size(), 3u);
    auto source = Source(half);
    source->Volume = 0.5f;
    auto volumeIn = [&](const std::string& group) {
        source->Group = group;
        source->Play();
        Frames(1);
        return Audio->Played.back().volume;
    };
    Audio->Find(groups[0])->Volume = 0.5f;
    Audio->Find(groups[1])->Muted = true;
    EXPECT_EQ(volumeIn(groups[0]), 0.25f);
    EXPECT_EQ(volumeIn(groups[1]), 0);
    EXPECT_EQ(volumeIn(groups[2]), 0.25f);
    source->Mute = true;
    EXPECT_EQ(volumeIn(groups[2]), 0);
    source->Mute = false;
}

TEST_F(Audios, APausedAppGoesOnWhereItWas) {
    auto source = Source(one);
    source->Play();
    Frames(1);
    double before = Time->AudioTime();
    float position = source->Position();
    App->SetPaused(true);
    // The clock goes on meanwhile.
    Time->SetAudioTime(before + 20.3);
    App->SetPaused(false);
    EXPECT_EQ(Time->AudioTime(), before);
    EXPECT_EQ(source->Position(), position);
}

// Of a rendered sound: how loud it becomes, its largest leap from one sample to the next, and the same where it closes.
struct Heard {
    int peak = 0, leap = 0, seam = 0;
    explicit Heard(const Sound& sound) {
        auto samples = sound.Render();
        auto step = std::size_t(sound.Channels());
        for (std::size_t i = 0; i < samples.size(); i++) {
            peak = std::max(peak, std::abs(int(samples[i])));
            if (i >= step) leap = std::max(leap, std::abs(samples[i] - samples[i - step]));
        }
        for (std::size_t i = 0; i < step; i++)
            seam = std::max(seam, std::abs(samples[i] - samples[samples.size() - step + i]));
    }
};

TEST_F(Audios, RecipesNeitherClipNorClick) {
    Write("Loud.sound", R"({"step": 0.05, "volume": 0.9, "room": 0.3,
        "voices": {"Tone": {"attack": 0, "fade": 0, "pan": 0.5}, "Hiss": {"wave": "Noise", "filter": "Band", "cutoff": [300, 900]}},
        "parts": [{"voice": "Tone", "notes": "C3+E3+G3+C4 C3+E3+G3+C4"}, {"voice": "Hiss", "notes": "x"}]})");
    Write("Ring.sound", R"({"step": 0.25, "loop": true, "voices": {"Bell": {"fade": 3, "overtones": [[2.7, 0.4]]}},
        "parts": [{"voice": "Bell", "notes": "A3 . E4 A4"}]})");
    Resources->ReleaseUnused();
    // The folders are set again, so that the new files are found.
    Files->SetFolders(folder + "/", folder + "_kept", folder + "_temporary");
    auto loud = Resources->Load<Sound>("Loud"), ring = Resources->Load<Sound>("Ring");
    EXPECT_EQ(loud->Channels(), 2);
    Heard once(*loud), closed(*ring);
    EXPECT_NEAR(once.peak, 0.9 * 32767, 2);
    EXPECT_LT(once.leap, once.peak / 4);
    EXPECT_EQ(loud->Render().back(), 0);
    EXPECT_LT(std::abs(loud->Render().front()), 30);
    // What rings longer is heard at its beginning.
    EXPECT_EQ(ring->Length(), 1);
    EXPECT_LE(closed.seam, closed.leap);
    EXPECT_LT(closed.leap, closed.peak / 4);
}

// What a device plays, in both channels by turns. The sound library writes it into a file.
std::vector<std::int16_t> Hear(const Sound& sound, double from, double seconds, const std::string& file) {
    Files->Write(file + "_setup", "drivers = wave\nsample-type = int16\nfrequency = 44100\ndither = false\n"
                                  "output-limiter = false\n[wave]\nfile = " +
                                      file);
    setenv("ALSOFT_CONF", (file + "_setup").c_str(), 1);
    Time->SetStepped(false);
    {
        SoundDevice device;
        for (device.Look(); !device.IsOpen(); usleep(1000)) RunFrame(0);
        // No frame passes from here on.
        device.Start(sound, Time->AudioTime() + 0.1, from, 1, 1, true);
        usleep(useconds_t(seconds * 1e6));
    }
    auto bytes = *Files->Read(file);
    auto data = bytes.find("data") + 8;
    std::vector<std::int16_t> samples((bytes.size() - data) / 2);
    std::memcpy(samples.data(), &bytes[data], samples.size() * 2);
    return samples;
}

// Short sounds and long ones lie in different forms on the disk.
TEST_F(Audios, LoopsGoOnWithoutASeam) {
    for (auto [name, rests] : {std::pair("Short", ""), {"Long", " A4 E5 C5 E5 A4 C5 E5 C5 A4"}})
        Write(name + std::string(".sound"),
              R"({"step": 0.5, "loop": true, "voices": {"Bell": {"attack": 0.02, "fade": 2}},
            "parts": [{"voice": "Bell", "notes": "A4 E5 C5)" +
                  std::string(rests) + "\"}]}");
    Files->SetFolders(folder + "/", folder + "_kept", folder + "_temporary");
    for (auto name : {"Short", "Long"}) {
        auto ring = Resources->Load<Sound>(name);
        auto wanted = ring->Render();
        auto heard = Hear(*ring, double(ring->Length()) - 0.2, 1, folder + "_kept/heard");
        auto begin = std::size_t(std::ranges::find_if(heard, [](int each) { return each != 0; }) - heard.begin()) / 2;
        std::size_t first = wanted.size() - Sound::Rate / 5, last = Sound::Rate * 2 / 5;
        ASSERT_GT(heard.size(), (begin + last) * 2);
        EXPECT_GT(begin, Sound::Rate / 20) << "It began too early";
        // The device fades it in, and may begin a moment later.
        int least = 32767;
        for (std::size_t late = 0; late < 64; late++) {
            int most = 0;
            for (std::size_t i = 2000; i < last; i++)
                most = std::max(
                    most, std::abs(heard[(begin + i) * 2] -
                                   int(SoundDevice::Headroom * float(wanted[(first + late + i) % wanted.size()]))));
            least = std::min(least, most);
        }
        EXPECT_LT(least, 300) << name;
    }
}

TEST_F(Audios, ASoundThatFoundNoRoomIsRenderedAgain) {
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    auto handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit small = {1000, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(Files->Exists(one->SamplesFile()));
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_GT(Files->Size(one->SamplesFile()), 1000);
    // Nor does it stay silent after a power cut.
    Files->Write(one->SamplesFile(), "");
    EXPECT_GT(Files->Size(one->SamplesFile()), 1000);
}

TEST_F(Audios, MistakesInRecipesAreNamed) {
    Write("Bad.sound", R"({"step": 0, "voices": {"V": {"wave": "Round"}},
        "parts": [{"voice": "W", "notes": "C4"}, {"voice": "V", "notes": "C4 H2 C44 +"}]})");
    Files->SetFolders(folder + "/", folder + "_kept", folder + "_temporary");
    EXPECT_TRUE(Resources->Load<Sound>("Bad"));
    auto logged = Logged();
    for (auto text : {"a step lasts", "expected one of Sine", "no voice 'W'", "'H2' is no note", "'C44' is no note",
                      "'' is no note"})
        EXPECT_NE(logged.find(text), std::string::npos) << text << " in\n" << logged;
}
}
