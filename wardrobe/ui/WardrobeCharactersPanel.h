#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"
#include "platform/Routine.h"
#include "story/model/Models.h"

#include <QImage>
#include <QVariantList>

namespace Code {

class ActorSpritesStorage;
struct OpenStory;
class IPopupBuilderService;
class IWardrobeCharactersOrderService;
class StoryPeople;
struct CharacterModel;

// The heads beside the wardrobe: the hero, then everybody whom the player has met, and a lock for each of the others.
class WardrobeCharactersPanel : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QVariantList heads MEMBER _heads NOTIFY shown)
    Q_PROPERTY(int selected MEMBER _selected NOTIFY selectedChanged) // a character's id
    QML_NAMED_ELEMENT(WardrobeCharactersPanelBehaviour)
public:
    // The player has tapped the head of somebody who wasn't selected.
    Event<Shared<CharacterModel>> OnSelectCharacter;

    void Construct(const OpenStory& open, StoryPeople& people, IWardrobeCharactersOrderService& charactersOrder,
        ActorSpritesStorage& actorSpritesStorage, IPopupBuilderService& popupBuilder);

    // Ends when the heads are there; a face that is late appears when it has come. A newer call, or Hide, calls it off.
    Task<> Show();
    void Hide();
    void SetSelectedButtonForCharacter(int characterId);

    Q_INVOKABLE void choose(int index);

signals:
    void shown();
    void selectedChanged();

private:
    Task<> ShowLater(std::vector<QString> late, std::stop_token newer);
    std::vector<Shared<CharacterModel>> FindHeads() const;
    void ExplainLock();

    const OpenStory* _open = nullptr;
    StoryPeople* _people = nullptr;
    IWardrobeCharactersOrderService* _charactersOrder = nullptr;
    ActorSpritesStorage* _sprites = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;

    std::vector<Shared<CharacterModel>> _characters; // as the heads; null where there is a lock
    QVariantList _heads;
    int _selected = 0;
    Routine _showing;
};

// Who has a head, in that order; null for those who have a lock.
std::vector<Shared<CharacterModel>> ListWardrobeHeads(
    const std::vector<Shared<CharacterModel>>& characters, const std::vector<int>& order);

} // namespace Code
