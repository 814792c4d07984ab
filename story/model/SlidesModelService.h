#pragma once

#include "story/model/ISlidesServices.h"

namespace Code {

class IAssetBundleService;
class IAsyncAudioClipsCreateService;
class ILayerModelsResolvingService;
class ILoadImageFromWeb;
class ISlidesDtoService;
class StoriesModelsStorage;

class SlidesModelService : public ISlidesModelService
{
public:
    void Construct(ISlidesDtoService& dtoService, IAsyncAudioClipsCreateService& audioClips,
        ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService, StoriesModelsStorage& stories,
        ILayerModelsResolvingService& layerModelsResolvingService);

    Task<std::shared_ptr<Slides>> GetSlidesModels(
        StoryContent content, int firstSlide, int lastSlide, Progress progress, bool loadAudioAndImages) override;
    std::vector<int> GetPreloadSlidesIds(const std::vector<SlideDto>& slidesDto, int preloadSlidesCount) override;

private:
    Task<Shared<std::vector<SlideDto>>> FetchRecords(StoryContent content);
    // What can't be loaded is logged under its owner and left out: only cancelling ends the chapter's load.
    Task<> LoadMedia(std::shared_ptr<SlideModel> slide, Shared<SlideDto> dto, StoryContent content);
    Task<std::vector<OrderedImagePath>> LoadLayer(
        const CharacterLayerDto& dto, CharacterLayerEnum layer, QString owner, const StoryContent& content);
    using Sound = std::shared_ptr<const Clip> SlideModel::*;
    Task<> LoadSound(std::shared_ptr<SlideModel> slide, Sound sound, QString source, StoryContent content);
    Task<> LoadLateSound(std::shared_ptr<SlideModel> slide, Sound sound, QString source, StoryContent content);
    Task<std::shared_ptr<const Clip>> LoadClip(const QString& source, const StoryContent& content);
    Task<QString> LoadImage(QString source, QString owner, const StoryContent& content);

    ISlidesDtoService* _dtoService = nullptr;
    IAsyncAudioClipsCreateService* _audioClips = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    ILayerModelsResolvingService* _layerModelsResolvingService = nullptr;
};

} // namespace Code
