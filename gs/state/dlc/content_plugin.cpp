/*
 * Downloads sets of files in the background and answers calls by method name. Start compares the
 * manifest kept on disk with the new one, deletes what no longer fits, writes the new manifest and
 * puts the missing files into one queue that the sets share. A single routine, Work, takes the
 * most urgent file from the queue, fetches it, checks it and writes it, until the queue is empty.
 * A file that lies in its set's folder is taken as complete and up to date, so stale ones have to
 * go before Order looks. What becomes of a download is told as comma-separated text to a named
 * object.
 */
#include "engine/base/text.h"
#include "engine/net/http_request.h"
#include "engine/net/url.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/platform_classes.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/state/dlc/kivo_dlc.h"
#include <algorithm>
#include <openssl/evp.h>

// Stands in for the maker's plugin that downloads content. In the folder that it is given lie:
//     dlc/ID/...     the files of a set, each of them complete
//     dlc/ID.json    the manifest that they belong to

namespace gs::dlc {

using data::Data;
using engine::Files;
using engine::PlatformValue;
using engine::PlatformValues;

namespace {

// The SHA-256 sum in lower-case hexadecimal.
std::string ChecksumOf(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE] = {};
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_sha256(), nullptr);
    std::string text;
    for (unsigned i = 0; i < size; i++) {
        // The upper four bits give the first digit and the lower four the second: the byte 175
        // becomes "af". The 32 bytes of a SHA-256 sum make 64 characters.
        text += "0123456789abcdef"[digest[i] >> 4];
        text += "0123456789abcdef"[digest[i] & 15];
    }
    return text;
}

// A list as the phone's system hands it out.
struct Names : engine::PlatformObject {
    // Whatever isn't "size" is taken as a request for the name at the index in the first argument.
    // An index outside the list throws.
    PlatformValue Call(std::string_view method, const PlatformValues& arguments) override {
        if (method == "size") return std::int64_t(names.size());
        return names.at(std::size_t(std::get<std::int64_t>(arguments.at(0))));
    }
    std::vector<std::string> names;
};

// A file as the manifest describes it.
struct File {
    std::string name, address;

    // Empty if the manifest has none.
    std::string checksum;

    // Compares name, address and checksum. DeleteOthers relies on that: a file with the same name
    // but a new address or checksum counts as another one and is downloaded again.
    bool operator==(const File&) const = default;
};

// What a set of files from outside may take, in bytes. Its addresses are followed with care.
struct Limits {
    // These values hold for a manifest without "dlc.limits": the usual limit for a single file,
    // and none for the whole set.
    std::int64_t file = engine::HttpRequest::UsualLimit, all = INT64_MAX;
    bool isCautious = false;
};
Limits LimitsIn(const data::Dictionary& manifest) {
    // The block's mere presence makes the set cautious, which turns on both the check of the total
    // in ExcessOf and the careful following of addresses in Work.
    auto limits = Data::Opt<data::Dictionary>(manifest, "dlc.limits");
    if (!limits) return {};
    return {Data::Get<std::int64_t>(limits, "file"), Data::Get<std::int64_t>(limits, "all"), true};
}

// A slash at the start means nothing.
std::string NameOf(std::string_view pathname) {
    // "/pictures/lion.png" becomes "pictures/lion.png". If there are nothing but slashes, the
    // search finds no position, and the minimum turns that into the text's length; the result is
    // then empty, where substr would otherwise throw.
    return std::string(pathname.substr(std::min(pathname.find_first_not_of('/'), pathname.size())));
}

// If two entries have the same name, the first one counts.
std::vector<File> FilesIn(const data::Dictionary& manifest) {
    std::vector<File> files;
    auto contentUrl = Data::Opt<std::string>(manifest, "dlc.contentUrl");
    for (const data::Value& entry : Data::Get<data::List>(manifest, "dlc.files")) {
        // The address is contentUrl and urlname put together with nothing in between, so the slash
        // has to come from one of them.
        File file{NameOf(Data::Get<std::string>(entry, "name")), contentUrl + Data::Get<std::string>(entry, "urlname"),
                  Data::Opt<std::string>(entry, "checksum")};
        // Names are compared after NameOf, so "/a.png" and "a.png" are the same entry.
        if (std::ranges::find(files, file.name, &File::name) == files.end()) files.push_back(file);
    }
    return files;
}

// A file of zero bytes counts as being there, too.
bool IsFile(const std::string& path) { return Files->Size(path) >= 0; }

// A download stays in the queue while it is being fetched, and End takes it out. So the queue
// alone tells whether a set is under way, and a download that has vanished from it no longer
// counts, even if its request is still running.
class ContentPlugin : public engine::PlatformObject, public engine::Owner {
public:
    // A server that sends nothing for so many seconds is given up.
    static constexpr float TimeOut = 20;

    ContentPlugin(std::string receiver, const std::string& folder)
        : _receiver(std::move(receiver)), _folder(folder + "/dlc/") {}
    PlatformValue Call(std::string_view method, const PlatformValues& arguments) override;

private:
    // A file that is under way or waits for its turn.
    struct Download {
        std::string set;
        File file;
        // Work looks at this anew for each file it picks, so a change counts as long as the file
        // is still waiting.
        int priority;
        Limits limits;
    };

    // What became of a file. Without a code it is there.
    struct Outcome {
        // An Outcome made without arguments is a failed write. Work uses it like that when the
        // file system refuses the file.
        int code = DLCError::GENERAL_ERROR;
        std::string error = "The file can't be written";
    };

    // The manifest that is kept of a set. None if there is none, or if it is damaged.
    data::Dictionary Manifest(const std::string& set) const;

    void Start(const std::string& set, const std::string& json, int priority, bool forceUpdate);

    // Deletes what the set no longer contains, or contains in another form.
    void DeleteOthers(const std::string& set, const std::vector<File>& before, const std::vector<File>& now) const;

    void Order(const std::string& set, const File& file, int priority, const Limits& limits);

    // Whether a file of so many bytes is too much for its set.
    std::optional<Outcome> ExcessOf(const Download& download, std::int64_t bytes) const;

    // Downloads one file after the other.
    engine::Routine Work();
    static std::optional<Outcome> FailureOf(const engine::HttpRequest& request);
    void End(const Download& download, const Outcome& outcome);

    std::string Resolve(const std::string& name, bool dlcPriority) const;
    std::vector<std::string> List(const std::string& directory) const;

    bool IsUnderWay(const std::string& set) const {
        return std::ranges::any_of(_downloads, [&](auto& download) { return download->set == set; });
    }

    // An id may hold anything, and must not lead elsewhere.
    static std::string NameOfSet(const std::string& set) { return engine::PercentEncoded(set, "-_"); }
    std::string ManifestOf(const std::string& set) const { return _folder + NameOfSet(set) + ".json"; }
    std::string PathOf(const std::string& set, const std::string& name) const {
        return _folder + NameOfSet(set) + "/" + name;
    }

    // The first field is the event's name and the last one the id of the set. The receiver counts
    // from both ends, so the order of the fields has to stay.
    void Tell(const char* operation, std::initializer_list<std::string> fields) const;
    void TellOfManifest(const std::string& set) const;
    void TellOfManifest(const std::string& set, const std::string& error, int code) const {
        Tell("onDLCFileErrorEventReceived",
             {"event_dlc_manifest_error", NameOfSet(set) + ".json", ManifestOf(set), error, std::to_string(code), set});
    }
    void TellOfFile(const std::string& set, const std::string& name) const {
        Tell("onDLCFileEventReceived", {"event_dlc_file_ready", name, PathOf(set, name), set});
    }
    void TellOfFile(const std::string& set, const std::string& name, const std::string& error, int code) const {
        Tell("onDLCFileErrorEventReceived",
             {"event_dlc_file_error", name, PathOf(set, name), error, std::to_string(code), set});
    }

    // The object that hears the reports.
    const std::string _receiver;

    const std::string _folder;
    std::vector<std::shared_ptr<Download>> _downloads;

    // What is under way now.
    std::shared_ptr<Download> _current;
    // Belongs to the current download. It is a member so that Start can abort it from outside the
    // routine.
    std::shared_ptr<engine::HttpRequest> _request;
};

PlatformValue ContentPlugin::Call(std::string_view method, const PlatformValues& arguments) {
    // An argument of another type gives an empty text. That is how a start without JSON arrives,
    // since the adapter sends an empty value then. A missing argument throws.
    auto text = [&](std::size_t at) {
        auto* given = std::get_if<std::string>(&arguments.at(at));
        return given ? *given : std::string();
    };
    // Flags come as numbers, too: 0 or 1.
    auto number = [&](std::size_t at) { return int(std::get<std::int64_t>(arguments.at(at))); };
    if (method == "start") Start(text(0), text(1), number(2), number(3));
    if (method == "fetchManifest") TellOfManifest(text(0));
    if (method == "resolvePath") return Resolve(NameOf(text(0)), number(1));
    if (method == "getDirectoryListing") {
        auto names = std::make_shared<Names>();
        names->names = List(NameOf(text(0)));
        return names;
    }
    // Several waiting files are never reordered here; Work finds the new smallest number at its
    // next pick.
    if (method == "setFileDownloadPriority")
        for (auto& download : _downloads)
            if (download->set == text(0) && download->file.name == NameOf(text(1))) download->priority = number(2);
    return {};
}

data::Dictionary ContentPlugin::Manifest(const std::string& set) const {
    try {
        auto text = Files->Read(ManifestOf(set));
        auto manifest = text ? data::JSON::Parse<data::Dictionary>(*text) : nullptr;
        // The result isn't needed, but the call throws if the list of files can't be read. Such a
        // manifest counts as damaged here, and Start can list the files of what it gets without a
        // try block.
        if (manifest) FilesIn(manifest);
        return manifest;
    } catch (const Error&) {
        return {};
    }
}

void ContentPlugin::Start(const std::string& set, const std::string& json, int priority, bool forceUpdate) {
    // A start that isn't forced leaves a set that is under way untouched and reports only the
    // error.
    if (IsUnderWay(set) && !forceUpdate)
        return Tell("onDLCErrorEventReceived", {"event_dlc_init_error", "The set is under way already",
                                                std::to_string(DLCError::ALREADY_STARTED_ERROR), set});
    data::Dictionary manifest = Manifest(set);
    std::vector<File> before, files;
    Limits limits;
    if (manifest) before = FilesIn(manifest);
    try {
        // The JSON is the set's configuration, and its "manifest" replaces the kept one. If it has
        // none, or if there is no JSON, the kept manifest goes on to count, and files that are
        // still missing are queued again.
        if (!json.empty()) manifest = Data::Opt<data::Dictionary>(data::JSON::Parse(json), "manifest", manifest);
        if (manifest) files = FilesIn(manifest);
        if (manifest) limits = LimitsIn(manifest);
    } catch (const Error&) {
        return TellOfManifest(set, "The manifest can't be read", DLCError::MANIFEST_JSON_ERROR);
    }
    // Up to here neither the queue nor the disk has changed, so a start that fails before this
    // point leaves the earlier state of the set as it was.
    if (!manifest) return TellOfManifest(set);

    // The entries go before the abort, so End no longer finds the aborted download and reports
    // nothing of it. _current still holds that download, which keeps it alive for Work.
    std::erase_if(_downloads, [&](auto& download) { return download->set == set; });
    if (_current && _current->set == set) _request->Abort();
    // If the app is killed in between, the old manifest still tells what the files are.
    DeleteOthers(set, before, files);
    if (!Files->Replace(ManifestOf(set), data::JSON::Stringify(manifest)))
        return TellOfManifest(set, "The manifest can't be written", DLCError::MANIFEST_IO_ERROR);
    // Told before the files are ordered, because Order reports files that are there already at
    // once.
    TellOfManifest(set);
    for (auto& file : files) Order(set, file, priority, limits);
    // If nothing had to be queued, End is never called for this set, so the last event has to come
    // from here.
    if (!IsUnderWay(set)) return Tell("onDLCEventReceived", {"event_dlc_finished", set});
    // A loop that is running takes the new entries by itself. A second one would share _current
    // and _request with it.
    if (!_current) engine::Start(this, &ContentPlugin::Work, this);
}

void ContentPlugin::DeleteOthers(const std::string& set, const std::vector<File>& before,
                                 const std::vector<File>& now) const {
    auto names = Files->ListBelow(PathOf(set, ""));
    // This one may be on its way to the disk.
    if (_current && _current->set == set) names.push_back(_current->file.name);
    for (auto& name : names) {
        // A file stays only if the old manifest had it and the new one has the very same entry. If
        // the checksum of "a.png" goes from "1" to "2", the old entry isn't found among the new
        // ones, and the file is deleted. The same happens to a file that the old manifest doesn't
        // mention, since nothing tells which form of it lies there.
        auto old = std::ranges::find(before, name, &File::name);
        if (old == before.end() || std::ranges::find(now, *old) == now.end()) Files->Delete(PathOf(set, name));
    }
}

std::optional<ContentPlugin::Outcome> ContentPlugin::ExcessOf(const Download& download, std::int64_t bytes) const {
    if (!download.limits.isCautious) return {};
    // The sum begins with the size of the new file and adds what the set has on disk. With a limit
    // of 90000 and 89000 bytes there, a file of 1000 still fits, and one of 2000 is refused. Files
    // that are still waiting don't count yet.
    for (auto& name : Files->ListBelow(PathOf(download.set, ""))) bytes += Files->Size(PathOf(download.set, name));
    if (bytes <= download.limits.all) return {};
    return Outcome{DLCError::NO_SPACE_ERROR, "The set is larger than it may be"};
}

void ContentPlugin::Order(const std::string& set, const File& file, int priority, const Limits& limits) {
    // A name that is refused costs the set this one file; the others are ordered as usual.
    if (file.name.empty() || !engine::IsPlainPath(file.name))
        return TellOfFile(set, file.name, "The name leads out of the folder", DLCError::METADATA_ERROR);
    std::string path = PathOf(set, file.name);
    // DeleteOthers has run before, so what still lies here belongs to the present manifest and
    // needs no download.
    if (IsFile(path)) return TellOfFile(set, file.name);
    // An earlier manifest may have had a folder of this name, whose files are gone by now.
    if (Files->IsFolder(path) && Files->ListBelow(path).empty()) Files->Delete(path);
    _downloads.push_back(std::make_shared<Download>(Download{set, file, priority, limits}));
}

engine::Routine ContentPlugin::Work() {
    while (!_downloads.empty()) {
        // Of equal priorities the first in the queue wins, so files of a set come in the order of
        // its manifest. The pointer is copied, because Start may erase the entry while the routine
        // waits.
        _current = *std::ranges::min_element(_downloads, {}, [](auto& download) { return download->priority; });
        _request = engine::HttpRequest::Get(_current->file.address);
        _request->SetLimit(_current->limits.file);
        if (_current->limits.isCautious) _request->SetCautious();
        co_await _request->Finish(TimeOut);
        // Empty means that nothing has gone wrong so far. It is shared because the callback of the
        // write fills it in while the routine is waiting.
        auto outcome = std::make_shared<std::optional<Outcome>>(FailureOf(*_request));
        // Checked before the write, so a file that would exceed the set's limit doesn't reach the
        // disk.
        if (!*outcome) *outcome = ExcessOf(*_current, std::ssize(_request->Body()));
        if (!*outcome) {
            std::string path = PathOf(_current->set, _current->file.name);
            // Takes path, checksum and request along by value and works with the file system it is
            // handed, so it doesn't depend on the plugin's members.
            auto keep = [path, checksum = _current->file.checksum, request = _request](engine::FileSystem& files) {
                // The sum is compared as text and before anything is written. The manifest has to
                // give it in lower case.
                if (!checksum.empty() && ChecksumOf(request->Body()) != checksum)
                    return Outcome{DLCError::CHECKSUM_ERROR, "The file has another checksum"};
                return files.Replace(path, request->Body()) ? Outcome{0, ""} : Outcome();
            };
            Files->Async(this, path, std::move(keep), [outcome](Outcome kept) { *outcome = std::move(kept); });
            auto isKept = [outcome] { return outcome->has_value(); };
            co_await engine::Until(isKept);
            bool isFull = engine::Device->StorageLeft() < std::ssize(_request->Body());
            // Only a failed write is turned into a lack of space, and only if less is left than
            // the file needs. A wrong checksum keeps its own code.
            if ((*outcome)->code == DLCError::GENERAL_ERROR && isFull) (*outcome)->code = DLCError::NO_SPACE_ERROR;
        }
        // By now there is a value on each path: a failed request, a set that is too large, or the
        // result of the write. End also takes the entry out of the queue, without which the loop
        // would fetch the same file again.
        End(*_current, **outcome);
    }
    _current = nullptr;
    _request = nullptr;
}

std::optional<ContentPlugin::Outcome> ContentPlugin::FailureOf(const engine::HttpRequest& request) {
    if (request.Failed()) return Outcome{DLCError::CONNECTION_ERROR, request.Error()};
    // Any other status is a failure, even one like 204 that stands for success in HTTP.
    if (request.Status() == 200) return {};
    return Outcome{DLCError::FILE_NOT_FOUND_ERROR,
                   "The server answers with status " + std::to_string(request.Status())};
}

void ContentPlugin::End(const Download& download, const Outcome& outcome) {
    // A new start of the set may have left it out.
    auto found = std::ranges::find(_downloads, &download, &std::shared_ptr<Download>::get);
    // The search goes by the object's address and not by the file's name, since a forced start may
    // have queued the same file again as a new download.
    if (found == _downloads.end()) return;
    std::string set = download.set;
    if (!outcome.code)
        TellOfFile(set, download.file.name);
    else
        TellOfFile(set, download.file.name, outcome.error, outcome.code);
    _downloads.erase(found);
    // Asked after the entry has been erased, or the set would still count as under way and its
    // last file would never bring the final event.
    if (!IsUnderWay(set)) Tell("onDLCEventReceived", {"event_dlc_finished", set});
}

std::string ContentPlugin::Resolve(const std::string& name, bool dlcPriority) const {
    // Such a name could lead out of the folders, so it is treated like a file that isn't there.
    if (name.empty() || !engine::IsPlainPath(name)) return {};
    std::string shipped = Files->Content() + "/" + name;
    if (!dlcPriority && IsFile(shipped)) return shipped;
    // Entries that end with a slash are the folders of sets; the manifests beside them are passed
    // over. If several sets have the file, the first folder in the listing wins.
    for (auto& entry : Files->List(_folder))
        if (entry.ends_with('/') && IsFile(_folder + entry + name)) return _folder + entry + name;
    // Matters with dlcPriority, when no set has the file. Without it, the shipped file has been
    // looked for already.
    return IsFile(shipped) ? shipped : "";
}

// Merges the directory from the folders of all sets. A name that several sets have appears once,
// and files that ship with the app aren't listed.
std::vector<std::string> ContentPlugin::List(const std::string& directory) const {
    std::vector<std::string> names;
    if (!engine::IsPlainPath(directory)) return names;
    for (auto& entry : Files->List(_folder))
        if (entry.ends_with('/'))
            for (auto& name : Files->List(_folder + entry + directory))
                if (std::ranges::find(names, name) == names.end()) names.push_back(name);
    return names;
}

void ContentPlugin::Tell(const char* operation, std::initializer_list<std::string> fields) const {
    std::string text;
    // The event's name comes first and isn't empty, so an empty field after it still gets its
    // comma and the positions stay right. A finished set "crm" gives "event_dlc_finished,crm".
    for (auto& field : fields) text += (text.empty() ? "" : ",") + field;
    engine::TellObject(_receiver, operation, text);
}

void ContentPlugin::TellOfManifest(const std::string& set) const {
    if (!IsFile(ManifestOf(set)))
        return TellOfManifest(set, "The set has no manifest", DLCError::MANIFEST_MISSING_ERROR);
    Tell("onDLCFileEventReceived", {"event_dlc_manifest_ready", NameOfSet(set) + ".json", ManifestOf(set), set});
}

// Makes the plugin available under the name by which KivoDLCAdapter::Init asks for it. The
// arguments are the receiver's name and the folder, in the order in which they are passed there.
const engine::StandInClass plugin(KivoDLCAdapter::PluginClass,
                                  [](const PlatformValues& arguments) -> std::shared_ptr<engine::PlatformObject> {
                                      return std::make_shared<ContentPlugin>(std::get<std::string>(arguments.at(0)),
                                                                             std::get<std::string>(arguments.at(1)));
                                  });
}
}
