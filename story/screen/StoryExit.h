#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Ref.h"
#include "platform/Task.h"

namespace Code {

class AppActivityController;
class ChapterFiles;
class ChapterSaves;
class ChapterSteps;
class IGameplayService;
class IScenes;
class PlayerReturns;
class SignalBus;
class StoryScreenViewModelBinding;
class WidgetQueueService;
struct LastingPopups;
struct OpenStory;

// All ways out of the story, back to the menu. The reader's place is kept, and the server is told, also when the game
// goes to the background.
class StoryExit : public IDisposable
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, const ChapterSaves& saves, ChapterSteps& steps,
        const ChapterFiles& files, IScenes& scenes, SignalBus& signalBus, WidgetQueueService& greetings,
        const LastingPopups& lastingPopups, PlayerReturns& returns, AppActivityController& appActivity);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    // Until the first picture is there, the loading screen lies over the story. As long as the subscription lives,
    // whoever leaves that screen comes to the menu.
    Subscription FollowLoadingScreen();

    Task<> ToMenu();
    // Leaves a story that can't go on. The menu tells why, before anything else.
    Task<> Explain(QString text);
    bool IsLeaving() const;

private:
    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    const ChapterSaves* _saves = nullptr;
    ChapterSteps* _steps = nullptr;
    const ChapterFiles* _files = nullptr;
    IScenes* _scenes = nullptr;
    SignalBus* _signalBus = nullptr;
    WidgetQueueService* _greetings = nullptr;
    const LastingPopups* _lastingPopups = nullptr;
    PlayerReturns* _returns = nullptr;
    AppActivityController* _appActivity = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    bool _isLeaving = false;
    Subscriptions _subscriptions;
};

} // namespace Code
