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

    bool IsReset(int storyId) const override;
    void SetReset(int storyId, bool isReset) override;
    Task<> ResetToChapter(int storyId, int chapterOrder) override;

private:
    ISlotsService* _slots = nullptr;
    std::set<std::pair<int, int>> _restarted; // story and slot
};

} // namespace Code
