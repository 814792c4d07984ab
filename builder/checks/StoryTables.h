#pragma once

#include "builder/checks/SeenParts.h"
#include "outfits/OutfitRecords.h"
#include "platform/Json.h"
#include "story/model/Models.h"
#include "story/model/SlideDto.h"

#include <map>
#include <set>

namespace Code {

// All that there is of a story, for whoever looks for what doesn't fit together.
struct StoryTables
{
    int StoryId = 0;
    std::map<QString, QByteArray> Common{}; // by file
    std::vector<Shared<std::vector<SlideDto>>> Slides{};
    std::vector<WardrobeEntityDto> Outfits{};
    SeenParts Seen{};
    std::set<int> CardGame{}; // whose points a card game changes and asks for

    Json::Value Find(const QString& file) const
    {
        const auto text = Common.find(file);
        return text == Common.end() ? Json::Value() : Json::Read<Json::Value>(text->second).value_or(Json::Value());
    }
};

} // namespace Code
