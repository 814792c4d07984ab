#pragma once

#include "platform/Preferences.h"
#include "save/SettingsSaverService.h"

namespace Code {

// The player's settings, on a device that forgets them with the test.
class MemorySettings : public SettingsSaverService
{
public:
    MemorySettings()
    {
        Construct(_device);
        Initialize();
    }

private:
    Preferences _device{QString()};
};

} // namespace Code
