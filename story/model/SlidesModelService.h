#pragma once

#include "story/model/ISlidesServices.h"

namespace Code {

class IAssetBundleService;
class IAsyncAudioClipsCreateService;
class ILayerModelsResolvingService;
class ILoadImageFromWeb;
class StoriesModelsStorage;

class SlidesModelService : public ISlidesModelService
{
public:
    void Construct(ISlidesDtoService& slidesDtoService, IAsyncAudioClipsCreateService& audioClips,
        ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService, StoriesModelsStorage& stories,
        ILayerModelsResolvingService& layerModelsResolvingService);

    Task<std::shared_ptr<Slides>> GetSlidesModels(int chapterId, int storyId, int firstSlide, int lastSlide,
        ContentDelivery contentDelivery, Progress progress, bool loadAudioAndImages, QString locale,
        std::stop_token token) override;
    std::vector<int> GetPreloadSlidesIds(const std::vector<SlideDto>& slidesDto, int preloadSlidesCount) override;

private:
    // What the slides of one call have in common.
    struct Chapter
    {
        int id;
        ContentDelivery delivery;
        bool isComposite; // people are drawn in layers
        std::stop_token token;
    };

    // What can't be loaded is logged and left out: only cancelling ends the chapter's load.
    Task<> LoadMedia(SlideModel& slide, const SlideDto& dto, const Chapter& chapter);
    Task<std::vector<OrderedImagePath>> LoadLayer(
        const CharacterLayerDto& dto, CharacterLayerEnum layer, const SlideModel& slide, const Chapter& chapter);
    Task<std::shared_ptr<const Clip>> LoadClip(QString source, const SlideModel& slide, const Chapter& chapter);
    Task<QString> LoadImage(QString source, const SlideModel& slide, const Chapter& chapter);

    ISlidesDtoService* _slidesDtoService = nullptr;
    IAsyncAudioClipsCreateService* _audioClips = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    ILayerModelsResolvingService* _layerModelsResolvingService = nullptr;
};

} // namespace Code
