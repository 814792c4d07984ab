/*
 * Turns a file or a folder into assets by address, and compares such a set with what a packed
 * bundle has in it.
 */
#include "builder/manifests/Assets.h"

#include "platform/Bundle.h"
#include "platform/ContentBudget.h"
#include "platform/Files.h"

#include <QDirIterator>

namespace Code {

Assets ReadAssets(const QString& source, const QString& address)
{
    Assets assets;
    auto bytesLeft = ContentBudget::Download;
    const auto add = [&](const QString& path) {
        // Counts the size before reading, over all files together, so that too large a folder
        // fails before the file that exceeds the limit is loaded.
        if ((bytesLeft -= QFileInfo(path).size()) < 0)
            throw std::runtime_error(
                ("Больше 640 МБ, и игроки этого не откроют. Уменьшите файлы: " + source).toStdString());
        // For a single file nothing is left of the path, and the key is `address` itself;
        // "pics/a.png" from folder "pics" gets `address` + "/a.png".
        assets[address + path.mid(source.size())] = ReadFile(path);
    };
    if (QFileInfo(source).isFile())
        add(source);
    for (QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        add(files.next());
    return assets;
}

bool Holds(const QByteArray& bundle, const Assets& assets)
{
    if (bundle.isNull())
        return false;
    try {
        const auto known = Bundle::Open(bundle);
        // Equal counts rule out extra assets in the bundle, which the search by address alone
        // would miss.
        return known->GetAllAssetNames().size() == assets.size() && std::ranges::all_of(assets, [&](const auto& asset) {
            return !known->Find(asset.first).isNull() && known->Read(asset.first) == asset.second;
        });
    } catch (const std::exception&) { // damaged
        return false;
    }
}

} // namespace Code
