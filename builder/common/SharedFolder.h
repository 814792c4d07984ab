#pragma once

#include "platform/Json.h"

#include <QFile>

#include <memory>
#include <stop_token>

namespace Code {

// A folder into which others write, too. They may put links in it at any moment, so nothing that lies outside is read
// or written through one. The folder itself may be a link. It may also be slow: whoever gives a `stop` waits no longer
// than a second after it, and gets Cancelled.
class SharedFolder
{
public:
    // All paths are relative to the subfolder `part`.
    explicit SharedFolder(QString path, QString part = {}) : _path(std::move(path)), _part(std::move(part)) {}

    // A folder in it.
    SharedFolder In(const QString& part) const { return SharedFolder(_path, _part + '/' + part); }

    QString Path() const { return _path + '/' + _part; }
    bool Has(const QString& path) const;
    // Null when there is no such file.
    QByteArray Read(const QString& path, const std::stop_token& stop = {}) const;
    // Empty when there is none. A damaged one may have named what nobody else knows: it is never replaced, and the
    // error names it.
    template <class T>
    T ReadList(const QString& path) const
    {
        const auto json = Read(path);
        try {
            return json.isNull() ? T() : Json::ReadAnswer<T>(json);
        } catch (const JsonError&) {
            throw std::runtime_error(
                ("Файл испорчен, верните его из копии. До этого публиковать нельзя: " + Path() + '/' + path)
                    .toStdString());
        }
    }
    // Is another one whenever somebody has written the file, also if they have written the same.
    QString EditionOf(const QString& path) const;
    // Makes the subfolder `part`. Like all that follows, it throws std::runtime_error when a link leads out of the
    // folder.
    void Make() const { MakeFolder({}); }
    // Writes the file whole or not at all, and makes its folders if need be. Throws WriteError.
    void Write(const QString& path, const QByteArray& bytes, const std::stop_token& stop = {}) const;
    // Takes the files of these paths out of another one of its folders. Throws WriteError.
    void MoveHere(const std::vector<QString>& paths, const SharedFolder& from) const;
    // A file, or a folder with all that it contains. What can't be removed stays.
    void Remove(const QString& path) const;

private:
    std::unique_ptr<QFile> MakeFolder(const QString& path) const;
    std::unique_ptr<QFile> Open(const QString& path) const;

    QString _path, _part;
};

} // namespace Code
