#pragma once

#include "menu/cards/CardPicture.h"
#include "save/StorySlot.h"
#include "story/model/ChapterPlaceText.h"
#include "story/model/StoryModel.h"

namespace Code {

// How far the player got with a story.
enum class StoryUserStatusEnum
{
    Progress = 0,         // there is a chapter to play
    ReadExistFurther = 1, // all read, more will come
    ReadNoFurther = 2,    // all read, to the end
    Soon = 3              // announced
};

// What the menu shows of a story, in the player's language. Made anew, never changed.
struct StoryCardData
{
    Shared<Code::StoryModel> StoryModel;
    StoryUserStatusEnum StoryUserStatus = StoryUserStatusEnum::Progress;
    QString StoryName;
    QString Description;
    std::vector<QString> MainTags;
    std::vector<QString> CardTags;
    std::shared_ptr<CardPicture> Banner = std::make_shared<CardPicture>();
    std::shared_ptr<CardPicture> BannerTitle = std::make_shared<CardPicture>();
    // The slot that was active when the card was made. All that follows is about this slot, and a tap on the card means
    // it.
    StorySlot Slot;
    Shared<ChapterModel> NextChapter;
    Shared<ChapterModel> CurrentChapter;
    int ChaptersTotal = 0;
    int ChapterOrder = 0; // the next chapter's, for the analytics
    QString NextChapterNameText;
    QString NextChapterSeasonAndChapterText;           // "Season 1, chapter 3"
    QString NextChapterSeasonAndChapterProgressText;   // "Season 1, chapter 3 (3 of 12)"
    OrderedMap<int, QString> SeasonAndChapterAllSlots; // the same by slot
};

using StoryCards = std::vector<std::shared_ptr<StoryCardData>>;

} // namespace Code
