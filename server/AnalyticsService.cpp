/*
 * Builds the label that a story has in the statistics: an abbreviation and the story's id. Fixed
 * abbreviations come first; the others are made from the capital letters of the Russian title and
 * kept, so that one stays the same for the rest of the run.
 */
#include "server/AnalyticsService.h"

#include "content/IMenuAssetBundlesService.h"
#include "content/bundles/TextTables.h"
#include "core/BundleDownloaderExtensions.h"
#include "server/AnalyticsEvent.h"

#include <map>

namespace Code {

using namespace BundleDownloaderExtensions;

namespace {

// Names of the catalogue's first stories in the statistics. They stay, whatever the titles become.
const std::map<int, QString> StoriesAbb{{1, "LAMP"}, {2, "ORBIT"}, {3, "TEA"}, {4, "TRAM"}};

bool IsReserved(const QString& abbreviation)
{
    return std::ranges::any_of(StoriesAbb, [&](const auto& story) { return story.second == abbreviation; });
}

} // namespace

QString AnalyticsExtension::GetStoryParam(int storyId)
{
    const auto found = StoriesAbb.find(storyId);
    return found == StoriesAbb.end() ? "Error" : found->second;
}

QString AnalyticsService::GetStoryAnalyticsParam(int storyId)
{
    // Story 2 becomes "ORBIT [2]". The id tells stories apart even where their abbreviations are
    // equal.
    return QString("%1 [%2]").arg(GetStoryAbb(storyId), QString::number(storyId));
}

QString AnalyticsService::GetStoryAbb(int storyId)
{
    const auto fixed = AnalyticsExtension::GetStoryParam(storyId);
    return fixed == "Error" ? GenerateStoryAbb(storyId) : fixed;
}

QString AnalyticsService::GenerateStoryAbb(int storyId)
{
    if (const auto known = _generatedStoriesAbb.find(storyId); known != _generatedStoriesAbb.end())
        return known->second;
    const auto title = _menuAssetBundlesService->GetStoryNameText(storyId, "ru");
    // Not kept in the map, so the next call asks for the title again.
    if (title.isEmpty() || title == TextTables::NoLocalization)
        return "TESTING";
    auto abbreviation = Translit(SelectCapitalLetters(title).value_or("")).toUpper();
    if (abbreviation.isEmpty())
        abbreviation = "ERROR";
    // A title may yield a fixed abbreviation, such as "TEA"; then something made from the id is
    // added.
    if (IsReserved(abbreviation))
        abbreviation += NumbersTranslit(storyId).toUpper();
    return _generatedStoriesAbb[storyId] = abbreviation;
}

} // namespace Code
