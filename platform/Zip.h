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

// Before any is read: there are not too many, and none shares its bytes with others, which would be unpacked each time.
void CheckFiles(zip_t* archive, qint64 size);
// Hands over one file piece by piece, and counts what comes out. `name` is for the error.
void ReadFile(zip_t* archive, zip_uint64_t index, const QString& name, qint64& bytesLeft,
    const std::function<void(const char* bytes, qint64 count)>& take);

} // namespace Code::Zip
