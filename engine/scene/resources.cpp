/*
 * Finds assets by path and loads them, at once or in the background, with a slot that keeps the
 * result for each file. Both ways read the bytes, run the loader's read on them and then its
 * decode, which a background load hands to a worker. The asset or the fault stays in the slot, so
 * later requests get the same answer without another try. Background requests for one slot share a
 * job, and Finish answers those who wait on it. Releasing first breaks circles of templates, then
 * drops what nobody but its slot holds.
 */
#include "engine/scene/resources.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "engine/platform/files.h"
#include "engine/scene/files/resource_state.h"
#include "engine/scene/frame.h"
#include "engine/scene/template.h"
#include <unordered_map>

namespace engine {

AssetLoader::AssetLoader(const std::type_info& type, const char* endings, Read read, Decode decode)
    : type(type), endings(endings), read(read), decode(decode), next(first) {
    // The old head went into next before this line, so the new loader stands in front of the
    // earlier ones.
    first = this;
}

// The job itself runs on and still fills the slot for others; Finish just passes over this load,
// so its answer is not called.
void AssetLoad::Cancel() {
    if (_done) return;
    _done = true;
    _cancelled = true;
    _error = "cancelled";
}

namespace {

// A text such as "there is no .svg .png file 'Art/Buton'".
std::string Missing(const std::type_info& type, std::string_view path) {
    std::string endings;
    for (auto* loader = AssetLoader::first; loader; loader = loader->next)
        if (loader->type == type) endings += loader->endings + std::string(" ");
    // With no loader of exactly this type the class name stands in for the endings. For plain
    // Asset neither is added, which leaves "there is no file 'X'".
    if (endings.empty() && type != typeid(Asset)) endings = std::string(ClassName(type)) + " ";
    return "there is no " + endings + "file '" + std::string(path) + "'";
}

}

// ---- Loading

std::string ResourceStore::State::Shown(const Slot& slot) { return "content/" + slot.file; }

std::shared_ptr<Asset> ResourceStore::State::Make(Slot& slot, std::string bytes) {
    // Announce finds the slot that is being read on top of this stack. Reads can nest when one
    // asset loads another, so the entry has to come off after a failure too.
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

void ResourceStore::State::NameIt(Asset& asset, const Slot& slot) {
    asset._path = slot.file.substr(0, EndingOf(slot.file));
}

// The fault stays in the slot and keeps Get from trying the file again. Clearing the asset also
// takes back one that was announced before its read failed.
void ResourceStore::State::Fail(Slot& slot, std::string text) {
    Log->Error(text);
    slot.fault = std::move(text);
    slot.asset = nullptr;
}

std::shared_ptr<Asset> ResourceStore::State::Get(Slot& slot) {
    // An asset announced during its own read is returned here before it is complete. So if A loads
    // B and B asks for A, B gets the unfinished A instead of starting a second read without end.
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

void ResourceStore::State::Begin(const std::shared_ptr<LoadJob>& job) {
    // From here until Finish, further requests for this slot join the job instead of reading the
    // file again.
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

void ResourceStore::State::GoOn(const std::shared_ptr<LoadJob>& job, std::optional<std::string> bytes) {
    for (auto& waiter : job->waiters) waiter.load->_progress = 0.5f;
    auto* slot = job->slot;
    // While the bytes were on their way, a direct load may have filled the slot or failed. Its
    // outcome counts and these bytes are dropped.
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
            // The worker leaves slot and log alone and notes the fault in the job; Finish passes
            // it on to the slot.
            job->fault = failure.what();
        }
    };
    RunOnWorker(this, std::move(work), [this, job] { Finish(job); });
}

void ResourceStore::State::Finish(const std::shared_ptr<LoadJob>& job) {
    if (Slot* slot = std::exchange(job->slot, nullptr)) {
        // The slot lets go of the job before any answer runs. A load begun inside an answer
        // therefore can't add to the list of waiters that is being walked below.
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
    auto late = std::make_shared<State::LoadJob>();
    for (auto& waiter : job->waiters) {
        // A load asked for in frame 7 whose job finishes in frame 7 is moved to the late job and
        // answered in frame 8 at the earliest.
        if (waiter.frame == Time->Frame()) {
            late->waiters.push_back(std::move(waiter));
            continue;
        }
        auto& load = *waiter.load;
        if (load._cancelled) continue;
        bool fits = job->asset && waiter.fits(*job->asset);
        if (fits) load._result = job->asset;
        // An asset that doesn't fit leaves the result null, and the answer is still called with
        // that null. A fault of the job goes before the remark about the kind.
        load._error = fits || !job->fault.empty() ? job->fault : "it is of another kind";
        load._progress = 1;
        load._done = true;
        // The load is marked done first, so the answer sees its final state. If the owner is gone
        // the answer is dropped, but the load still counts as done.
        if (waiter.answer && waiter.owner.Alive()) Guard("the answer of a load", [&] { waiter.answer(load._result); });
    }
    if (late->waiters.empty()) return;
    // The late job has no slot, so its Finish skips the part above and just answers. Its own
    // pointer keeps the asset alive until then.
    late->asset = job->asset;
    late->fault = job->fault;
    Post(this, [this, late] { Finish(late); });
}

void ResourceStore::State::ReleaseUnheld() {
    // An asset that goes may have been the last to hold another, so this repeats until none goes.
    bool anyWent = true;
    while (anyWent) {
        anyWent = false;
        ForEach([&](Slot& slot) {
            // A count of 1 is the slot's own. If A holds B and B is visited first, B has 2 and
            // stays while A goes; the second round drops B, and the third finds nothing more.
            if (!slot.asset || slot.asset.use_count() > 1) return;
            slot.asset = nullptr;
            anyWent = true;
        });
    }
    std::erase_if(leftovers, [](auto& slot) { return !slot.asset; });
}

// Finds templates that are kept alive just by naming one another, which counting references never
// frees, and makes them forget their assets. Whatever is held from outside, or named by such a
// template at any depth, is spared.
void ResourceStore::State::OpenCircles() {
    struct Known {
        std::shared_ptr<Template> asset;

        // The templates that it names, each as often as it does.
        std::vector<Known*> named;

        // How often others name it.
        long holders = 0;

        bool isNeeded = false;
    };
    std::unordered_map<const Asset*, Known> known;
    ForEach([&](Slot& slot) {
        // Moved into the list, so that the list adds exactly one to the count that is compared
        // below.
        if (auto each = std::dynamic_pointer_cast<Template>(slot.asset)) known[each.get()].asset = std::move(each);
    });
    for (auto& [asset, each] : known)
        for (auto* held : each.asset->HeldTemplates())
            if (auto found = known.find(held); found != known.end()) {
                // Pointers to the entries stay valid, as the map gets no new ones after the first
                // pass.
                each.named.push_back(&found->second);
                found->second.holders++;
            }
    std::vector<Known*> needed;
    auto need = [&](Known& each) {
        // Each template enters the list once, so the walk also ends in a circle.
        if (!std::exchange(each.isNeeded, true)) needed.push_back(&each);
    };
    // Its slot and this list hold it too.
    for (auto& [asset, each] : known)
        if (each.asset.use_count() > 2 + each.holders) need(each);
    // By index, because need may lengthen the list during the walk.
    for (std::size_t i = 0; i < needed.size(); i++)
        for (auto* each : needed[i]->named) need(*each);
    // Those that nobody holds go by themselves, and then what they held. What is left is held in a circle.
    std::vector<Known*> going;
    for (auto& [asset, each] : known)
        if (!each.holders) going.push_back(&each);
    for (std::size_t i = 0; i < going.size(); i++)
        for (auto* each : going[i]->named)
            if (!--each->holders) going.push_back(each);
    for (auto& [asset, each] : known)
        if (!each.isNeeded && each.holders) each.asset->ForgetAssets();
}

void ResourceStore::State::Complain(const std::string& fault, const Asker& asker) {
    // The same fault is logged once, for the first who asks, however often it comes up again.
    if (!complaints.insert(fault).second) return;
    std::string_view file = asker.file_name();
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole file name is kept.
    Log->Error(fault + ", asked for by " + asker.function_name() + " (" +
               std::string(file.substr(file.rfind('/') + 1)) + ":" + std::to_string(asker.line()) + ")");
}

// ---- The store

ResourceStore::ResourceStore() : _state(std::make_unique<State>()) {}
ResourceStore::~ResourceStore() = default;

// Leaves fault untouched on success, so a caller that judges by it has to pass it in empty.
std::shared_ptr<Asset> ResourceStore::Find(const std::type_info& type, std::string_view path, std::string& fault) {
    auto fail = [&](std::string why) {
        fault = std::move(why);
        return nullptr;
    };
    if (ShuttingDown()) return fail("the app is shutting down");
    if (!IsPlainPath(path)) return fail("'" + std::string(path) + "' is no path of a resource");
    auto* slot = _state->Find(type, path);
    if (!slot) return fail(Missing(type, path));
    auto asset = _state->Get(*slot);
    if (!asset) fault = "'" + std::string(path) + "' can't be used: " + slot->fault;
    return asset;
}

std::shared_ptr<Asset> ResourceStore::LoadAs(const Wanted& wanted, std::string_view path, const Asker* asker) {
    if (ShuttingDown()) return nullptr;
    std::string fault;
    auto asset = Find(wanted.type, path, fault);
    // The slot is picked by type, but the class wanted may be narrower, so the asset itself is
    // tested too.
    if (asset && !wanted.fits(*asset)) {
        asset = nullptr;
        fault = Missing(wanted.type, path);
    }
    // Without an asker the caller just gets null; a file that failed to load is still logged by
    // Fail.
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
    auto* slot = IsPlainPath(path) ? _state->Find(wanted.type, path) : nullptr;
    // Joins the job that is loading this slot, if there is one, so that several requests cost one
    // read.
    auto job = slot && slot->job ? slot->job : std::make_shared<State::LoadJob>();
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
        // Even an outcome known by now goes through Finish, so the caller holds the load before
        // its answer runs.
        Post(_state.get(), [state = _state.get(), job] { state->Finish(job); });
    } else {
        job->slot = slot;
        _state->Begin(job);
    }
    return load;
}

// Lets a loader publish its asset while still reading it, so that assets loaded from within can
// refer back to it. Does nothing when no read is under way.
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
        if (State::IsBelow(path, folder))
            for (auto& slot : files)
                if (paths.empty() || paths.back() != slot.file) paths.push_back(slot.file);
    return paths;
}

std::vector<std::string> ResourceStore::PathsOf(const std::type_info& type, std::string_view folder) {
    _state->Index();
    std::vector<std::string> paths;
    // Unlike Paths this gives the keys of the slots, not their file names, and just those that
    // Find resolves for the type.
    for (auto& [path, files] : _state->slots)
        if (State::IsBelow(path, folder) && _state->Find(type, path)) paths.push_back(path);
    return paths;
}

void ResourceStore::ReleaseUnused() {
    _state->Index();
    // Has to come first: templates in a circle hold each other above a count of 1, so
    // ReleaseUnheld would keep them. Its list is gone on return and no longer adds to the counts.
    _state->OpenCircles();
    _state->ReleaseUnheld();
}

}
