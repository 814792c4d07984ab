#pragma once

#include "platform/Archive.h"
#include "platform/FileBytes.h"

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
// without its ending, in capital or small letters. An asset of another kind than the one asked for is not found. Can be
// used from any thread.
class Bundle
{
public:
    // The same assets always give the same bytes. Throws ArchiveError.
    static QByteArray Pack(const std::map<QString, QByteArray>& assets);
    // Throws WriteError, too.
    static void Write(const QString& path, const std::map<QString, QByteArray>& assets);
    // Reads the whole file once, so that a file that was cut off, or an error page in its place, is refused here.
    // Throws ArchiveError. The file may be replaced or deleted while the bundle is open, and also get the path `name`.
    static std::shared_ptr<const Bundle> Open(const QString& path, const QString& name = {});
    static std::shared_ptr<const Bundle> Open(const QByteArray& bytes);

    // The path of its file; for a bundle that was opened from memory, a made-up name that no other has.
    const QString& Name() const { return _name; }
    bool IsInMemory() const { return _bytes.Held() > 0; }
    qint64 Size() const { return _bytes.Size(); }
    // The whole addresses of all assets, in lower case.
    const std::vector<QString>& GetAllAssetNames() const { return _names; }
    // The address of the asset, or of the first of its kind for an empty name; null when there is none.
    QString Find(const QString& name, AssetKind kind = AssetKind::Any) const;
    // The same for the same asset in any bundle: places lie in that of their chapter and in that of the title cards.
    QString KeyOf(const QString& name) const;
    // Null when there is none. Throws ArchiveError.
    QByteArray Read(const QString& name, AssetKind kind = AssetKind::Any) const;
    // The same for whoever reads it piece by piece. It needs no memory when it isn't packed, as most sounds aren't.
    FileBytes Open(const QString& name, AssetKind kind) const;

private:
    Bundle() = default;
    void List();
    int IndexOf(const QString& name, AssetKind kind) const;

    QString _name;
    FileBytes _bytes;
    std::vector<QString> _names, _keys;
    std::multimap<QString, int> _places; // the asset's number, by each name under which it is found
};

} // namespace Code
