#pragma once

#include "platform/Routine.h"
#include "story/model/ISlidesServices.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class IAssetBundleService;
class IAsyncAudioClipsCreateService;
class ILayerModelsResolvingService;
class ILoadImageFromWeb;
class StoriesModelsStorage;

class SlidesModelService : public ISlidesModelService
{
public:
    void Construct(ISlidesDtoService& dtoService, IAsyncAudioClipsCreateService& audioClips,
        ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService, StoriesModelsStorage& stories,
        ILayerModelsResolvingService& layerModelsResolvingService);

    Task<std::shared_ptr<Slides>> GetSlidesModels(
        StoryContent content, int firstSlide, int lastSlide, Progress progress, bool loadAudioAndImages) override;
    Task<> UntilTranslated(std::stop_token stop) override;
    std::vector<int> GetPreloadSlidesIds(const std::vector<SlideDto>& slidesDto, int preloadSlidesCount) override;

private:
    RecordList<SlideDto> FetchTranslation(const StoryContent& content) const;
    // Puts the translated texts into the slides as soon as they have come.
    static Task<> Translate(std::shared_ptr<Slides> slides, RecordList<SlideDto> translation, std::stop_token stop);
    // Finds the paths of all that the slide shows. The files themselves may still be on their way.
    Task<> LoadMedia(std::shared_ptr<SlideModel> slide, Shared<SlideDto> dto, StoryContent content);
    std::vector<OrderedImagePath> FindImages(
        const CharacterLayerDto& dto, CharacterLayerEnum layer, const StoryContent& content) const;
    using Sounds = std::map<QString, std::shared_ptr<SlideSound>>; // by where they come from
    Task<> LoadSound(QString source, std::shared_ptr<SlideSound> sound, StoryContent content);
    Task<std::shared_ptr<const Clip>> LoadClip(const QString& source, const StoryContent& content);
    QString PathOf(const QString& source, const StoryContent& content) const;

    ISlidesDtoService* _dtoService = nullptr;
    IAsyncAudioClipsCreateService* _audioClips = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    ILayerModelsResolvingService* _layerModelsResolvingService = nullptr;
    Task<> _translated = Finished();
    Routine _translating; // stopped by the next load, whose texts a late translation would overwrite
};

} // namespace Code
