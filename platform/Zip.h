#pragma once

#include "platform/Archive.h"

#include <QString>

#include <zip.h>

#include <functional>
#include <memory>

namespace Code::Zip {

struct Closer
{
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip_t, Closer>;

[[noreturn]] inline void Fail(const QString& why)
{
    throw ArchiveError(why.toStdString());
}

// Call this before any file is read. Throws if there are too many files, or if some share their bytes: these would be
// unpacked once for each.
void CheckFiles(zip_t* archive, qint64 size);
// Unpacks one file and hands it over piece by piece. What comes out is taken from `bytesLeft`. `name` is for the error.
void ReadFile(zip_t* archive, zip_uint64_t index, const QString& name, qint64& bytesLeft,
    const std::function<void(const char* bytes, qint64 count)>& take);

} // namespace Code::Zip
