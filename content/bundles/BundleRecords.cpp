/*
 * Turns the tables in a bundle of texts into the records of a story or a chapter. The Read
 * templates do it for JSON: one parses a table and charges its size to a Room, the other stores
 * the result as a shared, constant list. Tables of one record draw on the same Room, so their sum
 * is limited and not just the single table.
 */
#include "content/bundles/BundleRecords.h"

namespace Code {

namespace {

// Charged before parsing, so that a table that is too large isn't parsed at all. An absent table
// costs nothing and gives nullopt.
template <class T>
std::optional<T> Read(const Bundle& bundle, const QString& name, Json::Room& room)
{
    const auto json = bundle.Read(name, AssetKind::Text);
    if ((room -= ContentBudget::TableByte * json.size()) < 0)
        throw JsonError("there is too much in the tables");
    return json.isNull() ? std::nullopt : Json::ReadTable<T>(json, room);
}

// When the table is absent, the target keeps what it had.
template <class T>
void Read(const Bundle& bundle, const QString& name, Records<T>& to, Json::Room& room)
{
    if (auto records = Read<std::vector<T>>(bundle, name, room))
        to = std::make_shared<const std::vector<T>>(std::move(*records));
}

// Where a favourite has one picture instead of a list, it lies at the usual height.
template <class Model>
std::vector<Shared<Model>> WithImages(std::vector<Model> models, int order)
{
    std::vector<Shared<Model>> shared;
    for (auto& model : models) {
        // A list that is there wins over the single path. Otherwise a body's picture gets a list
        // of one at 100, an emotion's at 400.
        if (!model.imagePath.isEmpty() && model.images.empty())
            model.images = {{model.imagePath, order}};
        shared.push_back(std::make_shared<const Model>(std::move(model)));
    }
    return shared;
}

void ReadFavorites(const Bundle& bundle, Models<FavoriteWardrobeModel>& to, Json::Room& room)
{
    const auto records = Read<std::vector<FavoriteWardrobeRecord>>(bundle, "wardrobe_favorites_config", room);
    if (!records)
        return;
    std::vector<Shared<FavoriteWardrobeModel>> models;
    for (const auto& record : *records)
        models.push_back(std::make_shared<const FavoriteWardrobeModel>(FavoriteWardrobeModel{
            record.CharacterId, WithImages(record.BodyModels, 100), WithImages(record.EmotionModels, 400)}));
    to = std::move(models);
}

} // namespace

// Tables are stored one by one: when one of them throws, those before it stay filled. Room isn't
// refilled, so a second call goes on with what is left.
void StoryRecords::ReadConfigs(const Bundle& bundle)
{
    Read(bundle, "costumes_config", Costumes, Room);
    Read(bundle, "sliced_costumes_config", SlicedCostumes, Room);
    Read(bundle, "hairstyles_config", HairStyles, Room);
    Read(bundle, "appearances_config", Appearances, Room);
    Read(bundle, "accessories_config", Accessories, Room);
    Read(bundle, "makeup_config", Makeup, Room);
    Read(bundle, "characters_config", Characters, Room);
    Read(bundle, "items_config", Items, Room);
    Read(bundle, "glossary_articles_config", GlossaryArticles, Room);
    Read(bundle, "stat_groups_config", StatGroups, Room);
    ReadFavorites(bundle, WardrobeFavorites, Room);
    if (auto clips = Read<std::map<int, QString>>(bundle, "video_clips_config", Room))
        VideoClips = std::move(*clips);
}

void StoryRecords::ReadPreviewBackgrounds(const Bundle& bundle)
{
    const QString table = "preview_backgrounds_config";
    // This table is XML and isn't charged to Room.
    if (const auto document = bundle.Read(table, AssetKind::Text); !document.isNull())
        PreviewBackgrounds = BundleXmlParser::Parse(document, table);
}

// Draws on the chapter's own Room, whatever the story's tables have used.
void ChapterRecords::ReadConfigs(const Bundle& bundle)
{
    Read(bundle, "slides_config", Slides, Room);
    Read(bundle, "emotions_config", Emotions, Room);
    Read(bundle, "body_config", Bodies, Room);
}

} // namespace Code
