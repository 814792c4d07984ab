#pragma once

#include "save/IPlayerMemory.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/StatGroups.h"

namespace Code {

class IAssetBundleService;
class ICharactersRelatedModelsStorage;
class ILocalStoryProgressService;
class ISlotsService;
class RelationController;
class SignalBus;

// The story that was left last, as it stood, until another one is open or another player comes: where the network is
// away it can be read on. Its saves are on the device.
class LeftStory : public IPlayerMemory
{
public:
    void Construct(OpenStory& open, StatGroupsModelStorage& statGroups, ICharactersRelatedModelsStorage& looks,
        const IAssetBundleService& bundles, const ISlotsService& slotsService,
        const ILocalStoryProgressService& progress, RelationController& relations, SignalBus& signalBus);
    void BeginPlayer() override;

    void NoteOpened(QString locale) { _isOpen = true, _left.reset(), _locale = std::move(locale); }
    void NoteTranslated(QString locale) { _locale = std::move(locale); }
    // In which language the open story was read: one that goes on is still in its own.
    const QString& Locale() const { return _locale; }
    // Before another one begins to open, which may fail. One that isn't whole couldn't be read to its end.
    void Keep(bool isWhole);
    // Unless the slot's reader stands elsewhere by now.
    bool MayGoOn(StorySlot slot) const;
    // In place of a load that finds no server, which ends. False when it may not.
    bool GoOn(StorySlot slot);

private:
    struct Left
    {
        OpenStory Story;
        StatGroupsModelStorage StatGroups;
        ChapterRelations Points; // another slot's may be in memory by now
    };

    OpenStory* _open = nullptr;
    StatGroupsModelStorage* _statGroups = nullptr;
    ICharactersRelatedModelsStorage* _looks = nullptr;
    const IAssetBundleService* _bundles = nullptr;
    const ISlotsService* _slotsService = nullptr;
    const ILocalStoryProgressService* _progress = nullptr;
    RelationController* _relations = nullptr;
    SignalBus* _signalBus = nullptr;
    bool _isOpen = false;
    QString _locale;
    std::optional<Left> _left;
};

} // namespace Code
