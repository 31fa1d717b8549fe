#pragma once
#include "engine/scene/files/file_sources.h"
#include "engine/scene/resources.h"
#include <list>
#include <map>
#include <set>

// What the store knows of the files that ship with the app. For resources.cpp and resource_files.cpp only.

namespace engine {

struct ResourceStore::State : Owner {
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
    void LetGo();

    template <class F> void ForEach(F call) {
        for (auto& [path, files] : slots) std::ranges::for_each(files, call);
        std::ranges::for_each(leftovers, call);
    }

    // Whoever waits for it gets none.
    static void Interrupt(Slot& slot, const char* why);

    // Lists the files of the content folder, when that was not done yet or the folder is another one. Later it follows
    // what tools write there.
    void Index();

    void Add(const std::string& file, FileSourceList::Source source = {});
    void AddAll(const FileSourceList::Source& source);

    void FollowSources();

    void Remove(const FileSourceList::Source& source);

    // Drops the assets of these files that nobody else holds.
    void Release(const std::vector<std::string>& files);

    // Forgets what was known of a file or folder, and lists what is there now. Who holds an old asset keeps it. False
    // while anything of it is being loaded.
    bool FollowChange(const std::string& changed);

    Slot* Find(const std::type_info& type, std::string_view path);

    // Where the ending of a path begins: at the last dot of the name, or at the end when it has none.
    static std::size_t EndingOf(std::string_view file);
    static bool IsBelow(std::string_view path, std::string_view folder);

    static std::string Shown(const Slot& slot);

    // Runs the loader's own code, which may load more.
    std::shared_ptr<Asset> Make(Slot& slot, std::string bytes);

    static void NameIt(Asset& asset, const Slot& slot);
    static void Fail(Slot& slot, std::string text);

    std::shared_ptr<Asset> Get(Slot& slot);

    // An asynchronous load goes in three steps: the bytes come from the disk, the loader reads them here, and a worker
    // decodes what takes long.
    void Begin(const std::shared_ptr<LoadJob>& job);
    void GoOn(const std::shared_ptr<LoadJob>& job, std::optional<std::string> bytes);
    void Finish(const std::shared_ptr<LoadJob>& job);

    void ReleaseUnheld();

    // Lets go of templates that hold each other while nobody else needs any of them. At first all are idle. Those that
    // somebody else holds are needed, and so is what these hold.
    void OpenCircles();

    void Complain(const std::string& fault, const Asker& asker);
};
}
