#pragma once

#include "characters/actors/ActorBuilder.h"
#include "story/screen/IStoryPanels.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IAsyncSpriteCreateService;
class IRelationController;
class StatsService;

// What stands over a slide now and then: the title card, the hero's name, the story's meters.
class GalleryCards : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(QImage background MEMBER _background NOTIFY changed)
    Q_PROPERTY(QString speaker MEMBER _speaker NOTIFY changed)
    Q_PROPERTY(QString text MEMBER _text NOTIFY changed)
    Q_PROPERTY(Code::ActorBuilder* _stage MEMBER _stage)
    Q_PROPERTY(QQuickItem* _place MEMBER _place)
    Q_PROPERTY(QQuickItem* _placeForAnswers MEMBER _placeForAnswers)
    QML_NAMED_ELEMENT(GalleryCardsBehaviour)
public:
    struct Factory : UIFactory<GalleryCards>
    {
    };

    void Construct(IGameplayService& gameplay, IAsyncSpriteCreateService& asyncSpriteCreateService,
        IRelationController& relations, StatsService& stats, IPreviousInfoWidget::Factory& titles,
        IChangeHeroNameWidget::Factory& names, IInGameStoryStatsWidget::Factory& meters);

    Task<> ShowTitleCard();
    Task<> ShowHeroName();
    Task<> ShowStats();

signals:
    void changed();

private:
    // The one on which the hero gets a name.
    Task<> ShowSlide();

    IGameplayService* _gameplay = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IRelationController* _relations = nullptr;
    StatsService* _stats = nullptr;
    IPreviousInfoWidget::Factory* _titles = nullptr;
    IChangeHeroNameWidget::Factory* _names = nullptr;
    IInGameStoryStatsWidget::Factory* _meters = nullptr;

    QImage _background;
    QString _speaker, _text;
    ActorBuilder* _stage = nullptr;
    QQuickItem* _place = nullptr;
    QQuickItem* _placeForAnswers = nullptr;
    Subscriptions _subscriptions;
};

} // namespace Code
