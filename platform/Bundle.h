#pragma once

#include "platform/Archive.h"

#include <QByteArray>
#include <QFile>

#include <map>
#include <memory>
#include <vector>

namespace Code {

enum class AssetKind
{
    Any,
    Text, // .json, .xml, .atlas, .txt
    Picture,
    Sound,
    Video,
    Record // .asset
};

// Assets in one file, packed by the content builder. Each is found by its address, by its file name, and by that name
// without its ending, whatever the case; what is of another kind than asked for isn't there. From any thread.
class Bundle
{
public:
    // The same assets always give the same bytes. Throws ArchiveError.
    static QByteArray Pack(const std::map<QString, QByteArray>& assets);
    // Throws WriteError, too.
    static void Write(const QString& path, const std::map<QString, QByteArray>& assets);
    // Reads all of it once, so that half a file and an error page are never taken for one. Throws ArchiveError. The
    // file may be replaced or deleted while the bundle is open.
    static std::shared_ptr<const Bundle> Open(const QString& path);
    static std::shared_ptr<const Bundle> Open(const QByteArray& bytes);

    // Its file's; of one from memory a name that no other has.
    const QString& Name() const { return _name; }
    // Their whole addresses, in lower case.
    const std::vector<QString>& GetAllAssetNames() const { return _names; }
    // The address of the asset, or of the first of its kind for an empty name; null when there is none.
    QString Find(const QString& name, AssetKind kind = AssetKind::Any) const;
    // Null when there is none. Throws ArchiveError.
    QByteArray Read(const QString& name, AssetKind kind = AssetKind::Any) const;

private:
    Bundle() = default;
    void List();
    int IndexOf(const QString& name, AssetKind kind) const;

    QString _name;
    std::unique_ptr<QFile> _file;
    QByteArray _bytes; // those of the file, or its own
    std::vector<QString> _names;
    std::multimap<QString, int> _places; // by each of an asset's names
};

} // namespace Code
