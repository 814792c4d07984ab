/*
 * Remembers which slots were restarted, in memory only, and removes the equipped items of their
 * later chapters through the slots service. The marks are dropped when another player begins.
 */
#pragma once

#include "save/IChaptersEquippedItemsService.h"
#include "save/IPlayerMemory.h"

#include <set>

namespace Code {

class ISlotsService;

class ResetChaptersEquippedItemsService : public IResetChaptersEquippedItemsService, public IPlayerMemory
{
public:
    void Construct(ISlotsService& slotsService) { _slots = &slotsService; }
    void BeginPlayer() override { _restarted.clear(); }

    bool IsReset(StorySlot slot) const override { return _restarted.contains(slot); }
    void SetReset(StorySlot slot, bool isReset) override;
    Task<> ResetToChapter(StorySlot slot, int chapterOrder) override;

private:
    ISlotsService* _slots = nullptr;
    // A slot stays in here until SetReset takes it out or a player begins.
    std::set<StorySlot> _restarted;
};

} // namespace Code
