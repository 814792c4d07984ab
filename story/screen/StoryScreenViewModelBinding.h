#pragma once

#include "characters/actors/ActorBuilder.h"
#include "story/stage/Stage.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IAnalyticsService;
struct OpenStory;
class MissingTranslation;
class StoryCheatsService;
class StoryLanguage;
class StoryLoop;
class StoryScreen;

// The story on the screen: its parts, in the order in which they lie on each other. StoryLoop plays it.
class StoryScreenViewModelBinding : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(StoryScreenBehaviour)
    Q_PROPERTY(Code::Stage* _stage MEMBER _stage)
    Q_PROPERTY(Code::ActorBuilder* _actorBuilder MEMBER _actorBuilder)
    Q_PROPERTY(QQuickItem* _rootForReplica MEMBER _rootForReplica)
    Q_PROPERTY(QQuickItem* _rootForWardrobe MEMBER _rootForWardrobe)
    Q_PROPERTY(Code::ScreenBlackout* _screenBlackout MEMBER _screenBlackout)
    Q_PROPERTY(Code::SimpleLoadingScreen* _inGameLoadingScreen MEMBER _inGameLoadingScreen)
    Q_PROPERTY(QQuickItem* _rootForNotices MEMBER _rootForNotices)
    Q_PROPERTY(QQuickItem* _rootForMenu MEMBER _rootForMenu)
    Q_PROPERTY(double noticesTop MEMBER _noticesTop NOTIFY noticesLowered)
    Q_PROPERTY(bool leadsOn MEMBER _leadsOn NOTIFY wayOnChanged)
public:
    struct Factory : UIElementFactory<StoryScreenViewModelBinding>
    {
    };

    void Construct(StoryLoop& loop) { _loop = &loop; }

    Code::Stage& Stage() { return *_stage; }
    ActorBuilder& Actors() { return *_actorBuilder; }
    QQuickItem& RootForReplica() { return *_rootForReplica; }
    QQuickItem& RootForWardrobe() { return *_rootForWardrobe; }
    QQuickItem& RootForNotices() { return *_rootForNotices; }
    QQuickItem& RootForMenu() { return *_rootForMenu; }
    ScreenBlackout& Blackout() { return *_screenBlackout; }
    SimpleLoadingScreen& InGameLoadingScreen() { return *_inGameLoadingScreen; }

    // Notices come below `top`, as something else lies above it.
    void LowerNotices(double top)
    {
        _noticesTop = top;
        emit noticesLowered();
    }

    // For slides without words: shows the sign that a tap leads on. Lines have their own.
    void ShowWayOn(bool isThere)
    {
        _leadsOn = isThere;
        emit wayOnChanged();
    }

    // A tap on the picture, where no control is.
    Q_INVOKABLE void tap();

signals:
    void noticesLowered();
    void wayOnChanged();

private:
    StoryLoop* _loop = nullptr;
    Code::Stage* _stage = nullptr;
    ActorBuilder* _actorBuilder = nullptr;
    QQuickItem* _rootForReplica = nullptr;
    QQuickItem* _rootForWardrobe = nullptr;
    ScreenBlackout* _screenBlackout = nullptr;
    SimpleLoadingScreen* _inGameLoadingScreen = nullptr;
    QQuickItem* _rootForNotices = nullptr;
    QQuickItem* _rootForMenu = nullptr;
    double _noticesTop = 0;
    bool _leadsOn = false;
};

// Opens the screen as soon as its scene has begun.
class StoryScreenBootstrapper : public IInitializable
{
public:
    void Construct(StoryScreenViewModelBinding::Factory& storyScreenFactory, StoryScreen& story, UICanvas& uiCanvas,
        const OpenStory& open, IAnalyticsService& analytics, StoryLanguage& language,
        MissingTranslation& missingTranslation, StoryCheatsService* cheats);
    void Initialize() override;

private:
    StoryScreenViewModelBinding::Factory* _storyScreenFactory = nullptr;
    StoryScreen* _story = nullptr;
    UICanvas* _uiCanvas = nullptr;
    const OpenStory* _open = nullptr;
    IAnalyticsService* _analytics = nullptr;
    StoryLanguage* _language = nullptr;
    MissingTranslation* _missingTranslation = nullptr;
    StoryCheatsService* _cheats = nullptr;
};

} // namespace Code
