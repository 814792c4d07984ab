#include "save/StorySaveRecords.h"

namespace Code {

StoryGameData StoryGameData::Clone() const
{
    auto copy = *this;
    copy.slotMetaData = SlotMetaData();
    return copy;
}

} // namespace Code
