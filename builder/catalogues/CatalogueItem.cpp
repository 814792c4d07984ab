/*
 * Turns a source into a file that the record can name: AddTo works out its name and its address in
 * the catalogue, and queues it once. Add and AddSpare both go through it. LeaveOut takes such
 * names out of the record again, so the record has to be set first.
 */
#include "builder/catalogues/CatalogueItem.h"

#include "builder/common/FileNames.h"
#include "core/StringUtils.h"

namespace Code {

QString CatalogueAddress(const CatalogueGroup& group, const QString& path)
{
    return "Assets/AssetBundles/" + group.Folder + '/' + path;
}

QString CataloguePath(const CatalogueGroup& group, const QString& address)
{
    const auto root = CatalogueAddress(group, {});
    return address.startsWith(root) ? address.mid(root.size()) : QString();
}

AssetInfo CatalogueItem::Add(const QString& source, FileKind kind, int maxSize)
{
    return AddTo(Folder(), source, kind, maxSize);
}

AssetInfo CatalogueItem::AddSpare(const QString& source)
{
    // Asked before Add, which would make a spare file a needed one. If nothing needs the source
    // yet, Add surely puts its file last, where it can be marked.
    const auto isIt = [&](const WantedFile& file) { return file.Source == source && !file.IsSpare; };
    const bool isNeeded = source.isEmpty() || std::ranges::any_of(_files, isIt);
    const auto asset = Add(source);
    if (!isNeeded)
        _files.back().IsSpare = true;
    return asset;
}

AssetInfo CatalogueItem::AddTo(const QString& folder, const QString& source, FileKind kind, int maxSize)
{
    if (source.isEmpty())
        return {};
    const auto size = maxSize > 0 ? '_' + QString::number(maxSize) : QString();
    const WantedFile file{source, kind, folder, FileNames::Unique(source) + size + EndingOf(kind), maxSize};
    // A spare twin gives way to the needed file. `one` is a copy, so clearing its mark for the
    // comparison leaves the list as it is.
    std::erase_if(_files, [&](auto one) { return std::exchange(one.IsSpare, false) && one == file; });
    if (std::ranges::find(_files, file) == _files.end())
        _files.push_back(file);
    return {file.Name, AddressOf(file)};
}

void CatalogueItem::LeaveOut(WantedFile file)
{
    // Written as JSON, a name has its quotes, so a longer text that merely contains it stays.
    for (const auto& name : {file.Name, AddressOf(file)})
        _record.replace(Json::Write(name), "\"\"");
    std::erase(_files, file);
}

QString CatalogueItem::AddressOf(const WantedFile& file) const
{
    return CatalogueAddress(_kind->Group, UPath::Combine(file.Folder, file.Name));
}

} // namespace Code
