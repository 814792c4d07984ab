#pragma once

#include "platform/Event.h"

#include <QtQml/qqmlregistration.h>

namespace Code {

// What is either on or off. Each is on at first, and kept on the device under its name.
namespace Switches {
Q_NAMESPACE
QML_ELEMENT
enum Name
{
    SoundState,
    ProgressButtonState,
};
Q_ENUM_NS(Name)
} // namespace Switches

// The settings screen's choices, kept on the device.
class ISettingsSaverService
{
public:
    virtual ~ISettingsSaverService() = default;
    Event<int> ReplicaFontSizeChanged;
    virtual bool IsOn(Switches::Name name) const = 0;
    virtual void Switch(Switches::Name name, bool isOn) = 0;
    virtual int GetSavedReplicaFontSize() const = 0;
    virtual void SaveReplicaFontSize(int size) = 0;

    bool GetSavedSoundState() const { return IsOn(Switches::SoundState); }
    void SaveSoundState(bool isOn) { Switch(Switches::SoundState, isOn); }
    bool GetSavedProgressButtonState() const { return IsOn(Switches::ProgressButtonState); }
    void SaveProgressButtonState(bool isShow) { Switch(Switches::ProgressButtonState, isShow); }
};

} // namespace Code
