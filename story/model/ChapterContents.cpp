/*
 * Searches for a reader's place with the slides that are known, asks for a chapter that the search
 * names as unknown, and searches again until nothing more is missing or can be had. AskFor and
 * FindRestart run this loop; AskOnce keeps two requests for one chapter from overlapping, and Ask
 * hands the answer to the chapters' storage, where the next round finds it. Slides from bundles
 * come in through LearnPublished instead. Those are remembered in _published, which Ask consults
 * and clears, so both sources have to keep it in step with what the storage has learned.
 */
#include "story/model/ChapterContents.h"

#include "content/bundles/PublishedChapter.h"
#include "content/bundles/StoryManifests.h"
#include "core/ILocalizationManager.h"
#include "save/ISlotsProgress.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/ReadSlides.h"

#include <algorithm>
#include <ranges>

namespace Code {

namespace {

struct SlideWay
{
    int id = 0, slide = 0; // answers name their target in `slide`, other ways in `id`
};
struct SlideWays
{
    int id = 0;
    std::vector<SlideWay> childs, choices, items_choices;
};
// The members are described under these very names, so the lists must be kept in step with the
// structs.
BOOST_DESCRIBE_STRUCT(SlideWay, (), (id, slide))
BOOST_DESCRIBE_STRUCT(SlideWays, (), (id, childs, choices, items_choices))

bool IsSame(const ReadingPlace& a, const ReadingPlace& b)
{
    // Compares what would be opened, not the model objects, as a search may return a copy. 0
    // stands for no next chapter.
    const auto contentOf = [](const ReadingPlace& place) { return place.Next ? place.Next->ContentId() : 0; };
    return contentOf(a) == contentOf(b) && a.IsAllRead == b.IsAllRead && a.IsBegun == b.IsBegun;
}

} // namespace

void ChapterContents::Construct(const AppSettingsConfig& settings, IAppServerService& server, IRequestService& requests,
    ChaptersModelsStorage& chapters, const ISlotsProgress& slotsService, const ILocalizationManager& localization,
    StoryManifests* manifests)
{
    _manifests = manifests;
    _content = {server, requests};
    _settings = &settings;
    _chapters = &chapters;
    _slotsService = &slotsService;
    _localization = &localization;
}

Task<bool> ChapterContents::LookAhead(StorySlot slot, std::stop_token stop)
{
    const auto chapters = _chapters->GetStoryChapters(slot.StoryId);
    // Taken before the wait: FindPlace may teach the storage new slides, and then its own answer
    // would have changed already.
    const auto offered = _chapters->FindPlace(slot);
    co_return chapters && !IsSame(offered, co_await FindPlace(*chapters, slot, nullptr, stop));
}

Task<bool> ChapterContents::SettleDoubt(StorySlot slot, std::stop_token stop)
{
    return _chapters->FindPlace(slot).IsInDoubt ? LookAhead(slot, std::move(stop)) : Finished(false);
}

ReadingPlace ChapterContents::FindKnownPlace(const Chapters& chapters, StorySlot slot) const
{
    // The search may say that the reader's chapter is elsewhere now. That is withdrawn when their
    // last note bears the id under which the chapter was opened: with a last note of 101 and a
    // chapter opened as 101, they are still in it, even if today's id is 205. Left is cleared
    // along with it, which LearnPublished relies on. Without notes the search's answer stands.
    auto place = FindReadingPlace(chapters, _chapters->Links(), *_slotsService, slot, *_settings);
    // Until the studio has published it under its new id, it is the very chapter in which they were.
    if (place.IsElsewhere) {
        const auto notes = _slotsService->GetChapterPlace(slot, place.Current->id).Notes;
        place.IsElsewhere = notes.empty() || notes.back().Id != _chapters->GetOpened(*place.Current).Id;
        if (!place.IsElsewhere)
            place.Left.reset();
    }
    return place;
}

Task<ReadingPlace> ChapterContents::FindPlace(
    Chapters chapters, StorySlot slot, Shared<ChapterModel> ReadingPlace::* opened, std::stop_token stop)
{
    // Captures copies, because the search is repeated after waits, when the caller's arguments may
    // be gone.
    return AskFor([=, this] { return FindKnownPlace(chapters, slot); }, opened, stop);
}

Task<ReadingPlace> ChapterContents::AskFor(
    std::function<ReadingPlace()> find, Shared<ChapterModel> ReadingPlace::* opened, std::stop_token stop)
{
    // Lives as long as this one search, so a later search tries a refused chapter again.
    std::set<int> refused;
    while (true) {
        auto place = find();
        const auto unknown =
            std::ranges::find_if(place.Unknown, [&](const auto& chapter) { return !refused.contains(chapter->id); });
        // Next isn't going to be opened when all is read, so its slides have to be asked for like
        // any other's.
        const bool isOpened = opened && place.*opened && !(opened == &ReadingPlace::Next && place.IsAllRead);
        // Copies of a chapter share one slides object, so comparing the pointers recognises the
        // opened chapter under any of its ids. The search stops there, even if further chapters
        // are unknown.
        if (unknown == place.Unknown.end() || (isOpened && (*unknown)->slides == (place.*opened)->slides))
            co_return place;
        co_await AskOnce(*unknown, refused, stop);
    }
}

Task<Shared<ChapterModel>> ChapterContents::FindRestart(
    StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop)
{
    const auto chapters = _chapters->GetStoryChapters(slot.StoryId);
    std::set<int> refused;
    // The list doesn't change, so this loop is left by returning from it. Without a list it is
    // skipped, and the chapter comes back as it was given.
    while (chapters) {
        Chapters unknown;
        // The qualifier is needed, as the method hides the free function of the same name. That
        // one fills `unknown`, which therefore starts empty in each round.
        const auto restart = Code::FindRestart(*chapters, *_slotsService, slot, chapter, unknown);
        std::erase_if(unknown, [&](const auto& one) { return refused.contains(one->id); });
        if (unknown.empty())
            co_return restart;
        co_await AskOnce(unknown.front(), refused, stop);
    }
    co_return chapter;
}

Task<Shared<ChapterModel>> ChapterContents::FindBeginning(
    StorySlot slot, Shared<ChapterModel> restart, std::stop_token stop)
{
    const auto chapters = _chapters->GetStoryChapters(slot.StoryId);
    if (!chapters)
        co_return restart;
    // With Next as the opened chapter, the search doesn't fetch the slides of the very chapter
    // that it returns.
    const auto place = co_await AskFor(
        [=, this] {
            return FindPlaceAfterRestart(*chapters, _chapters->Links(), *_slotsService, slot, *restart, *_settings);
        },
        &ReadingPlace::Next, stop);
    co_return place.Next;
}

Task<> ChapterContents::AskOnce(Shared<ChapterModel> chapter, std::set<int>& refused, std::stop_token stop)
{
    const auto name = QString::number(chapter->id);
    // Somebody else may be asking for this chapter already. Their answer fills the slides that all
    // copies share, so these are checked after the wait, and a second request is made only if they
    // are still unknown.
    co_await _underway.UntilEnded(name, stop);
    if (!*chapter->slides && !co_await _underway.Begin(name, Ask(chapter, stop)))
        refused.insert(chapter->id);
}

void ChapterContents::LearnOpened(const ChapterModel& chapter, SlideLinks slides)
{
    // Has to come first, as the next line moves the slides away.
    _chapters->NoteOpened(chapter, {chapter.ContentId(), slides});
    _chapters->Learn(chapter, std::move(slides));
}

Task<> ChapterContents::LearnFollowing(StorySlot slot, Shared<ChapterModel> chapter)
{
    // Thrown away afterwards: when the slides can't be had, they just stay unknown. The empty stop
    // token means that this request can't be called off.
    std::set<int> refused;
    if (const auto next = _chapters->GetFollowingOpenChapter(slot, *chapter))
        co_await AskOnce(next, refused, {});
}

void ChapterContents::LearnPublished(const ChapterModel& chapter, const ChapterBundlesData& published,
    const Chapters& chapters, StorySlot slot, SlideLinks slides)
{
    const auto ids = slides | std::views::keys;
    // Must precede FindKnownPlace, which compares the reader's last note with the id noted here.
    _chapters->NoteOpened(chapter, {published.ChapterId, slides});
    const auto place = FindKnownPlace(chapters, slot);
    const bool isRead = !place.Left && HasRead(slot, chapter, {ids.begin(), ids.end()});
    int end = place.IsReadOn ? place.ReadBefore : 0;
    if (place.IsReadOn && !place.Left && end == 0 &&
        place.Next->id == chapter.ContentId()) // the server has nothing of it any more
        end = _slotsService->GetLastSavedSlide(slot, chapter.id);
    const auto last = slides.find(end);
    const auto isThere = [&](int id) { return slides.contains(id); };
    // The reader is at the end when none of the ways from their slide leads to a published one.
    // With 1 leading to 2 and 2 to an absent 9, slide 2 is an end and slide 1 isn't. A slide
    // without ways is one, too.
    const bool isEnd = last != slides.end() && std::ranges::none_of(last->second, isThere);
    if (isEnd) {
        const int following = _slotsService->GetChapterPlace(slot, place.Current->id).NextChapterId;
        // The chapter that the save names as the next is gone from the story's list, so the last
        // slide gets this mark in place of its ways.
        if (following != 0 && !FindChapter(chapters, &ChapterModel::id, following))
            last->second = {LeadsToRest};
    }
    const bool isAllRead = isEnd || isRead;
    // Dropped before the decision below. Otherwise, when the server's slides go on counting, Ask
    // could still answer from an outdated entry.
    _published.erase(chapter.ContentId());
    if (!isAllRead && *chapter.slides)
        return;
    // What the studio has moved to another chapter is no part of this one, though it is read here until then.
    if (*chapter.slides)
        std::erase_if(slides, [&](const auto& one) {
            return !Has(chapter, one.first) &&
                   std::ranges::any_of(chapters, [&](const auto& other) { return Has(*other, one.first); });
        });
    // Copies the slides, so it has to stand before the line that moves them.
    _published[chapter.ContentId()] = {
        slot, published.FolderVersion, slides, std::make_shared<ChapterModel>(chapter), isAllRead};
    _chapters->Learn(chapter, std::move(slides));
}

// Whether a slot has finished the chapter with all these slides.
bool ChapterContents::HasRead(StorySlot slot, const ChapterModel& chapter, const std::set<int>& slides) const
{
    const auto notes = _slotsService->GetChapterPlace(slot, _slotsService->GetLastChapter(slot)).Notes;
    const auto note = std::ranges::find(notes, chapter.ContentId(), &ChapterNote::Id);
    // What was read beyond these slides doesn't matter, but one missing slide makes it false, as
    // does a missing note.
    return note != notes.end() && note->Read.In(slides) == slides;
}

bool ChapterContents::IsPublished(
    const StoryBundlesManifest& manifest, StorySlot slot, const ChapterModel& chapter) const
{
    return !FindPublished(manifest, chapter, _slotsService->IsChapterDone(slot, chapter.id)).empty();
}

// Asks for the Russian slides, as they were written: a translation may lack some.
Task<bool> ChapterContents::Ask(Shared<ChapterModel> chapter, std::stop_token stop)
{
    // A reader who has finished the published version needs nothing newer until there is a new
    // one. If version 7 was learned and the manifest still says 7, those slides are learned again
    // and the content server isn't asked; with 8 it is. A manifest that can't be had, or lacks the
    // chapter, counts as unchanged.
    if (const auto known = _published.find(chapter->ContentId()); known != _published.end() && known->second.IsAllRead)
    {
        // A copy, since _published may change during the wait and `known` would then be invalid.
        auto published = known->second;
        const auto manifest = co_await _manifests->LoadStoryBundlesManifest(published.Slot.StoryId, false, {}, stop);
        const auto* now = manifest ? FindChapter(*manifest, chapter->ContentId()) : nullptr;
        if (!now || now->FolderVersion == published.Version) {
            _chapters->Learn(*chapter, published.Slides);
            published.Chapter = chapter;
            _published[chapter->ContentId()] = std::move(published);
            co_return true;
        }
    }
    const auto records =
        co_await _content.GetSlidesQuietly<SlideWays>(chapter->ContentId(), _localization->RuLocaleCode(), stop);
    // Returns before anything is erased, so a failed request leaves the earlier knowledge in
    // place.
    if (!records)
        co_return false;
    SlideLinks slides;
    for (const auto& slide : *records) {
        // Creates the entry even for a slide without ways, as the keys are the chapter's list of
        // slides. A slide 1 with child 5 and an answer to 7 becomes 1: {5, 7}.
        auto& links = slides[slide.id];
        std::ranges::transform(slide.childs, std::back_inserter(links), &SlideWay::id);
        for (const auto& answers : {slide.choices, slide.items_choices})
            std::ranges::transform(answers, std::back_inserter(links), &SlideWay::slide);
    }
    // Done before AskWhetherMoved, which would otherwise find this chapter among the older ones
    // and ask for it again.
    _published.erase(chapter->ContentId());
    co_await AskWhetherMoved(slides, stop);
    _chapters->Learn(*chapter, std::move(slides));
    co_return true;
}

Task<> ChapterContents::AskWhetherMoved(const SlideLinks& slides, std::stop_token stop)
{
    const auto areNumbersShared = [this](StorySlot slot) {
        return _slotsService->GetChapterPlace(slot, _slotsService->GetLastChapter(slot)).AreNumbersShared;
    };
    // Collected first, because the requests below change _published while they run.
    std::vector<int> older;
    for (const auto& [id, published] : _published)
        if (!areNumbersShared(published.Slot) &&
            std::ranges::any_of(published.Slides, [&](const auto& one) { return slides.contains(one.first); }))
            older.push_back(id);
    for (const int id : older) {
        // Taken out before asking: Ask would otherwise answer from this entry, and the two
        // methods, which call each other, might never come to an end. It is empty when a nested
        // call has already taken it.
        auto published = _published.extract(id);
        if (published.empty())
            continue;
        const auto other = published.mapped().Chapter;
        co_await Ask(other, stop);
        // The other chapter still has some of these slides, so they weren't simply moved. Its
        // published slides are learned again and its entry goes back; otherwise what Ask has
        // learned stays.
        if (std::ranges::any_of(slides, [&](const auto& one) { return Has(*other, one.first); })) {
            _chapters->Learn(*other, published.mapped().Slides);
            _published.insert(std::move(published));
        }
    }
}

} // namespace Code
