#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/screen/IItemsChooseWidget.h"
#include "story/screen/IReplicaWidget.h"

namespace Code {

class ChoicesService;
struct OpenStory;
class ISettingsSaverService;
class IStoryScreen;
class SlideTexts;
class StoryScreenViewModelBinding;

// What a slide says and asks: its line with the answers, or things of which one can be taken.
class SlideLine
{
public:
    void Construct(const OpenStory& open, ChoicesService& choices, SlideTexts& texts, ISettingsSaverService& settings,
        IReplicaWidget::Factory& lines, IItemsChooseWidget::Factory& itemChoices, IStoryScreen& story);

    // The same line stands there anew: what was put below it has gone with the old one.
    Event<> Rebuilt;

    void Begin(StoryScreenViewModelBinding& screen);
    // Ends when it is on the screen. It may still be writing then.
    Task<> Show(Shared<SlideModel> slide, bool withAnimation, std::stop_token newer);
    // Shows the slide's notice, if it has one.
    void ShowPlate();
    void Remove(bool withAnimation = true);
    // Makes the line anew, because the language or somebody's clothes have changed. Nothing happens when another
    // slide's is there.
    void ShowAgain(Shared<SlideModel> slide);

    // False: a tap leads on.
    bool HasChoices() const { return _hasChoices; }
    bool IsWriting() const { return _line && _line->IsWriting(); }
    // An answer or a thing is being taken.
    bool IsChoosing() const { return (_line && _line->IsChoosing()) || (_items && _items->IsChoosing()); }
    void Complete() { _line->CompleteAnimation(); }
    void SetSpeakerName(const QString& name);
    QQuickItem& PlaceForAnswers() const { return _line->PlaceForAnswers(); }
    // The slide asks for the hero's name. Its answers wait until that is saved.
    bool AsksForName() const { return _line && _asksForName; }
    void TakeName();

private:
    void BuildReplica(bool isRebuilt, bool withAnimation);
    Task<> ShowWayOn(std::stop_token left);
    Task<> ShowItems(std::stop_token newer);
    Task<> LeaveItems(int nextSlideId);
    double GetReplicaVerticalPosition() const;

    const OpenStory* _open = nullptr;
    ChoicesService* _choices = nullptr;
    SlideTexts* _texts = nullptr;
    ISettingsSaverService* _settings = nullptr;
    IReplicaWidget::Factory* _lines = nullptr;
    IItemsChooseWidget::Factory* _itemChoices = nullptr;
    IStoryScreen* _story = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    Shared<SlideModel> _slide;
    Ref<IReplicaWidget> _line;
    Ref<IItemsChooseWidget> _items;
    bool _hasChoices = false;
    bool _asksForName = false;
    Subscription _fontSize, _chosen, _phrase;
    Routine _wordless;
};

} // namespace Code
