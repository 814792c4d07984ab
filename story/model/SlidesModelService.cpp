/*
 * Builds a chapter's slides from its records and brings in their pictures, sounds and translation.
 * GetSlidesModels fetches the records from the server or a bundle, builds the wanted range by a
 * SlideWalk and waits for LoadMedia before it returns the list. Sounds and, unless only texts are
 * wanted, the translation may come after that: sounds appear in the SlideSound objects that slides
 * share, and translated copies replace the slides in the list that the caller already holds.
 * Construct must be called before anything that uses the services.
 */
#include "story/model/SlidesModelService.h"

#include "characters/ILayerModelsResolvingService.h"
#include "content/AsyncResourceLoaderService.h"
#include "content/IAssetBundleService.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/ILoadImageFromWeb.h"
#include "platform/FrameLoop.h"
#include "platform/LoggedGaps.h"
#include "platform/SettledWithin.h"
#include "platform/Sound.h"
#include "story/model/SlideMistakes.h"
#include "story/model/SlideTextTables.h"
#include "story/model/SlideWalk.h"
#include "story/model/StoriesModelsStorage.h"

#include <QElapsedTimer>

#include <algorithm>

namespace Code {

namespace {

// Slides are built from this language whatever the reader's locale is, because TakeTranslation
// keeps the original where a translation is blank.
const QString OriginalLanguage = "ru";

QString NameSlide(int chapterId, int slideId)
{
    return QString("Chapter %1, slide %2").arg(chapterId).arg(slideId);
}

void AddMistakes(int chapterId, int slideId, const SlideMistakes& mistakes, LoggedGaps& to)
{
    for (const auto& mistake : mistakes)
        to.Add(NameSlide(chapterId, slideId) + ", " + Describe(mistake), int(mistake.What));
}

// Stands in for the z that a part's single picture doesn't have: 100 for Body and Makeup, 300 for
// Costume, up to 700 for Accessory.
int DefaultOrder(CharacterLayerEnum layer)
{
    switch (layer) {
    case CharacterLayerEnum::Costume: return 300;
    case CharacterLayerEnum::Emotion: return 400;
    case CharacterLayerEnum::HairStyle: return 600;
    case CharacterLayerEnum::Accessory: return 700;
    case CharacterLayerEnum::Body:
    case CharacterLayerEnum::Makeup: break;
    }
    return 100;
}

// What the translation lacks is read as it was written.
void TakeTranslation(SlideModel& slide, const SlideDto& translation)
{
    const auto take = [](QString& text, const QString& translated) {
        if (!translated.trimmed().isEmpty())
            text = translated;
    };
    // Comes before the pairs, so that a translated name of the character, if there is one,
    // replaces the speaker's.
    if (slide.character.id != 0) // the line shows only one of these names, this one first
        take(slide.character.name, translation.speaker_name);
    SlideTextTables::ForEachPair(slide, translation, take);
}

// Goes down through all nested groups. The layers must not be null.
void AddFiles(const SlideGroupModel& group, std::vector<QString>& files)
{
    for (const auto& layer : group.Layers)
        files.push_back(layer->ResolvedPath);
    for (const auto& subgroup : group.Subgroups)
        AddFiles(subgroup, files);
}

// May return empty paths, which LoadMedia removes.
std::vector<QString> CollectPictures(const SlideModel& slide)
{
    std::vector<QString> files{slide.backgroundPath, slide.character.imagePath};
    for (const auto& background : slide.backgroundsConditions)
        files.push_back(background.Background);
    for (const auto& group : slide.backgroundGroups)
        AddFiles(group, files);
    for (const auto& part : slide.character.bodyParts)
        for (const auto& image : part.option.images)
            files.push_back(image.ImagePath);
    return files;
}

// Slides that name the same sound share it, so that it is loaded only once.
void NameSounds(const SlideDto& record, SlideModel& slide, std::map<QString, std::shared_ptr<SlideSound>>& sounds)
{
    const auto find = [&](const QString& source) -> Shared<SlideSound> {
        if (source.trimmed().isEmpty())
            return nullptr;
        // The key is the source as the record names it, because LoadSound gets it from this map
        // later.
        return sounds.try_emplace(source, std::make_shared<SlideSound>()).first->second;
    };
    slide.MusicPrimary = find(record.music);
    slide.MusicSecondary = find(record.music_secondary);
    slide.Sound = find(record.sound);
}

// What long work may take of each frame, so that the rest of the game goes on beside it.
class FrameShare
{
public:
    // The first call in a frame starts the clock and later ones compare with it, so the work
    // before that first call isn't counted. True from 8 milliseconds on.
    bool IsUsed()
    {
        const long frame = FrameLoop::Current().FrameCount();
        if (std::exchange(_frame, frame) != frame)
            _worked.start();
        return _worked.elapsed() >= 8;
    }

private:
    // No frame has been seen yet, so the first call starts the timer before it is read.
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

// Builds the records from firstSlide up to, but without, lastSlide, or to the end if that is -1.
// Gives null if there are no records or the loading is stopped, and throws if the story is
// unknown.
Task<std::shared_ptr<Slides>> SlidesModelService::GetSlidesModels(
    StoryContent content, int firstSlide, int lastSlide, Progress progress, bool loadAudioAndImages)
{
    const auto asking = content.delivery == ContentDelivery::Server
                            ? _dtoService->GetSlidesDto(content.chapterId, OriginalLanguage, content.token)
                            : Finished(_assetBundleService->GetSlidesDto(content.storyId));
    const auto translation = FetchTranslation(content);
    const auto records = co_await asking;
    Report(progress, 0.25F);
    if (!records) {
        Log::Error("SlidesDto array is null");
        co_return nullptr;
    }
    const auto story = _stories->GetStoryModelById(content.storyId);
    if (!story)
        throw std::runtime_error("story " + std::to_string(content.storyId) + " is not in the catalogue");

    const int count = int(records->size());
    // With 50 records, firstSlide 10 and lastSlide 14, end is 14 and limit is 4: from record 10,
    // at depth 0, ways are followed down to depth 3. With lastSlide -1 the limit is 0 and no way
    // is followed, as the loop itself comes to all records from firstSlide on.
    const int end = lastSlide == -1 ? count : std::min(lastSlide, count);
    // How many steps ahead of the range slides are built as well.
    const int limit = lastSlide == -1 ? 0 : end - firstSlide;
    FrameShare share;
    SlideWalk walk(*records);
    // As long as the records, so each slide stands at its record's index in whatever order the
    // walk finds it. Places that aren't built stay null.
    std::vector<std::shared_ptr<SlideModel>> built(records->size());
    std::vector<Task<>> media;
    Sounds sounds;
    LoggedGaps gaps;
    for (int i = firstSlide; i < end; ++i) {
        if (content.token.stop_requested())
            co_return nullptr;
        for (const size_t index : walk.Visit(i, i - firstSlide, limit)) {
            const auto& record = (*records)[index];
            // The place of a repeated record stays empty, and its mistake is logged.
            if (walk.IsRepeated(index)) {
                AddMistakes(content.chapterId, record.id, {{SlideMistake::Kind::RepeatedSlide, "id"}}, gaps);
                continue;
            }
            SlideMistakes mistakes;
            auto slide = BuildSlide(record, story->isCompositeWardrobe, walk, mistakes);
            AddMistakes(content.chapterId, record.id, mistakes, gaps);
            if (loadAudioAndImages) {
                NameSounds(record, *slide, sounds);
                // The pointer to the one record shares ownership of the whole list, so the record
                // stays alive while its media load.
                media.push_back(LoadMedia(slide, {records, &record}, content));
            }
            built[index] = std::move(slide);
        }
        // Lets a frame pass only between two records of the range; all that one Visit returns is
        // built without a pause.
        if (share.IsUsed())
            co_await NextFrame();
    }
    for (size_t i = 0; i < media.size(); ++i) {
        if (content.token.stop_requested())
            co_return nullptr;
        co_await media[i];
        // With four slides to load, the progress goes from 0.475 after the first to 1 after the
        // last.
        Report(progress, 0.3F + 0.7F * float(i + 1) / float(media.size()));
    }
    // Made only after the media are there, since Translate copies whole slides: a copy made
    // earlier would lack what LoadMedia fills in later.
    const auto slides = std::make_shared<Slides>(built.begin(), built.end());
    const auto translating = OrLogged(Translate(slides, translation, _translating.Restart()));
    if (!loadAudioAndImages) { // only the texts are wanted: the old ones can be read until they come
        co_await translating;
        co_return slides;
    }
    // Kept for UntilTranslated. A call that wants only the texts has waited for them above and
    // leaves this as it was.
    _translated = translating;
    // Nobody waits for these tasks. LoadSound puts its result into the shared SlideSound.
    for (const auto& [source, sound] : sounds)
        Forget(LoadSound(source, sound, content));
    co_return slides;
}

Task<> SlidesModelService::UntilTranslated(std::stop_token stop)
{
    return SettledWithin(10s, _translated, std::move(stop));
}

// Bundles bring every language with them.
RecordList<SlideDto> SlidesModelService::FetchTranslation(const StoryContent& content) const
{
    // The null list makes Translate return without touching the slides.
    if (content.delivery != ContentDelivery::Server || content.locale == OriginalLanguage)
        return Finished(Shared<std::vector<SlideDto>>());
    return _dtoService->GetSlidesDto(content.chapterId, content.locale, content.token);
}

Task<> SlidesModelService::Translate(
    std::shared_ptr<Slides> slides, RecordList<SlideDto> translation, std::stop_token stop)
{
    const auto records = co_await Within(translation, stop);
    if (!records)
        co_return;
    // Serves only to find records by id here; no way is followed.
    const SlideWalk translated(*records);
    // Nothing is awaited in this loop, so a stop can't leave the list half translated.
    for (auto& slide : *slides)
        if (const auto same = slide ? translated.Find(slide->id) : std::nullopt) {
            const auto said = std::make_shared<SlideModel>(*slide);
            TakeTranslation(*said, (*records)[*same]);
            slide = said;
        }
}

// Must choose as GetSlidesModels does for a range from 0 on. With a count of 3, if record 0 leads
// to record 5 and no other way is followed, the ids are those of records 0, 5, 1 and 2.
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

// Takes both pointers by value, so that slide and record live on while the layers are awaited.
Task<> SlidesModelService::LoadMedia(std::shared_ptr<SlideModel> model, Shared<SlideDto> record, StoryContent content)
{
    auto& slide = *model;
    const auto& dto = *record;
    slide.backgroundPath = PathOf(dto.background, content);
    for (const auto& background : dto.backgrounds_conditions)
        slide.backgroundsConditions.emplace_back(PathOf(background.background, content), background.conditions);
    if (!dto.background_node.empty())
        slide.backgroundGroups = co_await _layerModelsResolvingService->BuildModelsAsync(
            dto.background_node, content.delivery, true, content.token);

    // Effects that are missing or switched off become default ones, so after this the slide has a
    // value here in any case.
    slide.Effects = dto.is_effects_enabled && dto.effects ? SlideEffectsModel(*dto.effects) : SlideEffectsModel();

    // A composite character is made of the pictures of its body parts, found below.
    if (dto.character && !slide.character.composite)
        slide.character.imagePath = PathOf(dto.character->sprite, content);
    // Relies on the order: part i of the model must come from part i of the record, and a slide
    // with body parts must have a character in its record.
    for (size_t i = 0; i < slide.character.bodyParts.size(); ++i) {
        auto& part = slide.character.bodyParts[i];
        part.option.images = FindImages(dto.character->bodyParts[i], part.layer, content);
    }
    // Must come after all pictures are set, or Files would lack them.
    slide.Files = CollectPictures(slide);
    for (const auto& sound : {dto.music, dto.music_secondary, dto.sound})
        slide.Files.push_back(PathOf(sound, content));
    std::erase_if(slide.Files, [](const QString& path) { return path.isEmpty(); });
}

// A list of sprites, each with its own z, goes before the single sprite, which counts only if that
// list is empty. Without options there are no pictures.
std::vector<OrderedImagePath> SlidesModelService::FindImages(
    const CharacterLayerDto& dto, CharacterLayerEnum layer, const StoryContent& content) const
{
    std::vector<OrderedImagePath> images;
    if (!dto.options)
        return images;
    for (const auto& image : dto.options->sprites)
        images.push_back({PathOf(image.sprite, content), image.z});
    if (images.empty() && !dto.options->sprite.trimmed().isEmpty())
        images.push_back({PathOf(dto.options->sprite, content), DefaultOrder(layer)});
    return images;
}

// Loads a sound while the chapter is open already, and anew whenever its file is corrected, or was found damaged while
// it played. After a failure it tries again, unless the file itself is at fault.
Task<> SlidesModelService::LoadSound(QString source, std::shared_ptr<SlideSound> sound, StoryContent content)
{
    const auto path = PathOf(source, content);
    co_await WaitUntil([this, path] { return _loadImageFromWeb->IsThere(path); }, content.token);
    // The pause doubles with each round, also after one that brought a clip: 10, 20, 40 seconds.
    for (Seconds pause = 10s;; pause *= 2) {
        // Asked for before the clip is loaded, so that a correction during the loading isn't
        // missed.
        const auto corrected = _loadImageFromWeb->UntilCorrected(path);
        try {
            const auto clip = co_await LoadClip(source, content);
            ThrowIfStopped(content.token);
            // Ends when loading gives the very clip that was there before. A null clip doesn't
            // replace an earlier one.
            if (clip && std::exchange(sound->Now, clip) == clip)
                co_return; // there is no better one
            if (clip) {    // else its bundle may still come
                // A failed wait for the correction doesn't count as one; then only damage leads to
                // another loading.
                const auto isCorrected = [&] { return corrected.IsDone() && !corrected.IsFailed(); };
                co_await WaitUntil([&] { return isCorrected() || clip->IsDamaged(); }, content.token);
                // Loads again at once, past the delay at the end of the loop.
                continue;
            }
        } catch (const Cancelled&) {
            // A stop is no failure: it is neither logged nor followed by another try.
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("Chapter %1: the sound %2 could not be loaded: %3")
                    .arg(content.chapterId)
                    .arg(source, error.what()));
            // Only these two errors lead to another try. After any other the slides keep the last
            // clip, or none if none came.
            if (!dynamic_cast<const DownloadError*>(&error) && !dynamic_cast<const TooManySoundsError*>(&error))
                co_return;
        }
        co_await Delay(pause, content.token);
    }
}

Task<std::shared_ptr<const Clip>> SlidesModelService::LoadClip(const QString& source, const StoryContent& content)
{
    return content.delivery == ContentDelivery::Server
               ? _audioClips->CreateAudioClipFromUrlAsync(source, AssetsGroups::Story, content.token)
               : _assetBundleService->GetAudioClip(source);
}

// The server's sources are turned into paths by the image loader, for sounds as well. Those of
// bundles stay as they are, since GetAudioClip looks them up by the same source.
QString SlidesModelService::PathOf(const QString& source, const StoryContent& content) const
{
    return content.delivery == ContentDelivery::Server ? _loadImageFromWeb->PathOf(source) : source;
}

} // namespace Code
