#pragma once

#include "builder/common/SharedFolder.h"
#include "core/AppSettingsConfig.h"

namespace Code {

struct BuilderSettings;

// Which content the tool works with, and which players get what it makes. "Prod" and "Test" name both: a deployment of
// the content server, and a catalogue of the content network. What comes from different deployments is kept apart.
class Workplace
{
public:
    void Construct(BuilderSettings& settings, const AppSettingsConfig& appSettings)
    {
        _settings = &settings;
        _appSettings = &appSettings;
    }

    QString Content() const { return NameOf(_appSettings->AdminPanelDeploy); }
    QString Catalogue() const { return NameOf(_appSettings->BundlesDeploy); }
    QString Platform() const { return NameOf(_appSettings->BundlesPlatformForEditor); }
    // Whether content goes into another catalogue than its own, to be tried before its own players get it.
    bool IsTrial() const { return Content() != Catalogue(); }
    // Whether the tool has its window. Without it advice names no buttons, and each job makes everything.
    bool HasWindow() const { return _hasWindow; }
    void DoWithoutWindow() { _hasWindow = false; }

    // From now on everything is made and published in `folder`, where no player gets it.
    void OnlyCheck(const QString& folder);
    bool IsCheck() const { return _isCheck; }
    // Throws when unfinished content, that of "Test", would go to the players of "Prod".
    void RequirePublishable() const;

    // Where the tool keeps what it has made.
    QString OutputFolder() const;
    // The folders from which the content network takes its files: of the chosen catalogue, and of the content's own.
    SharedFolder Published() const { return FolderOf(Catalogue()); }
    SharedFolder OwnPublished() const { return FolderOf(Content()); }
    // The last one for another platform's players, and what all platforms share.
    SharedFolder OwnPublished(const QString& platform) const;
    SharedFolder OfAllPlatforms() const;

    // A free version of "TL/TL_1" after the newest that was made or published here, and after `known`.
    uint32_t NextVersion(const QString& place, uint32_t known) const;

private:
    SharedFolder FolderOf(const QString& catalogue) const;

    BuilderSettings* _settings = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
    bool _isCheck = false, _hasWindow = true;
};

} // namespace Code
