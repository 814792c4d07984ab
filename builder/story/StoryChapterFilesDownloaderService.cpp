#include "builder/story/StoryChapterFilesDownloaderService.h"

#include "builder/common/Required.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/story/SlideTextDownloadedIterator.h"
#include "characters/LookDtoService.h"
#include "platform/FrameLoop.h"
#include "story/model/ISlidesServices.h"
#include "story/model/IStoriesServices.h"

#include <set>

namespace Code {

namespace {

// Two bundles of a kind: what the first slides need, and the rest.
struct Pair
{
    JobFolder& plain;
    JobFolder& preload;

    JobFolder& For(bool isPreload) const { return isPreload ? preload : plain; }
};

class ChapterFolders
{
    StoryJob& _job; // the folders below are made in it

public:
    explicit ChapterFolders(StoryJob& job) : _job(job) {}

    const Pair Backgrounds = Make("backgrounds_", ContentType::Image, BundleType::Backgrounds, Param().IsBackgrounds);
    const Pair IntegralCharacters =
        Make("integral_characters_", ContentType::Image, BundleType::IntegralCharacters, Param().IsIntegralChars);
    const Pair SlicedCharacters =
        Make("sliced_characters_", ContentType::Image, BundleType::SlicedCharacters, Param().IsSlicedChars);
    const Pair Layers =
        Make("background_layers_", ContentType::Image, BundleType::CompositeBackground, Param().IsBackgrounds);
    const Pair Animations =
        Make("animated_backgrounds_", ContentType::Animation, BundleType::CompositeBackground, Param().IsBackgrounds);
    const Pair Music = Make("audios_", ContentType::Audio, BundleType::None, Param().IsMusic || Param().IsSound);

private:
    const DownloadParam& Param() const { return _job.Param; }
    Pair Make(const char* prefix, ContentType content, BundleType type, bool isWanted)
    {
        auto& plain = _job.Folders.Add(prefix + Param().BundlePostfix(), content, type, isWanted);
        return {plain, _job.Folders.AddPreload(plain)};
    }
};

void AddLayers(std::vector<SlideNodeDto>& nodes, bool isPreload, const ChapterFolders& folders, StoryJob& job)
{
    for (auto& node : nodes) {
        if (node.layer_type == 0 || node.layer_type == 1)
            job.Files.Add(node.image, FileKind::Picture, folders.Layers.For(isPreload));
        else if (node.layer_type == 2)
            job.Files.Add(node.image, FileKind::Animation, folders.Animations.For(isPreload));
        AddLayers(node.nodes, isPreload, folders, job);
    }
}

// Of a face, a body or a part of who stands on a slide.
template <class Look>
void AddLook(Look& look, const QString& whose, JobFolder& folder, StoryJob& job)
{
    for (auto& image : look.sprites) {
        job.Require(image.sprite, whose);
        job.Files.Add(image.sprite, FileKind::Picture, folder);
    }
    job.Files.Add(look.sprite, FileKind::Picture, folder);
}

void AddSlide(SlideDto& slide, bool isPreload, const ChapterFolders& folders, StoryJob& job)
{
    auto& background = folders.Backgrounds.For(isPreload);
    const auto onSlide = QString(". SlideId: %1").arg(slide.id);
    if (slide.background_node.empty())
        job.Require(slide.background, "бэка" + onSlide);
    job.Files.Add(slide.background, FileKind::Picture, background);
    for (auto& other : slide.backgrounds_conditions)
        job.Files.Add(other.background, FileKind::Picture, background);
    AddLayers(slide.background_node, isPreload, folders, job);
    for (auto* sound : {&slide.music, &slide.music_secondary, &slide.sound})
        job.Files.Add(*sound, FileKind::Sound, folders.Music.For(isPreload));
    if (!slide.character)
        return;
    const auto person = "персонажа " + slide.character->name;
    if (slide.character->bodyParts.empty())
        job.Require(slide.character->sprite, person + onSlide);
    job.Files.Add(slide.character->sprite, FileKind::Picture, folders.IntegralCharacters.For(isPreload));
    for (auto& part : slide.character->bodyParts)
        if (part.options)
            AddLook(*part.options, person + ", слой " + part.layerName + onSlide,
                folders.SlicedCharacters.For(isPreload), job);
}

// What has no translation is read in Russian. Gives the ids of such slides.
QStringList FillUntranslated(std::vector<SlideDto>& slides, const std::vector<SlideDto>& russian)
{
    QStringList untranslated;
    for (const auto& original : russian) {
        const auto slide = std::ranges::find(slides, original.id, &SlideDto::id);
        if (slide == slides.end()) {
            slides.push_back(original);
            untranslated += QString::number(original.id);
            continue;
        }
        bool isWhole = true;
        const auto fill = [&](QString& text, const QString& from) {
            if (text.isEmpty() && !from.isEmpty())
                text = from, isWhole = false;
        };
        const auto fillChoices = [&](auto& choices, const auto& from) {
            for (const auto& choice : from) {
                const auto known = std::ranges::find(choices, choice.id, [](const auto& one) { return one.id; });
                if (known == choices.end()) {
                    choices.push_back(choice);
                    isWhole = false;
                } else {
                    fill(known->text, choice.text);
                    fill(known->plate, choice.plate);
                }
            }
        };
        fill(slide->text, original.text);
        fill(slide->plate, original.plate);
        fill(slide->speaker_name, original.speaker_name);
        if (original.character && !slide->character)
            slide->character = original.character;
        else if (original.character)
            fill(slide->character->name, original.character->name);
        fillChoices(slide->choices, original.choices);
        fillChoices(slide->items_choices, original.items_choices);
        if (!isWhole)
            untranslated += QString::number(original.id);
    }
    return untranslated;
}

// Not every server says in which language it answers; its texts do.
bool IsTranslated(const std::vector<SlideDto>& slides, const std::vector<SlideDto>& russian)
{
    std::map<int, QString> texts;
    for (const auto& slide : russian)
        texts[slide.id] = slide.text;
    const auto isRussian = [&](const SlideDto& slide) { return slide.text == texts[slide.id]; };
    return !std::ranges::all_of(slides, isRussian) || std::ranges::all_of(slides, &QString::isEmpty, &SlideDto::text);
}

} // namespace

void StoryChapterFilesDownloaderService::Construct(ISlidesDtoService& slidesDtoService, LookDtoService& looksDtoService,
    ISlidesModelService& slidesModelService, RegularDownloaderService& regularDownloaderService)
{
    _slidesDtoService = &slidesDtoService;
    _looksDtoService = &looksDtoService;
    _slidesModelService = &slidesModelService;
    _regularDownloaderService = &regularDownloaderService;
}

void StoryChapterFilesDownloaderService::AddAssets(
    std::vector<SlideDto>& slides, Emotions& emotions, Bodies& bodies, StoryJob& job) const
{
    const auto& param = job.Param;
    const auto first = param.PreloadSlidesCount > 0
                           ? _slidesModelService->GetPreloadSlidesIds(slides, param.PreloadSlidesCount)
                           : std::vector<int>();
    const ChapterFolders folders(job);
    std::set<int> undressed; // whoever may be dressed on the first slides needs every face and body there
    for (auto& slide : slides) {
        const bool isPreload = std::ranges::find(first, slide.id) != first.end();
        AddSlide(slide, isPreload, folders, job);
        if (isPreload && slide.wardrobe_on && slide.character)
            undressed.insert(slide.character->id);
    }
    auto& faces = job.Folders.Add(
        "character_emotions_" + param.BundlePostfix(), ContentType::Image, BundleType::Emotions, param.IsSlicedChars);
    for (auto& emotion : emotions)
        AddLook(emotion, QString("персонажа %1, эмоция %2").arg(emotion.character).arg(emotion.emotion),
            undressed.contains(emotion.character) ? folders.SlicedCharacters.preload : faces, job);
    auto& figures = job.Folders.Add(
        "character_body_" + param.BundlePostfix(), ContentType::Image, BundleType::Bodies, param.IsSlicedChars);
    for (auto& body : bodies)
        AddLook(body, QString("персонажа %1, тело %2").arg(body.character).arg(body.id),
            undressed.contains(body.character) ? folders.SlicedCharacters.preload : figures, job);
}

Task<ChapterBundlesData> StoryChapterFilesDownloaderService::DownloadChapterFiles(
    Shared<ChapterModel> chapter, StoryJob& job, std::stop_token token)
{
    const auto& param = job.Param;
    const auto records = co_await _slidesDtoService->GetSlidesDto(chapter->id, param.Locale, token);
    if (!records || records->empty())
        throw std::runtime_error("Сервер не отдал слайды серии " + std::to_string(chapter->order));
    auto slides = *records;
    if (!param.IsRussian()) {
        const auto russian = Required(co_await _slidesDtoService->GetSlidesDto(chapter->id, "ru", token), "слайды");
        const auto told = _slidesDtoService->AnsweredIn(chapter->id, param.Locale);
        job.IsUntranslated = (!told.isNull() && told != param.Locale) || !IsTranslated(slides, russian);
        if (const auto missing = FillUntranslated(slides, russian); !missing.isEmpty())
            job.Remarks += "Не переведено и останется по-русски, слайды: " + missing.join(", ");
    }
    Emotions emotions;
    Bodies bodies;
    if (param.IsRussian()) {
        const StoryContent content{.storyId = param.StoryId, .chapterId = chapter->id, .locale = "ru", .token = token};
        emotions = Required(co_await _looksDtoService->GetEmotionsDto(content), "лица");
        bodies = Required(co_await _looksDtoService->GetBodiesDto(content), "фигуры");
        AddAssets(slides, emotions, bodies, job);
        job.Missing += co_await _regularDownloaderService->Download(
            job.Files.FilesFor(job.Folders), param.SlicedCharacterDownloadSpeed, token);
        job.Files.ReplaceInRecords();
    }
    const auto write = [param, slides = std::move(slides), emotions = std::move(emotions),
                           bodies = std::move(bodies)]() mutable {
        SlideTextDownloadedIterator texts(param);
        std::ranges::for_each(slides, [&](auto& slide) { texts.Download(slide); });
        std::pair written(texts.Finish(), texts.Remarks());
        auto& files = written.first;
        if (param.IsRussian() && param.IsSlides) {
            files["slides_config.json"] = Json::Write(slides);
            files["emotions_config.json"] = Json::Write(emotions);
            files["body_config.json"] = Json::Write(bodies);
        }
        return written;
    };
    auto [files, remarks] = co_await OnWorker(write, token);
    job.Remarks += remarks;
    if (param.IsRussian() && !param.IsSlides && !files.empty())
        for (const auto& slide : *records)
            job.Slides.insert(slide.id);
    const auto name = param.IsRussian() ? "chapter_texts_" : "chapter_localized_texts_" + param.Locale + '_';
    auto& folder = job.Folders.Add(name + param.BundlePostfix(),
        param.IsRussian() ? ContentType::Text : ContentType::LocalizedText, BundleType::None);
    job.Texts[&folder] = std::move(files);
    co_return ChapterBundlesData{.ChapterOrder = chapter->order,
        .ChapterId = chapter->id,
        .FolderVersion = param.FolderVersion,
        .PreloadSlides =
            param.IsRussian() && param.IsSlides ? param.PreloadSlidesCount : ManifestManager::PreloadSlidesAsBefore};
}

} // namespace Code
