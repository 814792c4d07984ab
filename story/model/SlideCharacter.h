/*
 * Holds a character on a slide in two forms, the records as sent and the model that is built from
 * them. Each record is followed by a Boost.Describe list that shows its fields to generic code, so
 * a new field must be added to that list too.
 */
#pragma once

#include "story/model/OrderedImagePath.h"

#include <optional>
#include <vector>

namespace Code {

// The layers of which a person's picture is made.
enum class CharacterLayerEnum
{
    Body = 0,
    Emotion = 1,
    HairStyle = 2,
    Costume = 3,
    Accessory = 4,
    Makeup = 5
};

struct LayerOptionsDto
{
    int id = 0;
    QString sprite{};
    std::vector<OrderedImagePathDto> sprites{};
};
BOOST_DESCRIBE_STRUCT(LayerOptionsDto, (), (id, sprite, sprites))

struct CharacterLayerDto
{
    QString layerName{}; // "body", "emotion", "hairstyle", "costume", "accessory"
    // When these are missing, the mistake is reported and the part gets the id 0.
    std::optional<LayerOptionsDto> options{};
};
BOOST_DESCRIBE_STRUCT(CharacterLayerDto, (), (layerName, options))

// Who stands on a slide.
struct SlideCharacterDto
{
    int id = 0;
    QString name{};
    QString sprite{};
    QString pos{};
    bool mirrored = false;
    int emotion = 0;
    int makeup_id = 0;
    bool main = false;
    std::vector<CharacterLayerDto> bodyParts{};
    QString height{};
};
BOOST_DESCRIBE_STRUCT(
    SlideCharacterDto, (), (id, name, sprite, pos, mirrored, emotion, makeup_id, main, bodyParts, height))

struct LayerOptionsModel
{
    int id = 0;
    std::vector<OrderedImagePath> images;
};

struct CharacterLayerModel
{
    CharacterLayerEnum layer = CharacterLayerEnum::Body;
    LayerOptionsModel option;
};

struct SlideCharacterModel
{
    const LayerOptionsModel* GetBodyPartByLayerOrNull(CharacterLayerEnum layer) const;
    // Null means that the layer is missing, an empty list that the part exists without images. The
    // pointer leads into bodyParts, so it lasts no longer than that vector's elements.
    const std::vector<OrderedImagePath>* GetImagesByLayerOrNull(CharacterLayerEnum layer) const;

    int id = 0; // 0: nobody
    QString name;
    QString pos;
    bool mirrored = false;
    QString imagePath; // the whole picture, in stories without layered people
    int emotion = 0;
    int makeup_id = 0;
    bool main = false;
    bool composite = false;
    // BuildSlide fills this only for a composite character. Several parts may have the same layer,
    // since an unknown layer word is stored as Body.
    std::vector<CharacterLayerModel> bodyParts;
    QString height;
};

} // namespace Code
