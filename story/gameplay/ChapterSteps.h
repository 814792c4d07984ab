#pragma once

#include "economy/IPaymentService.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "save/ChapterSaveResult.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/SlideModel.h"

#include <set>

namespace Code {

struct OpenStory;
class IInGamePurchasesService;
class ISlotChapters;
class StatsService;
class StoryChronicleService;

// What happens when a reader leaves a slide of the open chapter, on the screen or without one. Each step pays, applies
// its points and saves these once, together with the slide that follows; the last step saves the chapter's end. The
// story's log is written here, too. A step ends when its points count: its save runs on behind it.
//
//     _steps->NoteShown(slide);
//     if ((co_await _steps->Choose(choice)).Result == PaymentResult::Owned)
//         ShowSlideBySlideId(choice.slide);
class ChapterSteps : public IDisposable, IChangeStatPopup
{
public:
    ~ChapterSteps() override { Dispose(); }
    void Construct(const OpenStory& open, ISlotChapters& slotsService, IRelationController& relations,
        StatsService& stats, IInGamePurchasesService& purchases, IPaymentService& payments, StoryChronicleService* log);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // How each save ended. After ReadOnElsewhere the story must be opened anew.
    Event<ChapterSaveResult> Saved;
    // Tells the player of a changed stat: the text, and the path of the stat's picture.
    Event<const QString&, const QString&> StatChanged;
    // The notice that belongs to an answer or a thing that was taken; it may be empty. An answer's comes before its
    // points, a thing's after them.
    Event<const QString&> Noticed;

    // Begins with the chapter that is open now, and stays with it when another one is opened later. Slides in
    // `readBefore` bring no points.
    void Begin(std::set<int> readBefore = {});
    // The slide is on show. From here the reader goes on the next time, unless it asks for clothes.
    void NoteShown(Shared<SlideModel> slide, std::optional<int> lastSlideWithZoom = {});

    // The reader goes on by a tap or by auto-advance, which applies the slide's own points. They count once, however
    // often it is left before another is shown.
    Task<> Leave(int nextSlideId);
    // Saves the slide from which the reader would go on here, also while clothes are asked for or the next one is on
    // its way: when they leave, so that another device goes on there, and when they are back, as the answer tells
    // whether they have read on elsewhere.
    Task<> SavePlace();
    // The same before the chapter's first slide comes.
    Task<> SaveBeginning(int firstSlideId) { return _isDone ? Finished() : Save(firstSlideId); }
    // The chapter begins anew. Unless that fails, its place isn't saved any more.
    void GiveUp(Task<> restart) { _restart = std::move(restart); }
    bool IsGivenUp() const { return _restart && !_restart->IsFailed(); }
    const std::optional<Task<>>& Restart() const { return _restart; }
    // The slide for which the one on show was left; none while the reader is still there.
    std::optional<int> WayTo() const { return _next; }
    // Pays for an answer or a thing and takes it. It is taken only if the result is Owned, else nothing has happened;
    // TooLittle is also said of points. A second choice meanwhile is called off, and so is one whose story was left;
    // what it paid for costs nothing the next time. `isStruckThrough`: the player was shown that a gold rush makes it
    // free. Should the server ask for the price all the same, the result is a changed price.
    Task<Payment> Choose(ChoiceModel choice, bool isStruckThrough = false);
    Task<Payment> Choose(ItemChoiceModel item, bool isStruckThrough = false);
    // Ends the chapter after its last slide, and waits for the server's answer. When it wasn't saved, another call
    // tries again.
    Task<ChapterSaveResult> End();

private:
    struct Offer
    {
        Purchase purchase{};
        int slide = 0;
        std::vector<RelationChangeDto> changes{};
        std::optional<int> statId{};
        QString notice{}, lastNotice{};
        bool isOwned = false; // or costs nothing
        std::function<void()> log{};
    };
    class Step;

    Task<Payment> Take(Offer offer);
    Task<Payment> Pay(Offer offer);
    Task<Payment> PayWithStat(Offer offer);
    Task<> Apply(std::vector<RelationChangeDto> changes, int slideId);
    Task<> ApplyOwn(int slideId);
    Task<> Save(int slideId);
    bool IsCounted() const { return !_isDone && !_readBefore.contains(_slide->id); }
    bool IsAnswerCounted() const { return IsCounted() || (!_isDone && _slide->id == _lastEnd); }
    std::map<int, int> Points() const; // by character
    std::map<int, int> PointsSince(const std::map<int, int>& before) const;
    void NoteEarned(const std::map<int, int>& pointsBefore) const;
    void BuildChangeStatPopup(const QString& text, const QString& imagePath) override { StatChanged(text, imagePath); }

    const OpenStory* _open = nullptr;
    ISlotChapters* _slotsService = nullptr;
    IRelationController* _relations = nullptr;
    StatsService* _stats = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    IPaymentService* _payments = nullptr;
    StoryChronicleService* _log = nullptr;

    StorySlot _slot;
    Shared<ChapterModel> _chapter;
    Shared<SlideModel> _slide;
    std::optional<int> _next; // where the slide on show was left for
    std::set<int> _readBefore;
    int _lastEnd = 0; // the slide with which the chapter had ended: if it asks something by now, that is new
    bool _isStepping = false;
    bool _isDone = false; // nothing counts any more
    bool _isEndUnsaved = false;
    std::optional<Task<>> _restart;
    std::stop_source _life;
};

} // namespace Code
