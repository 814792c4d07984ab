/*
 * Declares the screen that joins a story's card with the strip of its save slots. The template
 * supplies the strip and the loading sign and reads art and texts through properties that share
 * one change signal. Construct() stores what the screen works with, Awake() connects it to the
 * strip, and Open() fills it.
 */
#pragma once

#include "menu/slots/SlotViewsController.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIScreen.h"

namespace Code {

// Used here by reference and pointer only, so declarations are enough; the source file includes
// the full types.
class IGameplayService;
class IResetProgressService;
class StoryCardDataFactory;

// Where the gallery shows a story's save slots: its art and texts, and below them the strip at work.
class GalleryStory : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::SlotViewsController* _slotViewsController MEMBER _slotViewsController)
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(QImage art MEMBER _art NOTIFY changed)
    Q_PROPERTY(QImage title MEMBER _title NOTIFY changed)
    Q_PROPERTY(QStringList tags MEMBER _tags NOTIFY changed)
    Q_PROPERTY(QString description MEMBER _description NOTIFY changed)
    Q_PROPERTY(QString place MEMBER _place NOTIFY changed)
    Q_PROPERTY(QString chapter MEMBER _chapter NOTIFY changed)
    QML_NAMED_ELEMENT(GalleryStoryBehaviour)
public:
    struct Factory : UIFactory<GalleryStory, Shared<StoryModel>>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(Shared<StoryModel> story, StoryCardDataFactory& cards, IGameplayService& gameplay,
        IResetProgressService& resets);
    // Call it after Construct() and Awake(): it needs the story, the services and the strip's
    // handlers.
    Task<> Open();

    // A template cannot await a task, so this starts the restart and returns at once.
    Q_INVOKABLE void restartChapter() { Forget(RestartChapter(), "GalleryStory"); }

signals:
    void changed();

protected:
    void Awake() override;

private:
    Task<> ShowCard();
    Task<> OnDataRefreshed(SlotViewsController::DataRefreshType type);
    Task<> RestartChapter();

    Shared<StoryModel> _story;
    // Borrowed, not owned: the three services have to outlive the screen.
    StoryCardDataFactory* _cards = nullptr;
    IGameplayService* _gameplay = nullptr;
    IResetProgressService* _resets = nullptr;

    // Filled in by the template through the properties above. Awake() uses both without a check,
    // so they must be set by then.
    SlotViewsController* _slotViewsController = nullptr;
    SimpleLoadingScreen* _loadingScreen = nullptr;
    // Null until the first ShowCard() is through; RestartChapter() takes the current chapter from
    // it.
    std::shared_ptr<StoryCardData> _card;
    QImage _art, _title;
    QStringList _tags;
    QString _description, _place, _chapter;
    // The handlers in here capture `this`. Declared last, it is destroyed first, while the fields
    // they use still exist.
    Subscriptions _subscriptions;
};

} // namespace Code
