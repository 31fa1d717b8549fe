#pragma once
#include "gs/core/di/service.h"

namespace gs::file {

// The files of one SDK instance.
class FileSystem {
public:
    virtual ~FileSystem() = default;
};
inline const di::Register<FileSystem> fileSystemInterface("gs.file.FileSystem");
}
