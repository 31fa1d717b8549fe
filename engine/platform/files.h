#pragma once
#include "engine/base/callback.h"
#include "engine/base/global.h"
#include "engine/base/owner.h"
#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

// Thrown when somebody else has a file open for writing.
struct FileInUse : std::runtime_error {
    using runtime_error::runtime_error;
};

// The app's folders and the files in them. Paths are absolute or relative to the working folder; build them from the
// folders here. Operations on one path keep their order, also between the direct and the asynchronous ones.
// Write, Replace and Copy open their target for writing, so they throw FileInUse; all other failures are answered.
class FileSystem {
public:
    FileSystem();
    ~FileSystem();

    // The folder of what is shipped with the app. It is read-only.
    const std::string& Content() const { return _content; }

    // The project that the content is a part of. Only those who make the game have it.
    std::string Project() const { return _content.substr(0, _content.rfind('/')); }

    // What was written, moved or deleted in it since the last call, as paths relative to it. Tools do that.
    std::vector<std::string> TakeContentChanges();

    // The folder whose files survive restarts. It is made when it is first asked for.
    const std::string& Persistent() const { return Made(_persistent); }

    // The folder that the user or the system may empty. It is made when it is first asked for.
    const std::string& Temporary() const { return Made(_temporary); }

    // A test gives its own folders.
    void SetFolders(std::string content, std::string persistent, std::string temporary);

    bool Exists(const std::string& path) const;
    bool IsFolder(const std::string& path) const;

    // The size of a file in bytes, or -1 when there is none.
    std::int64_t Size(const std::string& path) const;

    std::optional<std::string> Read(const std::string& path) const;

    // Writes a file and makes missing folders.
    bool Write(const std::string& path, std::string_view bytes);

    // Replaces a file in one step, so that a complete one is there at every moment. The old one can be kept as a
    // backup.
    bool Replace(const std::string& path, std::string_view bytes, const std::string& backup = {});

    // These two replace a file without a wait for the disk, which could take longer than a frame. After a power cut the
    // backup may have to serve. The first writes a file that only its owner can read; the second puts it in the place of
    // the old one, in one step, and keeps that as the backup.
    bool WriteFresh(const std::string& path, std::string_view bytes);
    bool PutInPlace(const std::string& fresh, const std::string& path, const std::string& backup);

    // Moves a file or a folder. It replaces what is there.
    bool Move(const std::string& from, const std::string& to);

    // Copies a file. It replaces what is there in one step.
    bool Copy(const std::string& from, const std::string& to);

    // Deletes a file, or a folder with all in it. False when something is left.
    bool Delete(const std::string& path);

    // The most bytes that the name of a file in the folder can have.
    std::size_t LongestName(const std::string& folder) const;

    // The names in a folder, in order. Those of folders end in "/".
    std::vector<std::string> List(const std::string& folder) const;

    // All files below a folder, as paths relative to it.
    std::vector<std::string> ListBelow(const std::string& folder) const;

    void ReadAsync(OwnerRef owner, const std::string& path, Callback<void(std::optional<std::string>)> answer);
    void ReplaceAsync(OwnerRef owner, const std::string& path, std::string bytes, Callback<void(bool)> answer);

    // Any of the operations above on a worker, in its turn among those on the path. The work is done even if the owner
    // goes; where it fails, the answer is empty.
    //     auto remove = [path](FileSystem& files) { return files.Delete(path); };
    //     Files->Async(this, path, remove, [this](bool gone) { ... });
    template <class Work, class Answer> void Async(OwnerRef owner, const std::string& path, Work work, Answer answer) {
        struct Job {
            Work work;
            Answer answer;
            std::invoke_result_t<Work&, FileSystem&> result{};
        };
        auto job = std::make_shared<Job>(std::move(work), std::move(answer));
        auto run = [this, job] { job->result = job->work(*this); };
        RunInTurn(owner, path, run, [job] { job->answer(std::move(job->result)); });
    }

private:
    friend class FileWriter;
    struct Turns;

    void NoteChange(const std::string& path);

    // The folder, which is made when it is missing.
    const std::string& Made(const std::string& folder) const;

    // Lets a direct operation wait for the asynchronous ones that were begun before it.
    void Settle(const std::string& path) const;

    void RunInTurn(OwnerRef owner, const std::string& path, Callback<void()> work, Callback<void()> answer);

    std::string _content, _persistent, _temporary;
    std::unique_ptr<Turns> _turns;
};
inline constinit Global<FileSystem> Files;

// Whether a name from outside stays below the folder that it is joined to: no "..", no leading "/", no backslash, no
// zero byte.
bool IsPlainPath(std::string_view path);

// A file open for writing. Exclusive: a second opening of the same path throws FileInUse, any other failure another
// runtime_error.
class FileWriter {
public:
    explicit FileWriter(const std::string& path, bool append = false);
    ~FileWriter();
    FileWriter(const FileWriter&) = delete;
    bool Write(std::string_view bytes);

    // Brings what was written so far onto the disk, where it survives a power cut.
    bool Flush();

    // Begins the same, but doesn't wait for its end.
    void FlushSoon();

private:
    int _file = -1;
};
}
