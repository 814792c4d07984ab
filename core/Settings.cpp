#include "core/Settings.h"

namespace Code::Settings {

namespace {

// The pages of a build that isn't published yet.
const QString ApplicationId = "studio.lamplight.stories";
const QString AppStorePage = "itms-apps://apps.apple.com/app/lamplight";
const QString RuStore = "https://www.rustore.ru";
const QString Support = "https://lamplight.example/support";

} // namespace

QString GooglePlayUrl()
{
    return "market://details?id=" + ApplicationId;
}
QString AppStoreUrl()
{
    return AppStorePage;
}
QString RuStoreUrl()
{
    return RuStore + "/catalog/app/" + ApplicationId;
}
QString SupportUrl()
{
    return Support;
}

} // namespace Code::Settings
