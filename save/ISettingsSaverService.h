#pragma once

#include "platform/Event.h"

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

} // namespace Code
