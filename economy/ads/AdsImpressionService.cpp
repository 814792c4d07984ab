/*
 * Listens to both impression events of the provider service and passes each impression to
 * analytics, to the TikTok service and to AppMetrica. OnAdImpression tells apart the two forms in
 * which the data may come, a structured record or a network's JSON text, and picks the matching
 * SendAdRevenue. Both forms end in an AdRevenue for AppMetrica, but the TikTok service gets the
 * record rewritten as JSON and the text as it came.
 */
#include "economy/ads/AdsImpressionService.h"

#include "economy/ads/TikTokBusinessService.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/services/IAppMetrica.h"
#include "server/AnalyticsEvent.h"

namespace Code {

namespace {

// These two structures mirror the network's JSON. Boost.Describe exposes the members by their
// names, so renaming one would part it from its key.
struct YandexAdNetworkData
{
    QString name;
    QString adapter;
    QString ad_unit_id;
};
BOOST_DESCRIBE_STRUCT(YandexAdNetworkData, (), (name, adapter, ad_unit_id))

struct YandexAdMetaData
{
    QString currency;
    double revenueUSD = 0;
    QString precision;
    double revenue = 0;
    QString requestId;
    QString blockId;
    QString adType;
    YandexAdNetworkData network;
};
BOOST_DESCRIBE_STRUCT(
    YandexAdMetaData, (), (currency, revenueUSD, precision, revenue, requestId, blockId, adType, network))

void LogReport(const QString& sdkName, const QString& data)
{
    Log::Info(QString("Report ad revenue. Provider: %1, rawData: %2").arg(sdkName, data));
}

} // namespace

void AdsImpressionService::Construct(
    IAdsProviderService& adsProviderService, TikTokBusinessService& tikTokBusinessService, IAppMetrica& metrica)
{
    _adsProviderService = &adsProviderService;
    _tikTokBusinessService = &tikTokBusinessService;
    _metrica = &metrica;
}

void AdsImpressionService::Initialize()
{
    // The events don't say which kind of advertisement they belong to, so the outer lambda fixes
    // the kind and returns the handler for it.
    const auto report = [this](AdType adType) {
        return [this, adType](const QString& sdkName, const AdImpressionData& data) {
            Guarded("AdsImpressionService", [&] { OnAdImpression(sdkName, data, adType); });
        };
    };
    _impressions += _adsProviderService->InterstitialAdImpression.Subscribe(report(AdType::Interstitial));
    _impressions += _adsProviderService->RewardedAdImpression.Subscribe(report(AdType::Rewarded));
}

void AdsImpressionService::OnAdImpression(const QString& sdkName, const AdImpressionData& data, AdType adType)
{
    // At most one of the two pointers is set, and with std::monostate neither is. An empty text
    // still counts as a text here.
    const auto* const impression = std::get_if<AdImpression>(&data);
    const auto* const text = std::get_if<QString>(&data);
    if (!impression && !text)
        return Log::Error("Impression data is null.");
    // Analytics takes UTF-8 JSON in either case, so the record is serialized and the text only
    // encoded.
    const auto json = impression ? Json::Write(*impression) : text->toUtf8();
    adType == AdType::Interstitial ? AnalyticsEvent::SendInterstitialAdImpression(json, sdkName)
                                   : AnalyticsEvent::SendRewardedAdImpression(json, sdkName);
    impression ? SendAdRevenue(sdkName, *impression, adType) : SendAdRevenue(sdkName, *text, adType);
}

void AdsImpressionService::SendAdRevenue(const QString& sdkName, const AdImpression& impression, AdType adType)
{
    // The record gives no currency of its own here, so its revenue is reported as US dollars.
    const AdRevenue revenue{
        .AdRevenueValue = impression.revenue,
        .Currency = "USD",
        .AdNetwork = impression.network,
        .AdType = adType,
        .AdUnitId = impression.creativeIdentifier,
        .Payload = {{"Source", sdkName}},
        .Precision = impression.priceAccuracy,
    };
    const auto json = QString::fromUtf8(Json::Write(revenue));
    LogReport(sdkName, json);
    _metrica->ReportAdRevenue(revenue);
    _tikTokBusinessService->SubmitEventAdRevenue(json);
}

void AdsImpressionService::SendAdRevenue(const QString& sdkName, const QString& impression, AdType adType)
{
    // An empty text has reached analytics by now, but it brings no revenue report.
    if (impression.isEmpty())
        return Log::Info("Yandex impression raw data is null or empty.");
    LogReport(sdkName, impression);
    // Sent before the text is parsed: one that can't be read still gets here and misses only
    // AppMetrica.
    _tikTokBusinessService->SubmitEventAdRevenue(impression);
    const auto data = Json::Read<YandexAdMetaData>(impression);
    if (!data)
        return Log::Error("Deserialization error!");
    // The amount and the currency are taken as a pair. Putting revenueUSD here would need "USD"
    // beside it.
    _metrica->ReportAdRevenue({
        .AdRevenueValue = data->revenue,
        .Currency = data->currency,
        .AdNetwork = data->network.name,
        .AdType = adType,
        .AdUnitId = data->network.ad_unit_id,
        .Payload = {{"Source", sdkName}},
        .Precision = data->precision,
    });
}

} // namespace Code
