#pragma once

#include "story/model/LayerTree.h"
#include "story/model/Models.h"

#include <QImage>

namespace Code {

struct SkeletonData;

enum class BackgroundPos
{
    Default = 0,
    Left = 1,
    Right = 2,
    Center = 3
};

// A picture and where it came from. Two with the same path are the same picture, though one of them may have been
// decoded anew, unless the file was corrected meanwhile. One that could not be loaded has a path only, and shows
// nothing.
struct BackgroundSprite
{
    QString Path;
    QImage Image;
    QString Edition{}; // of the file

    friend bool operator==(const BackgroundSprite& a, const BackgroundSprite& b)
    {
        return a.Path == b.Path && a.Image.isNull() == b.Image.isNull() && a.Edition == b.Edition;
    }
};
using BackgroundSprites = std::vector<BackgroundSprite>;

// Where a layer of a slide's background comes from. The base picture is the first.
struct SlideBackInfo
{
    static constexpr int Picture = 1; // 0 is one too
    static constexpr int Animation = 2;

    int Z = 0;
    int PartType = Picture;
    QString ResolvedPath;
    std::optional<SpineSettingsModel> SpineSettings;
};

// A layer that was loaded: a picture, or a skeleton that moves by itself.
struct BackLayerData
{
    int Z = 0;
    int PartType = SlideBackInfo::Picture;
    BackgroundSprite Sprite; // of an animation only its path
    std::pair<Shared<SkeletonData>, std::optional<SpineSettingsModel>> SpineData{};
    bool IsLate = false; // it isn't there, but still on its way
};

// Layers of one kind that follow each other.
struct BackLayerGroup
{
    int PartType = SlideBackInfo::Picture;
    std::vector<BackLayerData> Layers;

    // One for each layer.
    BackgroundSprites CollectSprites() const;
};

// Never empty: throws std::invalid_argument.
class BackgroundArgs
{
public:
    explicit BackgroundArgs(BackgroundSprites sprites);
    const BackgroundSprites& Sprites() const { return _sprites; }

private:
    BackgroundSprites _sprites;
};

// The base picture and the layers that apply now, in their order.
std::vector<SlideBackInfo> DescribeBackground(
    const QString& basePicture, const std::vector<SlideLayerModelPtr>& validLayers);
std::vector<BackLayerGroup> GroupLayers(std::vector<BackLayerData> layers);

} // namespace Code
