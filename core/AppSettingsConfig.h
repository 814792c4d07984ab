#pragma once

#include <QString>

#include <boost/describe.hpp>

namespace Code {

// The names of these members are parts of addresses and of stored settings.
BOOST_DEFINE_FIXED_ENUM_CLASS(StoreName, int, GooglePlay, AppStore, RuStore, Amazon, None)
BOOST_DEFINE_FIXED_ENUM_CLASS(TextureResizeFactor, int, Base, X2, X4, X8)
BOOST_DEFINE_FIXED_ENUM_CLASS(UrlType, int, Direct, Mirror)
enum class ContentDelivery
{
    Server = 0,
    Bundles = 2
};
BOOST_DESCRIBE_ENUM(ContentDelivery, Server, Bundles)
BOOST_DEFINE_FIXED_ENUM_CLASS(BundlesDeploy, int, Prod, Test)
BOOST_DEFINE_FIXED_ENUM_CLASS(BundlesPlatform, int, Android, iOS, WebGL, StandaloneWindows64)
BOOST_DEFINE_FIXED_ENUM_CLASS(ServerDeploy, int, Prod, Test)
BOOST_DEFINE_FIXED_ENUM_CLASS(AdminPanelDeploy, int, Prod, Test)
BOOST_DEFINE_FIXED_ENUM_CLASS(AdminPanelRout, int, Data, DataTest, DataTestLocalization)

// "RuStore" for StoreName::RuStore; empty for a value without a name.
template <class E>
QString NameOf(E value)
{
    return QString::fromLatin1(boost::describe::enum_to_string(value, ""));
}

// What a build fixes: store, content delivery, deployments, debug switches. One record for the whole run, bound as a
// const reference; core/AppSettings.json holds the values that ship.
struct AppSettingsConfig
{
    StoreName ReleaseStoreName = StoreName::GooglePlay;
    bool EnableStoreForEditor = true;  // read nowhere
    bool EnableStoreForAndroid = true; // counts on every system
    bool EnableStoreForIOS = true;     // read nowhere
    bool UseTestStore = false;
    bool EnableStoreBanner = true;
    bool ShowHiddenOutfits = false;
    bool EnablePushMessages = true;
    bool EnableSubscription = true;
    Code::TextureResizeFactor TextureResizeFactor = Code::TextureResizeFactor::Base;
    Code::UrlType UrlType = Code::UrlType::Direct;
    Code::ContentDelivery ContentDelivery = Code::ContentDelivery::Server;
    Code::BundlesDeploy BundlesDeploy = Code::BundlesDeploy::Prod;
    BundlesPlatform BundlesPlatformForEditor = BundlesPlatform::Android;
    Code::ServerDeploy ServerDeploy = Code::ServerDeploy::Prod;
    Code::AdminPanelDeploy AdminPanelDeploy = Code::AdminPanelDeploy::Prod;
    bool EnableFramerateCounter = false;
    bool EnableLogMessages = false;
    bool EnableDebugConsole = false;
    bool EnableCheatsPanel = false;
    bool ShowHiddenStories = false;
    bool ShowHiddenChapters = false;
    std::vector<int> PartnerStories; // written together with others: they have a row of their own
    bool EnableLogsTest = false;     // read nowhere
    QString LogsUrl;                 // read nowhere
};
BOOST_DESCRIBE_STRUCT(AppSettingsConfig, (),
    (ReleaseStoreName, EnableStoreForEditor, EnableStoreForAndroid, EnableStoreForIOS, UseTestStore, EnableStoreBanner,
        ShowHiddenOutfits, EnablePushMessages, EnableSubscription, TextureResizeFactor, UrlType, ContentDelivery,
        BundlesDeploy, BundlesPlatformForEditor, ServerDeploy, AdminPanelDeploy, EnableFramerateCounter,
        EnableLogMessages, EnableDebugConsole, EnableCheatsPanel, ShowHiddenStories, ShowHiddenChapters, PartnerStories,
        EnableLogsTest, LogsUrl))

} // namespace Code
