/*
 * Builds the localized texts around outfits: section names, and lines that tell whose an outfit is
 * and from which story, season and chapter it comes. They are put together from the models and the
 * current locale at each call and not kept. Changed is sent when the locale or the stories change,
 * and whoever shows such a text then has to ask again.
 */
#include "outfits/ui/OutfitTexts.h"

#include "core/ILocalizationManager.h"
#include "outfits/OutfitShop.h"
#include "platform/Log.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/model/StoryName.h"

#include <QLocale>

namespace Code {

void OutfitTexts::Construct(StoriesModelsStorage& storiesModelsStorage, ChaptersModelsStorage& chaptersModelsStorage,
    ILocalizationManager& localizationManager)
{
    _storiesModelsStorage = &storiesModelsStorage;
    _chaptersModelsStorage = &chaptersModelsStorage;
    _localizationManager = &localizationManager;
}

void OutfitTexts::Initialize()
{
    _changes += _localizationManager->OnLocaleChanged.Subscribe([this](const QString&) { Changed(); });
    _changes += _storiesModelsStorage->ChangedData.Subscribe([this] { Changed(); });
}

QString OutfitTexts::Text(const char* key) const
{
    return _localizationManager->GetLocalizedValueWithoutAsync(key);
}

QString OutfitTexts::SectionName(int storyId) const
{
    return storyId == 0 ? Text("Store.SectionNew") : StoryName(storyId);
}

QString OutfitTexts::StoryName(int storyId) const
{
    if (const auto story = _storiesModelsStorage->GetStoryModelById(storyId))
        return Code::StoryName(*story, _localizationManager->CurrentLocaleCode());
    // An unknown story is logged and gives an empty name, which Origin leaves out of its line.
    Log::Error(QString("StoryModel for story with id %1 is null!").arg(storyId));
    return "";
}

QString OutfitTexts::Origin(const CharacterOutfitModel& outfit) const
{
    const auto chapter = SeasonAndChapter(outfit);
    const auto origin = Origin(outfit.CharacterName, outfit.StoryId);
    // Where the texts read so, this gives: Anna · "Roses", season 2, chapter 3. Without a known
    // chapter the comma goes, too.
    return chapter.isEmpty() ? origin : origin + ", " + chapter;
}

QString OutfitTexts::OriginOfAll(const OutfitEntry& entry) const
{
    QStringList people;
    // Each name is taken once, in the order of the outfits: Anna, Anna and Ben give two people.
    // The story is that of the first outfit.
    for (const auto& outfit : entry.Outfits)
        if (!people.contains(outfit->CharacterName))
            people << outfit->CharacterName;
    return Origin(people.join(' ' + Text("PreviewScreen.And") + ' '), entry.StoryId());
}

QString OutfitTexts::Origin(const QString& people, int storyId) const
{
    const auto name = StoryName(storyId);
    // An empty name isn't put into the pattern, or the quotation marks would stand there with
    // nothing between them.
    const auto story = name.isEmpty() ? name : Text("Quoted").replace("{0}", name);
    // The dot stands only between two parts that both exist; otherwise the one that isn't empty
    // stands alone.
    return people.isEmpty() || story.isEmpty() ? people + story : people + " · " + story;
}

QString OutfitTexts::SeasonAndChapter(const CharacterOutfitModel& outfit) const
{
    const auto chapters = _chaptersModelsStorage->GetStoryChapters(outfit.StoryId);
    // The story may have no chapters in the storage, and the outfit's chapter may not be among
    // them. Both cases give an empty text.
    const auto chapter = chapters ? FindChapter(*chapters, &ChapterModel::id, outfit.ChapterId) : nullptr;
    if (!chapter)
        return {};
    QStringList place; // a story may have no seasons
    if (chapter->season)
        place << Text("PreviousInfoWidget.Season").replace("{0}", QString::number(chapter->season->Order));
    // An order of 0 isn't shown as a number. With no season either, the result is empty and Origin
    // adds no comma.
    if (chapter->orderInSeason != 0)
        place << Text("PreviousInfoWidget.Chapter").replace("{0}", QString::number(chapter->orderInSeason));
    // It follows a comma, so it begins with a small letter.
    return QLocale(_localizationManager->CurrentLocaleCode()).toLower(place.join(", "));
}

} // namespace Code
