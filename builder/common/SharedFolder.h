#pragma once

#include <QFile>

#include <memory>

namespace Code {

// A folder into which others write, too. They may put links in it at any moment, so nothing that lies outside is read
// or written through one. The folder itself may be a link.
class SharedFolder
{
public:
    // All paths are relative to the subfolder `part`.
    explicit SharedFolder(QString path, QString part = {}) : _path(std::move(path)), _part(std::move(part)) {}

    QString Path() const { return _path + '/' + _part; }
    bool Has(const QString& path) const;
    // Null when there is no such file.
    QByteArray Read(const QString& path) const;
    // Makes the subfolder `part`. Like Write, it throws std::runtime_error when a link leads out of the folder.
    void Make() const { MakeFolder({}); }
    // Writes the file whole or not at all, and makes its folders if need be. Throws WriteError.
    void Write(const QString& path, const QByteArray& bytes) const;

private:
    std::unique_ptr<QFile> MakeFolder(const QString& path) const;
    std::unique_ptr<QFile> Open(const QString& path) const;

    QString _path, _part;
};

} // namespace Code
