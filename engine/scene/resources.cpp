#include "engine/scene/resources.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "engine/platform/files.h"
#include "engine/scene/file_sources.h"
#include "engine/scene/frame.h"
#include "engine/scene/template.h"
#include <list>
#include <map>
#include <set>

namespace engine {

AssetLoader::AssetLoader(const std::type_info& type, const char* endings, Read read, Decode decode)
    : type(type), endings(endings), read(read), decode(decode), next(first) {
    first = this;
}

void AssetLoad::Cancel() {
    if (_done) return;
    _done = true;
    _cancelled = true;
    _error = "cancelled";
}

namespace {

bool Contains(std::string_view endings, std::string_view ending) {
    for (auto& known : Split(endings, ' '))
        if (known == ending) return true;
    return false;
}

bool IsBelow(std::string_view path, std::string_view folder) {
    while (folder.ends_with('/')) folder.remove_suffix(1);
    return folder.empty() || (path.starts_with(folder) && path.size() > folder.size() && path[folder.size()] == '/');
}

// Where the ending of a path begins: at the last dot of the name, or at the end when it has none.
std::size_t EndingOf(std::string_view file) {
    auto dot = file.rfind('.'), slash = file.rfind('/');
    return dot == file.npos || (slash != file.npos && dot < slash) ? file.size() : dot;
}

std::shared_ptr<Asset> ReadText(std::string bytes, std::string_view) {
    auto text = std::make_shared<Text>();
    text->Content = std::move(bytes);
    return text;
}
const AssetLoader texts(typeid(Text), ".txt .json .csv .bytes", ReadText);

std::shared_ptr<Asset> ReadCurve(std::string bytes, std::string_view file) {
    auto curve = std::make_shared<SharedCurve>();
    ReadOver(curve->Content, Json::Parse(bytes, file), file);
    return curve;
}
const AssetLoader curves(typeid(SharedCurve), ".curve", ReadCurve);

std::shared_ptr<Asset> ReadRecordFile(std::string bytes, std::string_view file) {
    auto json = Json::Parse(bytes, file);
    auto where = [&] { return std::string(file) + ":" + std::to_string(json.line) + ": "; };
    if (json.keys.size() != 1) throw JsonError(where() + "expected one key, the class of the record");
    const Type* type = Type::Find(json.keys[0]);
    std::shared_ptr<Record> record(type ? type->MakeAs<Record>() : nullptr);
    if (!record) throw JsonError(where() + "no record class is called '" + json.keys[0] + "'");
    auto& fields = json.items[0];
    for (std::size_t i = 0; i < fields.keys.size(); i++)
        if (auto* field = type->FindField(fields.keys[i]))
            ReadValue(field->In(record.get()), *field->kind, fields.items[i], file, UnknownKeys::Report);
        else
            Log->Error(std::string(file) + ":" + std::to_string(fields.items[i].line) + ": " + json.keys[0] +
                       " has no field '" + fields.keys[i] + "'");
    return record;
}
const AssetLoader records(typeid(Record), ".record", ReadRecordFile);

}

namespace {

struct LoadJob;

// One file as one class of asset.
struct Slot {
    // Its path below the content folder.
    std::string file;

    // Null when no loader reads such files.
    const AssetLoader* loader = nullptr;
    std::shared_ptr<Asset> asset;

    // Why it can't be read.
    std::string fault;

    // Set while it is being loaded.
    std::shared_ptr<LoadJob> job{};

    // None for a file of the content folder.
    FileSourceList::Source source{};
};

// Somebody who waits for an asynchronous load.
struct Waiter {
    std::shared_ptr<AssetLoad> load;
    OwnerRef owner;
    Callback<void(std::shared_ptr<Asset>)> answer;
    bool (*fits)(Asset& asset);

    // The frame in which it was asked for.
    std::int64_t frame;
};

// An asynchronous load, with all who wait for it.
struct LoadJob {
    // Null when the content folder was exchanged meanwhile.
    Slot* slot = nullptr;
    std::vector<Waiter> waiters;
    std::shared_ptr<Asset> asset;
    std::string fault;
};

// A text such as "there is no .svg .png file 'Art/Buton'".
std::string Missing(const std::type_info& type, std::string_view path) {
    std::string endings;
    for (auto* loader = AssetLoader::first; loader; loader = loader->next)
        if (loader->type == type) endings += loader->endings + std::string(" ");
    if (endings.empty() && type != typeid(Asset)) endings = std::string(ClassName(type)) + " ";
    return "there is no " + endings + "file '" + std::string(path) + "'";
}

}

struct ResourceStore::State : Owner {
    std::string folder;

    // By path without ending, and so in the order of their names.
    std::map<std::string, std::list<Slot>, std::less<>> slots;

    // Who brings files of their own, as of that version of the list.
    std::vector<FileSourceList::Source> sources;
    int sourcesVersion = 0;

    // Assets of sources that have gone, which somebody still holds.
    std::list<Slot> leftovers;

    // What was written meanwhile and is still to be followed.
    std::vector<std::string> changes;

    // What was logged already.
    std::set<std::string, std::less<>> complaints;

    // The files that are being read now, since one may load others. The innermost is the last.
    std::vector<Slot*> reading;

    ~State() { LetGo(); }

    // Lets go of all assets. Templates may hold each other in a circle, which only we can open.
    void LetGo() {
        ForEach([](Slot& slot) {
            Interrupt(slot, "the content folder was exchanged");
            if (auto held = std::dynamic_pointer_cast<Template>(slot.asset); held && held.use_count() > 2)
                held->ForgetAssets();
        });
        slots.clear();
        leftovers.clear();
    }

    template <class F> void ForEach(F call) {
        for (auto& [path, files] : slots) std::ranges::for_each(files, call);
        std::ranges::for_each(leftovers, call);
    }

    // Whoever waits for it gets none.
    static void Interrupt(Slot& slot, const char* why) {
        auto job = std::exchange(slot.job, nullptr);
        if (!job) return;
        job->slot = nullptr;
        job->fault = why;
    }

    // Lists the files of the content folder, when that was not done yet or the folder is another one. Later it follows
    // what tools write there.
    void Index() {
        if (!reading.empty()) return;
        std::ranges::move(Files->TakeContentChanges(), std::back_inserter(changes));
        if (folder == Files->Content() && !slots.empty()) {
            std::erase_if(changes, [this](auto& path) { return FollowChange(path); });
            return FollowSources();
        }
        LetGo();
        complaints.clear();
        changes.clear();
        folder = Files->Content();
        for (auto& file : Files->ListBelow(folder)) Add(file);
        for (auto& source : sources) AddAll(source);
        FollowSources();
    }

    void Add(const std::string& file, FileSourceList::Source source = {}) {
        auto end = EndingOf(file);
        auto ending = std::string_view(file).substr(end);
        std::list<Slot> added;
        for (auto* loader = AssetLoader::first; loader; loader = loader->next)
            if (Contains(loader->endings, ending)) added.push_back({.file = file, .loader = loader, .source = source});
        if (added.empty()) added.push_back({.file = file, .source = source});
        auto& found = slots[file.substr(0, end)];
        // The first that fits is used.
        found.splice(source ? found.begin() : found.end(), added);
    }
    void AddAll(const FileSourceList::Source& source) {
        for (auto& file : source->Files()) Add(file, source);
    }

    void FollowSources() {
        if (sourcesVersion == FileSources->Version()) return;
        sourcesVersion = FileSources->Version();
        auto before = std::exchange(sources, FileSources->All());
        for (auto& source : before)
            if (!std::ranges::count(sources, source)) Remove(source);
        for (auto& source : sources)
            if (!std::ranges::count(before, source)) AddAll(source);
        // What was missing may be there now.
        complaints.clear();
    }

    void Remove(const FileSourceList::Source& source) {
        for (auto& [path, files] : slots)
            for (auto slot = files.begin(); slot != files.end();) {
                auto next = std::next(slot);
                if (slot->source == source) {
                    Interrupt(*slot, "its bundle was unloaded");
                    leftovers.splice(leftovers.end(), files, slot);
                }
                slot = next;
            }
        std::erase_if(slots, [](auto& entry) { return entry.second.empty(); });
        std::erase_if(leftovers, [](auto& slot) { return !slot.asset || slot.asset.use_count() == 1; });
        Release(source->Shipped());
    }

    // Drops the assets of these files that nobody else holds.
    void Release(const std::vector<std::string>& files) {
        for (auto& file : files) {
            auto found = slots.find(std::string_view(file).substr(0, EndingOf(file)));
            if (found == slots.end()) continue;
            for (auto& slot : found->second)
                if (slot.file == file && slot.asset && slot.asset.use_count() == 1) slot.asset = nullptr;
        }
    }

    // Forgets what was known of a file or folder, and lists what is there now. Who holds an old asset keeps it. False
    // while anything of it is being loaded.
    bool FollowChange(const std::string& changed) {
        auto isIn = [&](const Slot& slot) {
            return !slot.source && (slot.file == changed || IsBelow(slot.file, changed));
        };
        for (auto& [path, files] : slots)
            if (std::ranges::any_of(files, [&](auto& slot) { return slot.job && isIn(slot); })) return false;
        for (auto& [path, files] : slots) std::erase_if(files, isIn);
        std::erase_if(slots, [](auto& entry) { return entry.second.empty(); });
        if (!Files->IsFolder(folder + "/" + changed)) {
            if (Files->Exists(folder + "/" + changed)) Add(changed);
            return true;
        }
        for (auto& file : Files->ListBelow(folder + "/" + changed)) Add(changed + "/" + file);
        return true;
    }

    Slot* Find(const std::type_info& type, std::string_view path) {
        Index();
        auto found = slots.find(path);
        if (found == slots.end()) return nullptr;
        for (auto& slot : found->second)
            if (slot.loader && (slot.loader->type == type || type == typeid(Asset))) return &slot;
        const Type* record = Type::Of(type);
        if (record && record->Is(typeid(Record)))
            for (auto& slot : found->second)
                if (slot.loader && slot.loader->type == typeid(Record)) return &slot;
        return nullptr;
    }

    static std::string Shown(const Slot& slot) { return "content/" + slot.file; }

    // Runs the loader's own code, which may load more.
    std::shared_ptr<Asset> Make(Slot& slot, std::string bytes) {
        reading.push_back(&slot);
        std::shared_ptr<Asset> asset;
        try {
            asset = slot.loader->read(std::move(bytes), Shown(slot));
            if (!asset) throw std::runtime_error(Shown(slot) + ": can't be read");
            NameIt(*asset, slot);
        } catch (const std::exception& failure) {
            Fail(slot, failure.what());
        }
        reading.pop_back();
        return asset;
    }

    static void NameIt(Asset& asset, const Slot& slot) { asset._path = slot.file.substr(0, EndingOf(slot.file)); }
    static void Fail(Slot& slot, std::string text) {
        Log->Error(text);
        slot.fault = std::move(text);
        slot.asset = nullptr;
    }

    std::shared_ptr<Asset> Get(Slot& slot) {
        if (slot.asset || !slot.fault.empty()) return slot.asset;
        auto bytes = slot.source ? slot.source->ReadFile(slot.file) : Files->Read(folder + "/" + slot.file);
        if (!bytes) {
            Fail(slot, Shown(slot) + ": can't be read");
            return nullptr;
        }
        auto asset = Make(slot, std::move(*bytes));
        try {
            if (asset && slot.loader->decode) slot.loader->decode(*asset, Shown(slot));
        } catch (const std::exception& failure) {
            Fail(slot, failure.what());
            return nullptr;
        }
        slot.asset = asset;
        return asset;
    }

    // An asynchronous load goes in three steps: the bytes come from the disk, the loader reads them here, and a worker
    // decodes what takes long.
    void Begin(const std::shared_ptr<LoadJob>& job) {
        job->slot->job = job;
        if (auto source = job->slot->source) {
            Post(this, [this, job, source] {
                GoOn(job, job->slot ? std::optional(source->ReadFile(job->slot->file)) : std::nullopt);
            });
            return;
        }
        Files->ReadAsync(this, folder + "/" + job->slot->file,
                         [this, job](std::optional<std::string> bytes) { GoOn(job, std::move(bytes)); });
    }
    void GoOn(const std::shared_ptr<LoadJob>& job, std::optional<std::string> bytes) {
        for (auto& waiter : job->waiters) waiter.load->_progress = 0.5f;
        Slot* slot = job->slot;
        if (!slot || slot->asset || !slot->fault.empty()) return Finish(job);
        if (!bytes) {
            Fail(*slot, Shown(*slot) + ": can't be read");
            return Finish(job);
        }
        job->asset = Make(*slot, std::move(*bytes));
        auto decode = slot->loader->decode;
        if (!job->asset || !decode) return Finish(job);
        auto work = [job, decode, file = Shown(*slot)] {
            try {
                decode(*job->asset, file);
            } catch (const std::exception& failure) {
                job->fault = failure.what();
            }
        };
        RunOnWorker(this, std::move(work), [this, job] { Finish(job); });
    }
    void Finish(const std::shared_ptr<LoadJob>& job) {
        if (Slot* slot = std::exchange(job->slot, nullptr)) {
            slot->job = nullptr;
            if (!job->fault.empty() && !slot->asset) Fail(*slot, job->fault);
            if (slot->asset || !slot->fault.empty()) {
                // Somebody who couldn't wait has loaded it meanwhile.
                job->asset = slot->asset;
                job->fault = slot->fault;
            } else {
                slot->asset = job->asset;
            }
        }
        // Those who joined in this very frame get their answers in a later one.
        auto late = std::make_shared<LoadJob>();
        for (auto& waiter : job->waiters) {
            if (waiter.frame == Time->Frame()) {
                late->waiters.push_back(std::move(waiter));
                continue;
            }
            auto& load = *waiter.load;
            if (load._cancelled) continue;
            bool fits = job->asset && waiter.fits(*job->asset);
            if (fits) load._result = job->asset;
            load._error = fits || !job->fault.empty() ? job->fault : "it is of another kind";
            load._progress = 1;
            load._done = true;
            if (waiter.answer && waiter.owner.Alive())
                Guard("the answer of a load", [&] { waiter.answer(load._result); });
        }
        if (late->waiters.empty()) return;
        late->asset = job->asset;
        late->fault = job->fault;
        Post(this, [this, late] { Finish(late); });
    }

    void ReleaseUnheld() {
        // An asset that goes may have been the last to hold another, so this repeats until none goes.
        bool anyWent = true;
        while (anyWent) {
            anyWent = false;
            ForEach([&](Slot& slot) {
                if (!slot.asset || slot.asset.use_count() > 1) return;
                slot.asset = nullptr;
                anyWent = true;
            });
        }
        std::erase_if(leftovers, [](auto& slot) { return !slot.asset; });
    }

    // Lets go of templates that hold each other while nobody else needs any of them. At first all are idle. Those that
    // somebody else holds are needed, and so is what these hold.
    void OpenCircles() {
        std::unordered_map<Asset*, long> holders;
        std::vector<std::shared_ptr<Template>> idle, needed;
        ForEach([&](Slot& slot) {
            if (auto each = std::dynamic_pointer_cast<Template>(slot.asset)) idle.push_back(std::move(each));
        });
        for (auto& each : idle) each->VisitAssets([&](Asset& asset) { holders[&asset]++; });
        auto need = [&](auto found) {
            if (found == idle.end()) return;
            needed.push_back(std::move(*found));
            idle.erase(found);
        };
        for (std::size_t i = idle.size(); i--;) {
            // Its slot and this list hold it too.
            bool isNeeded = idle[i].use_count() > 2 + holders[idle[i].get()];
            if (isNeeded) need(idle.begin() + std::ptrdiff_t(i));
        }
        for (std::size_t i = 0; i < needed.size(); i++) {
            auto each = needed[i];
            each->VisitAssets([&](Asset& asset) {
                need(std::ranges::find(idle, &asset, [](auto& other) -> Asset* { return other.get(); }));
            });
        }
        for (auto& each : idle) each->ForgetAssets();
    }

    void Complain(const std::string& fault, const Asker& asker) {
        if (!complaints.insert(fault).second) return;
        std::string_view file = asker.file_name();
        Log->Error(fault + ", asked for by " + asker.function_name() + " (" +
                   std::string(file.substr(file.rfind('/') + 1)) + ":" + std::to_string(asker.line()) + ")");
    }
};

ResourceStore::ResourceStore() : _state(std::make_unique<State>()) {}
ResourceStore::~ResourceStore() = default;

std::shared_ptr<Asset> ResourceStore::Find(const std::type_info& type, std::string_view path, std::string& fault) {
    auto fail = [&](std::string why) {
        fault = std::move(why);
        return nullptr;
    };
    if (ShuttingDown()) return fail("the app is shutting down");
    if (!IsPlainPath(path)) return fail("'" + std::string(path) + "' is no path of a resource");
    Slot* slot = _state->Find(type, path);
    if (!slot) return fail(Missing(type, path));
    auto asset = _state->Get(*slot);
    if (!asset) fault = "'" + std::string(path) + "' can't be used: " + slot->fault;
    return asset;
}

std::shared_ptr<Asset> ResourceStore::LoadAs(const Wanted& wanted, std::string_view path, const Asker* asker) {
    if (ShuttingDown()) return nullptr;
    std::string fault;
    auto asset = Find(wanted.type, path, fault);
    if (asset && !wanted.fits(*asset)) {
        asset = nullptr;
        fault = Missing(wanted.type, path);
    }
    if (!fault.empty() && asker) _state->Complain(fault, *asker);
    return asset;
}

std::shared_ptr<AssetLoad> ResourceStore::LoadAsyncAs(const Wanted& wanted, std::string_view path, OwnerRef owner,
                                                      Callback<void(std::shared_ptr<Asset>)> answer, Asker asker) {
    auto load = std::make_shared<AssetLoad>();
    if (ShuttingDown()) {
        load->Cancel();
        return load;
    }
    Slot* slot = IsPlainPath(path) ? _state->Find(wanted.type, path) : nullptr;
    auto job = slot && slot->job ? slot->job : std::make_shared<LoadJob>();
    job->waiters.push_back({load, owner, std::move(answer), wanted.fits, Time->Frame()});
    // The slot holds a job that is on its way already.
    if (job.use_count() > 1) return load;
    if (slot) {
        job->asset = slot->asset;
        job->fault = slot->fault;
    } else {
        job->fault = Missing(wanted.type, path);
        _state->Complain(job->fault, asker);
    }
    if (job->asset || !job->fault.empty()) {
        Post(_state.get(), [state = _state.get(), job] { state->Finish(job); });
    } else {
        job->slot = slot;
        _state->Begin(job);
    }
    return load;
}

void ResourceStore::Announce(const std::shared_ptr<Asset>& asset) {
    if (_state->reading.empty()) return;
    auto& slot = *_state->reading.back();
    State::NameIt(*asset, slot);
    slot.asset = asset;
}

bool ResourceStore::Has(std::string_view path) {
    _state->Index();
    return _state->slots.contains(path);
}

std::vector<std::string> ResourceStore::Paths(std::string_view folder) {
    _state->Index();
    std::vector<std::string> paths;
    for (auto& [path, files] : _state->slots)
        if (IsBelow(path, folder))
            for (auto& slot : files)
                if (paths.empty() || paths.back() != slot.file) paths.push_back(slot.file);
    return paths;
}

std::vector<std::string> ResourceStore::PathsOf(const std::type_info& type, std::string_view folder) {
    _state->Index();
    std::vector<std::string> paths;
    for (auto& [path, files] : _state->slots)
        if (IsBelow(path, folder) && _state->Find(type, path)) paths.push_back(path);
    return paths;
}

void ResourceStore::ReleaseUnused() {
    _state->Index();
    _state->OpenCircles();
    _state->ReleaseUnheld();
}

}
