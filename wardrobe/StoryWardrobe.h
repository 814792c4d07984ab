/*
 * Declares the story's side of the wardrobe behind the interface IStoryWardrobe. A slide comes in
 * through Meet, AsksForDonuts or Choose, an outfit through Open. Open and Choose return tasks, so
 * their caller has to wait for them to learn the outcome. The services arrive by reference in
 * Construct and are kept as plain pointers that start as null, so Construct has to come first and
 * the services must outlive this object.
 */
#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "story/menu_bar/IStoryWardrobe.h"
#include "story/model/Models.h"
#include "wardrobe/ui/WardrobeWidget.h"

namespace Code {

class IAnalyticsService;
struct OpenStory;
class IStoryScreen;
class SlideDisplay;
class StoryScreenViewModelBinding;
struct SlideModel;

class StoryWardrobe : public IStoryWardrobe
{
public:
    void Construct(WardrobeController& wardrobe, WardrobeWidget::Factory& widgets,
        IWardrobeCharactersOrderService& charactersOrder, SlideDisplay& display, IStoryScreen& story,
        const OpenStory& open, IAnalyticsService& analytics);

    void Begin(StoryScreenViewModelBinding& screen) override;
    void Meet(const SlideModel& slide) override;
    bool AsksForDonuts(const SlideModel& slide) const override;
    bool CanOpen() const override;
    Task<> Open(Shared<CharacterOutfitModel> outfit) override;
    Task<bool> Choose(Shared<SlideModel> slide) override;

private:
    // Exit is kept apart from the two ways of wearing, so that whoever waits for Show can tell a
    // choice from none.
    enum class End
    {
        Exit,
        Worn,
        WornAnew // they look different now
    };
    class OverStory;
    Task<bool> IsOpened(Task<bool> opening);
    Task<End> Show(Shared<SlideModel> slide);

    WardrobeController* _wardrobe = nullptr;
    WardrobeWidget::Factory* _widgets = nullptr;
    IWardrobeCharactersOrderService* _charactersOrder = nullptr;
    SlideDisplay* _display = nullptr;
    IStoryScreen* _story = nullptr;
    const OpenStory* _open = nullptr;
    IAnalyticsService* _analytics = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
};

} // namespace Code
