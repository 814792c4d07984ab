#include "story/model/SlidesModelService.h"

#include "characters/ILayerModelsResolvingService.h"
#include "content/AsyncResourceLoaderService.h"
#include "content/IAssetBundleService.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/model/LoadPicture.h"
#include "story/model/SlideMistakes.h"
#include "story/model/SlideWalk.h"
#include "story/model/StoriesModelsStorage.h"

#include <QElapsedTimer>

#include <algorithm>

namespace Code {

namespace {

QString NameSlide(int chapterId, int slideId)
{
    return QString("Chapter %1, slide %2").arg(chapterId).arg(slideId);
}

void LogMistakes(int chapterId, int slideId, const SlideMistakes& mistakes)
{
    for (const auto& mistake : mistakes)
        Log::Error(NameSlide(chapterId, slideId) + ", " + Describe(mistake));
}

int DefaultOrder(CharacterLayerEnum layer)
{
    switch (layer) {
    case CharacterLayerEnum::Costume:
        return 300;
    case CharacterLayerEnum::Emotion:
        return 400;
    case CharacterLayerEnum::HairStyle:
        return 600;
    case CharacterLayerEnum::Accessory:
        return 700;
    case CharacterLayerEnum::Body:
    case CharacterLayerEnum::Makeup:
        break;
    }
    return 100;
}

bool HasBrokenLink(const std::vector<SlideDto>& slides)
{
    const SlideWalk walk(slides);
    const auto isMissing = [&](int id) { return !walk.Exists(id); };
    return std::ranges::any_of(slides, [&](const SlideDto& slide) {
        return std::ranges::any_of(slide.childs, isMissing, &ChildDto::id) ||
               std::ranges::any_of(slide.choices, isMissing, &ChoiceDto::slide) ||
               std::ranges::any_of(slide.items_choices, isMissing, &ItemChoiceDto::slide);
    });
}

// What the translation lacks comes from the original, in its place there.
std::vector<SlideDto> Complete(const std::vector<SlideDto>& translation, const std::vector<SlideDto>& original)
{
    const SlideWalk translated(translation);
    auto slides = translation;
    auto next = slides.begin();
    for (const auto& slide : original)
        next = 1 + (translated.Exists(slide.id) ? std::ranges::find(slides, slide.id, &SlideDto::id)
                                                : slides.insert(next, slide));
    return slides;
}

// What long work may take of each frame, so that the rest of the game goes on beside it.
class FrameShare
{
public:
    bool IsUsed()
    {
        const long frame = FrameLoop::Current().FrameCount();
        if (std::exchange(_frame, frame) != frame)
            _worked.start();
        return _worked.elapsed() >= 8;
    }

private:
    long _frame = -1;
    QElapsedTimer _worked;
};

} // namespace

void SlidesModelService::Construct(ISlidesDtoService& dtoService, IAsyncAudioClipsCreateService& audioClips,
    ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService, StoriesModelsStorage& stories,
    ILayerModelsResolvingService& layerModelsResolvingService)
{
    _dtoService = &dtoService;
    _audioClips = &audioClips;
    _loadImageFromWeb = &loadImageFromWeb;
    _assetBundleService = &assetBundleService;
    _stories = &stories;
    _layerModelsResolvingService = &layerModelsResolvingService;
}

Task<std::shared_ptr<Slides>> SlidesModelService::GetSlidesModels(
    StoryContent content, int firstSlide, int lastSlide, Progress progress, bool loadAudioAndImages)
{
    const auto records = content.delivery == ContentDelivery::Server
                             ? co_await FetchRecords(content)
                             : _assetBundleService->GetSlidesDto(content.storyId);
    Report(progress, 0.25F);
    if (!records) {
        Log::Error("SlidesDto array is null");
        co_return nullptr;
    }
    const auto story = _stories->GetStoryModelById(content.storyId);
    if (!story)
        throw std::runtime_error("story " + std::to_string(content.storyId) + " is not in the catalogue");

    const int count = int(records->size());
    const int end = lastSlide == -1 ? count : std::min(lastSlide, count);
    // How many steps ahead of the range slides are built as well.
    const int limit = lastSlide == -1 ? 0 : end - firstSlide;
    FrameShare share;
    SlideWalk walk(*records);
    auto slides = std::make_shared<Slides>(records->size());
    std::vector<Task<>> media;
    for (int i = firstSlide; i < end; ++i) {
        if (content.token.stop_requested())
            co_return nullptr;
        for (const size_t index : walk.Visit(i, i - firstSlide, limit)) {
            const auto& record = (*records)[index];
            if (walk.IsRepeated(index)) {
                LogMistakes(content.chapterId, record.id, {{SlideMistake::Kind::RepeatedSlide, "id"}});
                continue;
            }
            SlideMistakes mistakes;
            auto slide = BuildSlide(record, story->isCompositeWardrobe, walk, mistakes);
            LogMistakes(content.chapterId, record.id, mistakes);
            if (loadAudioAndImages)
                media.push_back(LoadMedia(slide, {records, &record}, content));
            (*slides)[index] = std::move(slide);
        }
        if (share.IsUsed())
            co_await NextFrame();
    }
    for (size_t i = 0; i < media.size(); ++i) {
        if (content.token.stop_requested())
            co_return nullptr;
        co_await media[i];
        Report(progress, 0.3F + 0.7F * float(i + 1) / float(media.size()));
    }
    co_return slides;
}

// Where the translation lacks whole slides, the story goes on in the language in which it was written.
Task<Shared<std::vector<SlideDto>>> SlidesModelService::FetchRecords(StoryContent content)
{
    auto records = co_await _dtoService->GetSlidesDto(content.chapterId, content.locale, content.token);
    if (!records || content.locale == "ru" || !HasBrokenLink(*records))
        co_return records;
    const auto fetching = _dtoService->GetSlidesDto(content.chapterId, "ru", content.token);
    co_await Settled(fetching);
    ThrowIfStopped(content.token);
    const auto original = fetching.IsFailed() ? nullptr : fetching.Result();
    co_return original ? std::make_shared<const std::vector<SlideDto>>(Complete(*records, *original)) : records;
}

std::vector<int> SlidesModelService::GetPreloadSlidesIds(const std::vector<SlideDto>& slidesDto, int preloadSlidesCount)
{
    const int count = int(slidesDto.size());
    const int end = preloadSlidesCount == -1 ? count : std::min(preloadSlidesCount, count);
    SlideWalk walk(slidesDto);
    std::vector<int> ids;
    for (int i = 0; i < end; ++i)
        for (const size_t index : walk.Visit(i, i, preloadSlidesCount == -1 ? 0 : end))
            if (!walk.IsRepeated(index))
                ids.push_back(slidesDto[index].id);
    return ids;
}

Task<> SlidesModelService::LoadMedia(std::shared_ptr<SlideModel> model, Shared<SlideDto> record, StoryContent content)
{
    auto& slide = *model;
    const auto& dto = *record;
    const auto owner = NameSlide(content.chapterId, dto.id);
    const std::vector sounds{LoadSound(model, &SlideModel::MusicPrimary, dto.music, content),
        LoadSound(model, &SlideModel::MusicSecondary, dto.music_secondary, content),
        LoadSound(model, &SlideModel::Sound, dto.sound, content)};
    slide.backgroundPath = co_await LoadImage(dto.background, owner, content);
    for (const auto& background : dto.backgrounds_conditions)
        slide.backgroundsConditions.emplace_back(
            co_await LoadImage(background.background, owner, content), background.conditions);
    if (!dto.background_node.empty())
        slide.backgroundGroups = co_await _layerModelsResolvingService->BuildModelsAsync(
            dto.background_node, content.delivery, true, content.token);

    slide.Effects = dto.is_effects_enabled && dto.effects ? SlideEffectsModel(*dto.effects) : SlideEffectsModel();

    if (dto.character && !slide.character.composite)
        slide.character.imagePath = co_await LoadImage(dto.character->sprite, owner, content);
    for (size_t i = 0; i < slide.character.bodyParts.size(); ++i) {
        auto& part = slide.character.bodyParts[i];
        part.option.images = co_await LoadLayer(dto.character->bodyParts[i], part.layer, owner, content);
    }
    co_await WhenAll(sounds);
}

Task<std::vector<OrderedImagePath>> SlidesModelService::LoadLayer(
    const CharacterLayerDto& dto, CharacterLayerEnum layer, QString owner, const StoryContent& content)
{
    std::vector<OrderedImagePath> images;
    if (!dto.options)
        co_return images;
    for (const auto& image : dto.options->sprites)
        images.push_back({co_await LoadImage(image.sprite, owner, content), image.z});
    if (images.empty() && !dto.options->sprite.trimmed().isEmpty())
        images.push_back({co_await LoadImage(dto.options->sprite, owner, content), DefaultOrder(layer)});
    co_return images;
}

Task<> SlidesModelService::LoadSound(
    std::shared_ptr<SlideModel> slide, Sound sound, QString source, StoryContent content)
{
    if (source.trimmed().isEmpty())
        co_return;
    try {
        (*slide).*sound = co_await LoadClip(source, content);
        if (!((*slide).*sound)) // its bundle may still come
            Forget(LoadLateSound(slide, sound, source, content));
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("%1: the sound %2 could not be loaded: %3")
                       .arg(NameSlide(content.chapterId, slide->id), source, error.what()));
        if (dynamic_cast<const DownloadError*>(&error))
            Forget(LoadLateSound(slide, sound, source, content));
    }
}

// The chapter opens without it. It is heard from the first slide on that is shown once it is there.
Task<> SlidesModelService::LoadLateSound(
    std::shared_ptr<SlideModel> slide, Sound sound, QString source, StoryContent content)
{
    for (Seconds pause = 10s; !((*slide).*sound); pause *= 2) {
        co_await Delay(pause, content.token);
        const auto clip = LoadClip(source, content);
        co_await Settled(clip);
        if (!clip.IsFailed())
            (*slide).*sound = clip.Result();
    }
}

Task<std::shared_ptr<const Clip>> SlidesModelService::LoadClip(const QString& source, const StoryContent& content)
{
    return content.delivery == ContentDelivery::Server
               ? _audioClips->CreateAudioClipFromUrlAsync(source, AssetsGroups::Story, content.token)
               : _assetBundleService->GetAudioClip(source);
}

Task<QString> SlidesModelService::LoadImage(QString source, QString owner, const StoryContent& content)
{
    if (content.delivery != ContentDelivery::Server || source.isEmpty())
        return Finished(source);
    return LoadPicture(*_loadImageFromWeb, source, std::move(owner), content.token);
}

} // namespace Code
