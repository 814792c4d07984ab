#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

#include <QDateTime>

namespace Code {

class Preferences;

// During the first hour after its first start on a device the game shows no advertisements of its own accord.
class AdvertisementService : public IInitializable
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }
    void Initialize() override;

    bool IsAllowShowAdvertisement() const { return _enableAdvertisement; }

private:
    void Begin();
    void CheckTime();

    Preferences* _preferences = nullptr;
    QDateTime _beginDataTime;
    bool _enableAdvertisement = true;
    Subscription _ticks;
};

} // namespace Code
