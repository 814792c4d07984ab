#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <map>

namespace Code {

// The kinds that networks know. The game shows Interstitial and Rewarded ones.
BOOST_DEFINE_ENUM_CLASS(AdType, AppOpen, Banner, Interstitial, Mrec, Native, Rewarded, Other)

// What one advertisement has earned.
struct AdRevenue
{
    double AdRevenueValue = 0;
    QString Currency;
    QString AdNetwork;
    QString AdPlacementId;
    QString AdPlacementName;
    Code::AdType AdType = Code::AdType::Other;
    QString AdUnitId;
    QString AdUnitName;
    std::map<QString, QString> Payload;
    QString Precision;
};
BOOST_DESCRIBE_STRUCT(AdRevenue, (),
    (AdRevenueValue, Currency, AdNetwork, AdPlacementId, AdPlacementName, AdType, AdUnitId, AdUnitName, Payload,
        Precision))

} // namespace Code
