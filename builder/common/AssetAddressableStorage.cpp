/*
 * Gathers sources field by field and later swaps each for the address of its file. Add remembers
 * the field and makes or updates the one entry for its source and kind; FilesFor lists what to
 * fetch; ReplaceInRecords then writes the addresses, and must come last, once the folders are
 * settled.
 */
#include "builder/common/AssetAddressableStorage.h"

#include "builder/common/FileNames.h"

namespace Code {

namespace {

// How early players need a bundle. 0: a preload bundle, for which they wait. 2: an optional one, which they may never
// load.
int NeedOf(const JobFolder& folder)
{
    return folder.Record.PreloadBundle ? 0 : Is(folder.Record.BundlePriority, BundlePriority::Required) ? 1 : 2;
}

} // namespace

void AssetAddressableStorage::Add(QString& field, FileKind kind, JobFolder& folder, const QString& whose, bool isSpare)
{
    if (field.isEmpty())
        return;
    _fields.push_back({&field, kind});
    auto [file, isNew] = _files.emplace(
        KeyOf(field, kind), AssetFile{field, kind, FileNames::Unique(field) + EndingOf(kind), &folder, whose, isSpare});
    file.value().IsSpare &= isSpare;
    // Only a more urgent need moves the file, and a tie leaves it where it is: after an optional
    // folder (2) and then a preload one (0), a required one (1) changes nothing.
    if (!isNew && NeedOf(folder) < NeedOf(*file->second.Folder))
        file.value().Folder = &folder;
}

std::vector<AssetFile*> AssetAddressableStorage::All()
{
    std::vector<AssetFile*> files;
    for (auto file = _files.begin(); file != _files.end(); ++file)
        files.push_back(&file.value());
    return files;
}

std::vector<WantedFile> AssetAddressableStorage::FilesFor(const JobFolders& folders) const
{
    std::vector<WantedFile> files;
    for (const auto& [key, file] : _files)
        if (file.Folder->IsWanted)
            files.push_back(
                {file.Source, file.Kind, folders.PathOf(*file.Folder), file.Name, 0, file.Whose, file.IsSpare});
    return files;
}

QString AssetAddressableStorage::AddressOf(const AssetFile& file)
{
    const auto address = JobFolders::AddressOf(file.Folder->Record) + file.Name;
    return file.Kind == FileKind::Animation ? address + '/' + file.Name : address;
}

AssetAddressableStorage::Gaps AssetAddressableStorage::ReplaceInRecords(const std::vector<WantedFile>& missing)
{
    Gaps gaps;
    // The list is emptied as it is taken, since the fields hold addresses afterwards and not
    // sources. For the same reason a field may be added only once.
    for (const auto& [source, kind] : std::exchange(_fields, {})) {
        const bool isThere = std::ranges::none_of(
            missing, [&](const WantedFile& file) { return file.Source == *source && file.Kind == kind; });
        *source = isThere ? AddressOf(_files.at(KeyOf(*source, kind))) : QString();
        if (!isThere)
            gaps.insert(source);
    }
    return gaps;
}

} // namespace Code
