#pragma once

#include <QFile>

#include <memory>

namespace Code {

// A folder into which others write, too. They may make links in it at any moment: whatever lies elsewhere isn't read,
// and nothing is written there. The folder itself may be a link.
class SharedFolder
{
public:
    explicit SharedFolder(QString path) : _path(std::move(path)) {}

    bool Has(const QString& path) const;
    // Null when there is no such file.
    QByteArray Read(const QString& path) const;
    // Whole or not at all, in new folders if need be. Throws WriteError.
    void Write(const QString& path, const QByteArray& bytes) const;

private:
    std::unique_ptr<QFile> Open(const QString& path) const;

    QString _path;
};

} // namespace Code
