/*
 * Describes at compile time how each type of look record becomes a model: which model it is, how
 * Fill copies the plain fields, where the images go and what to log. BuildModels and its helpers
 * in LookModelsService.cpp pick the specialization by record type. They also test with requires
 * whether Images, NoPrice and NoServerRecords exist, so adding or leaving out one of these members
 * changes what is done, not just a text. Prices from the server and image paths are filled in
 * after Fill has run.
 */
#pragma once

#include "characters/LookItems.h"

namespace Code {

// What is particular to each kind of look item: the model that its record becomes, and what the log says.
template <class Dto>
struct LookKind;

// Serves the records that have all six of these fields. Makeup has no is_canonical and appearances
// have no price, so their Fill functions copy by hand. The character is not copied here; a Fill
// that needs it sets it itself.
template <class Dto>
void FillWardrobeItem(const Dto& dto, BaseWardrobeItemModel& model)
{
    model.Id = dto.id;
    model.Name = dto.name;
    model.Price = dto.price;
    model.Excluded = dto.excluded;
    model.IsCanonical = dto.is_canonical;
    // Built from iterators, so the model's elements need only be constructible from ConditionDto.
    model.Conditions = {dto.conditions.begin(), dto.conditions.end()};
}

// Without Images, makeup is not dropped for lacking a picture, and without NoPrice its price stays
// the one in the record, even when that comes from a bundle.
template <>
struct LookKind<MakeupDto>
{
    using Model = MakeupModel;
    static constexpr auto NoRecords = "makeupDtoArray array is null.";
    static constexpr auto NoServerRecords = "makeupDto array from server is null.";
    static constexpr auto NoRecord = "Makeup data is null. The serial number in the array: %1";

    static void Fill(const MakeupDto& dto, MakeupModel& model)
    {
        model.Id = dto.id;
        model.Name = dto.name;
        model.Price = dto.price;
        model.Currency = WardrobeCurrency(dto.currency);
        model.Excluded = dto.excluded;
        model.Character = dto.character;
        model.IsMain = dto.main;
    }
};

// Fill takes the base record, CompositePartCharacterDto, so that layered costumes can inherit it
// unchanged.
template <>
struct LookKind<HairStylesDto>
{
    using Model = CompositeCostumeModel;
    static constexpr auto Images = &CompositeCostumeModel::images;
    // The order given to the single sprite when a record has no list of layers. With an empty
    // sprites list and a sprite "a" the model gets one image, "a" at 600; with layers present each
    // brings its own order and this number is unused.
    static constexpr int SingleImageOrder = 600;
    static constexpr auto NoRecords = "HairStylesDto array is null.";
    static constexpr auto NoServerRecords = "HairStylesDto from server is null.";
    static constexpr auto NoRecord = "HairStyle data is null. The serial number in the array: %1";
    static constexpr auto NoPrice = "Failed to get costume data from server. Id: %1";

    // Layered items bring no relation points, whatever the record says.
    static void Fill(const CompositePartCharacterDto& dto, CompositeCostumeModel& model)
    {
        FillWardrobeItem(dto, model);
        model.Character = dto.character;
        model.main = dto.main;
    }
};

// Takes Model, Images and Fill from the hairstyles, as both kinds share one model. The constants
// below hide the inherited ones, so a single sprite gets order 300 here and not 600.
template <>
struct LookKind<CompositePartCharacterDto> : LookKind<HairStylesDto>
{
    static constexpr int SingleImageOrder = 300;
    static constexpr auto NoRecords = "CompositePartCharacterDto array is null.";
    static constexpr auto NoServerRecords = "CompositePartCharacterDto array from server is null.";
    static constexpr auto NoRecord = "Costume data is null. The serial number in the array: %1";
    static constexpr auto NoPrice = "Failed to get costume data from server. Id: %1";
};

// Images points at a list with one picture for each emotion instead of layers. These have no
// order, hence no SingleImageOrder; FindImages has an overload of its own for this record. This is
// also the kind whose relation points are copied.
template <>
struct LookKind<CostumesDto>
{
    using Model = CostumesModel;
    static constexpr auto Images = &CostumesModel::sprites;
    static constexpr auto NoRecords = "CostumesDto array is null.";
    static constexpr auto NoServerRecords = "CostumesDto array from server is null.";
    static constexpr auto NoRecord = LookKind<CompositePartCharacterDto>::NoRecord;
    static constexpr auto NoPrice = LookKind<CompositePartCharacterDto>::NoPrice;

    static void Fill(const CostumesDto& dto, CostumesModel& model)
    {
        FillWardrobeItem(dto, model);
        model.CharacterId = dto.characterId;
        model.CharacterPoints = dto.characterPoints;
        model.CharacterName = dto.characterName;
        model.Main = dto.main;
    }
};

// There is no SingleImageOrder because the record has no single sprite to fall back on.
template <>
struct LookKind<AccessoryDto>
{
    using Model = AccessoryModel;
    static constexpr auto Images = &AccessoryModel::Images;
    static constexpr auto NoRecords = "accessoriesDto array is null.";
    static constexpr auto NoServerRecords = "accessoriesDto from server is null.";
    static constexpr auto NoRecord = "Accessory data is null. The serial number in the array: %1";
    static constexpr auto NoPrice = "Failed to get accessory data from server. Id: %1";

    static void Fill(const AccessoryDto& dto, AccessoryModel& model)
    {
        FillWardrobeItem(dto, model);
        model.Character = dto.character;
        model.Main = dto.main;
    }
};

// Has neither NoServerRecords nor NoPrice, since faces are not sold. BuildModels can therefore be
// given no server list for them without logging an error.
template <>
struct LookKind<EmotionDto>
{
    using Model = EmotionModel;
    static constexpr auto Images = &EmotionModel::images;
    static constexpr int SingleImageOrder = 400;
    static constexpr auto NoRecords = "EmotionDto array is null.";
    static constexpr auto NoRecord = "Emotion data is null. The serial number in the array: %1";

    static void Fill(const EmotionDto& dto, EmotionModel& model)
    {
        model.id = dto.id;
        model.main = dto.main;
        model.emotion = dto.emotion;
        model.character = dto.character;
        model.makeupId = dto.makeup;
    }
};

template <>
struct LookKind<BodyDto>
{
    using Model = BodyModel;
    static constexpr auto Images = &BodyModel::images;
    // The lowest of the four single-image orders: body 100, costume 300, face 400, hair 600.
    static constexpr int SingleImageOrder = 100;
    static constexpr auto NoRecords = "BodyDto array is null.";
    static constexpr auto NoRecord = "Body data is null. The serial number in the array: %1";

    static void Fill(const BodyDto& dto, BodyModel& model)
    {
        model.id = dto.id;
        model.main = dto.main;
        model.character = dto.character;
        model.variant = dto.body_variant;
    }
};

// An appearance has no pictures of its own, just the ids of faces and bodies, so Images is left
// out and no image search is compiled in for it.
template <>
struct LookKind<AppearanceDto>
{
    using Model = AppearanceModel;
    static constexpr auto NoRecords = "AppearancesDto array is null.";
    static constexpr auto NoRecord = "Appearance data is null. The serial number in the array: %1";

    static void Fill(const AppearanceDto& dto, AppearanceModel& model)
    {
        model.Id = dto.id;
        model.Name = dto.name;
        model.IsCanonical = dto.is_canonical;
        model.Main = dto.main;
        model.IsHidden = dto.is_hidden;
        model.FaceList = dto.face;
        model.BodyList = dto.body;
        // The flag decides, not the id. With has_stat set and no stat_id the relation gets id 0;
        // without has_stat the model has no Stat, even if the record carries a name or a value.
        if (dto.has_stat)
            model.Stat = {dto.stat_id.value_or(0), dto.stat_name, dto.stat_value};
    }
};

} // namespace Code
