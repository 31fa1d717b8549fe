/*
 * Keeps the index from a path without its ending to the slots that can serve it. Find first calls
 * Index, which lists the whole content folder when it is another one or no slots are known, and
 * otherwise follows the changed files and then the list of sources. The order of slots under one
 * path decides: those of sources go to the front, and Find takes the first whose loader fits.
 * Slots of a source that has gone move to the leftovers for as long as somebody else holds their
 * assets.
 */
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/scene/files/resource_state.h"
#include "engine/scene/template.h"

namespace engine {

// Such as ".svg" in ".svg .png .jpg".
static bool Contains(std::string_view endings, std::string_view ending) {
    // A hit counts only when a space or the end follows. Looking for ".js" in ".json .js" first
    // hits ".json", sees the "o" and searches on in "on .js".
    auto at = ending.empty() ? endings.npos : endings.find(ending);
    if (at == endings.npos) return false;
    auto rest = endings.substr(at + ending.size());
    return rest.empty() || rest[0] == ' ' || Contains(rest, ending);
}

bool ResourceStore::State::IsBelow(std::string_view path, std::string_view folder) {
    while (folder.ends_with('/')) folder.remove_suffix(1);
    // The slash is checked so that "art2/a.png" is not below "art". A folder is not below itself.
    return folder.empty() || (path.starts_with(folder) && path.size() > folder.size() && path[folder.size()] == '/');
}

std::size_t ResourceStore::State::EndingOf(std::string_view file) {
    auto dot = file.rfind('.'), slash = file.rfind('/');
    // A dot in a folder's name doesn't count: "v1.2/readme" has no ending.
    return dot == file.npos || (slash != file.npos && dot < slash) ? file.size() : dot;
}

void ResourceStore::State::LetGo() {
    ForEach([](Slot& slot) {
        Interrupt(slot, "the content folder was exchanged");
        // The slot and `held` are two owners, so a count above 2 means that something else holds
        // the template too, perhaps another template.
        if (auto held = std::dynamic_pointer_cast<Template>(slot.asset); held && held.use_count() > 2)
            held->ForgetAssets();
    });
    slots.clear();
    leftovers.clear();
}

void ResourceStore::State::Interrupt(Slot& slot, const char* why) {
    auto job = std::exchange(slot.job, nullptr);
    if (!job) return;
    // The job may outlive its slot, so it must not keep a pointer to it.
    job->slot = nullptr;
    job->fault = why;
}

void ResourceStore::State::Index() {
    // `reading` points to slots that the steps below could erase, so changes wait until no file is
    // being read.
    if (!reading.empty()) return;
    std::ranges::move(Files->TakeContentChanges(), std::back_inserter(changes));
    if (folder == Files->Content() && !slots.empty()) {
        // A path stays in the list when FollowChange refuses it, and is tried again at the next
        // call.
        std::erase_if(changes, [this](auto& path) { return FollowChange(path); });
        return FollowSources();
    }
    LetGo();
    complaints.clear();
    changes.clear();
    folder = Files->Content();
    for (auto& file : Files->ListBelow(folder)) Add(file);
    // The slots of known sources went with LetGo. FollowSources adds only those that are new.
    for (auto& source : sources) AddAll(source);
    FollowSources();
}

void ResourceStore::State::Add(const std::string& file, FileSourceList::Source source) {
    auto end = EndingOf(file);
    auto ending = std::string_view(file).substr(end);
    std::list<Slot> added;
    // Every loader that reads the ending gets its own slot, so one file can serve as several
    // classes of asset.
    for (auto* loader = AssetLoader::first; loader; loader = loader->next)
        if (Contains(loader->endings, ending)) added.push_back({.file = file, .loader = loader, .source = source});
    if (added.empty()) added.push_back({.file = file, .source = source});
    auto& found = slots[file.substr(0, end)];
    // The first that fits is used.
    found.splice(source ? found.begin() : found.end(), added);
}

void ResourceStore::State::AddAll(const FileSourceList::Source& source) {
    for (auto& file : source->Files()) Add(file, source);
}

void ResourceStore::State::FollowSources() {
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

void ResourceStore::State::Remove(const FileSourceList::Source& source) {
    for (auto& file : source->Files()) {
        auto found = slots.find(std::string_view(file).substr(0, EndingOf(file)));
        if (found == slots.end()) continue;
        auto& files = found->second;
        for (auto slot = files.begin(); slot != files.end();) {
            // The next slot is looked up first, since splicing moves this one into the other list.
            auto next = std::next(slot);
            if (slot->source == source) {
                Interrupt(*slot, "its bundle was unloaded");
                leftovers.splice(leftovers.end(), files, slot);
            }
            slot = next;
        }
        if (files.empty()) slots.erase(found);
    }
    // A count of 1 means that only the leftover itself still holds the asset.
    std::erase_if(leftovers, [](auto& slot) { return !slot.asset || slot.asset.use_count() == 1; });
    Release(source->Shipped());
}

void ResourceStore::State::Release(const std::vector<std::string>& files) {
    for (auto& file : files) {
        auto found = slots.find(std::string_view(file).substr(0, EndingOf(file)));
        if (found == slots.end()) continue;
        for (auto& slot : found->second)
            if (slot.file == file && slot.asset && slot.asset.use_count() == 1) slot.asset = nullptr;
    }
}

bool ResourceStore::State::FollowChange(const std::string& changed) {
    auto isIn = [&](const Slot& slot) { return !slot.source && (slot.file == changed || IsBelow(slot.file, changed)); };
    // All slots are checked before the first is erased, so a change is followed as a whole or not
    // at all.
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

ResourceStore::State::Slot* ResourceStore::State::Find(const std::type_info& type, std::string_view path) {
    Index();
    auto found = slots.find(path);
    if (found == slots.end()) return nullptr;
    for (auto& slot : found->second)
        if (slot.loader && (slot.loader->type == type || type == typeid(Asset))) return &slot;
    // Record files are registered for Record itself, so a search for a subclass of it falls back
    // to that loader.
    const Type* record = Type::Of(type);
    if (record && record->Is(typeid(Record)))
        for (auto& slot : found->second)
            if (slot.loader && slot.loader->type == typeid(Record)) return &slot;
    return nullptr;
}
}
