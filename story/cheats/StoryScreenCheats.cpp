#include "story/cheats/StoryScreenCheats.h"

#include "core/StringUtils.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "save/ISaverService.h"
#include "save/ISlotChapters.h"
#include "save/ISlotsRestart.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideModel.h"
#include "story/screen/IStoryScreen.h"
#include "story/screen/StoryLoop.h"
#include "ui/loading/SimpleLoadingScreen.h"

#include <QScopeGuard>

namespace Code {

namespace {

std::optional<int> NumberIn(const QString& text, const char* what)
{
    if (text.isEmpty())
        return {};
    bool isNumber = false;
    const int number = StringUtils::IsDigitsOnly(text) ? text.toInt(&isNumber) : 0;
    if (isNumber)
        return number;
    Log::Error(QString("The %1 must consist of numbers only!").arg(what));
    return {};
}

Shared<ChapterModel> ChapterOf(const Chapters& chapters, int order)
{
    const auto found = std::ranges::find_if(chapters, [&](const auto& chapter) { return chapter->order == order; });
    return found == chapters.end() ? nullptr : *found;
}

} // namespace

void StoryScreenCheats::Construct(IStoryScreen& storyScreen, ISaverService& saverService, ISlotChapters& saves,
    ISlotsRestart& restart, IGameplayService& gameplayService, const OpenStory& open,
    IRelationController& relationController, IScenes& scenes, StoryCheatsService& storyCheatsService,
    StoryLoop& storyLoop, ChapterProgressTracker& progressTracker)
{
    _storyScreen = &storyScreen;
    _saverService = &saverService;
    _saves = &saves;
    _restart = &restart;
    _gameplayService = &gameplayService;
    _open = &open;
    _relationController = &relationController;
    _scenes = &scenes;
    _storyCheatsService = &storyCheatsService;
    _storyLoop = &storyLoop;
    _progressTracker = &progressTracker;
}

void StoryScreenCheats::Init(Stage& stage)
{
    _background = &stage.Background();
    _effectsTestingPanel->Init(stage);
}

void StoryScreenCheats::Awake()
{
    _subscriptions += _cheatsButton->ClickEvent.Subscribe([this] { SetOpen(!IsOpen()); });
    _subscriptions += _relationController->OnRelationOperationApplied.Subscribe([this] { emit changed(); });
}

void StoryScreenCheats::SetOpen(bool isOpen)
{
    _hold = isOpen ? _storyScreen->Hold() : nullptr;
    if (!isOpen)
        _zoomDotPreview->OnClose();
    emit changed();
}

const Slides& StoryScreenCheats::ChapterSlides() const
{
    static const Slides none;
    const auto& slides = _open->slides;
    return slides ? *slides : none;
}

std::vector<int> StoryScreenCheats::SlideIds() const
{
    std::vector<int> ids;
    for (const auto& slide : ChapterSlides())
        ids.push_back(slide ? slide->id : 0);
    return ids;
}

QString StoryScreenCheats::CurrentSlide() const
{
    const auto ids = SlideIds();
    const int id = _open->CurrentSlideId;
    const auto found = std::ranges::find(ids, id);
    return QString("%1/%2   Id: %3").arg(found == ids.end() ? -1 : found - ids.begin()).arg(ids.size()).arg(id);
}

QString StoryScreenCheats::LastSlides() const
{
    QStringList ids;
    for (const int id : _progressTracker->GetLastSlides())
        ids << QString::number(id);
    return "Last slides: " + ids.join(", ");
}

QStringList StoryScreenCheats::Relations() const
{
    QStringList lines;
    if (const auto* relations = _relationController->GetAllCharactersRelations(_open->currentChapterId))
        for (const auto& [id, relation] : *relations)
            lines << QString("%1 = %2").arg(relation.CharName, QString::number(relation.Points));
    return lines;
}

void StoryScreenCheats::goToSlideById(const QString& id)
{
    if (const auto number = NumberIn(id, "slide id"))
        GoToSlide(*number);
}

void StoryScreenCheats::goToSlideByIndex(const QString& index)
{
    const auto ids = SlideIds();
    const auto number = NumberIn(index, "index");
    if (number && size_t(*number) < ids.size())
        GoToSlide(ids[size_t(*number)]);
    else if (number)
        Log::Error(QString("The chapter has no slide at %1").arg(*number));
}

void StoryScreenCheats::goToLastSlide()
{
    const auto ids = _progressTracker->GetLastSlides();
    if (_isBusy || ids.empty())
        return;
    SetOpen(false);
    Forget(_storyLoop->EndChapter(ids.front()));
}

// Nothing happens for a slide that the chapter doesn't have.
void StoryScreenCheats::GoToSlide(int id)
{
    if (std::ranges::count(SlideIds(), id) == 0)
        return Log::Error(QString("The chapter has no slide %1").arg(id));
    if (_isBusy)
        return;
    SetOpen(false);
    _storyScreen->ShowSlideBySlideId(id);
}

void StoryScreenCheats::Switch(bool StoryCheatsService::* flag)
{
    _storyCheatsService->*flag = !(_storyCheatsService->*flag);
    emit changed();
}

void StoryScreenCheats::placeZoomPoint()
{
    _zoomDotPreview->Init(_background->Image());
}

void StoryScreenCheats::goToChapter(const QString& order)
{
    if (!_isBusy)
        Forget(GoToChapter(order.toInt()));
}

Task<> StoryScreenCheats::GoToChapter(int order)
{
    const auto chapter = ChapterOf(_open->chapters, order);
    _isWrongChapter = !chapter || chapter == _open->currentChapter;
    _isBusy = !_isWrongChapter;
    emit changed();
    if (_isWrongChapter)
        co_return;
    const auto free = qScopeGuard([this] {
        _isBusy = false;
        emit changed();
    });
    {
        const LoadingCover cover(_storyScreen->InGameLoadingScreen());
        co_await MoveSaveTo(chapter);
        _gameplayService->ShowLoadingScreen(chapter);
    }
    auto hidden = qScopeGuard([gameplay = _gameplayService] { gameplay->HideLoadingScreen(); });
    if (co_await _gameplayService->LoadStory()) {
        hidden.dismiss();
        Forget(_scenes->Load("Scenes/StoryScene")); // this panel ends with the old one
    }
}

// Forward, the chapters in between count as played; backward, what came after is forgotten.
Task<> StoryScreenCheats::MoveSaveTo(Shared<ChapterModel> chapter)
{
    constexpr Seconds untilServerKnows = 1s;
    const auto slot = _open->Slot();
    const int now = _open->currentChapter->order;
    if (chapter->order < now)
        co_return co_await _restart->ClearToChapterData(slot, chapter);
    const auto chapters = _open->chapters;
    for (int order = now; order < chapter->order; ++order)
        if (const auto played = ChapterOf(chapters, order)) {
            _relationController->CopyRelationProgress(_open->Slot(), played, ChapterOf(chapters, order - 1));
            co_await _saves->SaveLastChapterAsync(slot, played, 0);
        }
    co_await Delay(untilServerKnows);
    co_await _saverService->UpdateSaveData();
}

} // namespace Code
