/*
 * Shows one entry of outfits as a row that the player moves through, with the room of its story
 * behind it. Positions count the people from 0, and -1 stands for the pack's own picture, so
 * _first says whether that picture is part of the row. Construct sets the entry, Awake starts the
 * loading of the pictures, and Show may exchange the entry later. Room and pack picture arrive on
 * their own, in either order, each announced with picturesCame().
 */
#include "outfits/ui/PreviewScreen.h"

#include "content/IAsyncSpriteCreateService.h"
#include "outfits/ui/OutfitPictures.h"
#include "outfits/ui/OutfitTexts.h"
#include "story/IOutfitWardrobe.h"
#include "story/model/StoriesModelsStorage.h"

namespace Code {

namespace {

constexpr QSize RoomOutOfFocus(270, 480); // little more than its light is seen

} // namespace

void PreviewScreen::Construct(OutfitEntry entry, OutfitTexts& texts, OutfitPictures& pictures,
    StoriesModelsStorage& storiesModelsStorage, IAsyncSpriteCreateService& asyncSpriteCreateService)
{
    SetEntry(std::move(entry));
    _first = _current = _entry.IsShownAsPack() ? -1 : 0;
    _texts = &texts;
    _pictures = &pictures;
    _storiesModelsStorage = &storiesModelsStorage;
    _sprites = &asyncSpriteCreateService;
}

void PreviewScreen::SetEntry(OutfitEntry entry)
{
    _entry = std::move(entry);
    _people.clear();
    for (const auto& outfit : _entry.Outfits)
        _people << QVariant::fromValue(&_cards.Of({{outfit}, nullptr}));
}

void PreviewScreen::Show(OutfitEntry entry)
{
    // An entry with the same outfits leaves the row and the player's place in it alone.
    if (entry.Outfits == _entry.Outfits)
        return;
    SetEntry(std::move(entry));
    // For a pack _first stays as it is: it may be 0 by now, because the picture couldn't be
    // loaded.
    if (!_entry.IsShownAsPack())
        _first = 0;
    // The new row may be shorter. If somebody at 2 gets an entry with a single outfit, the bounds
    // are 0 and 0, and the place becomes 0.
    _current = std::clamp(_current, _first, int(_people.size()) - 1);
    emit peopleChanged();
    emit shown();
}

void PreviewScreen::Awake()
{
    _subscriptions += _button->Clicked.Subscribe([this] { Clicked(); });
    _subscriptions += _starsButton->Clicked.Subscribe([this] { StarsClicked(); });
    _subscriptions += _texts->Changed.Subscribe([this] { emit shown(); });
    // Without outfits there is no story and no pack to load pictures for. The subscriptions above
    // are made all the same.
    if (_entry.Outfits.empty())
        return;
    Forget(ShowRoom());
    if (_entry.IsShownAsPack())
        Forget(ShowPackPicture());
}

void PreviewScreen::SetupButtonEnabled(ButtonViewType type, bool isLocked)
{
    _buttonType = type;
    _isLocked = isLocked;
    emit buttonChanged();
    emit shown(); // another price may have come with another name
}

// This screen is hidden while the wardrobe opens: the story's loading screen lies beneath it, with the way out of a
// long wait.
Task<> PreviewScreen::OpenWardrobe(IOutfitWardrobe& wardrobe)
{
    SetActive(false);
    const auto opening = wardrobe.PutOn(Outfit());
    Forget(opening);
    // The result is looked at only once the opening has ended, whichever way: a failure or a
    // refusal brings the preview back instead of leaving it hidden.
    co_await Settled(opening);
    if (!opening.IsFailed() && opening.Result())
        Close();
    else
        SetActive(true);
}

void PreviewScreen::move(int by)
{
    // Stops at both ends instead of going round: in a pack of three the bounds are -1 and 2, so a
    // step of 1 from 2 stays at 2.
    _current = std::clamp(_current + by, _first, int(_people.size()) - 1);
    emit shown();
}

QString PreviewScreen::OutfitName() const
{
    if (_entry.Outfits.empty())
        return {};
    return _current < 0 ? _entry.Pack->EntityName : _entry.Outfits.at(_current)->EntityName;
}

QString PreviewScreen::Origin() const
{
    if (_entry.Outfits.empty())
        return {};
    return _current < 0 ? _texts->OriginOfAll(_entry) : _texts->Origin(*_entry.Outfits.at(_current));
}

Task<> PreviewScreen::ShowRoom()
{
    auto story = _storiesModelsStorage->GetStoryModelById(_entry.StoryId());
    if (story)
        story = co_await _storiesModelsStorage->GetWhole(story, Life());
    if (!story || story->wardrobeBackground.isEmpty())
        co_return;
    _room = co_await _sprites->CreateSpriteFromUrlAsync(
        story->wardrobeBackground, AssetsGroups::None, Life(), {}, true, RoomOutOfFocus);
    emit picturesCame();
}

// Without its picture a pack begins with whoever comes first.
Task<> PreviewScreen::ShowPackPicture()
{
    _packPicture = co_await _pictures->Load(_entry.Pack->PreviewPath, {}, Life());
    if (_packPicture.isNull()) {
        _first = 0;
        // Whoever still looks at the pack's picture goes from -1 to 0; somebody who has moved on
        // to 2 in the meantime stays there.
        _current = std::max(_current, _first);
        emit shown();
    }
    emit picturesCame();
}

} // namespace Code
