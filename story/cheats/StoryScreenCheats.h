/*
 * Debug panel of the story screen, driven from QML. The invokable methods take what a tester types
 * as text, while the private GoToSlide and GoToChapter work with plain numbers. Every property but
 * the three element pointers notifies through the one signal changed, so a single emit makes QML
 * read the whole panel state again. Whether the panel is open follows from a held pointer, and the
 * three reader switches live in StoryCheatsService, so neither has a second copy here that could
 * drift.
 */
#pragma once

#include "story/cheats/EffectsTestingPanel.h"
#include "story/cheats/StoryCheatsService.h"
#include "story/cheats/ZoomDotPreview.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideModel.h"
#include "ui/debug/CheatsButton.h"

namespace Code {

class ChapterProgressTracker;
class IGameplayService;
struct OpenStory;
class IRelationController;
class ISaverService;
class ISlotChapters;
class ISlotsRestart;
class IScenes;
class IStoryScreen;
class StoryLoop;

// For testers: jumps within the chapter and to others, and switches what readers have to earn. While it is open the
// story rests. Jumps to chapters write real saves.
class StoryScreenCheats : public UIElement
{
    Q_OBJECT
    QML_NAMED_ELEMENT(StoryScreenCheatsBehaviour)
    Q_PROPERTY(Code::CheatsButton* _cheatsButton MEMBER _cheatsButton)
    Q_PROPERTY(Code::EffectsTestingPanel* _effectsTestingPanel MEMBER _effectsTestingPanel)
    Q_PROPERTY(Code::ZoomDotPreview* _zoomDotPreview MEMBER _zoomDotPreview)
    Q_PROPERTY(bool isOpen READ IsOpen NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY changed)
    Q_PROPERTY(bool isWrongChapter MEMBER _isWrongChapter NOTIFY changed)
    Q_PROPERTY(QString currentSlide READ CurrentSlide NOTIFY changed)
    Q_PROPERTY(QString lastSlides READ LastSlides NOTIFY changed)
    Q_PROPERTY(QStringList relations READ Relations NOTIFY changed)
    Q_PROPERTY(bool hints READ HasHints NOTIFY changed)
    Q_PROPERTY(bool rewind READ HasRewind NOTIFY changed)
    Q_PROPERTY(bool showsMenu READ ShowsMenu NOTIFY changed)
public:
    using Factory = StoryWidgetFactory<StoryScreenCheats>;

    // Has to run before QML reads hints, rewind or showsMenu, because their getters dereference
    // _storyCheatsService without a null check.
    void Construct(IStoryScreen& storyScreen, ISaverService& saverService, ISlotChapters& saves, ISlotsRestart& restart,
        IGameplayService& gameplayService, const OpenStory& open, IRelationController& relationController,
        IScenes& scenes, StoryCheatsService& storyCheatsService, StoryLoop& storyLoop,
        ChapterProgressTracker& progressTracker);
    void Init(Stage& stage);

    Q_INVOKABLE void goToSlideById(const QString& id);
    Q_INVOKABLE void goToSlideByIndex(const QString& index);
    Q_INVOKABLE void goToLastSlide();
    Q_INVOKABLE void goToChapter(const QString& order);
    Q_INVOKABLE void placeZoomPoint();
    // The three switches differ only in the member pointer that they hand over; a further flag
    // needs one such line, a getter and a property.
    Q_INVOKABLE void switchHints() { Switch(&StoryCheatsService::IsHintsAwalable); }
    Q_INVOKABLE void switchRewind() { Switch(&StoryCheatsService::IsRewindAwalable); }
    Q_INVOKABLE void switchMenu() { Switch(&StoryCheatsService::IsAlwaysShowMenu); }

signals:
    void changed();

protected:
    void Awake() override;

private:
    bool HasHints() const { return _storyCheatsService->IsHintsAwalable; }
    bool HasRewind() const { return _storyCheatsService->IsRewindAwalable; }
    bool ShowsMenu() const { return _storyCheatsService->IsAlwaysShowMenu; }
    // Takes a pointer to a bool member of the service, so one body serves every flag.
    void Switch(bool StoryCheatsService::* flag);
    // There is no separate flag: taking or dropping _hold is what opens or closes the panel.
    bool IsOpen() const { return _hold != nullptr; }
    void SetOpen(bool isOpen);
    QString CurrentSlide() const;
    QString LastSlides() const;
    QStringList Relations() const;
    const Slides& ChapterSlides() const;
    std::vector<int> SlideIds() const;
    void GoToSlide(int id);
    Task<> GoToChapter(int order);
    // The chapter comes by value, so the task shares ownership and the model stays alive even if
    // the caller's pointer goes while the task is suspended.
    Task<> MoveSaveTo(Shared<ChapterModel> chapter);

    // None of these pointers owns its object; what Construct receives by reference has to outlive
    // this element.
    IStoryScreen* _storyScreen = nullptr;
    ISaverService* _saverService = nullptr;
    ISlotChapters* _saves = nullptr;
    ISlotsRestart* _restart = nullptr;
    IGameplayService* _gameplayService = nullptr;
    const OpenStory* _open = nullptr;
    IRelationController* _relationController = nullptr;
    IScenes* _scenes = nullptr;
    StoryCheatsService* _storyCheatsService = nullptr;
    StoryLoop* _storyLoop = nullptr;
    ChapterProgressTracker* _progressTracker = nullptr;
    BackgroundCompositionSystem* _background = nullptr;
    CheatsButton* _cheatsButton = nullptr;
    EffectsTestingPanel* _effectsTestingPanel = nullptr;
    ZoomDotPreview* _zoomDotPreview = nullptr;

    // The type is erased because only the lifetime counts: resetting the pointer gives up this
    // element's share.
    std::shared_ptr<const void> _hold; // while it is open
    // Assigning this or _isWrongChapter in C++ doesn't notify QML; only writes through the
    // property do, so changed has to be emitted by hand.
    bool _isBusy = false;
    bool _isWrongChapter = false;
    Subscriptions _subscriptions;
};

} // namespace Code
