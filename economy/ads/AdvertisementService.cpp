/*
 * Stores the moment of the first start and compares the clock with it on each update until an hour
 * has passed.
 */
#include "economy/ads/AdvertisementService.h"

#include "platform/FrameLoop.h"
#include "platform/Preferences.h"

namespace Code {

namespace {
// The stored time is found by this exact spelling; another one would begin the hour anew.
const QString AdvertisingBeginTimeKeyPrefs = "AdvertismentFreeTime";
}

void AdvertisementService::Initialize()
{
    _beginDataTime = QDateTime::fromString(_preferences->GetString(AdvertisingBeginTimeKeyPrefs), Qt::ISODate);
    // A missing or unreadable time counts as a first start.
    if (!_beginDataTime.isValid())
        Begin();
    CheckTime();
    if (!_enableAdvertisement)
        _ticks = FrameLoop::Current().Updating.Subscribe([this] { CheckTime(); });
}

void AdvertisementService::Begin()
{
    _beginDataTime = FrameLoop::Current().Now();
    _preferences->SetString(AdvertisingBeginTimeKeyPrefs, _beginDataTime.toString(Qt::ISODate));
}

// A clock that was set back doesn't lengthen the hour by more than another one.
void AdvertisementService::CheckTime()
{
    const auto now = FrameLoop::Current().Now();
    if (now < _beginDataTime)
        Begin();
    // With a beginning at 12:00:00, 12:59:59 gives 3599 seconds and still refuses; 13:00:00 gives
    // 3600 and allows.
    _enableAdvertisement = _beginDataTime.secsTo(now) >= 3600;
    if (_enableAdvertisement)
        _ticks.End();
}

} // namespace Code
