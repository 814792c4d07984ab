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

AssetInfo CatalogueItem::AddTo(const QString& folder, const QString& source, FileKind kind, int maxSize)
{
    if (source.isEmpty())
        return {};
    const auto size = maxSize > 0 ? '_' + QString::number(maxSize) : QString();
    const WantedFile file{source, kind, folder, FileNames::Unique(source) + size + EndingOf(kind), maxSize};
    if (std::ranges::find(_files, file) == _files.end())
        _files.push_back(file);
    return {file.Name, AddressOf(file)};
}

QString CatalogueItem::AddressOf(const WantedFile& file) const
{
    return CatalogueAddress(_kind->Group, UPath::Combine(file.Folder, file.Name));
}

} // namespace Code
