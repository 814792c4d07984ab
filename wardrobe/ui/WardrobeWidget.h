#pragma once

#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Routine.h"
#include "platform/Tween.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"
#include "wardrobe/ui/WardrobeCharactersPanel.h"
#include "wardrobe/ui/WardrobePanelView.h"

namespace Code {

class ActorBuilder;
class IInGamePurchasesService;
class IMainAudioSource;
class IOutfitContainerService;
class IStoryScreen;
class IWardrobeCharactersOrderService;
class PlayerReturns;
class ScreenBlackout;
class WardrobeActorController;
class WardrobeController;
struct CharacterOutfitModel;
struct SlideModel;

// The wardrobe as players see it, over a running story and in a room of its own. Whoever it is opened for takes their
// place on the stage in the dark; so does everybody whose head is tapped afterwards.
//
//     wardrobe.Begin(_screen->Actors(), _screen->Blackout());
//     if (co_await _controller->OpenWardrobe())
//         co_await wardrobe.Show();
class WardrobeWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::WardrobePanelView* _panel MEMBER _panel)
    Q_PROPERTY(Code::WardrobeCharactersPanel* _wardrobeCharactersPanel MEMBER _wardrobeCharactersPanel)
    Q_PROPERTY(Code::SimpleLoadingScreen* _simpleLoadingScreen MEMBER _simpleLoadingScreen)
    Q_PROPERTY(Code::Button* _exitButton MEMBER _exitButton)
    // How far the figure makes room for the panel, from 0 to 1.
    Q_PROPERTY(double raised MEMBER _raised NOTIFY raisedChanged)
    Q_PROPERTY(bool isOverStory READ IsOverStory CONSTANT)
    Q_PROPERTY(bool hasExit MEMBER _hasExit NOTIFY hasExitChanged)
    QML_NAMED_ELEMENT(WardrobeWidgetBehaviour)
public:
    struct Factory : UIElementFactory<WardrobeWidget>
    {
        bool IsSingle() const override { return false; }
    };

    // The way out was pressed, or nothing could be opened any more: whoever made the wardrobe closes it.
    Event<> ExitEvent;

    WardrobeWidget();
    ~WardrobeWidget() override;
    void Construct(WardrobeController& wardrobe, IWardrobeCharactersOrderService& charactersOrder,
        const OpenStory& open, IMainAudioSource& mainAudioSource, IInGamePurchasesService& purchases,
        PlayerReturns& returns, IOutfitContainerService* outfits, IStoryScreen* story);

    void Begin(ActorBuilder& stage, ScreenBlackout& blackout);
    // Shows whoever the wardrobe is open for; on a slide that asks, with what it forces them to wear.
    Task<> Show(Shared<SlideModel> slide = nullptr);
    // Fades out everything but the figure.
    void Leave();

signals:
    void opened();
    void hasExitChanged();
    void raisedChanged();
    void dismissed();

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    bool IsOverStory() const { return _story; }
    // Opens the wardrobe anew for that character, or for whoever wears the outfit, with it on.
    Task<> ReopenWardrobeForCharacter(Shared<CharacterModel> character, Shared<CharacterOutfitModel> outfit = nullptr);
    Task<> AskAnew();
    void OnReceivedNewOutfits(int storyId);
    void OnSelected(bool isSomethingNew);
    void ShowExit();
    void Raise();

    WardrobeController* _wardrobe = nullptr;
    IWardrobeCharactersOrderService* _charactersOrder = nullptr;
    const OpenStory* _open = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    PlayerReturns* _returns = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    IStoryScreen* _story = nullptr;

    CanvasGroup* _canvasGroup = nullptr;
    WardrobePanelView* _panel = nullptr;
    WardrobeCharactersPanel* _wardrobeCharactersPanel = nullptr;
    SimpleLoadingScreen* _simpleLoadingScreen = nullptr;
    Button* _exitButton = nullptr;
    double _raised = 0;
    bool _hasExit = false;

    Ref<ActorBuilder> _stage;
    Ref<ScreenBlackout> _blackout;
    std::unique_ptr<WardrobeActorController> _actors;
    std::optional<LoadingCover> _waiting;
    Tween _leaving;
    Subscriptions _subscriptions;
    Routine _opening; // one at a time, the newest wins
};

} // namespace Code
