/*
 * Reads from a shared open file, or from memory where OpenFile gives none. Parts of a file share
 * it and differ in offset and size, so making one reads nothing.
 */
#include "platform/FileBytes.h"

#include "platform/Files.h"

#include <unistd.h>

namespace Code {

FileBytes FileBytes::Of(const QString& path)
{
    const std::shared_ptr<QFile> file = OpenFile(path);
    return file ? FileBytes(file, 0, file->size()) : FileBytes(ReadFile(path)); // one of the program's own
}

FileBytes FileBytes::Part(qint64 from, qint64 size) const
{
    // Of 100 bytes, Part(90, 50) gives the last 10, and Part(120, 5) none.
    from = std::min(from, _size);
    size = std::min(size, _size - from);
    return _file ? FileBytes(_file, _from + from, size) : FileBytes(_held.mid(from, size));
}

qint64 FileBytes::Read(qint64 at, char* to, qint64 count) const
{
    count = std::clamp<qint64>(_size - at, 0, count);
    if (!_file) {
        std::copy_n(_held.constData() + at, count, to);
        return count;
    }
    qint64 read = 0;
    while (read < count) {
        // pread leaves the file's own position alone, so threads can share the handle. It may
        // return less than asked, hence the loop.
        const auto found = pread(_file->handle(), to + read, size_t(count - read), _from + at + read);
        if (found <= 0)
            break;
        read += found;
    }
    return read;
}

QByteArray FileBytes::Read(qint64 at, qint64 count) const
{
    QByteArray bytes(std::clamp<qint64>(_size - at, 0, count), Qt::Uninitialized);
    bytes.truncate(Read(at, bytes.data(), bytes.size()));
    return bytes;
}

} // namespace Code
