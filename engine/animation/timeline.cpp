/*
 * Turns the JSON text of a .timeline file into a Timeline. The reader goes from the tracks to
 * their clips and on to the behaviours, which it makes by the name of their class and fills field
 * by field. What it doesn't know it complains about and skips, so the rest of the timeline is
 * still read.
 */
#include "engine/animation/timeline.h"
#include "engine/base/json.h"
#include "engine/scene/asset_reader.h"

namespace engine {

struct TimelineReader : AssetReader {
    Timeline& timeline;

    void Read(const Json& json) {
        for (std::size_t i = 0; i < json.keys.size(); i++) {
            if (json.keys[i] == "tracks")
                for (auto& track : json.items[i].items) ReadTrack(track);
            else if (json.keys[i] != "length")
                Complain(json.items[i], "a timeline has no '" + json.keys[i] + "'");
        }
        // The latest end of a clip is the length, unless the file gives one. It is read last, so
        // the order of the keys doesn't matter: clips that end at 2 and 7 give 7, and a written 10
        // replaces it. A wrong one leaves the 7.
        for (auto& track : timeline._tracks)
            for (auto& clip : track.Clips) timeline._length = std::max(timeline._length, clip.End());
        if (auto* length = json.Find("length")) ReadSeconds(timeline._length, *length);
    }

    // A negative number or another kind of value leaves the seconds as they were.
    void ReadSeconds(double& seconds, const Json& json) {
        if (json.kind == Json::Number && json.number >= 0)
            seconds = json.number;
        else
            Complain(json, "expected a number of seconds");
    }

    void ReadTrack(const Json& json) {
        Timeline::Track track;
        for (std::size_t i = 0; i < json.keys.size(); i++) {
            auto& key = json.keys[i];
            auto& part = json.items[i];
            if (key == "name")
                ReadAs(track.Name, part);
            else if (key == "object")
                ReadAs(track.ObjectName, part);
            else if (key == "animation")
                ReadClips(track, Timeline::Kind::Animation, part);
            else if (key == "activation")
                ReadClips(track, Timeline::Kind::Activation, part);
            else if (key == "clips")
                ReadClips(track, Timeline::Kind::Own, part);
            else
                Complain(part, "a track has no '" + key + "'");
        }
        // This waits until all keys are read, because the name may stand behind the clips.
        if (!json.Find("object")) track.ObjectName = track.Name;
        timeline._tracks.push_back(std::move(track));
    }

    void ReadClips(Timeline::Track& track, Timeline::Kind kind, const Json& json) {
        track.Kind = kind;
        for (auto& written : json.items) {
            Timeline::Clip clip;
            for (std::size_t i = 0; i < written.keys.size(); i++)
                ReadPart(clip, kind, written.keys[i], written.items[i]);
            // The complaint doesn't drop the clip. It is added below and keeps its place among the
            // clips of the track.
            if (kind == Timeline::Kind::Animation && !clip.Animation && clip.Name.empty())
                Complain(written, "an animation needs a clip, or a name by which code finds one");
            if (kind == Timeline::Kind::Own && !clip.Behaviour) Complain(written, "the clip does nothing");
            track.Clips.push_back(std::move(clip));
        }
    }

    void ReadPart(Timeline::Clip& clip, Timeline::Kind kind, const std::string& key, const Json& part) {
        if (key == "start")
            ReadSeconds(clip.Start, part);
        else if (key == "length")
            ReadSeconds(clip.Length, part);
        else if (key == "name")
            ReadAs(clip.Name, part);
        else if (key == "clip" && kind == Timeline::Kind::Animation)
            ReadAs(clip.Animation, part);
        else if (key == "from" && kind == Timeline::Kind::Animation)
            ReadSeconds(clip.From, part);
        else if (key[0] >= 'A' && key[0] <= 'Z' && kind == Timeline::Kind::Own)
            ReadBehaviour(clip, key, part);
        else
            Complain(part, "such a clip has no '" + key + "'");
    }

    void ReadBehaviour(Timeline::Clip& clip, const std::string& name, const Json& json) {
        const Type* type = Type::Find(name);
        // Null covers both an unknown name and a class from which MakeAs makes no behaviour. Below
        // the check the type is therefore known. Fields that the file leaves out keep what the
        // class gives them.
        clip.Behaviour.reset(type ? type->MakeAs<TimelineBehaviour>() : nullptr);
        if (!clip.Behaviour) return Complain(json, "no behaviour of a timeline is called '" + name + "'");
        for (std::size_t i = 0; i < json.keys.size(); i++)
            if (auto* field = type->FindField(json.keys[i]))
                ReadValue(field->In(clip.Behaviour.get()), *field->kind, json.items[i], file, UnknownKeys::Report);
            else
                Complain(json.items[i], name + " has no field '" + json.keys[i] + "'");
    }
};

static const AssetLoader timelines(typeid(Timeline), ".timeline",
                                   [](std::string bytes, std::string_view file) -> std::shared_ptr<Asset> {
                                       // This timeline is shared by its players. The behaviours in
                                       // it serve only as patterns, which each player copies.
                                       auto timeline = std::make_shared<Timeline>();
                                       TimelineReader{{file}, *timeline}.Read(Json::Parse(bytes, file));
                                       return timeline;
                                   });
}
