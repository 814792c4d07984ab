#include "builder/story/StoryCommonFilesDownloaderService.h"

#include "builder/checks/StoryReview.h"
#include "builder/common/FileNames.h"
#include "builder/common/XmlCreator.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/story/VideoClipsDownloaderService.h"
#include "characters/LookDtoService.h"
#include "content/bundles/BundleRecords.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "story/model/IStoriesServices.h"

namespace Code {

namespace {

JobFolder& AddByPrice(const QString& name, int price, BundleType type, StoryJob& job)
{
    auto& folder = job.Folders.Add(name + (price > 0 ? "_paid" : "_free"), ContentType::Image, type);
    folder.Record.PriceType = NameOf(price > 0 ? PriceType::Paid : PriceType::Free);
    return folder;
}

// Clothes that are layers of a person: what costs something and what doesn't travel apart, and what everybody begins
// with comes before the rest.
template <class Look>
void AddLooks(std::vector<Look>& looks, const QString& prefix, BundleType type, StoryJob& job)
{
    for (auto& look : looks) {
        auto& plain = AddByPrice(prefix + job.Param.BundlePostfix(), look.price, type, job);
        auto& folder = look.main ? job.Folders.AddPreload(plain) : plain;
        const auto whose = QString("«%1», id %2").arg(look.name).arg(look.id);
        for (auto& image : look.sprites)
            job.Need(image.sprite, FileKind::Picture, folder, whose);
        if constexpr (requires { look.sprite; })
            job.Files.Add(look.sprite, FileKind::Picture, folder, whose);
    }
}

// Costumes that are a whole person, one for each emotion: one bundle each, but for the emotion that everybody begins
// with.
void AddIntegralCostumes(std::vector<CostumesDto>& costumes, StoryJob& job)
{
    constexpr int calm = 1;
    const auto postfix = job.Param.BundlePostfix();
    for (auto& costume : costumes) {
        if (!costume.sprites)
            continue;
        auto& common = job.Folders.Add(
            "integral_costumes_default_emotions_" + postfix, ContentType::Image, BundleType::IntegralCostumes);
        const auto name = "integral_costumes_" + postfix + (costume.price > 0 ? "_paid_" : "_free_") +
                          FileNames::Latinise(costume.name) + '_' + QString::number(costume.id);
        auto& own = job.Folders.Add(name, ContentType::Image, BundleType::IntegralCostumes);
        own.Record.BundleId = costume.id;
        own.Record.BundlePriority = NameOf(BundlePriority::Optional);
        own.Record.PriceType = NameOf(costume.price > 0 ? PriceType::Paid : PriceType::Free);
        for (auto& [emotion, sprite] : *costume.sprites)
            job.Need(sprite, FileKind::Picture, emotion == calm ? common : own,
                QString("костюм %1, эмоция %2").arg(costume.id).arg(emotion));
    }
}

void AddLayers(std::vector<SlideNodeDto>& nodes, JobFolder& folder, const QString& whose, StoryJob& job)
{
    for (auto& node : nodes) {
        if (node.type == SlideNodeDto::Layer)
            job.Files.Add(node.image, FileKind::Picture, folder, whose);
        AddLayers(node.nodes, folder, whose, job);
    }
}

void AddCharacters(std::vector<CharacterDto>& characters, StoryJob& job)
{
    const auto postfix = job.Param.BundlePostfix();
    auto& icons = job.Folders.Add("characters_icons_" + postfix, ContentType::Image, BundleType::CharacterIcon);
    auto& layers = job.Folders.Add("layers_sprites_" + postfix, ContentType::Image, BundleType::CharacterLayers);
    for (auto& character : characters) {
        const auto whose = QString("персонаж %1").arg(character.id);
        job.Files.Add(character.icon_path, FileKind::Picture, icons, whose);
        for (auto* nodes : {&character.accessory_node, &character.torso_node, &character.face_node,
                 &character.outfit_node, &character.hair_node})
            for (auto entry = nodes->begin(); entry != nodes->end(); ++entry)
                AddLayers(entry.value(), layers, whose, job);
    }
}

template <class Model, class Dto>
Model ToModel(const Dto& dto)
{
    Model model{.id = dto.id, .main = true, .character = dto.character};
    model.imagePath = dto.sprite;
    for (const auto& image : dto.sprites)
        model.images.push_back({image.sprite, image.z});
    if constexpr (requires { model.variant; })
        model.variant = dto.body_variant;
    else
        model.emotion = dto.emotion;
    return model;
}

void AddFavorites(std::vector<FavoriteWardrobeRecord>& favorites, StoryJob& job)
{
    const auto add = [&](auto& models, JobFolder& folder) {
        for (auto& model : models) {
            const auto whose = QString("персонаж %1, id %2").arg(model.character).arg(model.id);
            for (auto& image : model.images)
                job.Files.Add(image.ImagePath, FileKind::Picture, folder, whose);
            job.Files.Add(model.imagePath, FileKind::Picture, folder, whose);
        }
    };
    const auto postfix = job.Param.BundlePostfix();
    auto& bodies =
        job.Folders.Add("favorite_bodies_sprites_" + postfix, ContentType::Image, BundleType::WardrobeFavorites);
    auto& emotions =
        job.Folders.Add("favorite_emotions_sprites_" + postfix, ContentType::Image, BundleType::WardrobeFavorites);
    for (auto& favorite : favorites) {
        add(favorite.BodyModels, bodies);
        add(favorite.EmotionModels, emotions);
    }
}

} // namespace

void StoryCommonFilesDownloaderService::Construct(LookDtoService& looks, IItemsDtoService& items,
    IGlossaryDtoService& glossary, IStatGroupsDtoService& statGroups,
    RegularDownloaderService& regularDownloaderService, VideoClipsDownloaderService& films, const StoryReview& review)
{
    _review = &review;
    _looks = &looks;
    _items = &items;
    _glossary = &glossary;
    _statGroups = &statGroups;
    _regularDownloaderService = &regularDownloaderService;
    _films = &films;
}

Task<> StoryCommonFilesDownloaderService::DownloadCommonFiles(
    Shared<StoryModel> story, Chapters chapters, StoryJob& job, std::stop_token token)
{
    const StoryContent content{.storyId = story->id, .locale = "ru", .token = token};
    const auto postfix = job.Param.BundlePostfix();

    auto costumes = co_await job.Take(_looks->GetCostumesDto(content), "костюмы", !story->isCompositeWardrobe);
    AddIntegralCostumes(costumes, job);
    auto slicedCostumes =
        co_await job.Take(_looks->GetCompositeCostumesDto(content), "костюмы", story->isCompositeWardrobe);
    AddLooks(slicedCostumes, "sliced_costumes_", BundleType::SlicedCostumes, job);
    auto hairStyles = co_await job.Take(_looks->GetHairStylesDto(content), "причёски");
    AddLooks(hairStyles, "hairstyles_", BundleType::Hairstyles, job);
    auto accessories = co_await job.Take(_looks->GetAccessoriesDto(content), "аксессуары");
    AddLooks(accessories, "accessories_", BundleType::Accessories, job);

    auto characters = co_await job.Take(_looks->GetCharactersDto(content), "герои");
    AddCharacters(characters, job);
    auto favorites = co_await GetFavorites(characters, chapters, content, job);
    AddFavorites(favorites, job);

    auto items = co_await job.Take(_items->GetItemsDto(story->id, {}, "ru", token), "вещи");
    auto& itemIcons = job.Folders.Add("items_icons_" + postfix, ContentType::Image, BundleType::ItemsIcons);
    for (auto& item : items)
        job.Need(item.sprite, FileKind::Picture, itemIcons, QString("вещь %1").arg(item.id));
    auto articles =
        co_await job.Take(_glossary->GetArticles(story->id, "ru", token), "глоссарий", story->supportsGlossary);
    auto& articleIcons =
        job.Folders.Add("glossary_articles_icons_" + postfix, ContentType::Image, BundleType::ItemsIcons);
    for (auto& article : articles)
        job.Need(article.image, FileKind::Picture, articleIcons, QString("статья глоссария %1").arg(article.id));

    const auto allChapters = chapters;
    if (!job.Param.IncludeHiddenChapters)
        std::erase_if(chapters, [](const auto& chapter) { return !chapter->isEnabled; });
    std::vector<QString> backgrounds;
    // The game looks for previews in their own bundle, whoever else shows the same picture.
    AssetAddressableStorage previews, ofHidden;
    AddPreviews(chapters, backgrounds, previews, ofHidden, job);

    auto wanted = job.Files.FilesFor(job.Folders);
    std::ranges::copy(previews.FilesFor(job.Folders), std::back_inserter(wanted));
    for (const auto& file :
        co_await _regularDownloaderService->Download(std::move(wanted), job.Param.SlicedCharacterDownloadSpeed, token))
        job.Miss(file);
    const auto unfinished = co_await _regularDownloaderService->Download(
        ofHidden.FilesFor(job.Folders), job.Param.SlicedCharacterDownloadSpeed, token);
    std::vector<QString*> gaps;
    for (size_t i = 0; i < chapters.size(); ++i)
        if (!chapters[i]->isEnabled && std::ranges::count(unfinished, backgrounds[i], &WantedFile::Source) > 0) {
            job.Remarks.Add(
                QString("серия %1 скрыта, и её картинки background ещё нет: пока без неё").arg(chapters[i]->order));
            gaps.push_back(&backgrounds[i]);
        }
    job.Files.ReplaceInRecords();
    previews.ReplaceInRecords();
    ofHidden.ReplaceInRecords();
    for (auto* gap : gaps)
        gap->clear();
    WritePreviews(chapters, backgrounds, job);

    TextFiles files;
    co_await _films->Download(job, files, token);
    files["costumes_config.json"] = Json::Write(costumes);
    files["sliced_costumes_config.json"] = Json::Write(slicedCostumes);
    files["hairstyles_config.json"] = Json::Write(hairStyles);
    files["accessories_config.json"] = Json::Write(accessories);
    files["characters_config.json"] = Json::Write(characters);
    files["wardrobe_favorites_config.json"] = Json::Write(favorites);
    files["items_config.json"] = Json::Write(items);
    files["glossary_articles_config.json"] = Json::Write(articles);
    files["stat_groups_config.json"] =
        Json::Write(co_await job.Take(_statGroups->GetStatGroupsDto(story->id, {}, token), "группы показателей"));
    // Written empty, too, so that the game finds them all.
    files["appearances_config.json"] =
        story->hasChoiceAppearance ? Json::Write(co_await job.Take(_looks->GetAppearancesDto(content), "внешность"))
                                   : QByteArray("[]");
    files["makeup_config.json"] = story->supportsMakeup
                                      ? Json::Write(co_await job.Take(_looks->GetMakeupDto(content), "макияж"))
                                      : QByteArray("[]");
    job.Texts[&job.Folders.Add("common_texts_" + postfix, ContentType::Text, BundleType::None)] = std::move(files);
    co_await _review->Read(story, allChapters, job, token);
}

// The main faces and bodies, from all chapters, of everybody whom the player can dress besides the hero. What a hidden
// chapter lacks is told and left out.
Task<std::vector<FavoriteWardrobeRecord>> StoryCommonFilesDownloaderService::GetFavorites(
    std::vector<CharacterDto> characters, Chapters chapters, StoryContent content, StoryJob& job)
{
    std::vector<FavoriteWardrobeRecord> favorites;
    for (const auto& character : characters)
        if (!character.main && character.supports_wardrobe &&
            std::ranges::find(favorites, character.id, &FavoriteWardrobeRecord::CharacterId) == favorites.end())
            favorites.push_back({character.id});
    const auto add = [&](const auto& dto, auto member, auto convert) {
        const auto favorite = std::ranges::find(favorites, dto.character, &FavoriteWardrobeRecord::CharacterId);
        if (!dto.main || favorite == favorites.end())
            return;
        auto& models = (*favorite).*member;
        if (std::ranges::none_of(models, [&](const auto& one) { return one.id == dto.id; }))
            models.push_back(convert(dto));
    };
    for (const auto& chapter : chapters) {
        content.chapterId = chapter->id;
        const auto known = job.Unread.size();
        auto bodies = co_await job.Take(_looks->GetBodiesDto(content), "фигуры");
        auto emotions = co_await job.Take(_looks->GetEmotionsDto(content), "лица");
        if (!chapter->isEnabled) {
            while (job.Unread.size() > known)
                job.Remarks.Add(QString("серия %1 скрыта, пока без неё. ").arg(chapter->order) + job.Unread.takeLast());
            const auto leaveOut = [&](const char* table, auto& records) {
                const auto name = QString("%1/%2").arg(table).arg(chapter->id);
                job.Spare.insert(name);
                if (job.Broken->contains(name))
                    records.clear();
            };
            leaveOut("Bodies", bodies);
            leaveOut("Emotions", emotions);
        }
        for (const auto& body : bodies)
            add(body, &FavoriteWardrobeRecord::BodyModels, ToModel<BodyModel, BodyDto>);
        for (const auto& emotion : emotions)
            add(emotion, &FavoriteWardrobeRecord::EmotionModels, ToModel<EmotionModel, EmotionDto>);
    }
    co_return favorites;
}

void StoryCommonFilesDownloaderService::AddPreviews(const Chapters& chapters, std::vector<QString>& backgrounds,
    AssetAddressableStorage& previews, AssetAddressableStorage& ofHidden, StoryJob& job) const
{
    auto& folder = job.Folders.Add("preview_backgrounds_" + job.Param.StoryAbb.toLower(), ContentType::Image,
        BundleType::ChapterPreviewBackground);
    for (const auto& chapter : chapters)
        backgrounds.push_back(chapter->background);
    for (size_t i = 0; i < chapters.size(); ++i)
        (chapters[i]->isEnabled ? previews : ofHidden)
            .Add(backgrounds[i], FileKind::Picture, folder, QString("серия %1, background").arg(chapters[i]->order));
}

void StoryCommonFilesDownloaderService::WritePreviews(
    const Chapters& chapters, const std::vector<QString>& backgrounds, StoryJob& job) const
{
    XmlCreator table("preview_backgrounds_config");
    for (size_t i = 0; i < chapters.size(); ++i)
        if (!backgrounds[i].isEmpty())
            table.AddElement(QString("Chapter.Preview.Back.%1").arg(chapters[i]->id), backgrounds[i]);
    job.Texts[&job.Folders.Add("preview_configs_" + job.Param.StoryAbb.toLower(), ContentType::Text,
        BundleType::ChapterPreviewConfig)] = {{table.FileName(), table.CreateXMLFile()}};
}

} // namespace Code
