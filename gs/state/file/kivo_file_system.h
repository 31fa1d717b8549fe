#pragma once
#include "gs/core/system/system_adapter.h"
#include "gs/state/file/abstract_file_system.h"

namespace gs::file {

// Reads and writes the files in the app's folder for persistent data. All SDK instances share this folder.
class KivoFileSystem : public AbstractFileSystem {
public:
    explicit KivoFileSystem(system::SystemAdapter& adapter);
    std::int64_t Size() const override { return _adapter.GetDriveTotalSize(); }
    std::int64_t SpaceAvailable() const override { return _adapter.GetDriveAvailableFreeSpace(); }

private:
    system::SystemAdapter& _adapter;
};
}
