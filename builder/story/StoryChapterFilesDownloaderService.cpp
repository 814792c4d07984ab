/*
 * Builds what one chapter ships in one language and records it in a StoryJob. A Russian run
 * registers the pictures and sounds of the slides with job.Files, downloads and arranges them, and
 * writes the outcome back into the records; another language fills the gaps of its translation
 * from the Russian slides instead. Either way the texts are then turned into files on a worker and
 * stored in the job under their folder. Records are registered by reference, so they mustn't move
 * or be resized between AddAssets and job.Files.ReplaceInRecords.
 */
#include "builder/story/StoryChapterFilesDownloaderService.h"

#include "builder/checks/SlidesReview.h"
#include "builder/checks/TakenIds.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/Required.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/story/SlideTextDownloadedIterator.h"
#include "builder/story/StoryPacking.h"
#include "characters/LookDtoService.h"
#include "platform/FrameLoop.h"
#include "story/model/ISlidesServices.h"
#include "story/model/IStoriesServices.h"
#include "story/model/SlideTextTables.h"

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
    StoryJob& _job; // stands first, since the folders below are made in it

public:
    explicit ChapterFolders(StoryJob& job) : _job(job) {}

    // These initialisers run in the order of declaration and add the folders to the job as soon as
    // a ChapterFolders is made, even if no slide puts a file there.
    const Pair Backgrounds = Make("backgrounds_", ContentType::Image, BundleType::Backgrounds, Param().IsBackgrounds);
    const Pair IntegralCharacters =
        Make("integral_characters_", ContentType::Image, BundleType::IntegralCharacters, Param().IsIntegralChars);
    const Pair SlicedCharacters =
        Make("sliced_characters_", ContentType::Image, BundleType::SlicedCharacters, Param().IsSlicedChars);
    const Pair Layers =
        Make("background_layers_", ContentType::Image, BundleType::CompositeBackground, Param().IsBackgrounds);
    const Pair Animations =
        Make("animated_backgrounds_", ContentType::Animation, BundleType::CompositeBackground, Param().IsBackgrounds);
    const Pair Music = Make("audios_", ContentType::Audio, BundleType::None, Param().IsMusic);
    const Pair Effects = Make("audios_effects_", ContentType::Audio, BundleType::None, Param().IsSound);

private:
    const DownloadParam& Param() const { return _job.Param; }
    Pair Make(const char* prefix, ContentType content, BundleType type, bool isWanted)
    {
        // The Pair keeps references while further folders are added, so it counts on job.Folders
        // leaving its folders where they are.
        auto& plain = _job.Folders.Add(prefix + Param().BundlePostfix(), content, type, isWanted);
        return {plain, _job.Folders.AddPreload(plain)};
    }
};

void AddLayers(std::vector<SlideNodeDto>& nodes, const QString& whose, bool isPreload, const ChapterFolders& folders,
    StoryJob& job)
{
    // Nodes nest to any depth. A node whose layer_type is none of 0, 1 and 2 adds no file, but its
    // children are still visited.
    for (auto& node : nodes) {
        if (node.layer_type == 0 || node.layer_type == 1)
            job.Files.Add(node.image, FileKind::Picture, folders.Layers.For(isPreload), whose);
        else if (node.layer_type == 2)
            job.Files.Add(node.image, FileKind::Animation, folders.Animations.For(isPreload), whose);
        AddLayers(node.nodes, whose, isPreload, folders, job);
    }
}

// Adds the pictures of a face, a body, or a part of the person on a slide.
template <class Look>
void AddLook(Look& look, const QString& whose, JobFolder& folder, StoryJob& job)
{
    for (auto& image : look.sprites)
        job.Files.Add(image.sprite, FileKind::Picture, folder, whose);
    job.Files.Add(look.sprite, FileKind::Picture, folder, whose);
}

bool HasGap(const std::vector<OrderedImagePathDto>& images)
{
    // An entry without a path is a gap; an empty list has none.
    return std::ranges::any_of(images, &QString::isEmpty, &OrderedImagePathDto::sprite);
}

template <class Look>
bool LacksPicture(const Look& look)
{
    // The single sprite makes up for an empty list, but not for a gap in one: sprites {"a", ""}
    // lack a picture even when `sprite` is set.
    return (look.sprites.empty() && look.sprite.isEmpty()) || HasGap(look.sprites);
}

// People of whom there is no picture at all are only heard.
std::set<int> FindVoices(const std::vector<CharacterDto>& people)
{
    std::set<int> voices;
    for (const auto& one : people)
        if (one.sprites.empty() && one.costumes.empty() && one.bodies.empty())
            voices.insert(one.id);
    return voices;
}

void AddSlide(
    SlideDto& slide, bool isPreload, const std::set<int>& voices, const ChapterFolders& folders, StoryJob& job)
{
    const auto fieldOf = [&](const char* field) { return QString("слайд %1, %2").arg(slide.id).arg(field); };
    // Only tells the writer. The callers go on to register the slide's files whether or not
    // something was missing.
    const auto require = [&](const QString& source, const QString& field) {
        if (source.isEmpty())
            job.Remarks.AddOnSlide(slide.id, field + ": картинка не указана. Укажите её");
    };
    auto& background = folders.Backgrounds.For(isPreload);
    // A background made of layers stands in for the plain picture, so its absence is told only
    // when there are no layers.
    if (slide.background_node.empty())
        require(slide.background, "background");
    job.Files.Add(slide.background, FileKind::Picture, background, fieldOf("background"));
    for (auto& other : slide.backgrounds_conditions)
        job.Files.Add(other.background, FileKind::Picture, background, fieldOf("backgrounds_conditions"));
    AddLayers(slide.background_node, fieldOf("background_node"), isPreload, folders, job);
    auto& music = folders.Music.For(isPreload);
    job.Files.Add(slide.music, FileKind::Sound, music, fieldOf("music"));
    job.Files.Add(slide.music_secondary, FileKind::Sound, music, fieldOf("music_secondary"));
    job.Files.Add(slide.sound, FileKind::Sound, folders.Effects.For(isPreload), fieldOf("sound"));
    if (!slide.character)
        return;
    auto& person = *slide.character;
    // A picture of the whole person is expected only when such pictures are part of the job, the
    // person has no body parts, and they aren't one of those who are only heard.
    if (job.Param.IsIntegralChars && person.bodyParts.empty() && !voices.contains(person.id))
        require(person.sprite, "character.sprite");
    job.Files.Add(
        person.sprite, FileKind::Picture, folders.IntegralCharacters.For(isPreload), fieldOf("character.sprite"));
    for (auto& part : person.bodyParts) {
        if (!part.options)
            continue;
        // A person may go without an accessory or an emotion, so these two layers may be wholly
        // empty. A gap inside their list of sprites is still told, since there a picture was begun
        // and not given.
        const bool mayBeNone = part.layerName == u"accessory" || part.layerName == u"emotion";
        if (HasGap(part.options->sprites) || (!mayBeNone && LacksPicture(*part.options)))
            require({}, "character.bodyParts, слой " + part.layerName);
        AddLook(*part.options, fieldOf("character.bodyParts"), folders.SlicedCharacters.For(isPreload), job);
    }
}

// What a slide has lost of its translation.
struct Lost
{
    bool IsKept = false;    // readers go on with the one that they have
    bool IsRussian = false; // they have none of this text
};

// Where the slide has lost a translation, it gets the one that readers have.
Lost TakeFormer(SlideDto& slide, const SlideDto& original, const FormerTranslation& former)
{
    // The Russian texts are indexed by place first, because the translated slide is walked
    // separately and may have other places than the original.
    std::map<SlideTextTables::Place, QString> written;
    SlideTextTables::ForEachText(original, [&](const auto& place, const auto& text) { written.emplace(place, text); });
    Lost lost;
    SlideTextTables::ForEachText(slide, [&](const SlideTextTables::Place& place, QString& text) {
        // For a place that the original lacks, operator[] gives an empty string, and the next
        // check then leaves the translated text alone.
        const auto& russian = written[place];
        if (russian.trimmed().isEmpty() || !IsLeftRussian(text, russian))
            return;
        // Null means that readers have no translation of this text, and the field stays as it is.
        // An empty string that isn't null counts as a translation and is kept.
        const auto known = former.Find(place.TableName(), place.Id, russian);
        (known.isNull() ? lost.IsRussian : lost.IsKept) = true;
        if (!known.isNull())
            text = known;
    });
    return lost;
}

// Slides without a translation get the one that readers have or, if there is none, the Russian text.
// Returns whether there are any of the first kind.
bool FillUntranslated(int chapterId, std::vector<SlideDto>& slides, const std::vector<SlideDto>& russian, StoryJob& job)
{
    QStringList kept, untranslated;
    bool isCopied = false;
    for (const auto& original : russian) {
        auto slide = std::ranges::find(slides, original.id, &SlideDto::id);
        // A slide that the translation lacks is added as a copy of the Russian one. Its texts are
        // then the Russian ones themselves, so TakeFormer can look up the former translation of
        // each. Such slides stand at the end, whatever their place in the Russian list.
        if (slide == slides.end())
            slide = slides.insert(slides.end(), original);
        // Goes before TakeFormer, so that whatever it puts into the slide is looked at there, too.
        SlideTextTables::Complete(*slide, original);
        const auto lost = TakeFormer(*slide, original, job.Former);
        // Counts a slide even when it is named below as untranslated. A slide with one text kept
        // and another left in Russian appears only in the second list, yet the result is still
        // true.
        isCopied |= lost.IsKept;
        if (lost.IsRussian)
            untranslated += QString::number(original.id);
        else if (lost.IsKept)
            kept += QString::number(original.id);
    }
    const auto tell = [&](const QString& what, const QStringList& ids) {
        if (!ids.isEmpty())
            job.Remarks.Add(NameTable(QString("Slides/%1").arg(chapterId), job.Param.Locale) + ": " + what +
                            ", слайды: " + ids.join(", "));
    };
    tell("перевод пропал, и читатели видят прежний", kept);
    tell("не переведено, и читатели увидят русский текст", untranslated);
    return isCopied;
}

// Writes the Russian texts' marks through the same iterator as the texts themselves, so that a
// mark has the same table and key as the translation beside it. Both arguments are copies, since
// the locale and the slides are changed here.
TextFiles WriteMarks(std::vector<SlideDto> russian, DownloadParam param)
{
    param.Locale = OriginalMarks;
    SlideTextDownloadedIterator marks(param);
    for (auto& slide : russian) {
        SlideTextTables::ForEachText(slide, [](const auto&, QString& text) {
            // An empty text stays empty and so makes no entry, just as in the table of texts.
            if (!text.isEmpty())
                text = MarkOf(text);
        });
        marks.Download(slide);
    }
    return marks.Finish();
}

} // namespace

void StoryChapterFilesDownloaderService::Construct(ISlidesDtoService& slidesDtoService, LookDtoService& looksDtoService,
    ISlidesModelService& slidesModelService, RegularDownloaderService& regularDownloaderService,
    const StoryPacking& packing, SlidesReview& review)
{
    // Only addresses are kept: the services have to outlive this object, and Construct has to run
    // before the first download.
    _packing = &packing;
    _review = &review;
    _slidesDtoService = &slidesDtoService;
    _looksDtoService = &looksDtoService;
    _slidesModelService = &slidesModelService;
    _regularDownloaderService = &regularDownloaderService;
}

void StoryChapterFilesDownloaderService::AddAssets(
    std::vector<SlideDto>& slides, const std::set<int>& voices, Emotions& emotions, Bodies& bodies, StoryJob& job) const
{
    const auto& param = job.Param;
    // With a count of 0 or less no slide is a first one, and the slides' files go into the plain
    // bundles.
    const auto first = param.PreloadSlidesCount > 0
                           ? _slidesModelService->GetPreloadSlidesIds(slides, param.PreloadSlidesCount)
                           : std::vector<int>();
    const ChapterFolders folders(job);
    // Whoever can be dressed on the first slides needs each of their faces and bodies there.
    std::set<int> undressed;
    // The whole loop has to end before faces and bodies are added, because `undressed` decides on
    // their folder and is complete only then.
    for (auto& slide : slides) {
        const bool isPreload = std::ranges::find(first, slide.id) != first.end();
        AddSlide(slide, isPreload, voices, folders, job);
        if (isPreload && slide.wardrobe_on && slide.character)
            undressed.insert(slide.character->id);
    }
    auto& faces = job.Folders.Add(
        "character_emotions_" + param.BundlePostfix(), ContentType::Image, BundleType::Emotions, param.IsSlicedChars);
    std::set<QString> known;
    const auto add = [&](auto& look, const QString& whose, JobFolder& folder) {
        // The words themselves are the key, with the kind, the id and the character in them. Face
        // 3 and body 3 of one character don't clash, nor does face 3 of two characters. A repeated
        // one is told, and its pictures are still added.
        if (!known.insert(whose).second)
            job.Remarks.Add(whose + ": " + RepeatedId);
        if (LacksPicture(look))
            job.Remarks.Add("нет картинки: " + whose);
        // The preload bundle is that of the sliced characters, not one of faces or bodies, so
        // these pictures lie beside the parts that the first slides show.
        AddLook(look, whose, undressed.contains(look.character) ? folders.SlicedCharacters.preload : folder, job);
    };
    for (auto& emotion : emotions)
        add(emotion, QString("лицо %1 персонажа %2").arg(emotion.id).arg(emotion.character), faces);
    auto& figures = job.Folders.Add(
        "character_body_" + param.BundlePostfix(), ContentType::Image, BundleType::Bodies, param.IsSlicedChars);
    for (auto& body : bodies)
        add(body, QString("тело %1 персонажа %2").arg(body.id).arg(body.character), figures);
}

Task<ChapterBundlesData> StoryChapterFilesDownloaderService::DownloadChapterFiles(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, StoryJob& job, std::stop_token token)
{
    const auto& param = job.Param;
    // `records` stays as it was served, for the review and for the slide ids at the end; the
    // changes below are made in the copy `slides`.
    const auto records = co_await _slidesDtoService->GetSlidesDto(chapter->id, param.Locale, token);
    // In another language an empty or missing list is no error: FillUntranslated then builds the
    // chapter from the Russian slides.
    if (param.IsRussian() && (!records || records->empty()))
        throw std::runtime_error(
            QString("В таблице Slides/%1 нет ни одного слайда. Впишите первый").arg(chapter->id).toStdString());
    auto slides = records ? *records : std::vector<SlideDto>();
    std::vector<SlideDto> russian;
    bool isCopied = false;
    if (!param.IsRussian()) {
        russian = co_await job.Take(_slidesDtoService->GetSlidesDto(chapter->id, "ru", token), "слайды");
        // Has to be judged before FillUntranslated, which mixes Russian slides and former
        // translations into `slides`.
        job.IsUntranslated =
            !IsTranslated(_slidesDtoService->AnsweredIn(chapter->id, param.Locale), param.Locale, slides, russian);
        isCopied = FillUntranslated(chapter->id, slides, russian, job);
    }
    Emotions emotions;
    Bodies bodies;
    if (param.IsRussian() && param.IsSlides)
        co_await _review->Read(story, chapter->id, records, job, token);
    if (param.IsRussian()) {
        const StoryContent content{.storyId = param.StoryId, .chapterId = chapter->id, .locale = "ru", .token = token};
        emotions = co_await job.Take(_looksDtoService->GetEmotionsDto(content), "лица");
        bodies = co_await job.Take(_looksDtoService->GetBodiesDto(content), "фигуры");
        std::set<int> voices;
        // Without a list of characters `voices` stays empty, and a missing picture is then told of
        // anybody.
        if (param.IsIntegralChars)
            if (const auto people = co_await IfThere(_looksDtoService->GetCharactersDto(content)))
                voices = FindVoices(*people);
        AddAssets(slides, voices, emotions, bodies, job);
        // Download returns the files that it couldn't get. They are noted in the job and don't
        // stop the chapter.
        for (const auto& file : co_await _regularDownloaderService->Download(
                 job.Files.FilesFor(job.Folders), param.SlicedCharacterDownloadSpeed, token))
            job.Miss(file);
        co_await _packing->Arrange(job, token);
        // Comes after Arrange, and before the records are moved into the lambda below, which would
        // leave the registered fields behind.
        job.Files.ReplaceInRecords();
    }
    // Owns everything that it uses, so the worker touches neither the job nor this coroutine's
    // records. It changes its slides and gives its Russian ones away, so one closure can't be run
    // twice.
    const auto write = [param, slides = std::move(slides), russian = std::move(russian), emotions = std::move(emotions),
                           bodies = std::move(bodies), lost = job.LostParts]() mutable {
        SlideTextDownloadedIterator texts(param);
        // Has to come before the slides are written as JSON: the list must already name tables
        // where the texts were.
        std::ranges::for_each(slides, [&](auto& slide) { texts.Download(slide); });
        std::pair written(texts.Finish(), texts.Remarks());
        auto& files = written.first;
        // merge() doesn't overwrite: if a mark file had the name of a text file, the text file
        // would stay.
        if (!param.IsRussian())
            files.merge(WriteMarks(std::move(russian), param));
        if (param.IsRussian() && param.IsSlides) {
            files["slides_config.json"] = Json::Write(slides);
            files["emotions_config.json"] = Json::Write(emotions);
            files["body_config.json"] = Json::Write(bodies);
            files[LostPartsTable + QString(".json")] = Json::Write(lost);
        }
        return written;
    };
    auto [files, remarks] = co_await OnWorker(write, token);
    for (const auto& remark : remarks)
        job.Remarks.Add(remark);
    // Texts were written without their list, so the job notes which slides they belong to.
    // `records` can't be null here, as a Russian chapter without slides has thrown above.
    if (param.IsRussian() && !param.IsSlides && !files.empty())
        for (const auto& slide : *records)
            job.Slides.insert(slide.id);
    const auto name = param.IsRussian() ? "chapter_texts_" : "chapter_localized_texts_" + param.Locale + '_';
    auto& folder = job.Folders.Add(name + param.BundlePostfix(),
        param.IsRussian() ? ContentType::Text : ContentType::LocalizedText, BundleType::None);
    // The folder's address is the key, so the folder mustn't move while the job is in use.
    job.Texts[&folder] = std::move(files);
    if (isCopied)
        job.Copied.insert(folder.Record.BundleName);
    // The number of first slides goes with the list of slides. A job that didn't write the list
    // passes PreloadSlidesAsBefore instead of its own number.
    ChapterBundlesData data{.ChapterOrder = chapter->order,
        .ChapterId = chapter->id,
        .FolderVersion = param.FolderVersion,
        .PreloadSlides =
            param.IsRussian() && param.IsSlides ? param.PreloadSlidesCount : ManifestManager::PreloadSlidesAsBefore};
    // These are the ids that the server gave for this language; slides filled in from the Russian
    // list aren't among them.
    if (records)
        for (const auto& slide : *records)
            data.Slides.Add({slide.id});
    co_return data;
}

} // namespace Code
