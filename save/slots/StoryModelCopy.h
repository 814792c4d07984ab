#pragma once

#include "save/StorySaveRecords.h"

namespace Code {

// A slot's save as the device keeps it while the server hasn't got all of it.
struct StoryModelCopy : SaverSystem::StoryModel
{
    // The server's save to which the changes were made.
    std::optional<SaverSystem::StoryModel> Known;
    // What it was sent last, which it may have without the game having heard so.
    std::optional<SaverSystem::StoryModel> Tried;

    // Names in camel case, without the members that are null.
    QByteArray ToText() const;
    // Nothing for a blank text and for a copy without a slot of its own.
    static std::optional<StoryModelCopy> FromText(QByteArrayView text);
};
BOOST_DESCRIBE_STRUCT(StoryModelCopy, (SaverSystem::StoryModel), (Known, Tried))

} // namespace Code
