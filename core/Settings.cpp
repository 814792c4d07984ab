#include "core/Settings.h"

#include "core/CoreBindings.h"

#include <QUrlQuery>

namespace Code::Settings {

namespace {

// The pages of a build that isn't published yet.
const QString Id = "studio.lamplight.stories";
#if defined(Q_OS_IOS) || defined(Q_OS_MACOS)
const QString AppStorePage = "itms-apps://apps.apple.com/app/lamplight";
#else
const QString AppStorePage = "https://apps.apple.com/app/lamplight";
#endif
const QString GooglePlayPage = "https://play.google.com/store/apps/details";
const QString RuStore = "https://www.rustore.ru";
const QString Support = "https://lamplight.example/support";
const QString Channels = "https://lamplight.example/channels";
const QString Help = "https://help.lamplight.example";

QString WithId(const QString& page)
{
    QUrl url(page);
    url.setQuery(QUrlQuery{{"id", Id}});
    return url.toString();
}

} // namespace

QString ApplicationId()
{
    return Id;
}
QString GooglePlayUrl()
{
#ifdef Q_OS_ANDROID
    return "market://details?id=" + Id;
#else
    return WithId(GooglePlayPage);
#endif
}
QString AppStoreUrl()
{
    return AppStorePage;
}
QString RuStoreUrl()
{
    return RuStore + "/catalog/app/" + Id;
}
QString StorePageUrl()
{
    if (const auto named = ReadSettings()["StorePageUrl"].Text(); !named.isEmpty())
        return WithId(named);
    switch (ReadAppSettings().ReleaseStoreName) {
    case StoreName::AppStore: return AppStoreUrl();
    case StoreName::RuStore: return RuStoreUrl();
    default: return WithId(GooglePlayPage);
    }
}
QString SupportUrl()
{
    return Support;
}
QString PrivacyPolicyUrl()
{
    return Help + "/policy.html";
}
QString TermsUrl()
{
    return Help + "/terms_and_conditions.html";
}
QString NetworkTimeHost()
{
    return "time.nist.gov";
}
QString SocialChannelUrl(const QString& network)
{
    return Channels + "/" + network.toLower();
}

} // namespace Code::Settings
