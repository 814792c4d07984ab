#pragma once

#include "platform/Task.h"

#include <QString>

#include <stdexcept>

namespace Code {

struct ArchiveError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Unpacks a zip into a folder, on a worker. An older folder of that name stays until everything has been unpacked, and
// is then replaced. Throws ArchiveError for anything damaged, for names that lead out of the folder, links, and
// unreasonable amounts; WriteError when the archive is good, but the disk is full or closed to the game.
Task<> UnpackArchive(QString archive, QString folder, std::stop_token stop = {});

} // namespace Code
