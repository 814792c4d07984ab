#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/screen/IItemsChooseWidget.h"
#include "story/screen/IReplicaWidget.h"
#include "story/screen/SlideActors.h"

namespace Code {

class ChapterSteps;
class ChoicesService;
class IGameplayService;
class IRelationController;
class ISettingsSaverService;
class IStoryScreen;
class SignalBus;
class SlideBackgrounds;
class SlideTexts;
class StoryAudioPlayer;
class StoryMenu;
class StoryScreenViewModelBinding;

// Shows one slide after the other. A run that begins ends the one before it.
class SlideDisplay : public IDisposable
{
public:
    ~SlideDisplay() override { Dispose(); }
    void Construct(IGameplayService& gameplay, IRelationController& relations, ChapterSteps& steps,
        ChoicesService& choices, StoryMenu& menu, SlideTexts& texts, SlideBackgrounds& backgrounds, SlideActors& actors,
        StoryAudioPlayer& audio, SignalBus& signalBus, ISettingsSaverService& settings, IReplicaWidget::Factory& lines,
        IItemsChooseWidget::Factory& itemChoices, IStoryScreen& story);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    void Begin(StoryScreenViewModelBinding& screen);
    Task<> Show(std::shared_ptr<SlideModel> slide);
    // In another language, or under another name.
    void ShowLineAgain();

    // None before the first slide.
    const std::shared_ptr<SlideModel>& Current() const { return _slide; }
    // What a tap does now: cuts a pause short, or completes the line; else false, and it may lead on.
    bool TakeTap();
    // The slide is there as a whole, and offers nothing to choose.
    bool IsWaitingForTap() const { return _isTouchable && !_hasChoices; }
    IReplicaWidget* Line() const { return _line.Get(); }

private:
    Task<> Run(std::shared_ptr<SlideModel> slide, std::stop_token newer);
    Task<bool> FadeToBlack(
        Shared<SlideModel> old, Shared<SlideModel> slide, bool isNewBackground, std::stop_token newer);
    Task<> Pause(Seconds time, std::stop_token newer);
    std::vector<ChoiceModel> GetValidChoices() const;
    Task<> ShowItems(Shared<SlideModel> slide, std::stop_token newer);
    Task<> LeaveItems(int nextSlideId);
    void BuildReplica(bool isRebuilt);
    void RemoveReplica();
    double GetReplicaVerticalPosition() const;
    void AnnounceChapter();

    IGameplayService* _gameplay = nullptr;
    IRelationController* _relations = nullptr;
    ChapterSteps* _steps = nullptr;
    ChoicesService* _choices = nullptr;
    StoryMenu* _menu = nullptr;
    SlideTexts* _texts = nullptr;
    SlideBackgrounds* _backgrounds = nullptr;
    SlideActors* _actors = nullptr;
    StoryAudioPlayer* _audio = nullptr;
    SignalBus* _signalBus = nullptr;
    ISettingsSaverService* _settings = nullptr;
    IReplicaWidget::Factory* _lines = nullptr;
    IItemsChooseWidget::Factory* _itemChoices = nullptr;
    IStoryScreen* _story = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    std::shared_ptr<SlideModel> _slide;
    Ref<IReplicaWidget> _line;
    Ref<IItemsChooseWidget> _items;
    bool _isTouchable = false;
    bool _hasChoices = false;
    int _lastRelationRevision = 0;
    Subscription _itemChosen;
    Routine _run, _pause;
    std::stop_source _life;
};

} // namespace Code
