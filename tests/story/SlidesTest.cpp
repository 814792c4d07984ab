/*
 * Checks how the records of a chapter become slide models: defaults, broken data, links,
 * translations, preloading and cancelling. A test serves JSON under the chapter's address, has
 * slidesModels load it and then looks at the slides and at the list of logged errors. Russian is
 * the text that the other languages are laid over, and a translation may arrive after the slides
 * themselves, which is why tests wait for UntilTranslated before they read it. LateTranslation
 * swaps in requests that hold the English answer back, to play through what can happen in between.
 */
#include "story/model/SlideTextTables.h"
#include "tests/story/FakeContent.h"

using namespace Code;
using namespace testing;

namespace {

struct SlidesTest : ContentTest
{
    SlidesTest() { OpenStory(true); }
    // Makes story 1, to which the requests belong, the only known one. A test may call it again to
    // go on with the other kind of wardrobe.
    void OpenStory(bool isCompositeWardrobe)
    {
        const auto story = std::make_shared<StoryModel>();
        story->id = 1;
        story->isCompositeWardrobe = isCompositeWardrobe;
        stories.SetStoriesModels({story});
    }
    // Serves the records at the same address each time, so a test can load several chapters in a
    // row. The range starts at position first and ends before last; -1 means up to the end.
    std::shared_ptr<Slides> Load(const char* records, int first = 0, int last = -1, Progress progress = {},
        std::stop_token token = {}, bool withMedia = true)
    {
        Serve("Data/Slides/10?locale=ru", records);
        return Wait(slidesModels.GetSlidesModels(
            {1, 10, ContentDelivery::Server, "ru", token}, first, last, progress, withMedia));
    }
    // Ids in record order, 0 for those that aren't built.
    static std::vector<int> IdsOf(const Slides& slides)
    {
        std::vector<int> ids;
        for (const auto& slide : slides)
            ids.push_back(slide ? slide->id : 0);
        return ids;
    }
};

TEST_F(SlidesTest, WordsAndMissingKeysTakeTheirDefaults)
{
    // Slide 1 has proper words and half-filled objects. Slide 2 has the same words in the wrong
    // case, nulls, empty objects and numbers out of range.
    const auto slides = Load(R"([
        {"id": 1, "show_in_wardrobe": "clothes", "vignette": "medium", "hero_text_pos": 0, "unknown": [{}],
         "music_fading": {"primary": {"fade_in_duration_sec": 3}}, "audio_volume": {"music": 40, "sound": null},
         "is_effects_enabled": true, "effects": {"color_flash": {"color": "#FF000080"}, "gradient_fog": {}}},
        {"id": 2, "show_in_wardrobe": "Clothes", "vignette": "MEDIUM", "hero_text_pos": null, "plate": null,
         "effects": {"zoom": {}}, "slide_characters": [null], "childs": null,
         "backgrounds_zoom_points": [{}, {"strength": 0.5}],
         "choices": [{"slide": 1, "price": -5}], "items_choices": [{"slide": 1, "price": -5}]}])");
    const auto& first = *slides->at(0);
    EXPECT_EQ(first.showInWardrobe, ShowInWardrobeEnum::Costumes);
    EXPECT_EQ(first.vignette, EffectImpactLevel::Medium);
    // A 0 is a value of its own, whereas the null of slide 2 leaves the optional empty.
    EXPECT_EQ(first.replicaPlateHeight, 0);
    EXPECT_EQ(first.PrimaryMusicFadeSettings->FadeInDurationSec, 3);
    EXPECT_EQ(first.PrimaryMusicFadeSettings->FadeOutDurationSec, 1);
    EXPECT_FALSE(first.SecondaryMusicFadeSettings);
    // The sound has fade settings even though the record names none, unlike the secondary music,
    // which stays without.
    EXPECT_EQ(first.SoundFadeSettings->FadeInDurationSec, 1.5);
    EXPECT_EQ(first.AudioVolume->MusicPrimary, 40);
    EXPECT_EQ(first.AudioVolume->Sound, 100);
    // The colour is written with its alpha last: FF, 00, 00, 80 gives red 255 and alpha 128. Qt's
    // own reading of eight digits puts alpha first and would make an opaque dark blue of it.
    EXPECT_EQ(first.Effects->Flash->Color, QColor(255, 0, 0, 128));
    EXPECT_EQ(first.Effects->Gradient->Color, Qt::white);
    EXPECT_FALSE(first.Effects->Shake);
    EXPECT_TRUE(first.IsLastSlide());

    const auto& second = *slides->at(1);
    EXPECT_EQ(second.showInWardrobe, ShowInWardrobeEnum::None);
    EXPECT_EQ(second.vignette, EffectImpactLevel::None);
    EXPECT_FALSE(second.replicaPlateHeight);
    // Qt tells a null string from an empty one, and a null in the record must not come through as
    // a null string.
    EXPECT_FALSE(second.plate.isNull());
    EXPECT_FALSE(second.Effects->IsEnabled || second.Effects->Zoom);
    EXPECT_EQ(second.relationChanges.size(), 1);
    EXPECT_FALSE(second.AudioVolume);
    // Prices below zero are raised to 0, for answers and for things alike.
    EXPECT_EQ(second.choices.at(0).price, 0);
    EXPECT_EQ(second.items_choices.at(0).Price, 0);
    // The first point has no strength and the second has 0.5; both come out as 1.
    for (const auto& point : second.BackgroundsZoomPoints)
        EXPECT_EQ(point.Strength, 1) << "the picture fills the screen";
    // Exactly these two and no more: the unknown key, the nulls and the negative prices pass
    // without a word in the log.
    EXPECT_THAT(errors, ElementsAre(HasSubstr("slide 2, show_in_wardrobe: the word \"Clothes\""),
                            HasSubstr("slide 2, vignette: the word \"MEDIUM\"")));
}

TEST_F(SlidesTest, WhatIsMissingIsLoggedAndTheSlideStays)
{
    const auto slides = Load(R"([
        {"id": 1, "background": "/street", "music": "lost", "sound": "/door.mp3", "is_effects_enabled": true,
         "character": {"id": 7, "bodyParts": [{"layerName": "hairstyle", "options": {"id": 3, "sprite": "/hair"}},
             {"layerName": "costume"}, {"layerName": "hat", "options": {"sprites": [{"sprite": "", "z": 5}]}}]}},
        {"id": 2, "character": {"id": 7}}])");
    const auto& slide = *slides->at(0);
    Wait(NextFrame()); // nobody waits for sounds
    EXPECT_EQ(slide.Sound->Now->name, "/door.mp3");
    // The fake simply puts "local" before a path, hence "locallost" for the name without a slash.
    // The lost music is logged and yet stays among the files.
    EXPECT_THAT(slide.Files, UnorderedElementsAre("local/street", "local/hair", "locallost", "local/door.mp3"));
    const auto* hair = slide.character.GetImagesByLayerOrNull(CharacterLayerEnum::HairStyle);
    // The hair has no z of its own and gets 600. The unknown layer "hat" is logged and lands on
    // the body with its z of 5 and, since its sprite is empty, an empty path.
    EXPECT_THAT(*hair, ElementsAre(OrderedImagePath{"local/hair", 600}));
    EXPECT_THAT(
        *slide.character.GetImagesByLayerOrNull(CharacterLayerEnum::Body), ElementsAre(OrderedImagePath{{}, 5}));
    EXPECT_THAT(IdsOf(*slides), ElementsAre(1, 2));
    EXPECT_THAT(errors,
        ElementsAre(HasSubstr("the sound lost"), HasSubstr("the word \"hat\""),
            AllOf(HasSubstr("Chapter 10, slide 1"), HasSubstr("costume has no options")), HasSubstr("there are none")));
    // Without the composite wardrobe a character has one sprite, and even an empty one leaves the
    // character in place.
    OpenStory(false);
    EXPECT_EQ(Load(R"([{"id": 1, "character": {"id": 7, "sprite": ""}}])")->at(0)->character.id, 7);
}

TEST_F(SlidesTest, BrokenLinksAndRepeatedIdsAreLoggedAndTheRestCanBeRead)
{
    const auto slides = Load(R"([{"id": 1, "childs": [{"id": 99}, {"id": 2}]}, {"id": 2, "text": "first",
        "choices": [{"id": 5, "slide": 98}]}, {"id": 2, "text": "second"}])");
    // The first record with an id wins. The second one isn't built but keeps its place in the list
    // as a null.
    EXPECT_THAT(IdsOf(*slides), ElementsAre(1, 2, 0));
    EXPECT_EQ(slides->at(0)->childs.size(), 1);
    EXPECT_FALSE(slides->at(1)->IsLastSlide()) << "the way on is missing: that is no end";
    // Broken links share one entry for the chapter: slide 99 is named, and the answer that leads
    // to 98 is the "1 more".
    EXPECT_THAT(errors,
        ElementsAre(HasSubstr("slide 2, id: the id is repeated"),
            "[SlidesModelService] Chapter 10, slide 1, childs.id: leads to slide 99, which doesn't exist, and 1 more"));
    // An id of the wrong type makes the whole list unreadable, so the load throws instead of
    // skipping one slide. An empty answer gives null, not an empty list.
    EXPECT_THROW(Load(R"([{"id": 1}, {"id": [2]}])"), std::runtime_error);
    EXPECT_EQ(Load(""), nullptr);
}

TEST_F(SlidesTest, EveryTextOfTheListIsReadInBothLanguages)
{
    // The character and both kinds of choices are filled in so that their texts exist to be
    // visited. The answers lead back to slide 1, the only one there is.
    SlideDto record;
    record.id = 1;
    record.character = SlideCharacterDto{.id = 7};
    record.choices = {{.id = 5, .slide = 1}};
    record.items_choices = {{.id = 6, .slide = 1}};
    const auto nameIn = [](const QString& language, const auto& place) { return language + ' ' + place.TableName(); };
    for (const QString language : {"ru", "en"}) {
        // Each text becomes its language and the name of its table, such as "ru" and the name, so
        // a text that lands in the wrong place or stays in the wrong language shows up.
        SlideTextTables::ForEachText(record, [&](const auto& place, QString& text) { text = nameIn(language, place); });
        Serve("Data/Slides/10?locale=" + language, Json::Write(std::vector{record}));
        const auto slides =
            Wait(slidesModels.GetSlidesModels({1, 10, ContentDelivery::Server, language, {}}, 0, -1, {}, true));
        Wait(slidesModels.UntilTranslated({}));
        int count = 0;
        SlideTextTables::ForEachText(*slides->front(), [&](const auto& place, const QString& text) {
            EXPECT_EQ(text, nameIn(language, place));
            ++count;
        });
        // Without the count, a text that is never visited would go unnoticed.
        EXPECT_EQ(count, SlideTextTables::Names().size());
    }
}

TEST_F(SlidesTest, ATranslationOfAnOlderChapterBringsItsTextsAlone)
{
    Serve("Data/Slides/10?locale=ru", R"([{"id": 1, "text": "раз", "plate": "знак", "background": "/new",
        "character": {"id": 7, "name": "Аня"}, "choices": [{"id": 5, "text": "да", "price": 3, "slide": 2},
        {"id": 6, "text": "нет", "slide": 2}, {"text": "а", "slide": 2}, {"text": "б", "slide": 2}]},
        {"id": 2, "text": "два", "childs": [{"id": 3}]}, {"id": 3, "text": "три"}])");
    // The English list is in another order, lacks slide 3, has a slide 9 that is unknown in
    // Russian, and contradicts the Russian one in background, prices and links.
    Serve("Data/Slides/10?locale=en", R"([{"id": 2, "text": " "}, {"id": 1, "text": "one", "background": "/old",
        "character": {"id": 8}, "speaker_name": "Ann", "choices": [{"id": 4, "text": "gone", "slide": 9},
        {"id": 6, "text": "no", "price": 1, "slide": 9}, {"id": 5, "text": "yes", "slide": 9},
        {"text": "a"}, {"text": "b"}]}, {"id": 9, "text": "gone"}])");
    const auto slides = Wait(slidesModels.GetSlidesModels({1, 10, ContentDelivery::Server, "en", {}}, 0, -1, {}, true));
    Wait(slidesModels.UntilTranslated({}));
    EXPECT_THAT(IdsOf(*slides), ElementsAre(1, 2, 3));
    const auto& first = *slides->front();
    std::vector<QString> texts{first.character.name, first.plate};
    for (const auto& slide : *slides)
        texts.push_back(slide->text);
    // Answers find each other by id, so 5 and 6 get their texts although they are swapped and 4
    // has no partner. Those without an id are paired in their order.
    for (const auto& answer : first.choices) {
        texts.push_back(answer.text);
        EXPECT_EQ(answer.slide, 2);
    }
    // What the translation lacks stays Russian: the plate, slide 3, and slide 2, whose English
    // text is only a space.
    EXPECT_THAT(texts, ElementsAre("Ann", "знак", "one", "два", "три", "yes", "no", "a", "b"));
    EXPECT_EQ(first.choices[0].price, 3);
    EXPECT_THAT(first.Files, ElementsAre("local/new"));
}

// One language comes when the test says so.
struct LateTranslation : SlidesTest
{
    struct : FakeRequests
    {
        TaskSource<> isThere;
        // The address ends with the language, so only English requests wait for isThere; the
        // others are answered at once.
        Task<RequestResponse> SendWebRequest(RequestData request) override
        {
            if (request.Url.endsWith("en"))
                co_await Within(isThere.GetTask(), request.Source);
            co_return co_await FakeRequests::SendWebRequest(std::move(request));
        }
    } late;

    LateTranslation()
    {
        late.Answers["locale=ru"] = {{200, R"([{"id": 1, "text": "раз"}])"}};
        late.Answers["locale=en"] = {{200, R"([{"id": 1, "text": "one"}])"}};
        late.Answers["locale=tr"] = {{200, R"([{"id": 1, "text": "bir"}])"}};
        // Builds the service again on top of the requests that can be held back; from here on the
        // answers come from late.
        storiesDto.Construct(addresses, late);
    }
    // Hands back the task without waiting, so that a test can act while the load is under way. It
    // hides the Load of the base.
    Task<std::shared_ptr<Slides>> Load(const char* language, bool withMedia)
    {
        return slidesModels.GetSlidesModels({1, 10, ContentDelivery::Server, language, {}}, 0, -1, {}, withMedia);
    }
    // Lets all work come to rest before each step, so that what has become due is handled before
    // time moves on.
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; loop.Step(100ms))
            WaitUntilIdle();
    }
};

TEST_F(LateTranslation, ComesBehindTheReader)
{
    const auto slides = Wait(Load("en", true));
    // Returns although the English text is still held back: the wait for it has an end, and the
    // reader goes on in Russian. Later the text is put into the same slides.
    Wait(slidesModels.UntilTranslated({}));
    EXPECT_EQ(slides->front()->text, "раз");
    late.isThere.Finish();
    Pass(1s);
    EXPECT_EQ(slides->front()->text, "one");
}

TEST_F(LateTranslation, DoesNotUndoTheLanguageThatWasChosenMeanwhile)
{
    const auto slides = Wait(Load("en", true));
    // The reader switches to Turkish while English is still under way. The late answer must then
    // leave the slides alone.
    TakeTexts(*slides, *Wait(Load("tr", false)));
    late.isThere.Finish();
    Pass(1s);
    EXPECT_EQ(slides->front()->text, "bir");
}

TEST_F(LateTranslation, IsWaitedForByWhoeverReadsInAnotherLanguageMeanwhile)
{
    // Without media there is no falling back to Russian: the load stays open, here for a minute,
    // until the language is there.
    const auto slides = Load("en", false);
    Pass(60s);
    EXPECT_FALSE(slides.IsDone());
    late.isThere.Finish();
    EXPECT_EQ(Wait(slides)->front()->text, "one");
}

TEST_F(LateTranslation, HoldsNobodyUpWhenItCannotBeRead)
{
    // The same kind of broken id that makes a Russian load throw. In a translation it only costs
    // the translation, and it does so quickly.
    late.Answers["locale=es"] = {{200, R"([{"id": [1]}])"}};
    const auto asked = loop.RealTime();
    EXPECT_EQ(Wait(Load("es", true))->front()->text, "раз");
    Wait(slidesModels.UntilTranslated({}));
    EXPECT_LT(loop.RealTime() - asked, 3s);
}

TEST_F(SlidesTest, APreloadTakesWhatLiesAFewStepsAhead)
{
    const auto tree = R"([{"id": 1, "childs": [{"id": 6}, {"id": 7}, {"id": 99}]}, {"id": 2}, {"id": 3}, {"id": 4},
        {"id": 5}, {"id": 6, "childs": [{"id": 1}]}, {"id": 7}])";
    // Slides 6 and 7 come along because slide 1 leads to them; 4 and 5 lie outside the range and
    // stay unbuilt.
    EXPECT_THAT(IdsOf(*Load(tree, 0, 3)), ElementsAre(1, 2, 3, 0, 0, 6, 7));
    EXPECT_THAT(IdsOf(*Load(tree, 3)), ElementsAre(0, 0, 0, 4, 5, 6, 7));
    const auto records = *Json::Read<std::vector<SlideDto>>(QByteArray(tree));
    // What can be reached from slide 1 comes first, then the rest of the first three records. The
    // way back from 6 to 1 adds nothing twice, and the missing 99 is left out.
    EXPECT_THAT(slidesModels.GetPreloadSlidesIds(records, 3), ElementsAre(1, 6, 7, 2, 3));
    EXPECT_THAT(slidesModels.GetPreloadSlidesIds(records, -1), ElementsAre(1, 2, 3, 4, 5, 6, 7));
    EXPECT_EQ(slidesModels.GetPreloadSlidesIds(records, 500).size(), 7);
    // Every slide leads to the next two: there are more ways through it than anyone could walk.
    std::vector<SlideDto> ladder(200);
    for (int i = 0; i < 200; ++i) {
        ladder[i].id = i + 1;
        ladder[i].childs.resize(2);
        ladder[i].childs[0].id = i + 2;
        ladder[i].childs[1].id = i + 3;
    }
    // Slide 1 is the first of the 100, which leaves 99 steps of at most two slides: 1 + 99 × 2 =
    // 199, so slide 200 stays out.
    EXPECT_EQ(slidesModels.GetPreloadSlidesIds(ladder, 100).size(), 199);
    const auto line = R"([{"id": 1, "childs": [{"id": 2}]}, {"id": 2, "childs": [{"id": 3}]},
        {"id": 3, "childs": [{"id": 4}]}, {"id": 4}])";
    // Steps are counted from slide 1: two of them lead to 3. That 3 is itself in the range doesn't
    // bring 4 along.
    EXPECT_THAT(IdsOf(*Load(line, 0, 3)), ElementsAre(1, 2, 3, 0));
}

TEST_F(SlidesTest, OnlyCancellingEndsALoad)
{
    std::stop_source stop;
    Serve("Data/Slides/10?locale=ru", R"([{"id": 1, "background": "/a"}, {"id": 2, "background": "/b"}])");
    // The stop comes from inside the progress call, once more than 0.3 is done, and so falls into
    // the middle of the load. The result is null rather than half a chapter.
    const auto loading = slidesModels.GetSlidesModels(
        {1, 10, ContentDelivery::Server, "ru", stop.get_token()}, 0, -1,
        [&](float done) { done > 0.3F ? stop.request_stop() : false; }, true);
    EXPECT_EQ(Wait(loading), nullptr);
}

} // namespace
