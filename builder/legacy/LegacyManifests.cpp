/*
 * Works on manifests in memory only: the caller passes them in, and every change goes to the job
 * log. Bundles are matched by name. A match counts on from the version that the manifest already
 * had, while a new bundle keeps the version it came with. So the manifest of the time before has
 * to be loaded first, or the counting starts anew.
 */
#include "builder/legacy/LegacyManifests.h"

#include "core/AppSettingsConfig.h"

#include <algorithm>
#include <map>

namespace Code {

namespace {

// `bundle` must already carry its new version, since the message takes that from it; `before` is
// the one it had.
QString NameUpdate(const QString& what, const AssetBundlesData& bundle, uint32_t before)
{
    return QString("Обновлен бандл %1: %2. Старая версия: %3, новая версия: %4")
        .arg(what, bundle.BundleName)
        .arg(before)
        .arg(bundle.LastVersion);
}

QString NameAddition(const QString& what, const AssetBundlesData& bundle)
{
    return QString("Добавлен новый бандл %1: %2.").arg(what, bundle.BundleName);
}

// A template, so that it gives a const pointer for a const list and a mutable one otherwise. The
// pointer goes into the list itself and lasts only until that list grows or is replaced. Null when
// no bundle has the name.
template <class Bundles>
auto* Find(Bundles& bundles, const QString& name)
{
    const auto found = std::ranges::find(bundles, name, &AssetBundlesData::BundleName);
    return found == bundles.end() ? nullptr : &*found;
}

} // namespace

std::vector<StoryCardManifest> LegacyManifests::GetManifestosArray(
    const std::vector<int>& stories, uint32_t folderVersion)
{
    struct Kind
    {
        // `Name` goes into the manifest and `File` into the address; they differ for all but the
        // banners.
        const char* Name;
        const char* File;
        ContentType Content;
        BundleType Type;
    };
    static const Kind kinds[] = {{"story_banners", "story_banners", ContentType::Image, BundleType::StoryBanners},
        {"story_stats_icons", "stats_icons", ContentType::Image, BundleType::StatsIcons},
        {"story_wardrobe_banners", "wardrobe_banners", ContentType::Image, BundleType::Wardrobe},
        {"story_wardrobe_music", "wardrobe_music", ContentType::Audio, BundleType::Wardrobe}};
    std::vector<StoryCardManifest> manifests;
    for (const int story : stories) {
        auto& manifest = manifests.emplace_back(story);
        // The address has no story in it, so all cards share the same four files: with folder
        // version 7 the icons are at "MainMenu/7/stats_icons.bundle" for each of them.
        for (const auto& kind : kinds)
            manifest.AssetBundle.push_back({.BundleName = kind.Name,
                .BundleHierarchy = NameOf(BundleHierarchy::None),
                .BundlePriority = NameOf(BundlePriority::Required),
                .ContentType = NameOf(kind.Content),
                .BundleType = NameOf(kind.Type),
                .FolderVersion = folderVersion,
                .Url = QString("MainMenu/%1/%2.bundle").arg(folderVersion).arg(kind.File)});
    }
    return manifests;
}

void LegacyManifests::UpdateMainMenuSeasons(
    MainMenuManifest& manifest, SeasonsBundles seasons, uint32_t folderVersion, const JobLog& log)
{
    auto& known = manifest.Seasons;
    if (known.ConfigBundle) {
        // Only the version, the folder and the address change; the rest of the known entry stays.
        // With version 4, `before` is 4 and the entry gets 5.
        const auto before = known.ConfigBundle->LastVersion++;
        known.ConfigBundle->FolderVersion = folderVersion;
        known.ConfigBundle->Url = seasons.ConfigBundle.Url;
        log.Tell(NameUpdate("конфига сезонов", *known.ConfigBundle, before));
    } else {
        known.ConfigBundle = seasons.ConfigBundle;
        log.Tell(NameAddition("конфигов сезонов", seasons.ConfigBundle));
    }
    // `seasons` is a copy of the caller's, so its banners can be numbered in place and then moved
    // out.
    for (auto& banner : seasons.BannersBundles)
        if (const auto* before = Find(known.SeasonsBanners, banner.BundleName)) {
            banner.LastVersion = before->LastVersion + 1;
            log.Tell(NameUpdate("баннеров сезонов", banner, before->LastVersion));
        } else {
            log.Tell(NameAddition("баннеров сезонов", banner));
        }
    // Has to come after the loop, which looks up the old versions in the list that is replaced
    // here.
    known.SeasonsBanners = std::move(seasons.BannersBundles);
}

void LegacyManifests::UpdateOutfitSetsMaifest(OutfitSetsMaifest& manifest, const std::vector<AssetBundlesData>& bundles,
    uint32_t folderVersion, const JobLog& log)
{
    // Goes before new bundles are added, so that those keep their own version. A known bundle that
    // wasn't made this time also counts up, but keeps its address.
    for (auto& known : manifest.AssetBundles) {
        const auto before = known.LastVersion++;
        known.FolderVersion = folderVersion;
        if (const auto* made = Find(bundles, known.BundleName))
            known.Url = made->Url;
        log.Tell(NameUpdate("образа", known, before) + QString(", версия папки: %1.").arg(folderVersion));
    }
    for (const auto& bundle : bundles)
        if (!Find(manifest.AssetBundles, bundle.BundleName)) {
            manifest.AssetBundles.push_back(bundle);
            log.Tell(NameAddition("образа", bundle));
        }
    std::map<QString, int> names;
    // Compares with 2 exactly, so a name that occurs three times is still reported once.
    for (const auto& bundle : manifest.AssetBundles)
        if (++names[bundle.BundleName] == 2)
            log.Fail("Есть дубликаты бандла " + bundle.BundleName + "!");
}

} // namespace Code
