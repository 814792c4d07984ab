/*
 * Keeps each slot's save as text under a preference key of its own, and the set of those keys
 * under an index key. Saving adds to the index, and Clear goes through it to find what to delete.
 */
#include "save/slots/PrefsCacheStorage.h"

#include "platform/Log.h"
#include "platform/Preferences.h"

namespace Code {

namespace {

constexpr auto INDEX_KEY = "StoryModelCache:Index";

QString GetSlotKey(int storyId, int slotIndex)
{
    return QString("StoryModelCache:%1:slot_%2").arg(storyId).arg(slotIndex);
}

} // namespace

std::optional<StoryModelCopy> PrefsCacheStorage::LoadStoryModel(int storyId, int slotIndex)
{
    try {
        // Blank text gives nothing without a warning; only text that can't be parsed ends in the
        // handler.
        return StoryModelCopy::FromText(_preferences->GetString(GetSlotKey(storyId, slotIndex)).toUtf8());
    } catch (const JsonError& error) {
        Log::Warning(QString("[PrefsCacheStorage] Load failed for story %1 slot %2: %3")
                .arg(storyId)
                .arg(slotIndex)
                .arg(error.what()));
        return std::nullopt;
    }
}

void PrefsCacheStorage::SaveStoryModel(const StoryModelCopy& save)
{
    const auto key = GetSlotKey(save.StoryId, save.SlotIndex);
    _preferences->SetString(key, save.ToText());
    // insert tells whether the key is new, so saving a slot again leaves the index as it is.
    if (auto index = LoadIndex(); index.insert(key).second)
        _preferences->SetString(INDEX_KEY, Json::Write(index));
    _preferences->Save();
}

void PrefsCacheStorage::Clear()
{
    // The saves can be found only through the index, so it is deleted after them.
    for (const auto& key : LoadIndex())
        _preferences->DeleteKey(key);
    _preferences->DeleteKey(INDEX_KEY);
    _preferences->Save();
}

std::set<QString> PrefsCacheStorage::LoadIndex() const
{
    try {
        return Json::Read<std::set<QString>>(_preferences->GetString(INDEX_KEY)).value_or(std::set<QString>());
    } catch (const JsonError& error) {
        Log::Error(QString("[PrefsCacheStorage] LoadIndex failed: ") + error.what());
        return {};
    }
}

} // namespace Code
