#pragma once

#include "platform/Task.h"

#include <QString>

#include <stdexcept>

namespace Code {

struct ArchiveError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Unpacks a zip into a folder, which it replaces; done on a worker. The folder is there only once all of it is. Throws
// ArchiveError for anything damaged, for names that lead out of the folder, links, and unreasonable amounts; WriteError
// when only the disk has no room.
Task<> UnpackArchive(QString archive, QString folder, std::stop_token stop = {});

} // namespace Code
