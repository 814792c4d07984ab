#pragma once

#include "core/AppSettingsConfig.h"
#include "server/IConnect.h"

namespace Code {

// Where bundles lie on the content network. Worked out at each use, since the network's best address changes.
class BundleAddresses
{
public:
    void Construct(const AppSettingsConfig& settings, IConnect& connect)
    {
        _settings = &settings;
        _connect = &connect;
    }

    QString GetCurrentDeploy() const { return NameOf(_settings->BundlesDeploy); }
    // There are no bundles for desktops: they use those of the platform that the settings name.
    QString GetCurrentPlatform() const { return NameOf(_settings->BundlesPlatformForEditor); }
    QString GetAssetBundlesFtpUrl() const { return _connect->CdnAllowed() + "AssetBundles"; }
    // The platform's folder; addresses of the lists count from here.
    QString GetBundlesTargetUrl() const
    {
        return GetAssetBundlesFtpUrl() + '/' + GetCurrentDeploy() + '/' + GetCurrentPlatform();
    }
    QString Of(const QString& path) const { return GetBundlesTargetUrl() + '/' + path; }

private:
    const AppSettingsConfig* _settings = nullptr;
    IConnect* _connect = nullptr;
};

} // namespace Code
