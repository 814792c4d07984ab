/*
 * Declares a UI screen and the factory through which it is made and waited for. Factory::Open
 * creates the screen and hands back the task of its _isSeen source, so a caller can wait for an
 * answer without holding the screen itself. Construct receives the collaborators as references,
 * while the fields that keep them are pointers starting as null, so they can be used only once
 * Construct has run.
 */
#pragma once

#include "characters/actors/ActorBuilder.h"
#include "story/WardrobeStoryScreenFactory.h"
#include "story/stage/BackgroundCompositionSystem.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/loading/ScreenBlackout.h"
#include "wardrobe/ui/WardrobeWidget.h"

namespace Code {

class IChaptersEquippedItemsService;
class IGameplayService;
struct OpenStory;
class IPopupBuilderService;
class SignalBus;
class StoryWardrobeBackdrop;

// The room in which a story's people are dressed outside it. It is made behind the story's loading screen.
class WardrobeStoryScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::BackgroundCompositionSystem* _bg MEMBER _bg)
    Q_PROPERTY(Code::ActorBuilder* _actorBuilder MEMBER _actorBuilder)
    Q_PROPERTY(Code::WardrobeWidget* _wardrobeWidget MEMBER _wardrobeWidget)
    Q_PROPERTY(Code::ScreenBlackout* _screenBlackout MEMBER _screenBlackout)
    QML_NAMED_ELEMENT(WardrobeStoryScreenBehaviour)
public:
    class Factory;

    WardrobeStoryScreen();
    ~WardrobeStoryScreen() override;
    // signalBus is the one collaborator without a field of its own here, so whatever is needed
    // from it has to be taken up within this call.
    void Construct(WardrobeStoryScreenFactoryArgs args, IGameplayService& gameplayService, const OpenStory& open,
        WardrobeController& wardrobeController, IChaptersEquippedItemsService& equippedItems,
        StoryWardrobeBackdrop& backdrop, IPopupBuilderService& popupBuilder, IMainAudioSource& mainAudioSource,
        LoadingScreen::Factory& loadingScreens, SignalBus& signalBus);
    Task<bool> IsSeen() const { return _isSeen.GetTask(); }

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    Task<> OnStartAsync();
    Task<> Open();
    Task<> Patiently(Task<> task);
    void CallOff();
    void CloseWardrobeScreen();
    Task<> CloseWardrobeScreenAsync();

    // Held by value, so it doesn't depend on how long the caller's own arguments live.
    WardrobeStoryScreenFactoryArgs _args;
    IGameplayService* _gameplayService = nullptr;
    // Const, since the screen only reads the open story through it.
    const OpenStory* _open = nullptr;
    WardrobeController* _wardrobeController = nullptr;
    IChaptersEquippedItemsService* _equippedItems = nullptr;
    StoryWardrobeBackdrop* _backdrop = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    LoadingScreen::Factory* _loadingScreens = nullptr;

    // These five are filled through the Q_PROPERTY lines above, by the names given there, and are
    // null until then. Renaming one means renaming it in the QML too.
    CanvasGroup* _canvasGroup = nullptr;
    BackgroundCompositionSystem* _bg = nullptr;
    ActorBuilder* _actorBuilder = nullptr;
    WardrobeWidget* _wardrobeWidget = nullptr;
    ScreenBlackout* _screenBlackout = nullptr;
    const TaskSource<bool> _isSeen;
    bool _isLeaving = false;
    Subscription _exits, _callingOff;
};

class WardrobeStoryScreen::Factory : public UIElementFactory<WardrobeStoryScreen, WardrobeStoryScreenFactoryArgs>,
                                     public WardrobeStoryScreenFactory
{
public:
    // The container is kept by reference and has to outlive the factory.
    explicit Factory(Container& scene) : _scene(scene) {}
    WardrobeStoryScreen& Create(WardrobeStoryScreenFactoryArgs args) override;
    // The reference from Create is dropped here, so a caller who needs the screen as well must use
    // Create and then IsSeen.
    Task<bool> Open(WardrobeStoryScreenFactoryArgs args) override { return Create(std::move(args)).IsSeen(); }

private:
    Container& _scene;
};

} // namespace Code
