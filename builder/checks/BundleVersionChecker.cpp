/*
 * Reports which versions of each folder the published manifests of the chosen stories name.
 * CheckVersion goes through VersionCheckStories one after another and hands each manifest to
 * Describe; a story without a manifest is logged as a failure, and the next one follows. Construct
 * must have set the pointers before.
 */
#include "builder/checks/BundleVersionChecker.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/manifests/PublishedBundles.h"

namespace Code {

namespace {

// Addresses are abbreviation/folder/version/file.
QString Describe(const StoryBundlesManifest& manifest)
{
    OrderedMap<QString, QStringList> folders;
    const auto add = [&](const std::vector<AssetBundlesData>& bundles) {
        for (const auto& bundle : bundles) {
            bool isNumber = false;
            const auto parts = bundle.Url.split('/');
            // \"TL/ch1/12/a\" and \"TL/ch1/12/b\" give folder ch1 the version 12 once. With fewer
            // than three parts, value(2) is empty and no number, so parts[1] is never reached.
            if (parts.value(2).toInt(&isNumber); isNumber && !folders[parts[1]].contains(parts[2]))
                folders[parts[1]] += parts[2];
        }
    };
    add(manifest.CommonBundles);
    for (const auto& chapter : manifest.ChapterBundles)
        add(chapter.AssetBundles);
    QString report;
    for (const auto& [folder, versions] : folders)
        report += "\nпапка " + folder + ", версии: " + versions.join(", ") + '.';
    return report;
}

} // namespace

void BundleVersionChecker::Construct(const BuilderSettings& settings, PublishedBundles& published, JobLog& log)
{
    _settings = &settings;
    _published = &published;
    _log = &log;
}

Task<> BundleVersionChecker::CheckVersion(std::stop_token token)
{
    for (const int storyId : _settings->VersionCheckStories) {
        const auto abbreviation = _settings->GetStoryParam(storyId);
        if (const auto manifest = co_await _published->GetStoryManifest(abbreviation, token))
            _log->Tell(QString("История %1 [%2]").arg(abbreviation).arg(storyId) + Describe(*manifest));
        else
            _log->Fail(QString("История %1 [%2] не опубликована").arg(abbreviation).arg(storyId));
    }
}

} // namespace Code
