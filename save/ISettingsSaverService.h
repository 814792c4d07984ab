#pragma once

#include "platform/Event.h"

#include <QDateTime>

#include <optional>

namespace Code {

// The settings screen's choices, kept on the device.
class ISettingsSaverService
{
public:
    virtual ~ISettingsSaverService() = default;
    Event<int> ReplicaFontSizeChanged;
    virtual bool GetSavedSoundState() const = 0;
    virtual void SaveSoundState(bool isOn) = 0;
    virtual int GetSavedReplicaFontSize() const = 0;
    virtual void SaveReplicaFontSize(int size) = 0;
    virtual bool GetSavedProgressButtonState() const = 0;
    virtual void SaveProgressButtonState(bool isShow) = 0;
};

// What the catalogue remembers on the device.
class IUserSettingsService
{
public:
    virtual ~IUserSettingsService() = default;
    virtual void SetLastViewStoryId(int storyId) = 0;
    virtual std::optional<int> GetLastViewStoryId() const = 0;
    virtual void SetMenuTypeView(bool isTiles) = 0;
    virtual std::optional<bool> IsTilesStoryViews() const = 0;
    virtual void SetLaunchDate(int storyId, QDateTime dateTime) = 0;
    virtual std::optional<QDateTime> GetLaunchData(int storyId) const = 0;
};

} // namespace Code
