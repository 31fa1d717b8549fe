#include "gs/state/file/kivo_file_system.h"
#include "engine/platform/files.h"

namespace gs::file {
namespace {
const di::Register<KivoFileSystem, system::SystemAdapter> registered("gs.file.KivoFileSystem");
}

KivoFileSystem::KivoFileSystem(system::SystemAdapter& adapter) : _adapter(adapter) {
    SetRootDir(engine::Files->Persistent());
}
}
