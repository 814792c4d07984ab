/*
 * Declares the memory of the last story viewed, the tiles setting and launch dates behind
 * ICatalogueMemory, over preferences that are handed in.
 */
#pragma once

#include "save/ICatalogueMemory.h"

#include <QString>

namespace Code {

class Preferences;

class UserSettingsService : public ICatalogueMemory
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }

    void SetLastViewStoryId(int storyId) override;
    std::optional<int> GetLastViewStoryId() const override;
    void SetMenuTypeView(bool isTiles) override;
    std::optional<bool> IsTilesStoryViews() const override;
    void SetLaunchDate(int storyId, QDateTime dateTime) override;
    std::optional<QDateTime> GetLaunchData(int storyId) const override;

private:
    // Not owned: null until Construct, and it has to outlive this service.
    Preferences* _preferences = nullptr;
};

} // namespace Code
