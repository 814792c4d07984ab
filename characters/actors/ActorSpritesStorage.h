#pragma once

#include "characters/PersonLayers.h"
#include "content/AssetsGroups.h"
#include "platform/Task.h"

#include <QCache>
#include <QImage>

namespace Code {

class IAssetBundleService;
class IAsyncSpriteCreateService;
class IGameplayService;

// Pictures of people, and the single ones of a story, from wherever its content comes. Each scene has one: what it kept
// goes with the scene.
class ActorSpritesStorage
{
public:
    void Construct(IGameplayService& gameplayService, IAssetBundleService& assetBundleService,
        IAsyncSpriteCreateService& asyncSpriteCreateService);

    // Null, and logged, when it can't be had.
    Task<QImage> GetSpriteByPath(
        QString imagePath, std::stop_token stop = {}, AssetsGroups group = AssetsGroups::Story);

    // One picture out of a person's layers, for being shown at that height in pixels of the screen (0: at any). A layer
    // that can't be had is left out; null without a body. The last few are kept.
    Task<QImage> GetPerson(
        PersonLayers layers, int height = 0, std::stop_token stop = {}, AssetsGroups group = AssetsGroups::Story);

private:
    static constexpr int KeptPeople = 6;

    IGameplayService* _gameplayService = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    QCache<QString, QImage> _people{KeptPeople};
};

} // namespace Code
