/*
 * Brings load tasks forward a step at a time, once a frame. A task first needs its bundle, then
 * its asset, then gets its callback, and skips what is already there. Finished requests land in
 * LoadedBundles and LoadedAssets, where the tasks look for them; a request and the task that began
 * it share a UID. Bundles that neither a count nor a task holds are unloaded afterwards. A failure
 * either locks all tasks or puts off one of them.
 */
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "services/assets/asset_manager.h"

// What the asset manager does in each frame.

void AssetManager::OnUpdate() {
    // The order matters. Results are stored first, so tasks can use them in the same frame, and
    // they are stored even in the error state. Unloading follows the tasks, when Complete has
    // already called Ref for the templates it gave out. TellBusy comes last and sees the outcome.
    FinishRequests();
    if (!_errorLocked) AdvanceTasks();
    UnloadBundles();
    TellBusy();
}

void AssetManager::TellBusy() {
    bool isBusy = IsBusy();
    // Tells of changes only: idle, busy, busy, idle over four frames gives one BusyEvent and one
    // IdleEvent.
    if (std::exchange(_lastBusyState, isBusy) != isBusy) (isBusy ? BusyEvent : IdleEvent).Tell();
}

// ---------------------------------------------------------------------- Requests

void AssetManager::FinishRequests() {
    // They are off the list before anybody hears of them, since whoever does may change the list.
    std::vector<std::unique_ptr<BaseRequest>> finished;
    // Moving a request out leaves a null pointer in the map, and by that the next statement finds
    // the entries to erase. Nothing may use the map in between.
    for (auto& [name, request] : _requests)
        if (request->IsError() || request->IsDone()) finished.push_back(std::move(request));
    std::erase_if(_requests, [](auto& each) { return !each.second; });
    for (auto& request : finished) Take(*request);
}

void AssetManager::Take(BaseRequest& request) {
    if (request.IsError()) return HandleFailure(request);
    // The task may be gone already. Then the request counts as not cancelled and its result is
    // kept.
    auto* task = TaskOf(request.UID);
    bool isCancelled = task && task->Status == LoadStatus::CANCELLED;
    if (auto* asset = dynamic_cast<AssetRequest*>(&request)) return TakeAsset(*asset, isCancelled);
    // The cast relies on there being two kinds of request. A third kind would need its own branch
    // above.
    TakeBundle(static_cast<BundleRequest&>(request), isCancelled);
}

void AssetManager::TakeAsset(AssetRequest& request, bool isCancelled) {
    if (isCancelled) return UnRef(request.UID);
    // With two results of the same name the first one stays, and the second is dropped.
    bool isNew = LoadedAssets.emplace(request.Name, LoadedAsset{request.Asset(), request.Pictures()}).second;
    if (!isNew) Log::Warning(this, "AssetManager: Duplicate asset request: " + request.Name);
}

void AssetManager::TakeBundle(BundleRequest& request, bool isCancelled) {
    auto bundle = request.Bundle();
    // Another unfinished task may want the same bundle. If task 7 began the request and was
    // cancelled while task 8 waits for it, the bundle is kept for 8. The id is passed so that 7
    // doesn't count as a reason to keep it.
    if (isCancelled && !IsNamedByTask(request.Name, request.UID)) return bundle->Unload();
    if (LoadedBundles.emplace(request.Name, LoadedBundle{bundle}).second) return;
    Log::Warning(this, "AssetManager: Duplicate bundle request: " + request.Name);
    // This second copy was never stored, so nobody else would unload it.
    bundle->Unload();
}

void AssetManager::HandleFailure(BaseRequest& request) {
    std::string error = request.Error();
    // An aborted request isn't an error: it is neither logged nor does it lock anything. Compared
    // in lower case, so the spelling doesn't matter.
    if (engine::ToLower(error).find("user aborted") != error.npos) return;
    Log::Error(this, "AssetManager: request error for asset: " + request.Name);
    Log::Error(this, error);
    auto* task = TaskOf(request.UID);
    // Somebody waits for a template, or strict mode makes every load count, so everything stops,
    // and ErrorEvent tells of it because the state isn't silent.
    if (_strictBusyMode || (task && !task->AssetName.empty())) return SetErrorState(false);
    if (!task) return;
    // A task that wants just a bundle is put off instead, and others go on. Its status stays as it
    // is; CheckProgress later finds the bundle missing and sets it to WAITING, after which
    // BeginNext asks again.
    task->BeginTime = engine::Time->GameTime() + RetryDelay;
    task->IsRetrying = true;
}

// ---------------------------------------------------------------------- Tasks

void AssetManager::AdvanceTasks() {
    // Callbacks may add tasks, which wait for the next frame.
    for (std::size_t i = _requestTasks.size(); i-- > 0 && !_errorLocked;) {
        // This pointer keeps the task alive if its callback changes the list. The loop runs from
        // the back: with 3 tasks it visits 2, 1, 0, and one added at 3 isn't reached. The lock is
        // checked at every turn, since a callback can set it.
        Task task = _requestTasks[i];
        Advance(*task);
    }
    // Finished tasks are erased here, after the loop, so that its indices stay right.
    std::erase_if(_requestTasks, [](auto& task) { return task->Status == LoadStatus::COMPLETE; });
}

void AssetManager::Advance(RequestTask& task) {
    if (task.Status == LoadStatus::CANCELLED) {
        // A cancelled task stays listed until its request has ended, because Take learns of the
        // cancellation from the task. If it went earlier, the late result would be stored as if it
        // were wanted.
        bool isUnderWay = std::ranges::any_of(_requests, [&](auto& each) { return each.second->UID == task.UID; });
        if (!isUnderWay) task.Status = LoadStatus::COMPLETE;
        return;
    }
    if (task.Status == LoadStatus::COMPLETE || !task.CanRun()) return;
    task.IsRetrying = false;
    if (task.Status != LoadStatus::LOADING_ASSET && !HasAsset(task.AssetName)) {
        if (!BeginNext(task)) CheckProgress(task);
        return;
    }
    auto loaded = LoadedAssets.find(task.AssetName);
    // Not there yet, so the task waits on, or starts over if the load has come to nothing.
    if (loaded == LoadedAssets.end()) return CheckProgress(task);
    Complete(task, loaded->second.asset);
}

// Takes the next step towards the asset. False: there is none to take now.
bool AssetManager::BeginNext(RequestTask& task) {
    // Assets of BUNDLE_RESOURCES need no bundle and go straight to their own request.
    bool isInBundle = task.BundleName != GameConst::BUNDLE_RESOURCES;
    if (isInBundle && task.Status != LoadStatus::LOADING_BUNDLE && !HasBundle(task.BundleName)) {
        auto request = LoadBundle(task);
        // No download can start now. The status is unchanged, so the next frame tries again.
        if (!request) return false;
        _requests[task.BundleName] = std::move(request);
        task.Status = LoadStatus::LOADING_BUNDLE;
        return true;
    }
    if (isInBundle && !HasLoadedBundle(task.BundleName)) return false;
    // An empty name asks for the bundle alone. The task is done once that is loaded, and its
    // callback gets no template and the id 0.
    if (task.AssetName.empty()) {
        Complete(task, {});
        return true;
    }
    if (isInBundle)
        _requests[task.AssetName] =
            std::make_unique<BundleAssetRequest>(task.AssetName, GetBundle(task.BundleName), task.UID);
    else
        _requests[task.AssetName] = std::make_unique<ResourceAssetRequest>(task.AssetName, task.UID);
    task.Status = LoadStatus::LOADING_ASSET;
    return true;
}

// What a task waits for may have failed, or gone again.
void AssetManager::CheckProgress(RequestTask& task) {
    if (task.Status == LoadStatus::LOADING_BUNDLE && !HasBundle(task.BundleName))
        Log::Warning(this, "AssetManager: Bundle failed to load: " + task.BundleName);
    else if (task.Status == LoadStatus::LOADING_ASSET && !HasAsset(task.AssetName))
        Log::Warning(this, "AssetManager: Asset failed to load: " + task.AssetName);
    else
        return;
    // From WAITING the next Advance begins again with whichever step is missing, the bundle or the
    // asset.
    task.Status = LoadStatus::WAITING;
}

void AssetManager::Complete(RequestTask& task, const std::shared_ptr<Template>& asset) {
    // A callback that fails must not come again.
    task.Status = LoadStatus::COMPLETE;
    // For an owner that is gone there is no callback and no Ref, so no template stays held in its
    // name.
    if (!task.Owner.Alive()) return;
    // The parameter can refer to the entry in LoadedAssets, which the callback may cause to be
    // erased. This copy outlasts that.
    auto held = asset;
    std::uint32_t id = held ? task.UID : 0;
    // Held before the callback runs, so that the callback can already unload the id.
    if (held) Ref(id, task.AssetName);
    engine::Guard("the answer of the asset manager", [&] { task.Callback(held, id, task.AssetName); });
}

std::unique_ptr<BaseRequest> AssetManager::LoadBundle(const RequestTask& task) {
    auto& name = task.BundleName;
    auto* info = InfoOf(name);
    if (info && info->IsResident()) return std::make_unique<FileBundleRequest>(name, GetUrl(name), task.UID);
    bool isCached = IsBundleCached(name);
    // The limit on downloads doesn't hold back a cached bundle. One that must wait moves up in the
    // precache queue if it is listed there.
    if (!isCached && !WebBundleRequest::CanDownload()) {
        if (_precaching.IsQueued(name, 1)) _precaching.RaisePriority(name);
        return nullptr;
    }
    if (!isCached) Log::Info(this, "Downloading bundle: " + name);
    return std::make_unique<WebBundleRequest>(name, GetUrl(name), GetBundleVersion(name), GetBundleCRC(name),
                                              info && info->IsSizeKnown ? info->Size : 0, isCached, task.UID);
}

// Cancelled tasks count too, until they are COMPLETE.
bool AssetManager::IsNamedByTask(std::string_view bundle, std::uint32_t exceptId) const {
    return std::ranges::any_of(_requestTasks, [&](auto& task) {
        return task->BundleName == bundle && task->UID != exceptId && task->Status != LoadStatus::COMPLETE;
    });
}
AssetManager::RequestTask* AssetManager::TaskOf(std::uint32_t id) const {
    auto found = std::ranges::find(_requestTasks, id, [](auto& task) { return task->UID; });
    return found == _requestTasks.end() ? nullptr : found->get();
}

// ---------------------------------------------------------------------- Unloading

void AssetManager::UnloadBundles() {
    if (!_shouldUnloadBundles) return;
    for (auto each = LoadedBundles.begin(); each != LoadedBundles.end();) {
        auto& [name, loaded] = *each;
        // The task check covers the time between the arrival of a bundle and the Ref in Complete,
        // when its count may still be 0.
        if (loaded._refCount > 0 || IsNamedByTask(name)) {
            ++each;
            continue;
        }
        // The templates of a bundle leave the list along with it, or later loads would find them
        // there. Assets that AssetToBundle doesn't know are kept.
        std::erase_if(LoadedAssets, [&](auto& asset) {
            auto home = AssetToBundle.find(asset.first);
            return home != AssetToBundle.end() && home->second == name;
        });
        // If unloading throws, the entry is erased all the same, so it isn't tried again every
        // frame.
        try {
            loaded.Bundle->Unload();
        } catch (const std::exception& failure) {
            Log::Error(this, "Error removing bundle (" + name + ").  " + failure.what());
        }
        // Logged before the erase, since name refers into the entry.
        Log::Debug(this, "Bundle ({0}) has been unloaded.", name);
        each = LoadedBundles.erase(each);
    }
}
