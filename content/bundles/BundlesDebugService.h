#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Event.h"
#include "platform/Json.h"

#include <optional>

namespace Code {

enum class BundleDownloadStatus
{
    InProgress = 0,
    Completed = 1,
    Error = 2
};
BOOST_DESCRIBE_ENUM(BundleDownloadStatus, InProgress, Completed, Error)

struct BundleDownloadInfo
{
    QString Name{};
    bool IsWasCached = false; // it lay on the device already
    std::optional<uint32_t> Version{};
    std::optional<double> DownloadedMb{};
    std::optional<double> DownloadedTime{};  // seconds
    std::optional<double> DownloadedSpeed{}; // megabits a second
    BundleDownloadStatus Status = BundleDownloadStatus::InProgress;
    std::optional<int64_t> ResponseCode{};
    QString ErrorMessage{};
};
BOOST_DESCRIBE_STRUCT(BundleDownloadInfo, (),
    (Name, IsWasCached, Version, DownloadedMb, DownloadedTime, DownloadedSpeed, Status, ResponseCode, ErrorMessage))

// Rounded to so many digits, halves to the even one.
namespace BundlesExtention {
double BytesToMegabytes(int64_t bytes, int digits);
double GetDownloadedSpeedToMbit(double megabytes, double seconds, int digits);
double Round(double value, int digits);
} // namespace BundlesExtention

// How the downloads of bundles went, for developers. Does nothing in other builds.
class BundlesDebugService
{
public:
    Event<const BundleDownloadInfo&> NewItemAddedEvent;
    Event<const BundleDownloadInfo&> ItemUpdatedEvent;
    Event<const QString&> RemovedItemEvent;

    void Construct(const AppSettingsConfig& settings) { _isEnabled = settings.EnableDebugConsole; }

    void AddDownloadInfo(const BundleDownloadInfo& info);
    void RemoveDownloadedInfo(const QString& bundleName);
    const OrderedMap<QString, BundleDownloadInfo>& DownloadBundlesDictionary() const { return _infos; }

private:
    bool _isEnabled = false;
    OrderedMap<QString, BundleDownloadInfo> _infos; // by the name without ".bundle"
};

} // namespace Code
