#pragma once

#include <QByteArray>
#include <QFile>

#include <memory>

namespace Code {

// The bytes of a file or of a part of it. They are read from the disk where somebody wants them, from any thread, and
// stay the same when the file is replaced or deleted. What is in memory already can stand in their place.
class FileBytes
{
public:
    FileBytes(const QByteArray& bytes = {}) : _held(bytes), _size(bytes.size()) {}
    FileBytes(std::shared_ptr<const QFile> file, qint64 from, qint64 size)
        : _file(std::move(file)), _from(from), _size(size)
    {
    }
    // Throws std::runtime_error.
    static FileBytes Of(const QString& path);

    FileBytes Part(qint64 from, qint64 size) const;
    qint64 Size() const { return _size; }
    qint64 Held() const { return _held.size(); } // in memory
    // How many bytes were there; fewer also when the disk fails.
    qint64 Read(qint64 at, char* to, qint64 count) const;
    QByteArray Read(qint64 at, qint64 count) const;
    operator QByteArray() const { return _file ? Read(0, _size) : _held; }

private:
    std::shared_ptr<const QFile> _file;
    QByteArray _held;
    qint64 _from = 0, _size = 0;
};

} // namespace Code
