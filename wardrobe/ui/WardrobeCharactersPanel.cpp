/*
 * Works out which heads stand beside the wardrobe, loads their faces and passes both to QML. Show
 * filters the story's characters through FindHeads, lets ListWardrobeHeads put them in order, and
 * loads all the faces together before it changes what is on display. Faces that are still late are
 * awaited by ShowLater, which then runs Show again from the start. _showing lets a newer Show or a
 * Hide call off the work before it. _characters and _heads have to stay equally long and in the
 * same order, because choose looks up a tapped head by its index; null stands for a lock
 * throughout.
 */
#include "wardrobe/ui/WardrobeCharactersPanel.h"

#include "characters/CharacterModel.h"
#include "characters/LookLists.h"
#include "characters/StoryPeople.h"
#include "characters/actors/ActorSpritesStorage.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"
#include "ui/popups/IPopupBuilderService.h"
#include "wardrobe/items/IWardrobeCharactersOrderService.h"

namespace Code {

// With characters 1 (main), 2, 3 and 4, all supporting the wardrobe and none excluded, and the
// order {3}, the result is {1, 3, null, null}: the hero, whoever has been met, then one lock each
// for 2 and 4.
std::vector<Shared<CharacterModel>> ListWardrobeHeads(
    const std::vector<Shared<CharacterModel>>& characters, const std::vector<int>& order)
{
    std::vector<Shared<CharacterModel>> heads, locks;
    for (const auto& character : characters) {
        if (!character->SupportsWardrobe)
            continue;
        // The hero goes first whether or not the order names them; the second loop passes over a
        // main character so that they don't appear twice.
        if (character->Main)
            heads.insert(heads.begin(), character);
        else if (!character->ExcludeFromFavoritesList && std::ranges::find(order, character->Id) == order.end())
            locks.push_back(nullptr);
    }
    // Checked before the order is walked, while only a main character can be in the list. The
    // others are still listed after the error.
    if (heads.empty())
        Log::Error("Could not find main character model!");
    for (const int id : order) {
        const auto character = FindById(characters, id);
        if (!character || !character->SupportsWardrobe)
            Log::Error(QString("Could not find character with id: %1").arg(id));
        else if (!character->Main && !character->ExcludeFromFavoritesList)
            heads.push_back(character);
    }
    heads.insert(heads.end(), locks.begin(), locks.end());
    return heads;
}

void WardrobeCharactersPanel::Construct(const OpenStory& open, StoryPeople& people,
    IWardrobeCharactersOrderService& charactersOrder, ActorSpritesStorage& actorSpritesStorage,
    IPopupBuilderService& popupBuilder)
{
    _open = &open;
    _people = &people;
    _charactersOrder = &charactersOrder;
    _sprites = &actorSpritesStorage;
    _popupBuilder = &popupBuilder;
}

Task<> WardrobeCharactersPanel::Show()
{
    const auto newer = _showing.Restart();
    if (!_open->IsCharactersWardrobeSupported())
        co_return;
    const auto characters = FindHeads();
    std::vector<QString> icons;
    for (const auto& character : characters)
        if (character)
            icons.push_back(character->IconPath);
    // Asked before any loading starts, because the second FindLate below is given this earlier
    // answer. The two calls can't change places with the loading.
    const auto before = _sprites->FindLate(std::move(icons));
    std::vector<Task<QImage>> loading;
    // A lock gets a finished empty image instead of being left out, so that faces[i] belongs to
    // characters[i].
    for (const auto& character : characters)
        loading.push_back(character
                              ? _sprites->GetSpriteByPath(character->IconPath, newer, IAsyncSpriteCreateService::Icon)
                              : Finished(QImage()));
    const auto faces = co_await WhenAll(std::move(loading));
    // A newer Show or a Hide may have come during the wait. Stopping here keeps an old result from
    // overwriting theirs.
    ThrowIfStopped(newer);

    QVariantList heads;
    std::vector<QString> missing;
    for (size_t i = 0; i < characters.size(); ++i) {
        heads << QVariantMap{{"id", characters[i] ? characters[i]->Id : 0}, {"face", faces[i]}};
        // An empty face counts as missing only where there is a character; for a lock it is
        // expected.
        if (characters[i] && faces[i].isNull())
            missing.push_back(characters[i]->IconPath);
    }
    _characters = characters;
    _heads = heads;
    emit shown();
    // Not awaited, so Show ends with the heads it has, though some may lack a face.
    if (auto late = _sprites->FindLate(std::move(missing), before); !late.empty())
        Forget(ShowLater(std::move(late), newer));
}

// One arrival is enough to go on. If three faces are late, the first brings a new Show, which
// starts another wait if the other two are still missing. The token is that of the Show which
// began this wait, so a newer one ends it.
Task<> WardrobeCharactersPanel::ShowLater(std::vector<QString> late, std::stop_token newer)
{
    co_await _sprites->UntilAnyIsThere(std::move(late), newer);
    Forget(Show());
}

// All who have a head, and null for each lock. Whoever can't be drawn has neither.
std::vector<Shared<CharacterModel>> WardrobeCharactersPanel::FindHeads() const
{
    auto characters = ListOf(_open->CharactersModels);
    auto order = _charactersOrder->CharactersOrderList();
    std::erase_if(characters, [&](const auto& character) {
        // The hero stays even if they can't be drawn. Those without wardrobe support are left for
        // ListWardrobeHeads to deal with.
        if (character->Main || !character->SupportsWardrobe)
            return false;
        const auto& looks = _people->Find(character->Id).Looks;
        const bool isDrawn = !looks.Bodies.empty() && !looks.Faces.empty();
        // The id has to leave the order as well, or ListWardrobeHeads would look for the erased
        // character and log an error. The order is a local copy.
        if (!isDrawn)
            std::erase(order, character->Id);
        return !isDrawn;
    });
    return ListWardrobeHeads(characters, order);
}

void WardrobeCharactersPanel::Hide()
{
    // Stopped before the lists are cleared, so that a load still under way can't fill them again.
    _showing.Stop();
    _characters.clear();
    _heads.clear();
    emit shown();
}

// Marks a head without raising OnSelectCharacter, so the owner can set the selection without it
// counting as a tap.
void WardrobeCharactersPanel::SetSelectedButtonForCharacter(int characterId)
{
    _selected = characterId;
    emit selectedChanged();
}

void WardrobeCharactersPanel::choose(int index)
{
    // The index has to be that of a head now on display; at() throws for any other, negative ones
    // included.
    const auto character = _characters.at(index);
    if (!character)
        return ExplainLock();
    if (character->Id == _selected)
        return;
    // Selected before the event is raised, so listeners already find the new selection, and a
    // second tap on the same head ends at the check above.
    SetSelectedButtonForCharacter(character->Id);
    OnSelectCharacter(character);
}

void WardrobeCharactersPanel::ExplainLock()
{
    Forget(_popupBuilder->NewStoryPopup("CreateWardrobeCharacterClosedPopup")
            .WithTitle("WardrobeCharacterClosedPopup.Title")
            .AddContent("WardrobeCharacterClosedPopup.Description")
            .WithCloseButtons("Button.Close", false)
            .CreateAndShow());
}

} // namespace Code
