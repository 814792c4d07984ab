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

// The steps by which a reader leaves the slides of the open chapter, for whatever shows them. Each pays, applies its
// points and saves these once, together with the slide to which it leads; so does the last one with the chapter's end.
// The story's log is written here.
// A step ends when its points count: its save runs on behind it.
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
    // For the player: the text and the stat's picture.
    Event<const QString&, const QString&> StatChanged;
    // What an answer says of itself once it is taken, before its points; a thing says it behind them. It may be empty.
    Event<const QString&> Noticed;

    // For the chapter that is open now, also when another one is opened later. On those slides nothing counts.
    void Begin(std::set<int> readBefore = {});
    // The slide is on show. From here the reader goes on the next time, unless it asks for clothes.
    void NoteShown(Shared<SlideModel> slide, std::optional<int> lastSlideWithZoom = {});

    // A tap, or auto-advance: the slide's own points. They count once, however often it is left before another is
    // shown.
    Task<> Leave(int nextSlideId);
    // The slide for which the one on show was left; none while the reader is still there.
    std::optional<int> WayTo() const { return _next; }
    // Owned: taken. Otherwise nothing has happened; TooLittle is also said of points. A second choice meanwhile is
    // called off, and so is one whose story was left; what it paid for costs nothing the next time.
    // In a gold rush its price is struck through: should the server ask for it all the same, that is a changed price.
    Task<Payment> Choose(ChoiceModel choice, bool isStruckThrough = false);
    Task<Payment> Choose(ItemChoiceModel item, bool isStruckThrough = false);
    // After the last slide; ends with the server's answer. Once more saves again what wasn't taken.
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
    std::stop_source _life;
};

} // namespace Code
