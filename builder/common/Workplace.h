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
    // Content is tried in another catalogue than its own, before its players get it.
    bool IsTrial() const { return Content() != Catalogue(); }
    // Whether there are buttons that advice can name. Else each job makes everything.
    bool HasWindow() const { return _hasWindow; }
    void DoWithoutWindow() { _hasWindow = false; }

    // Nobody gets what is made now: it goes into `folder`.
    void OnlyCheck(const QString& folder);
    // What has become of it, for the writer.
    QString TellPublished(const QString& what) const
    {
        return _isCheck ? "Проверено: " + what : QString("Опубликовано в «%1»: %2").arg(Catalogue(), what);
    }
    // Throws for what players must not get: unfinished content.
    void RequirePublishable() const;

    // What is made here.
    QString OutputFolder() const;
    // From these folders the content network takes a catalogue's files: the chosen one's, and that of the content's
    // own.
    SharedFolder Published() const { return FolderOf(Catalogue()); }
    SharedFolder OwnPublished() const { return FolderOf(Content()); }

    // A free version of "TL/TL_1" after the newest that was made or published here, and after `known`.
    uint32_t NextVersion(const QString& place, uint32_t known) const;

private:
    SharedFolder FolderOf(const QString& catalogue) const;

    BuilderSettings* _settings = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
    bool _isCheck = false, _hasWindow = true;
};

} // namespace Code
