#pragma once
#include "engine/base/clock.h"
#include "gs/core/debug/default_debug.h"
#include "gs/core/util/utils.h"
#include "gs/state/file/kivo_file_system.h"
#include "gs/state/store/file_store.h"
#include "tests/gs/core/system/system_test.h"

// The files of a store: which ones fail, and what happened to them.
struct Disk {
    // Files whose names begin with this text can't be written. "*" stands for all files.
    std::string Fails;
    std::string Read, Written;

    void Check(const std::string& path) const {
        if (!Fails.empty() && (Fails == "*" || NameOf(path).starts_with(Fails)))
            throw gs::IOError("No space left on device");
    }
    static std::string NameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }
};

class StoreOnDisk : public gs::store::FileStore {
public:
    StoreOnDisk(Disk& disk, gs::system::SystemServices& sys, gs::environment::Environment& env, gs::debug::Debug& debug,
                gs::file::FileSystem& fileSystem)
        : FileStore(sys, env, debug, fileSystem), _disk(disk) {}

private:
    std::string ReadFile(const std::string& path) override {
        _disk.Read += Disk::NameOf(path) + " ";
        return FileStore::ReadFile(path);
    }
    void WriteToFile(const std::string& path, std::string_view bytes) override {
        _disk.Check(path);
        FileStore::WriteToFile(path, bytes);
    }
    void ReplaceFile(const std::string& tempFile, const std::string& storeFile,
                     const std::string& backupFile) override {
        _disk.Check(storeFile);
        FileStore::ReplaceFile(tempFile, storeFile, backupFile);
        _disk.Written += Disk::NameOf(storeFile) + " ";
    }
    Disk& _disk;
};

// A device with a file store, on a clock that only frames move. What the store logs and announces is told in order.
class StoreTest : public SystemTest, public gs::log::LogManager {
protected:
    using Data = gs::data::Data;

    StoreTest() { gs::LoggerFactory::SetManager(this); }
    ~StoreTest() override { EndStore(); }

    void StartStore(const gs::data::Dictionary& startupInfo = Info()) {
        store.reset();
        EndSystem();
        BeginAnew();
        engine::Time->SetStepped(true);
        StartSystem(startupInfo);
        lines.clear();
        fileSystem.emplace(adapter);
        store = std::make_unique<StoreOnDisk>(disk, *sys, *env, debug, *fileSystem);
        store->OnStorageLow.Register(engine::Nobody, [this] { told += "low "; });
        store->OnStorageFailure.Register(engine::Nobody, [this] { told += "failure "; });
        store->OnStorageAvailable.Register(engine::Nobody, [this] { told += "available "; });
        store->OnStorageDeactivated.Register(engine::Nobody, [this] { told += "deactivated "; });
        store->OnStorageReactivated.Register(engine::Nobody, [this] { told += "reactivated "; });
        store->Init();
        sys->OnStartup();
    }

    // Ends the store in good order. Without this call the next start is like one after a kill.
    void EndStore() {
        if (store) store->Dispose();
        store.reset();
    }
    void Set(const std::string& key, int number) { store->SetValue(key, Data::Obj("n", number)); }

    // The number under a key, or 0 if there is none.
    int Number(const std::string& key) {
        auto value = store->GetValue(key).AsDictionary();
        return value ? Data::Opt<int>(value, "n") : 0;
    }
    std::string PathOf(const std::string& name) const { return folder + "/kept/" + name; }

    // The names of all files on the device but the engine's own.
    std::string Names() const {
        std::string names;
        for (auto& name : engine::Files->List(folder + "/kept"))
            if (name != "preferences.json") names += name + " ";
        return names;
    }
    std::string Told() { return std::exchange(told, {}); }

    bool IsLogEnabled(const std::string&, gs::log::LogLevel level) override { return level >= gs::log::LogLevel::Warn; }
    void Log(gs::log::LogLevel level, const std::string& name, std::string_view format,
             std::span<const gs::data::Value> arguments) override {
        if (!IsLogEnabled(name, level)) return;
        lines += gs::util::Utils::SafeFormat(format, arguments) + "\n";
        if (OnLine) OnLine();
    }

    Disk disk;
    gs::debug::DefaultDebug debug;
    std::optional<gs::file::KivoFileSystem> fileSystem;
    std::unique_ptr<StoreOnDisk> store;
    std::string told, lines;
    std::function<void()> OnLine;
};
