#pragma once

#include "platform/Task.h"

#include <QString>

#include <boost/describe.hpp>

#include <map>

namespace Code {

BOOST_DEFINE_FIXED_ENUM_CLASS(IconTypeEnum, int, Donut, Coffee, Star, Wheel, Subscription, Check)
enum class CelebrateEnum
{
    None,
    Halloween,
    NewYear
};

// One icon of a set. A sprite is the name under which it is drawn (`donut`).
struct IconData
{
    IconTypeEnum IconType;
    QString SpriteRef;
};
using IconSet = std::vector<IconData>;

// The currencies and features in pictures: the general set, stories that draw theirs in their own style, and seasons.
struct IconsConfig
{
    CelebrateEnum CurrentCelebrate = CelebrateEnum::None;
    IconSet GeneralIcons{{IconTypeEnum::Donut, "donut"}, {IconTypeEnum::Coffee, "coffee"}, {IconTypeEnum::Star, "star"},
        {IconTypeEnum::Wheel, "wheel_small"}, {IconTypeEnum::Subscription, "crown"}, {IconTypeEnum::Check, "check"}};
    std::map<int, IconSet> StoryIcons;
    std::map<CelebrateEnum, IconSet> CelebrateIcons;
};

// Brings a sprite so far that it can be drawn at once; fails when there is none of that name.
using SpriteLoader = std::function<Task<>(const QString& spriteRef)>;
Task<> LoadSprite(const QString& spriteRef);

// Which sprite shows an icon at this moment: the season's, else the open story's, else the general one.
class IconsService
{
public:
    void Construct(const IconsConfig& config, const SpriteLoader& loadSprite);

    // With the menu, where no story's icons are shown.
    Task<> PreloadIcons();
    Task<> PreloadStoryIcons(int storyId);
    void UnloadStoryIcons();

    // Empty when there is none.
    QString GetGeneralIcon(IconTypeEnum icon, bool needShowError = true) const;
    QString GetStoryIcon(IconTypeEnum icon) const;

private:
    using Sprites = std::map<IconTypeEnum, QString>;
    struct LoadedSet
    {
        Sprites icons;
        std::optional<Task<>> loading;
    };
    Task<> Preload(const std::shared_ptr<LoadedSet>& set, const IconSet& records) const;
    static Task<> Load(std::shared_ptr<LoadedSet> set, IconSet records, SpriteLoader loadSprite);

    IconsConfig _config;
    SpriteLoader _loadSprite;
    std::shared_ptr<LoadedSet> _generalIcons = std::make_shared<LoadedSet>();
    std::shared_ptr<LoadedSet> _celebrateIcons = std::make_shared<LoadedSet>();
    std::shared_ptr<LoadedSet> _storyIcons = std::make_shared<LoadedSet>();
    std::optional<int> _lastStoryId;
};

} // namespace Code
