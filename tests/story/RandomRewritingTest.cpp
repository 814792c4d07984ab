#include "story/gameplay/StoryTranslation.h"
#include "tests/story/RewrittenStories.h"

#include <random>
#include <ranges>

using namespace Code;
using namespace testing;

namespace {

// The studio changes anything between two readings, and the reader may go on on the other device.
struct RandomRewriting : RewrittenStoriesTest, WithParamInterface<ContentDelivery>
{
    RandomRewriting() { delivery = GetParam(); }

    // An outfit that the shop sells, and its dress.
    static constexpr int Outfit = 1, OutfitDress = 11303;

    // Of their own: a seed plays the same story, whoever translates or publishes it.
    std::mt19937 dice, languages, publishers;
    bool isInParts = false; // published, and not always soon
    int lastName = 0;
    std::map<int, int> since;  // the points of slides, by the round in which they came out
    std::set<int> waiting;     // those of slides that didn't yet
    std::map<int, int> points; // by the ids that their slides have had
    std::set<int> missed;      // where there was nothing to take
    int round = 0;
    int begun = 0;                         // the round in which the reader has begun the chapter
    std::map<int, int> begunIn;            // the same of each chapter that they have opened
    std::vector<Studio::Chapter> takenOut; // some are put back
    int amid = 0;                          // the chapter that is being read
    int reached = 0;                       // the point of the slide on which its reader stands
    std::set<int> interrupted;             // those that were, when they were taken out
    // Points that are theirs for good, by chapters in the order in which they were read.
    std::vector<std::pair<int, std::set<int>>> finished;
    std::set<int> bought;
    std::map<int, int> prices;  // of dresses, by the ids that they have had
    std::set<int> ownDresses;   // paid for, by themselves or with the outfit
    std::optional<int> outfit;  // owned under that id
    int worn = 0;               // 0: what they wore before the story began anew
    int restart = 0;            // the number of the chapter that nobody heard of being begun anew
    std::map<int, int> origins; // of chapters: the ids that they began with, by those that they have had
    // The slides of finished chapters, by the ids that they had then, with the chapter's place among these.
    std::map<int, size_t> known;
    std::set<int> again;      // points of slides that nobody could know again
    std::set<int> seen;       // points of slides that were on show
    std::set<int> joined;     // those to which another chapter was added: its readers may never have seen them
    std::map<int, int> saves; // of finished chapters, by the ids that these had then
    int lastEnded = 0, next = 0;
    std::set<int> paid;            // slides that a chapter had when its cup was paid, by the ids that they had then
    int cups = 0;                  // that were paid
    bool isCupNew = false;         // one for what is being read
    bool isCatalogueNew = false;   // since the last chapter was opened
    bool isLeftOpen = false;       // what is being read: the studio has written anew since
    bool areNumbersShared = false; // by the slides of different chapters
    std::map<const Device*, int> opened{}; // the chapter that is open there, by the id that it had then
    std::ostringstream diary;

    // By which a reader can know a slide again.
    int Know(int chapterId, int slide) const { return areNumbersShared ? 1000 * chapterId + slide : slide; }
    int Know(int slide) const { return Know(opened.at(device), slide); }
    bool IsKnown(const Studio::Chapter& chapter, const Studio::Slide& slide) const
    {
        return known.contains(Know(chapter.id, studio->NumberOf(chapter, slide.id)));
    }
    void Publish()
    {
        studio->Publish();
        for (const auto& chapter : studio->chapters)
            for (const auto& slide : chapter.slides)
                points[Know(chapter.id, studio->NumberOf(chapter, slide.id))] = slide.point;
    }

    // What is read in this round comes without the slides that are still waiting.
    void NoteWaiting()
    {
        for (const auto& chapter : studio->chapters)
            if (!bundles->Waiting().contains(QString("Slides/%1").arg(chapter.id)))
                for (const auto& slide : chapter.slides)
                    waiting.erase(slide.point);
        for (const int point : waiting)
            since[point] = round;
    }

    StudioBundles::Part ChooseToPublish(StudioBundles::Tables written) override
    {
        if (!isInParts)
            return {std::move(written)};
        const auto isOfMenu = [](const QString& table) { return !table.contains('/') || table.startsWith("Stories"); };
        const int part = int(publishers() % 6);
        diary << "\n  publishes "
              << std::array{"all", "nothing", "the story", "the menu", "some", "texts"}[size_t(part)];
        std::erase_if(written, [&](const QString& table) {
            return part == 1 || (part == 2 && isOfMenu(table)) || (part == 3 && !isOfMenu(table)) ||
                   (part == 4 && publishers() % 2);
        });
        return {std::move(written), part == 5};
    }

    int Roll(int sides) { return int(dice() % unsigned(sides)); }
    template <class T>
    T& Any(std::vector<T>& list)
    {
        return list[size_t(Roll(int(list.size())))];
    }

    Studio::Slide Write()
    {
        Studio::Slide slide{.point = 1000 + ++lastName, .id = 1000 + lastName};
        since[slide.point] = round;
        waiting.insert(slide.point);
        points[slide.id] = slide.point;
        switch (Roll(6)) {
        case 0:
            slide.answers = 1 + Roll(2);
            slide.currency = Roll(3) ? 1 : 7;
            slide.detour = Roll(2) ? 1000 + ++lastName : 0;
            break;
        case 1: slide.things = {1901, 1902}; break;
        case 2: slide.dresses = {11304, std::array{11305, 11307, OutfitDress}[size_t(Roll(3))]};
        }
        return slide;
    }
    Studio::Chapter WriteChapter(int order)
    {
        Studio::Chapter chapter{.id = 1000 + ++lastName, .order = order, .isOpen = true, .slides = {}};
        origins[chapter.id] = chapter.id;
        for (int i = 2 + Roll(6); i > 0; --i)
            chapter.slides.push_back(Write());
        return chapter;
    }
    void Rewrite()
    {
        auto& chapters = studio->chapters;
        auto& chapter = Any(chapters);
        auto& slides = chapter.slides;
        if (slides.empty())
            slides = WriteChapter(0).slides;
        const auto place = slides.begin() + Roll(int(slides.size()));
        const auto makeRoom = [&](int order) {
            for (auto& one : chapters)
                one.order += one.order >= order;
        };
        const int kind = std::min(17, Roll(22));
        isCatalogueNew |= kind == 16;
        diary << "\n  "
              << std::array{"renames slide", "withdraws slide", "adds to slide", "withdraws answers of",
                     "renames chapter", "closes or opens chapter", "withdraws chapter",
                     "withdraws and renumbers chapter", "adds a chapter", "swaps chapter", "inserts a chapter before",
                     "splits before", "empties chapter", "renames chapter and slide", "joins the next chapter to",
                     "withdraws, and closes the next of", "changes the catalogue", "puts one back beside"}[size_t(kind)]
              << ' ' << place->id << " in " << chapter.id;
        if (kind < 16 && kind != 5 && kind != 6 && kind != 7 && kind != 9 && kind != 10)
            interrupted.erase(chapter.id); // it isn't the same any more
        switch (kind) {
        case 0:
            place->id = 1000 + ++lastName;
            points[place->id] = place->point;
            break;
        case 1:
            if (slides.size() > 1)
                slides.erase(place);
            break;
        case 2: {
            const auto added = slides.insert(place, Write());
            if (joined.contains(std::next(added)->point))
                joined.insert(added->point);
            break;
        }
        case 3: place->answers = std::min(place->answers, 1); break;
        case 4:
            origins[1000 + ++lastName] = origins[chapter.id];
            chapter.id = 1000 + lastName;
            break;
        case 5: chapter.isOpen = !chapter.isOpen; break;
        case 6:
        case 7: {
            if (chapters.size() == 1)
                break;
            const int order = chapter.order;
            for (const auto& one : chapters)
                if (one.order == order) {
                    takenOut.push_back(one);
                    if (one.id == amid && std::ranges::count(one.slides, reached, &Studio::Slide::point) > 0)
                        interrupted.insert(one.id);
                }
            std::erase_if(chapters, [=](const auto& one) { return one.order == order; });
            for (auto& one : chapters)
                if (kind == 7 && one.order > order)
                    --one.order;
            break;
        }
        case 8:
            chapters.push_back(WriteChapter(chapters.back().order + 1));
            chapters.back().isOpen = Roll(2) == 0; // else it comes out later
            break;
        case 9: {
            auto& other = Any(chapters);
            diary << " and " << other.id;
            std::swap(chapter.order, other.order);
            std::ranges::sort(chapters, {}, &Studio::Chapter::order);
            break;
        }
        case 10:
            makeRoom(chapter.order);
            chapters.insert(chapters.begin() + (&chapter - chapters.data()), WriteChapter(chapter.order - 1));
            break;
        case 11: {
            auto half = WriteChapter(chapter.order + 1);
            half.slides.assign(place, slides.end());
            slides.erase(place, slides.end());
            if (slides.empty())
                slides.push_back(Write());
            if (Roll(3) == 0)
                std::swap(chapter.id, half.id);
            makeRoom(half.order);
            chapters.insert(chapters.begin() + (&chapter - chapters.data()) + 1, half);
            break;
        }
        case 12: slides.clear(); break;
        case 13:
            place->id = 1000 + ++lastName;
            points[place->id] = place->point;
            origins[1000 + ++lastName] = origins[chapter.id];
            chapter.id = 1000 + lastName;
            break;
        case 14:
        case 15: {
            const auto next =
                std::ranges::find_if(chapters, [&](const auto& one) { return one.order > chapter.order; });
            if (next == chapters.end())
                break;
            const int order = next->order;
            if (kind == 14) {
                for (const auto& slide : slides)
                    joined.insert(slide.point);
                again.insert(slides.back().point); // with it the chapter has ended, and now it may ask something
                std::ranges::copy(next->slides, std::back_inserter(slides));
            } else {
                std::swap(chapter, *next);
                chapter.isOpen = false;
            }
            chapters.erase(next);
            for (auto& one : chapters)
                one.order -= one.order > order || (kind == 15 && one.order == order);
            break;
        }
        case 17: {
            if (takenOut.empty())
                break;
            const auto back = takenOut.begin() + Roll(int(takenOut.size()));
            diary << ": " << back->id;
            if (std::ranges::find(chapters, back->order, &Studio::Chapter::order) != chapters.end())
                makeRoom(back->order);
            chapters.push_back(*back);
            takenOut.erase(back);
            std::ranges::sort(chapters, {}, &Studio::Chapter::order);
            break;
        }
        default: ChangeCatalogue();
        }
    }
    void Tell()
    {
        for (const auto& chapter : studio->chapters) {
            diary << "\n    " << chapter.order << (chapter.isOpen ? ". " : ". closed ") << chapter.id << ':';
            for (const auto& slide : chapter.slides)
                diary << ' ' << slide.id;
        }
    }
    // Things, clothes, the default dress and hair among them, and the outfit.
    void ChangeCatalogue()
    {
        std::vector ids{1901, 1902, 11301, 11304, OutfitDress, 11305, 11307, 11601, Outfit};
        const int id = Any(ids);
        const int kind = Roll(3);
        diary << ": " << std::array{"withdraws or returns ", "closes or opens ", "renames "}[size_t(kind)] << id;
        if (kind == 2) {
            const int name = 20000 + ++lastName;
            if (const auto price = prices.find(studio->NameOf(id)); price != prices.end())
                prices[name] = price->second;
            studio->names[id] = name;
        } else if (auto& changed = kind == 0 ? studio->withdrawn : studio->closed; !changed.erase(id)) {
            changed.insert(id);
        }
    }
    void BuyOutfit()
    {
        if (outfit || studio->withdrawn.contains(Outfit))
            return;
        outfit = studio->NameOf(Outfit);
        ownDresses.insert(studio->NameOf(OutfitDress));
        server->Control(QString("outfit %1").arg(*outfit));
        diary << ", buys the outfit";
    }
    // The server sells nothing that the studio has withdrawn, nor under a chapter's old id.
    bool IsOutdated() const { return isLeftOpen || !IsAllPublished(); }
    bool IsPaidFor(int dress) const
    {
        const bool isInOutfit = dress == studio->NameOf(OutfitDress) && outfit == studio->NameOf(Outfit) &&
                                !studio->withdrawn.contains(Outfit);
        return isInOutfit || ownDresses.contains(dress);
    }
    // Each slide has been written with a gift.
    void Dress(int answer) override
    {
        auto& panel = *device->game->Wardrobe().CurrentWardrobePanel();
        const auto show = [&](int index) {
            while (panel.Piece().Index != index)
                panel.GoToNextItem();
        };
        std::vector<WardrobePiece> pieces;
        for (int i = 0; i < panel.Piece().Count; ++i) {
            show(i);
            pieces.push_back(panel.Piece());
            if (IsPaidFor(pieces.back().Model->Id) && !IsOutdated())
                EXPECT_EQ(pieces.back().Offer, WardrobeOffer::Wear) << pieces.back().Model->Id << " is paid for";
        }
        EXPECT_THAT(pieces, Contains(Field(&WardrobePiece::Offer, WardrobeOffer::Wear))) << "only who pays can go on";
        std::erase_if(pieces, [this](const auto& one) {
            return one.Offer != WardrobeOffer::Wear && (IsOutdated() || one.Offer != WardrobeOffer::Buy);
        });
        if (pieces.empty())
            return;
        const auto& taken = pieces[size_t(answer) % pieces.size()];
        show(taken.Index);
        if (languages() % 4 == 0)
            ASSERT_NO_FATAL_FAILURE(ChangeLanguage());
        Finish(panel.Confirm());
        EXPECT_EQ(WornDress(), taken.Model->Id);
        if (taken.Offer == WardrobeOffer::Buy)
            ownDresses.insert(taken.Model->Id);
    }

    void Check()
    {
        const auto earned = Earned();
        for (const auto& [point, times] : earned)
            if (since.contains(point) && !again.contains(point))
                ASSERT_EQ(times, 1) << "slide " << point;
        for (const auto& [_, brought] : finished)
            for (const int point : brought)
                ASSERT_TRUE(earned.contains(point)) << "what slide " << point << " had brought is lost";
    }
    // False at the chapter's end.
    bool Step()
    {
        auto& chapter = device->game->Chapter();
        const auto slide = chapter.Slide();
        const int point = points[Know(slide.id)];
        seen.insert(point);
        if (IsFinished({.point = point}) && !known.contains(Know(slide.id))) // nobody knows it by its new id
            again.insert(point);
        const int answer = Roll(3) * !IsOutdated();
        diary << ' ' << slide.id << std::array{"", "b", "c"}[size_t(answer)];
        if (slide.relationChanges.empty())
            missed.insert(point);
        const auto choices = chapter.GetChoices();
        const auto paid = [&](int id, int price, StoryCurrencyPanel::CurrencyType currency) {
            if (price > 0 && currency == StoryCurrencyPanel::CurrencyType::Donut)
                bought.insert(id);
        };
        if (!choices.empty()) {
            const auto& taken = choices[size_t(answer) % choices.size()];
            paid(taken.id, taken.price.value_or(0), taken.currencyType);
        } else if (const auto things = GetThings(); !things.empty()) {
            EXPECT_TRUE(std::ranges::any_of(things, [&](const auto& one) {
                return bought.contains(-one.Id) || one.Price <= Get<ICurrencyService>().hardCurrencyProperty();
            })) << "nobody can go on";
            const auto& taken = things[size_t(answer) % things.size()];
            if (IsOutdated() && taken.Price > 0)
                return true; // nobody can go on
            paid(-taken.Id, taken.Price, taken.CurrencyType);
        }
        return Read(answer);
    }
    bool IsFinished(const Studio::Slide& slide) const
    {
        return std::ranges::any_of(
            finished | std::views::values, [&](const auto& brought) { return brought.contains(slide.point); });
    }
    // What was split off a finished chapter and has hardly a slide left that was read with it is a new one.
    void NoteUnknown()
    {
        const auto chapter = std::ranges::find(
            studio->chapters, device->game->Story().currentChapter->ContentId(), &Studio::Chapter::id);
        if (chapter == studio->chapters.end())
            return;
        const auto& slides = *device->game->Story().slides; // with the detours
        const auto isKnown = [&](const auto& slide) { return known.contains(Know(slide->id)); };
        if (2 * std::ranges::count_if(slides, isKnown) < std::ssize(slides))
            for (const auto& slide : chapter->slides)
                if (IsFinished(slide))
                    again.insert(slide.point);
    }
    void EndChapter()
    {
        const auto earned = Earned();
        for (const auto& slide : *device->game->Story().slides)
            known.try_emplace(Know(slide->id), finished.size());
        for (const auto& slide : *device->game->Story().slides)
            if (const int point = points[Know(slide->id)];
                since[point] < begun && !missed.contains(point) && !joined.contains(point))
                ASSERT_TRUE(earned.contains(point)) << "slide " << slide->id << " has brought nothing";
        const auto& chapter = *device->game->Story().currentChapter;
        auto& brought = finished.emplace_back(chapter.id, std::set<int>()).second;
        for (const auto& [point, _] : earned)
            brought.insert(point);
        lastEnded = chapter.ContentId();
        interrupted.erase(lastEnded);
        saves[lastEnded] = chapter.id;
        const auto following = std::ranges::find_if(studio->chapters, [&](const auto& one) {
            return one.order > chapter.order &&
                   std::ranges::none_of(one.slides, [&](auto& slide) { return IsFinished(slide); }) &&
                   !Get<ISlotsService>().HasRegisteredChapter({Studio::Story, 1}, one.id);
        });
        next = following == studio->chapters.end() ? 0 : following->id;
    }
    // Where both have new ids, or the next has one and lies before them now, nobody can tell any more what came next.
    // Nor does anybody wait for one that is closed there.
    void CheckNothingIsSkipped()
    {
        const auto find = [&](int id) { return std::ranges::find(studio->chapters, id, &Studio::Chapter::id); };
        const auto following =
            std::ranges::find(studio->chapters, origins[next], [&](const auto& one) { return origins[one.id]; });
        if (next == 0 || following == studio->chapters.end() || following->slides.empty() || !IsAllPublished())
            return;
        if (!isCupNew) // the rest of what was paid comes first
            return;
        const int named = Get<ISlotsService>().GetChapterPlace({Studio::Story, 1}, finished.back().first).NextChapterId;
        if (IsFinished(following->slides.back())) // that lies there now, and what comes behind it is next
            return;
        const bool isRenamed = find(named) == studio->chapters.end();
        const auto own = find(lastEnded);
        if ((isRenamed || !following->isOpen) && (own == studio->chapters.end() || following->order < own->order))
            return;
        ASSERT_LE(device->game->Story().currentChapter->order, following->order) << "a chapter was skipped";
    }
    // Who has paid for a chapter that was gone for a while reads it to its end before they pay for another one.
    void CheckNothingPaidIsLost()
    {
        for (const auto& chapter : studio->chapters)
            if (isCupNew && chapter.isOpen && !chapter.slides.empty() && IsAllPublished())
                ASSERT_FALSE(interrupted.contains(chapter.id)) << "the rest of " << chapter.id << " was paid for";
    }
    bool IsSeen(const Studio::Chapter& chapter) const
    {
        return std::ranges::any_of(chapter.slides, [this](const auto& slide) { return seen.contains(slide.point); });
    }
    // Where one of them isn't out, all behind it may wait for that. Whoever has finished a chapter isn't sold it again
    // because the studio has written it anew, nor what it has put before it.
    void CheckAllIsRead()
    {
        const auto& chapters = studio->chapters;
        if (!std::ranges::all_of(chapters, [](const auto& one) { return one.isOpen && !one.slides.empty(); }) ||
            !IsAllPublished())
            return;
        const auto& last = *std::ranges::max_element(chapters, {}, &Studio::Chapter::order);
        const StorySlot slot{Studio::Story, 1};
        const auto& slots_ = Get<ISlotsService>();
        const int number = slots_.GetChapterNumber(slot, slots_.GetLastChapter(slot));
        // Parts of a finished chapter count as read.
        const auto isKnown = [&](const auto& slide) { return IsKnown(last, slide); };
        ASSERT_TRUE(last.order < number || IsSeen(last) || slots_.IsChapterDone(slot, saves[last.id]) ||
                    std::ranges::any_of(last.slides, isKnown))
            << "there is something to read";
    }
    void CheckIsOut(int contentId)
    {
        const auto chapter = std::ranges::find(studio->chapters, contentId, &Studio::Chapter::id);
        ASSERT_TRUE(!IsAllPublished() || chapter == studio->chapters.end() || chapter->isOpen || IsSeen(*chapter) ||
                    Get<ISlotsService>().HasRegisteredChapter({Studio::Story, 1}, contentId))
            << "it isn't out yet";
    }
    void BeginAnew(bool isUnheard)
    {
        const StorySlot slot{Studio::Story, 1};
        auto& slots_ = Get<ISlotsService>();
        for (auto& one : devices)
            one.isAmid = false;
        device->isAtEnd = false;
        Pass(SaveLanes::TimeUntilSafe); // nothing else is on its way
        Finish(device->game->FetchCatalogue());
        Finish(slots_.PrepareSlot(slot));
        Finish(slots_.AddRelationProgressAsync({slot}, {}));
        const auto reached = Get<ChaptersModelsStorage>().GetReachedChapters(slot);
        if (slots_.GetLastChapter(slot) == 0 || reached.empty())
            return;
        const auto& chapter = reached[size_t(Roll(int(reached.size())))];
        diary << ", begins anew from " << chapter->id;
        if (isUnheard) {
            diary << ", and hears nothing of it";
            server->Control("fault user/reset_chapter late lasts 30");
            const auto isAsked = [&, before = server->Requests().size()] {
                return std::ranges::any_of(server->Requests() | std::views::drop(before),
                    [](const auto& request) { return request.path.contains("reset_chapter"); });
            };
            Forget(Get<IResetProgressService>().ResetProgressToChapter(slot, chapter));
            for (int i = 0; i < 40 && !isAsked(); ++i)
                Pass(500ms);
            Pass(1s);
        } else {
            BeginAnewFrom(slot, chapter);
        }
        restart = isUnheard ? chapter->order : 0;
        if (isUnheard) {
            device->game.reset();
            server->Control("faults off");
            Start();
        }
        std::erase_if(
            finished, [&](const auto& one) { return !Get<ISlotsService>().HasRegisteredChapter(slot, one.first); });
        std::erase_if(known, [this](const auto& one) { return one.second >= finished.size(); });
        begun = round;
        worn = next = amid = 0;
        interrupted.clear();
        paid.clear();
    }
    // What was a part of a chapter when its cup was paid costs none, wherever it stands now.
    void CheckCup()
    {
        const int cost = Spent().first - std::exchange(cups, Spent().first);
        isCupNew = cost != 0;
        if (!isCupNew)
            return;
        const auto& slides = *device->game->Story().slides;
        const auto known =
            std::ranges::count_if(slides, [&](const auto& slide) { return paid.contains(Know(slide->id)); });
        ASSERT_EQ(cost, 1);
        ASSERT_TRUE(known == 0 || 2 * known < std::ssize(slides)) << "it was paid for already";
        for (const auto& slide : slides)
            paid.insert(Know(slide->id));
    }
    // All that was written is there in each language, with its translation as far as there is one.
    void CheckLanguage()
    {
        if (!IsAllPublished())
            return;
        const auto& story = device->game->Story();
        const bool isInEnglish = Get<ILocalizationManager>().CurrentLocaleCode() == "en";
        const auto check = [=](const QString& text, bool isTranslated) {
            ASSERT_EQ(text.startsWith("Translated"), isInEnglish && isTranslated) << text.toStdString();
        };
        for (const auto& slide : *story.slides)
            check(TextOf(*slide), studio->IsTranslated(story.currentChapter->ContentId(), slide->id));
        const auto things = ListOf(story.ItemsModels);
        ASSERT_EQ(things.size(), studio->CountThings());
        for (const auto& thing : things)
            check(thing->Name, studio->IsNamed(thing->Id));
    }
    // They may read on, or think better of it, before the translation has come.
    void ChangeLanguage()
    {
        const bool isInEnglish = Get<ILocalizationManager>().CurrentLocaleCode() == "en";
        const bool isPatient = languages() % 3 != 0;
        diary << (isInEnglish ? " (in Russian" : " (in English") << (isPatient ? ")" : ", later)");
        ReadIn(isInEnglish ? "ru" : "en");
        const auto translating = Get<StoryTranslation>().Translate();
        if (!isPatient)
            return Forget(translating);
        Finish(translating);
        if (!isLeftOpen)
            CheckLanguage();
    }
    void ReadOn(int steps)
    {
        ASSERT_NO_FATAL_FAILURE(CheckLanguage());
        // With nothing new the last chapter opens again, and nothing counts there.
        const bool isAgain =
            Get<ISlotsService>().IsChapterDone({Studio::Story, 1}, device->game->Story().currentChapterId);
        const auto& chapter = *device->game->Story().currentChapter;
        opened[device] = chapter.ContentId();
        diary << ", reads " << chapter.ContentId() << " as number " << chapter.order << ':';
        ASSERT_NO_FATAL_FAILURE(CheckCup());
        ASSERT_NO_FATAL_FAILURE(isAgain ? CheckAllIsRead() : CheckIsOut(chapter.ContentId()));
        seen.insert(points[Know(Slide())]);
        if (const auto before = begunIn.find(origins[chapter.ContentId()]); before != begunIn.end())
            begun = before->second;
        if (Slide() == device->game->Story().slides->front()->id) {
            begun = steps > 0 ? round : begun;
            if (!isAgain)
                NoteUnknown();
        }
        ASSERT_NO_FATAL_FAILURE(Check());
        begunIn[origins[chapter.ContentId()]] = begun;
        if (!isAgain) {
            ASSERT_NO_FATAL_FAILURE(CheckNothingIsSkipped());
            ASSERT_NO_FATAL_FAILURE(CheckNothingPaidIsLost());
        }
        if (worn != 0)
            ASSERT_EQ(WornDress(), worn) << "the dress isn't on any more";
        if (!isAgain)
            next = 0;
        isCatalogueNew = false;
        for (auto& one : devices)
            one.isAmid = false;
        GoOn(steps, isAgain);
    }
    void GoOn(int steps, bool isAgain)
    {
        bool goesOn = true;
        while (steps-- > 0 && goesOn && !HasFailure()) {
            goesOn = Step();
            ASSERT_NO_FATAL_FAILURE(Check());
            if (goesOn && languages() % 6 == 0)
                ASSERT_NO_FATAL_FAILURE(ChangeLanguage());
        }
        // Only that chapter begins in what they wore before a restart that nobody heard of, however much is read of
        // earlier ones until then. None does that is read on in the place of another.
        const auto& chapter = *device->game->Story().currentChapter;
        if (worn != 0 || (!isAgain && chapter.newId == 0 && chapter.order >= restart))
            worn = WornDress();
        device->isAmid = goesOn && !isAgain;
        if (!isAgain) {
            amid = goesOn ? device->game->Story().currentChapter->ContentId() : 0;
            reached = points[Know(Slide())];
        }
        device->isAtEnd = !goesOn;
        if (!goesOn && !isAgain)
            EndChapter();
    }
    void CheckMoney()
    {
        const auto [coffee, donuts] = Spent();
        ASSERT_EQ(coffee, cups) << "nobody pays for what doesn't open";
        auto& purchases = Get<IInGamePurchasesService>();
        Finish(purchases.FetchPurchases());
        int paid = int(bought.size()) * Studio::Price;
        for (const auto& [dress, price] : prices)
            paid += purchases.IsCostumesPurchased(Studio::Story, dress) ? price : 0;
        ASSERT_EQ(donuts, paid) << "each answer, thing and dress is paid for once";
    }

    void Play(int seed)
    {
        dice.seed(unsigned(seed));
        languages.seed(unsigned(seed));
        publishers.seed(unsigned(seed));
        isInParts = false;
        areNumbersShared = seed % 3 == 2;
        diary = {};
        diary << (areNumbersShared ? "each chapter numbers its slides from 1" : "");
        lastName = round = begun = cups = 0;
        since.clear();
        waiting.clear();
        points.clear();
        missed = {0}; // detours
        known.clear();
        again.clear();
        seen.clear();
        joined.clear();
        paid.clear();
        finished.clear();
        bought.clear();
        prices = {{11305, 25}, {11307, 15}};
        ownDresses.clear();
        outfit.reset();
        worn = restart = lastEnded = next = amid = 0;
        begunIn.clear();
        takenOut.clear();
        interrupted.clear();
        origins.clear();
        saves.clear();
        std::vector<Studio::Chapter> chapters;
        for (int order = 1; order <= 3; ++order)
            chapters.push_back(WriteChapter(order));
        Begin(chapters, areNumbersShared);
        Publish();
        isInParts = seed % 2 == 1;
        Tell();
        for (round = 1; round <= 8; ++round) {
            diary << "\nround " << round;
            NoteWaiting();
            if (Roll(3) == 0) {
                diary << ", the other device";
                TakeOtherDevice();
            } else if (Roll(4) == 0) {
                diary << ", starts anew";
                Start();
            }
            if (const int way = Roll(16); way < 3) {
                const bool isElsewhere = way == 2;
                if (isElsewhere)
                    TakeOtherDevice();
                BeginAnew(way == 1);
                if (isElsewhere)
                    TakeOtherDevice();
            }
            if (Roll(8) == 0)
                BuyOutfit();
            const bool isInEnglish = languages() % 2 == 0;
            diary << (isInEnglish ? ", in English" : "");
            ReadIn(isInEnglish ? "en" : "ru");
            if (device->isAmid && !isCatalogueNew && Roll(3) == 0) {
                diary << ", reads on what was open:";
                isLeftOpen = true;
                ASSERT_NO_FATAL_FAILURE(GoOn(Roll(12), false));
                isLeftOpen = false;
                next = 0; // it goes by the chapters of then
            }
            const bool isFromEnd = device->isAtEnd && Roll(2) == 0;
            diary << (isFromEnd ? ", continues" : "");
            if (isFromEnd) { // the other device may have bought something, or put on
                Pass(5s);
                Finish(Get<IInGamePurchasesService>().FetchPurchases());
            }
            const bool isOpen = isFromEnd ? Finish(device->game->OpenNext()) : Open();
            if (Roll(6) == 0) {
                diary << ", the login expires";
                server->Control("expire");
            }
            device->isAmid = false;
            ASSERT_NO_FATAL_FAILURE(isOpen ? ReadOn(Roll(12)) : CheckAllIsRead());
            ASSERT_NO_FATAL_FAILURE(CheckMoney());
            for (int changes = Roll(4); changes > 0; --changes)
                Rewrite();
            Publish();
            if (languages() % 3 == 0) {
                diary << "\n  translates";
                studio->Translate();
            }
            Tell();
        }
        // In the end all is open, and one chapter more: whoever isn't stuck reads that. Where nothing can be taken, no
        // chapter is published, nor any new piece of clothing where an outfit has lost its own, so these are there
        // again.
        studio->withdrawn.erase(1901);
        studio->withdrawn.erase(OutfitDress);
        for (auto& chapter : studio->chapters) {
            chapter.isOpen = true;
            if (chapter.slides.empty())
                chapter.slides.push_back(Write());
        }
        const auto last = WriteChapter(100);
        studio->chapters.push_back(last);
        isInParts = false;
        Publish();
        for (size_t i = 0; i <= studio->chapters.size(); ++i) {
            diary << "\nat last";
            ASSERT_TRUE(Open()) << "the story is closed to its reader";
            const bool isLast = device->game->Story().currentChapter->ContentId() == last.id;
            ASSERT_NO_FATAL_FAILURE(ReadOn(1000));
            if (isLast)
                return CheckMoney();
        }
        FAIL() << "the reader doesn't come to the last chapter";
    }
};

} // namespace

// REWRITTEN_PLAYS=1000 REWRITTEN_SEED=1 play others.
TEST_P(RandomRewriting, LocksNobodyOutAndCountsEachPointOnce)
{
    const int plays = std::max(4, qEnvironmentVariableIntValue("REWRITTEN_PLAYS"));
    const int first = qEnvironmentVariableIntValue("REWRITTEN_SEED");
    for (int seed = first; seed < first + plays && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        EXPECT_NO_THROW(Play(seed));
    }
    if (HasFailure())
        std::cerr << diary.str() << '\n';
}
INSTANTIATE_TEST_SUITE_P(From, RandomRewriting, BothDeliveries, NameOfDelivery);
