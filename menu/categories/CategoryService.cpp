/*
 * Sorts story cards into named categories, a card often landing in several. The public
 * GetCategories asks the private one for each card's names, which rest on the story's own flags,
 * the save slots and the settings, and gathers the cards under them. Two of the categories are
 * then reordered by when their stories were last launched. Construct has to come first, since
 * everything here reads the services it stores.
 */
#include "menu/categories/CategoryService.h"

#include "core/AppSettingsConfig.h"
#include "save/ICatalogueMemory.h"
#include "save/ISlotsProgress.h"

namespace Code {

namespace {

bool IsOngoing(const StoryModel& story)
{
    return story.status == StoryStatusEnum::New || story.status == StoryStatusEnum::InProgress;
}

// Whether the player has begun the story. Of an ongoing one any slot counts, of others the active one.
bool IsBegun(const ISlotsProgress& slotsService, const StoryCardData& card)
{
    const auto isBegun = [](const auto& slot) { return !slot.second.Chapters.empty(); };
    if (IsOngoing(*card.StoryModel))
        return std::ranges::any_of(slotsService.GetStoryProgressModels(card.StoryModel->id), isBegun);
    const auto progress = slotsService.GetStoryProgress(card.Slot);
    return progress && !progress->Chapters.empty();
}

} // namespace

void CategoryService::Construct(
    ISlotsProgress& slotsService, ICatalogueMemory& catalogueMemory, const AppSettingsConfig& appSettings)
{
    _slotsService = &slotsService;
    _catalogueMemory = &catalogueMemory;
    _appSettings = &appSettings;
}

QString CategoryService::GetProgressCategory(const StoryCardData& card) const
{
    const auto& story = *card.StoryModel;
    if (!IsBegun(*_slotsService, card))
        return {};
    // Ongoing stories are caught here whatever the user status, so "Finished" is left to stories
    // whose own status is Finish.
    if (IsOngoing(story) || card.StoryUserStatus == StoryUserStatusEnum::Progress)
        return "Continue";
    return story.status == StoryStatusEnum::Finish ? "Finished" : "";
}

QStringList CategoryService::GetCategories(const StoryCardData& card) const
{
    const auto& story = *card.StoryModel;
    QStringList names;
    if (const auto progress = GetProgressCategory(card); !progress.isEmpty())
        names << progress;
    // One of these two is given to every card, so the list is never empty. A begun, fresh,
    // non-special story of status Finish, with a user status other than Progress, gets "Finished",
    // "All", "New" and "CompletedByAuthor".
    names << (story.isSpecial ? "Specials" : "All");
    if (story.isFresh)
        names << "New";
    if (story.status == StoryStatusEnum::Finish && !story.isSpecial)
        names << "CompletedByAuthor";
    if (std::ranges::count(_appSettings->PartnerStories, story.id) > 0)
        names << "Partner";
    return names;
}

std::vector<Category> CategoryService::GetCategories(const StoryCards& cards) const
{
    std::vector<Category> categories;
    for (const auto& card : cards) {
        if (!card->StoryModel->isEnabled && !_appSettings->ShowHiddenStories)
            continue;
        for (const auto& name : GetCategories(*card)) {
            auto category = std::ranges::find(categories, name, &Category::Name);
            // Inserting may move the vector's storage, so the iterator is taken anew from the
            // insertion. New names go to the end, which keeps the order of first mention.
            if (category == categories.end())
                category = categories.insert(category, {name, {}});
            category->Cards.push_back(card);
        }
    }
    // The other categories keep the order in which the cards came in.
    for (auto& category : categories)
        if (category.Name == "Continue" || category.Name == "CompletedByAuthor")
            SortByLaunchDate(category.Cards);
    return categories;
}

// What was opened last comes first. What has been read to its end, and then specials, come after all others.
void CategoryService::SortByLaunchDate(StoryCards& cards) const
{
    using Place = std::pair<int, qint64>;
    const auto placeOf = [this](const StoryCardData& card) -> Place {
        const auto launch = _catalogueMemory->GetLaunchData(card.StoryModel->id);
        // The largest key puts a story without launch data behind the launched ones of part 0, yet
        // ahead of parts 1 and 2.
        if (!launch)
            return {0, std::numeric_limits<qint64>::max()};
        const int part = GetProgressCategory(card) == "Finished" ? 1 : card.StoryModel->isSpecial ? 2 : 0;
        // Negated so that the later launch sorts first: times 1000 and 5000 become -1000 and
        // -5000, and 5000 leads.
        return {part, -launch->toMSecsSinceEpoch()};
    };
    // Several cards may share a place, as all without launch data do; a multimap keeps each of
    // them, in their former order.
    std::multimap<Place, std::shared_ptr<StoryCardData>> sorted;
    for (const auto& card : cards)
        sorted.emplace(placeOf(*card), card);
    std::ranges::copy(sorted | std::views::values, cards.begin());
}

} // namespace Code
