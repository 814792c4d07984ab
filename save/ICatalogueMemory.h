/*
 * Sets out how a few catalogue settings are stored and read back; the getters return optionals, so
 * a missing value can be told from 0 or false.
 */
#pragma once

#include <QDateTime>

#include <optional>

namespace Code {

// What the catalogue remembers on the device.
class ICatalogueMemory
{
public:
    virtual ~ICatalogueMemory() = default;
    virtual void SetLastViewStoryId(int storyId) = 0;
    virtual std::optional<int> GetLastViewStoryId() const = 0;
    virtual void SetMenuTypeView(bool isTiles) = 0;
    virtual std::optional<bool> IsTilesStoryViews() const = 0;
    virtual void SetLaunchDate(int storyId, QDateTime dateTime) = 0;
    virtual std::optional<QDateTime> GetLaunchData(int storyId) const = 0;
};

} // namespace Code
