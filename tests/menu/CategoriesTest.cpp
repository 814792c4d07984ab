/*
 * Checks in which rows of the menu a story appears and in what order. The service is constructed
 * once with fakes for progress, launch dates and settings, and the tests fill these afterwards, so
 * each call of Rows reflects what they hold at that moment. Rows turns the categories into one
 * line of text, which lets a case state the names, the stories and their order together.
 */
#include "core/AppSettingsConfig.h"
#include "menu/categories/CategoryService.h"
#include "save/ICatalogueMemory.h"
#include "tests/story/FakeSlots.h"

#include <gmock/gmock.h>

using namespace testing;

namespace Code {

struct CategoriesTest : Test
{
    struct : FakeSlots
    {
        OrderedMap<int, OrderedMap<int, StoryProgressModel>> progress; // story → slot; slot 1 is active

        std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const override
        {
            // An unknown story gives an empty map, so a missing story and a missing slot both end
            // as no progress instead of an exception.
            const auto all = GetStoryProgressModels(slot.StoryId);
            return all.contains(slot.Index) ? std::optional(all.at(slot.Index)) : std::optional<StoryProgressModel>();
        }
        OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const override
        {
            return progress.contains(storyId) ? progress.at(storyId) : OrderedMap<int, StoryProgressModel>();
        }
    } slotsService;
    struct : ICatalogueMemory
    {
        std::map<int, int> launched; // story → day

        void SetLastViewStoryId(int) override {}
        std::optional<int> GetLastViewStoryId() const override { return {}; }
        void SetMenuTypeView(bool) override {}
        std::optional<bool> IsTilesStoryViews() const override { return {}; }
        void SetLaunchDate(int, QDateTime) override {}
        std::optional<QDateTime> GetLaunchData(int storyId) const override
        {
            // A story without an entry was never launched. The days are put into one and the same
            // month, since only their order matters.
            const auto day = launched.find(storyId);
            return day == launched.end() ? std::nullopt
                                         : std::optional(QDateTime(QDate(2026, 1, day->second), QTime(), Qt::UTC));
        }
    } userSettings;
    // Story 47 is the partner's one, and a case below uses this number.
    AppSettingsConfig settings{.PartnerStories = {47}};
    CategoryService service;
    StoryCards cards;

    CategoriesTest() { service.Construct(slotsService, userSettings, settings); }

    void Add(StoryModel story)
    {
        auto card = std::make_shared<StoryCardData>();
        card->StoryModel = std::make_shared<StoryModel>(std::move(story));
        // Slot 1 is the active one for each card, so Begin with another number makes progress
        // outside the active slot.
        card->Slot = {card->StoryModel->id, 1};
        cards.push_back(card);
    }
    // Indexing creates the story and the slot if they are missing, and the entry for chapter 1
    // makes the progress count as begun.
    void Begin(int story, int slot) { slotsService.progress[story][slot].Chapters[1] = {}; }
    // "Continue: 2 1, All: 1 2"
    std::string Rows()
    {
        QStringList rows;
        // A category without stories isn't expected among the rows, so a story that is shown
        // nowhere gives an empty text.
        for (const auto& category : service.GetCategories(cards)) {
            QStringList stories;
            for (const auto& card : category.Cards)
                stories << QString::number(card->StoryModel->id);
            rows << category.Name + ": " + stories.join(' ');
        }
        return rows.join(", ").toStdString();
    }
};

TEST_F(CategoriesTest, AStoryStandsWhereItsKindAndTheReaderPutIt)
{
    using enum StoryStatusEnum;
    struct Case
    {
        StoryModel story;
        int slot; // 0 for a story that was never opened
        bool isAllRead;
        const char* rows;
    };
    // Having read all moves a story to Finished only if its status is Finish; one in progress
    // stays in Continue. Progress outside the active slot keeps the New story in Continue (slot 4)
    // but not the finished one (slot 2). A special story stays out of All, and a disabled one is
    // nowhere, even if begun.
    const Case cases[] = {
        {{.id = 1, .isEnabled = true, .status = InProgress}, 0, false, "All: 1"},
        {{.id = 1, .isEnabled = true, .status = InProgress}, 1, true, "Continue: 1, All: 1"},
        {{.id = 1, .isEnabled = true, .status = New, .isFresh = true}, 4, false, "Continue: 1, All: 1, New: 1"},
        {{.id = 1, .isEnabled = true, .status = Finish}, 1, false, "Continue: 1, All: 1, CompletedByAuthor: 1"},
        {{.id = 1, .isEnabled = true, .status = Finish}, 1, true, "Finished: 1, All: 1, CompletedByAuthor: 1"},
        {{.id = 1, .isEnabled = true, .status = Finish}, 2, false, "All: 1, CompletedByAuthor: 1"},
        {{.id = 1, .isEnabled = true, .isSpecial = true, .status = Finish}, 0, false, "Specials: 1"},
        {{.id = 47, .isEnabled = true, .status = Soon}, 0, false, "All: 47, Partner: 47"},
        {{.id = 1, .isEnabled = false, .status = New}, 1, false, ""},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.rows);
        // The service and its fakes serve all cases, so what the last one left has to go first.
        cards.clear();
        slotsService.progress.clear();
        Add(one.story);
        if (one.slot)
            Begin(one.story.id, one.slot);
        if (one.isAllRead)
            cards.back()->StoryUserStatus = StoryUserStatusEnum::ReadNoFurther;
        EXPECT_EQ(Rows(), one.rows);
    }
}

TEST_F(CategoriesTest, WhatWasOpenedLastComesFirst)
{
    for (const int id : {1, 2, 3, 4}) {
        Add({.id = id, .isEnabled = true, .isSpecial = id == 4, .status = StoryStatusEnum::InProgress});
        Begin(id, 1);
    }
    // In Continue, 3 (day 7) precedes 1 (day 5), and 2 without a date follows them. Story 4 has
    // the latest day but is special, so it comes last there. The other rows keep the order of the
    // cards.
    userSettings.launched = {{1, 5}, {3, 7}, {4, 9}};
    EXPECT_EQ(Rows(), "Continue: 3 1 2 4, All: 1 2 3, Specials: 4");
}

} // namespace Code
