/*
 * Declares a gallery screen that can show five moments of a story. QML hands in the stage, the two
 * places for widgets, the blackout and the loading screen through member properties, while
 * Construct brings the services and widget factories. Both must have happened before a Show method
 * is called, since these pointers are used unchecked. The slide's background, speaker and text are
 * kept here and reach QML by the shared signal.
 */
#pragma once

#include "characters/actors/ActorBuilder.h"
#include "story/screen/IItemsChooseWidget.h"
#include "story/screen/IReplicaWidget.h"
#include "story/screen/IStoryPanels.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class ChoicesService;
class GalleryStoryScreen;
class IAsyncSpriteCreateService;
class IRelationController;
class SlideTexts;
class StatsService;

// What stands over a slide: its line with the answers, things to choose from; now and then the title card, the hero's
// name, the story's meters.
class GalleryCards : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(QImage background MEMBER _background NOTIFY changed)
    Q_PROPERTY(QString speaker MEMBER _speaker NOTIFY changed)
    Q_PROPERTY(QString text MEMBER _text NOTIFY changed)
    Q_PROPERTY(Code::ActorBuilder* _stage MEMBER _stage)
    Q_PROPERTY(QQuickItem* _place MEMBER _place)
    Q_PROPERTY(QQuickItem* _placeForAnswers MEMBER _placeForAnswers)
    Q_PROPERTY(Code::ScreenBlackout* _blackout MEMBER _blackout)
    Q_PROPERTY(Code::SimpleLoadingScreen* _loading MEMBER _loading)
    QML_NAMED_ELEMENT(GalleryCardsBehaviour)
public:
    struct Factory : UIFactory<GalleryCards>
    {
    };

    void Construct(const OpenStory& open, IAsyncSpriteCreateService& asyncSpriteCreateService,
        IRelationController& relations, StatsService& stats, IPreviousInfoWidget::Factory& titles,
        IChangeHeroNameWidget::Factory& names, IInGameStoryStatsWidget::Factory& meters, IReplicaWidget::Factory& lines,
        IItemsChooseWidget::Factory& items, ChoicesService& choices, SlideTexts& texts, GalleryStoryScreen& story);

    // Callbacks and widgets from an earlier call are not removed by the next, so use one call per
    // screen.
    Task<> ShowChoices();
    Task<> ShowItems();
    Task<> ShowTitleCard();
    Task<> ShowHeroName();
    Task<> ShowStats();

signals:
    void changed();

private:
    // The first of which this is true.
    Task<Shared<SlideModel>> ShowSlide(std::function<bool(const SlideModel&)> isWanted);
    // Also fills speaker and text; a speaker_name on the slide goes before the character's own
    // name.
    Task<> ShowSlideWithName();

    const OpenStory* _open = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IRelationController* _relations = nullptr;
    StatsService* _stats = nullptr;
    IPreviousInfoWidget::Factory* _titles = nullptr;
    IChangeHeroNameWidget::Factory* _names = nullptr;
    IInGameStoryStatsWidget::Factory* _meters = nullptr;
    IReplicaWidget::Factory* _lines = nullptr;
    IItemsChooseWidget::Factory* _items = nullptr;
    ChoicesService* _choices = nullptr;
    SlideTexts* _texts = nullptr;
    GalleryStoryScreen* _story = nullptr;

    // Writing to these from C++ tells QML nothing by itself: changed() must be emitted afterwards.
    QImage _background;
    QString _speaker, _text;
    // Set by QML and not owned here.
    ActorBuilder* _stage = nullptr;
    QQuickItem* _place = nullptr;
    QQuickItem* _placeForAnswers = nullptr;
    ScreenBlackout* _blackout = nullptr;
    SimpleLoadingScreen* _loading = nullptr;
    // Their callbacks capture this, so they are kept with the screen.
    Subscriptions _subscriptions;
};

} // namespace Code
