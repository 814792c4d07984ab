/*
 * Keeps each slot's save as a JSON file in a folder for its story, so story 12, slot 3 is
 * 12/slot_3.json. Loading gives nothing for a missing or unreadable file, and failures are logged
 * instead of reaching the caller.
 */
#include "save/slots/DiskCacheStorage.h"

#include "platform/Log.h"

#include <QDir>
#include <QStandardPaths>

#include <filesystem>

namespace Code {

DiskCacheStorage::DiskCacheStorage()
    : DiskCacheStorage(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/StoryModelCache")
{
}

QString DiskCacheStorage::GetSlotPath(int storyId, int slotIndex) const
{
    return QString("%1/%2/slot_%3.json").arg(_folder).arg(storyId).arg(slotIndex);
}

std::optional<StoryModelCopy> DiskCacheStorage::LoadStoryModel(int storyId, int slotIndex)
{
    QFile file(GetSlotPath(storyId, slotIndex));
    if (!file.exists())
        return std::nullopt;
    try {
        // Thrown to share the handler below with text that can't be parsed.
        if (!file.open(QFile::ReadOnly))
            throw std::runtime_error(file.errorString().toStdString());
        return StoryModelCopy::FromText(file.readAll());
    } catch (const std::exception& error) {
        Log::Error("[StoryModelCacheStorage] TryLoadFromPath failed for " + file.fileName() + ": " + error.what());
        return std::nullopt;
    }
}

// Written beside, then renamed: the last good copy stays until the new one is whole.
void DiskCacheStorage::SaveStoryModel(const StoryModelCopy& save)
{
    const auto path = GetSlotPath(save.StoryId, save.SlotIndex);
    // Clear removes the whole folder, so the path is made again as needed; one that exists already
    // is no error.
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path + ".tmp");
    const auto text = save.ToText();
    // A full disk can show as a short count or only at the flush, so both must succeed before the
    // old copy is replaced.
    const bool isWritten = file.open(QFile::WriteOnly) && file.write(text) == text.size() && file.flush();
    file.close();
    // With an error code the rename reports its failure instead of throwing.
    std::error_code failure;
    if (isWritten)
        std::filesystem::rename(file.filesystemFileName(), QFile(path).filesystemFileName(), failure);
    if (isWritten && !failure)
        return;
    Log::Error("[StoryModelCacheStorage] Replace failed for " + path + ": " +
               (failure ? QString::fromStdString(failure.message()) : file.errorString()));
    file.remove();
}

void DiskCacheStorage::Clear()
{
    if (QDir folder(_folder); folder.exists() && !folder.removeRecursively())
        Log::Error("[StoryModelCacheStorage] Clear failed: " + _folder);
}

} // namespace Code
