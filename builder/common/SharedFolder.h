#pragma once

#include <QFile>

#include <memory>

namespace Code {

// A folder into which others write, too. They may make links in it at any moment: whatever lies elsewhere isn't read,
// and nothing is written there. The folder itself may be a link.
class SharedFolder
{
public:
    // All paths count from `part` of it.
    explicit SharedFolder(QString path, QString part = {}) : _path(std::move(path)), _part(std::move(part)) {}

    QString Path() const { return _path + '/' + _part; }
    bool Has(const QString& path) const;
    // Null when there is no such file.
    QByteArray Read(const QString& path) const;
    // The part itself. Throws std::runtime_error when a link leads out, as Write does.
    void Make() const { MakeFolder({}); }
    // Whole or not at all, in new folders if need be. Throws WriteError.
    void Write(const QString& path, const QByteArray& bytes) const;

private:
    std::unique_ptr<QFile> MakeFolder(const QString& path) const;
    std::unique_ptr<QFile> Open(const QString& path) const;

    QString _path, _part;
};

} // namespace Code
