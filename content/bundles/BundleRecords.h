#pragma once

#include "characters/CharacterModel.h"
#include "content/GlossaryArticleDto.h"
#include "core/BundleXmlParser.h"
#include "platform/Bundle.h"
#include "platform/JsonTables.h"
#include "story/model/ItemModel.h"
#include "story/model/SlideModel.h"
#include "story/model/StatGroups.h"

namespace Code {

struct FavoriteWardrobeRecord
{
    int CharacterId = 0;
    std::vector<BodyModel> BodyModels{};
    std::vector<EmotionModel> EmotionModels{};
};
BOOST_DESCRIBE_STRUCT(FavoriteWardrobeRecord, (), (CharacterId, BodyModels, EmotionModels))

template <class T>
using Records = Shared<std::vector<T>>;

// What a story's bundles tell of it, as the content API has it. A kind that it doesn't bring is null.
struct StoryRecords
{
    Records<CostumesDto> Costumes{};
    Records<CompositePartCharacterDto> SlicedCostumes{};
    Records<HairStylesDto> HairStyles{};
    Records<AppearanceDto> Appearances{};
    Records<AccessoryDto> Accessories{};
    Records<MakeupDto> Makeup{};
    Records<CharacterDto> Characters{};
    Records<ItemDto> Items{};
    Records<GlossaryArticleDto> GlossaryArticles{};
    Records<StatGroupDto> StatGroups{};
    Models<FavoriteWardrobeModel> WardrobeFavorites{};
    std::map<int, QString> VideoClips{};         // slide → name of the bundle with its clip
    BundleXmlParser::Texts PreviewBackgrounds{}; // "Chapter.Preview.Back.<chapter>" → picture
    Json::Room Room = ContentBudget::Tables;

    // From the bundle of texts. Throws what reading it throws. For a worker.
    void ReadConfigs(const Bundle& bundle);
    void ReadPreviewBackgrounds(const Bundle& bundle);
};

struct ChapterRecords
{
    Records<SlideDto> Slides{};
    Records<EmotionDto> Emotions{};
    Records<BodyDto> Bodies{};
    Json::Room Room = ContentBudget::Tables;

    void ReadConfigs(const Bundle& bundle);
};

} // namespace Code
