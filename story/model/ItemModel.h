#pragma once

#include "platform/Json.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/Models.h"
#include "story/model/StoryContent.h"

namespace Code {

struct ItemDto
{
    int id = 0;
    QString name;
    QString sprite;
};
BOOST_DESCRIBE_STRUCT(ItemDto, (), (id, name, sprite))

// Something that the player can take in a story.
struct ItemModel
{
    int Id = 0;
    QString Name;
    QString Sprite; // where its picture can be loaded from; may be empty
};

class IItemsModelsService
{
public:
    virtual ~IItemsModelsService() = default;
    // Absent when the story has no items, or when the token has stopped.
    virtual Task<Models<ItemModel>> GetItemsModels(StoryContent content, Progress progress) = 0;
};

} // namespace Code
