/*
 * Gathers what a story's chapters share: clothes, characters, favourite faces and bodies, items,
 * glossary and title pictures, and the JSON lists of them. Records are read and their picture
 * fields registered, one download fetches the files, and ReplaceInRecords writes the outcome into
 * the same fields and returns those that are gaps. SeenParts then decides what a gap means: what
 * players have seen stays, and the unseen is left out of the lists. Gaps are known by the address
 * of a field, so records mustn't move between being registered and being checked.
 */
#include "builder/story/StoryCommonFilesDownloaderService.h"

#include "builder/checks/SeenParts.h"
#include "builder/checks/StoryReview.h"
#include "builder/common/FileNames.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/story/StoryPacking.h"
#include "builder/story/TitlePictures.h"
#include "builder/story/VideoClipsDownloaderService.h"
#include "characters/LookDtoService.h"
#include "content/bundles/BundleRecords.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "story/model/IStoriesServices.h"

namespace Code {

namespace {

using Part = SeenParts::Kind;

JobFolder& AddByPrice(const QString& name, int price, BundleType type, StoryJob& job)
{
    // A price of 0 or below counts as free, both in the folder's name and in its record, so the
    // two can't disagree.
    auto& folder = job.Folders.Add(name + (price > 0 ? "_paid" : "_free"), ContentType::Image, type);
    folder.Record.PriceType = NameOf(price > 0 ? PriceType::Paid : PriceType::Free);
    return folder;
}

// Adds clothes that are drawn as layers. Paid and free ones lie in different bundles, and those in which people begin
// in one that players load first.
template <class Look>
void AddLooks(
    std::vector<Look>& looks, const QString& prefix, BundleType type, const SeenParts& seen, Part kind, StoryJob& job)
{
    for (auto& look : looks) {
        auto& plain = AddByPrice(prefix + job.Param.BundlePostfix(), look.price, type, job);
        // The preload folder is asked for only when a look has `main`, so clothes in which nobody
        // begins make none.
        auto& folder = look.main ? job.Folders.AddPreload(plain) : plain;
        const auto whose = QString("«%1», id %2").arg(look.name, QString::number(look.id));
        // Marks files of clothes that players haven't met; LeaveOutUnfinished later asks the same
        // question of `seen`.
        const bool isSpare = !seen.HasLook(kind, look);
        for (auto& image : look.sprites)
            job.Need(image.sprite, FileKind::Picture, folder, whose, isSpare);
        // Some of these types have no single `sprite`; for them this branch isn't compiled.
        if constexpr (requires { look.sprite; })
            job.Files.Add(look.sprite, FileKind::Picture, folder, whose, isSpare);
    }
}

// Adds costumes that are pictures of a whole person, one for each emotion. Each costume has a bundle of its own, which
// players load when they need it; only the calm pictures of all costumes lie together.
void AddIntegralCostumes(std::vector<CostumesDto>& costumes, const SeenParts& seen, StoryJob& job)
{
    constexpr int calm = 1;
    const auto postfix = job.Param.BundlePostfix();
    for (auto& costume : costumes) {
        if (!costume.sprites)
            continue;
        // Asked for inside the loop, so that a story without such costumes gets no bundle of calm
        // pictures.
        auto& common = job.Folders.Add(
            "integral_costumes_default_emotions_" + postfix, ContentType::Image, BundleType::IntegralCostumes);
        // The id at the end keeps costumes of the same name apart: a free costume with id 7 ends
        // in "_free_", its name in Latin letters, and "_7".
        const auto name = "integral_costumes_" + postfix + (costume.price > 0 ? "_paid_" : "_free_") +
                          FileNames::Latinise(costume.name) + '_' + QString::number(costume.id);
        auto& own = job.Folders.Add(name, ContentType::Image, BundleType::IntegralCostumes);
        own.Record.BundleId = costume.id;
        own.Record.BundlePriority = NameOf(BundlePriority::Optional);
        own.Record.PriceType = NameOf(costume.price > 0 ? PriceType::Paid : PriceType::Free);
        // Emotion 1 goes to the common bundle and the others to the costume's own. The sprite is
        // taken by reference, so that ReplaceInRecords can write into the costume.
        for (auto& [emotion, sprite] : *costume.sprites)
            job.Need(sprite, FileKind::Picture, emotion == calm ? common : own,
                QString("костюм %1, эмоция %2").arg(costume.id).arg(emotion), !seen.HasLook(Part::Costume, costume));
    }
}

void AddLayers(std::vector<SlideNodeDto>& nodes, JobFolder& folder, const QString& whose, bool isSpare, StoryJob& job)
{
    // Only a node of type Layer brings a picture, but the children of any node are visited, since
    // layers may lie deeper.
    for (auto& node : nodes) {
        if (node.type == SlideNodeDto::Layer)
            job.Files.Add(node.image, FileKind::Picture, folder, whose, isSpare);
        AddLayers(node.nodes, folder, whose, isSpare, job);
    }
}

void AddCharacters(std::vector<CharacterDto>& characters, const SeenParts& seen, StoryJob& job)
{
    const auto postfix = job.Param.BundlePostfix();
    auto& icons = job.Folders.Add("characters_icons_" + postfix, ContentType::Image, BundleType::CharacterIcon);
    auto& layers = job.Folders.Add("layers_sprites_" + postfix, ContentType::Image, BundleType::CharacterLayers);
    for (auto& character : characters) {
        const auto whose = QString("персонаж %1").arg(character.id);
        const bool isSpare = !seen.Has(Part::Person, character.id);
        job.Files.Add(character.icon_path, FileKind::Picture, icons, whose, isSpare);
        // The five parts are walked alike through pointers, which keeps the character's own fields
        // registered and not copies of them.
        for (auto* nodes : {&character.accessory_node, &character.torso_node, &character.face_node,
                 &character.outfit_node, &character.hair_node})
            for (auto entry = nodes->begin(); entry != nodes->end(); ++entry)
                AddLayers(entry.value(), layers, whose, isSpare, job);
    }
}

template <class Model, class Dto>
Model ToModel(const Dto& dto)
{
    // `main` can be set outright, because GetFavorites converts only records that are main.
    Model model{.id = dto.id, .main = true, .character = dto.character};
    model.imagePath = dto.sprite;
    for (const auto& image : dto.sprites)
        model.images.push_back({image.sprite, image.z});
    // Tells the two models apart by their fields: one with a `variant` is a body, any other takes
    // the emotion.
    if constexpr (requires { model.variant; })
        model.variant = dto.body_variant;
    else
        model.emotion = dto.emotion;
    return model;
}

void AddFavorites(std::vector<FavoriteWardrobeRecord>& favorites, bool isSpare, StoryJob& job)
{
    // Takes the models by reference, since the addresses of their image fields are what AddWhole
    // later looks up among the gaps.
    const auto add = [&](auto& models, JobFolder& folder) {
        for (auto& model : models) {
            const auto whose = QString("персонаж %1, id %2").arg(model.character).arg(model.id);
            for (auto& image : model.images)
                job.Files.Add(image.ImagePath, FileKind::Picture, folder, whose, isSpare);
            job.Files.Add(model.imagePath, FileKind::Picture, folder, whose, isSpare);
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

using Gaps = AssetAddressableStorage::Gaps;

// Looks for the address of the field and not for its text, so it has to be given the registered
// nodes themselves; a copy would never match.
bool HasGap(const std::vector<SlideNodeDto>& nodes, const Gaps& gaps)
{
    return std::ranges::any_of(
        nodes, [&](const SlideNodeDto& node) { return gaps.contains(&node.image) || HasGap(node.nodes, gaps); });
}

bool HasGap(const CharacterDto& person, const Gaps& gaps)
{
    const std::array layers{
        &person.accessory_node, &person.torso_node, &person.face_node, &person.outfit_node, &person.hair_node};
    return gaps.contains(&person.icon_path) || std::ranges::any_of(layers, [&](const auto* nodes) {
        return std::ranges::any_of(*nodes, [&](const auto& entry) { return HasGap(entry.second, gaps); });
    });
}

bool HasGap(const CostumesDto& costume, const Gaps&)
{
    // Goes by empty paths and needs no addresses. A costume without any list of sprites counts as
    // unfinished, too.
    return !costume.sprites || std::ranges::any_of(*costume.sprites, &QString::isEmpty, &CostumeData::sprite);
}

template <class Look>
bool HasGap(const Look& look, const Gaps& gaps)
{
    bool isBare = look.sprites.empty();
    if constexpr (requires { look.sprite; }) {
        // A single sprite among the gaps settles it, whatever the price.
        if (gaps.contains(&look.sprite))
            return true;
        isBare = isBare && look.sprite.isEmpty();
    }
    // A look without any picture is a gap only when it costs something: at price 0 it may stay
    // bare, at price 5 it is unfinished. An empty path inside the list is a gap at any price.
    return (isBare && look.price > 0) ||
           std::ranges::any_of(look.sprites, &QString::isEmpty, &OrderedImagePathDto::sprite);
}

// Leaves out unfinished clothes that players don't see yet: the hidden chapters that need them wait for them.
// `undressed` gets those who would begin in such clothes: they are left out, too.
template <class Look>
void LeaveOutUnfinished(
    std::vector<Look>& looks, Part kind, const SeenParts& seen, const Gaps& gaps, std::set<int>& undressed)
{
    // Each look is judged before it is moved within the vector, so the addresses in `gaps` still
    // fit. Afterwards the remaining ones may lie elsewhere, so a second pass over the same vector
    // couldn't rely on them.
    std::erase_if(looks, [&](const Look& look) {
        const bool isLeftOut = !seen.HasLook(kind, look) && HasGap(look, gaps);
        // Someone who begins in clothes that are gone would have nothing to wear;
        // DownloadCommonFiles drops such people if players haven't seen them.
        if (isLeftOut && look.main)
            undressed.insert(look.character);
        return isLeftOut;
    });
}

// Adds the models that lack no picture. What is there already, and seen by players, isn't replaced.
template <class Model>
void AddWhole(const std::vector<Model>& more, const Gaps& gaps, std::vector<Model>& models)
{
    // `model` has to be the registered one in `more`, as the gaps hold its addresses. The copy
    // that is added to `models` has others and can't be checked again.
    for (const auto& model : more)
        if (!gaps.contains(&model.imagePath) &&
            std::ranges::none_of(model.images, [&](const auto& image) { return gaps.contains(&image.ImagePath); }) &&
            std::ranges::find(models, model.id, &Model::id) == models.end())
            models.push_back(model);
}

} // namespace

void StoryCommonFilesDownloaderService::Construct(LookDtoService& looks, IItemsDtoService& items,
    IGlossaryDtoService& glossary, IStatGroupsDtoService& statGroups,
    RegularDownloaderService& regularDownloaderService, const StoryPacking& packing, VideoClipsDownloaderService& films,
    const StoryReview& review)
{
    // Only addresses are kept, so the services have to outlive this object.
    _packing = &packing;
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
    auto written = co_await _review->Load(story, chapters, token);
    // Copied now, because `written` is given away to the review further down.
    job.Outfits = written.Outfits;
    auto characters = co_await job.Take(_looks->GetCharactersDto(content), "герои");
    // Main characters are added by hand, so they count as seen even if no slide has shown them.
    // This has to be done before the first AddLooks and AddCharacters, which ask `seen`.
    SeenParts seen(written);
    for (const auto& character : characters)
        if (character.main)
            seen.AddPerson(character.id);

    // Both kinds of costumes are read whatever the wardrobe is; isCompositeWardrobe only sets the
    // last argument of Take, true for one kind and false for the other.
    auto costumes = co_await job.Take(_looks->GetCostumesDto(content), "костюмы", !story->isCompositeWardrobe);
    AddIntegralCostumes(costumes, seen, job);
    auto slicedCostumes =
        co_await job.Take(_looks->GetCompositeCostumesDto(content), "костюмы", story->isCompositeWardrobe);
    AddLooks(slicedCostumes, "sliced_costumes_", BundleType::SlicedCostumes, seen, Part::Costume, job);
    auto hairStyles = co_await job.Take(_looks->GetHairStylesDto(content), "причёски");
    AddLooks(hairStyles, "hairstyles_", BundleType::Hairstyles, seen, Part::HairStyle, job);
    auto accessories = co_await job.Take(_looks->GetAccessoriesDto(content), "аксессуары");
    AddLooks(accessories, "accessories_", BundleType::Accessories, seen, Part::Accessory, job);

    AddCharacters(characters, seen, job);
    Chapters open, hidden;
    std::ranges::partition_copy(
        chapters, std::back_inserter(open), std::back_inserter(hidden), &ChapterModel::isEnabled);
    // Open and hidden chapters are read apart, so that pictures from hidden ones can be registered
    // as spare and join the favourites only if they are whole.
    auto favorites = co_await GetFavorites(characters, open, content, job);
    auto unfinished = co_await GetFavorites(characters, hidden, content, job);
    AddFavorites(favorites, false, job);
    AddFavorites(unfinished, true, job);

    auto items = co_await job.Take(_items->GetItemsDto(story->id, {}, "ru", token), "вещи");
    auto& itemIcons = job.Folders.Add("items_icons_" + postfix, ContentType::Image, BundleType::ItemsIcons);
    for (auto& item : items)
        job.Need(
            item.sprite, FileKind::Picture, itemIcons, QString("вещь %1").arg(item.id), !seen.Has(Part::Item, item.id));
    auto articles =
        co_await job.Take(_glossary->GetArticles(story->id, "ru", token), "глоссарий", story->supportsGlossary);
    auto& articleIcons =
        job.Folders.Add("glossary_articles_icons_" + postfix, ContentType::Image, BundleType::ItemsIcons);
    QStringList locked;
    for (auto& article : articles) {
        // An enabled article needs its picture. The picture of a disabled one is cleared before
        // anything is registered, so it isn't downloaded, and the written list has no path for it.
        if (article.enable) {
            job.Need(
                article.image, FileKind::Picture, articleIcons, QString("статья глоссария %1").arg(article.id), false);
            continue;
        }
        article.image.clear(); // nobody sees it
        locked += Quoted(article.title);
    }
    if (!locked.isEmpty())
        job.Hidden +=
            "Закрыты статьи глоссария: " + locked.join(", ") + ". Чтобы статья вышла, поставьте ей \"enable\": true";

    const auto& shown = job.Param.IncludeHiddenChapters ? chapters : open;
    auto& titlePictures = TitlePictures::FolderIn(job);
    // Apart from the other files: the game looks for title pictures in a bundle of their own, even when a slide shows
    // the same picture.
    AssetAddressableStorage titles;
    // Copies of the paths, because titles.ReplaceInRecords writes into them while the chapter
    // models keep theirs; the check for `untitled` compares the two. The vector is filled in full
    // before the first Add, since growing it would move the registered strings.
    std::vector<QString> backgrounds;
    std::ranges::transform(shown, std::back_inserter(backgrounds), &ChapterModel::background);
    for (size_t i = 0; i < shown.size(); ++i) {
        const auto whose = QString("серия %1, background").arg(shown[i]->order);
        if (backgrounds[i].isEmpty())
            job.Remarks.Add("нет картинки: " + whose);
        titles.Add(backgrounds[i], FileKind::Picture, titlePictures, whose, !shown[i]->isEnabled);
    }

    // The title pictures have their own storage but share the one download, so `missing` covers
    // both.
    auto wanted = job.Files.FilesFor(job.Folders);
    std::ranges::copy(titles.FilesFor(job.Folders), std::back_inserter(wanted));
    const auto missing =
        co_await _regularDownloaderService->Download(std::move(wanted), job.Param.SlicedCharacterDownloadSpeed, token);
    for (const auto& file : missing)
        job.Miss(file);
    co_await _packing->Arrange(job, token);
    // Follows Arrange, as for a chapter. The addresses in `gaps` are those of fields in the lists
    // above, which therefore stay untouched until they have been checked.
    const auto gaps = job.Files.ReplaceInRecords(missing);
    // The same index means the same person, since GetFavorites picks people from `characters`
    // alone. The merge waits until now because only the download shows which models are whole, and
    // it brings the names that were already replaced.
    for (size_t i = 0; i < favorites.size(); ++i) { // both lists have the same people
        AddWhole(unfinished[i].BodyModels, gaps, favorites[i].BodyModels);
        AddWhole(unfinished[i].EmotionModels, gaps, favorites[i].EmotionModels);
    }
    titles.ReplaceInRecords(missing);
    TitlePictures::Write(shown, backgrounds, job);
    std::vector<int> untitled;
    // A path that the chapter has and the copy lost means that its picture couldn't be had. A
    // chapter that never named a background was told above and isn't listed here.
    for (size_t i = 0; i < shown.size(); ++i)
        if (backgrounds[i].isEmpty() && !shown[i]->background.isEmpty())
            untitled.push_back(shown[i]->id);

    auto& files = job.Texts[&job.Folders.Add("common_texts_" + postfix, ContentType::Text, BundleType::None)];
    // Called twice: first with the complete lists, as the films get `files` and the review gets
    // the job that holds them, and again at the end without what is unfinished. Both calls fill
    // the same six files, so the second replaces the first.
    const auto write = [&] {
        files["costumes_config.json"] = Json::Write(costumes);
        files["sliced_costumes_config.json"] = Json::Write(slicedCostumes);
        files["hairstyles_config.json"] = Json::Write(hairStyles);
        files["accessories_config.json"] = Json::Write(accessories);
        files["characters_config.json"] = Json::Write(characters);
        files["items_config.json"] = Json::Write(items);
    };
    write();
    co_await _films->Download(seen, job, files, token);
    // Written once: the favourites have taken in only whole models by now, and nothing is left out
    // of them later.
    files["wardrobe_favorites_config.json"] = Json::Write(favorites);
    if (!untitled.empty())
        files[LostTitlesTable + QString(".json")] = Json::Write(untitled);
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
    // `written` is moved away here and mustn't be used below.
    co_await _review->Read(story, chapters, std::move(written), job, token); // before unfinished things are left out

    // Collected over the four kinds of clothes, so these have to be gone through before the
    // characters.
    std::set<int> undressed;
    LeaveOutUnfinished(costumes, Part::Costume, seen, gaps, undressed);
    LeaveOutUnfinished(slicedCostumes, Part::Costume, seen, gaps, undressed);
    LeaveOutUnfinished(hairStyles, Part::HairStyle, seen, gaps, undressed);
    LeaveOutUnfinished(accessories, Part::Accessory, seen, gaps, undressed);
    // A person whom players have seen stays, even with a gap. An unseen one goes when a picture is
    // missing or when the clothes that they begin in were left out.
    std::erase_if(characters, [&](const CharacterDto& person) {
        return !seen.Has(Part::Person, person.id) && (undressed.contains(person.id) || HasGap(person, gaps));
    });
    // An unseen item goes when its path is empty; a seen one stays in the list without its
    // picture.
    std::erase_if(items, [&](const ItemDto& item) { return !seen.Has(Part::Item, item.id) && item.sprite.isEmpty(); });
    write();
}

// The main faces and bodies, from all chapters, of everybody whom the player can dress besides the hero. What a hidden
// chapter lacks is told and left out.
Task<std::vector<FavoriteWardrobeRecord>> StoryCommonFilesDownloaderService::GetFavorites(
    std::vector<CharacterDto> characters, Chapters chapters, StoryContent content, StoryJob& job)
{
    std::vector<FavoriteWardrobeRecord> favorites;
    // The hero is passed over, and a repeated id gives one entry. Everybody chosen gets an entry
    // even if no chapter has a model of them, which keeps the lists of open and hidden chapters
    // parallel.
    for (const auto& character : characters)
        if (!character.main && character.supports_wardrobe &&
            std::ranges::find(favorites, character.id, &FavoriteWardrobeRecord::CharacterId) == favorites.end())
            favorites.push_back({character.id});
    const auto add = [&](const auto& dto, auto member, auto convert) {
        const auto favorite = std::ranges::find(favorites, dto.character, &FavoriteWardrobeRecord::CharacterId);
        // Records that aren't main, or that belong to somebody who isn't among the favourites, are
        // skipped.
        if (!dto.main || favorite == favorites.end())
            return;
        auto& models = (*favorite).*member;
        // The first record with an id wins: if two chapters both have body 4 of a person, the one
        // from the earlier chapter in the list is used.
        if (std::ranges::none_of(models, [&](const auto& one) { return one.id == dto.id; }))
            models.push_back(convert(dto));
    };
    for (const auto& chapter : chapters) {
        content.chapterId = chapter->id;
        // Remembers how much was unread before this chapter, so that only its own entries are
        // taken back below.
        const auto known = job.Unread.size();
        auto bodies = co_await job.Take(_looks->GetBodiesDto(content), "фигуры");
        auto emotions = co_await job.Take(_looks->GetEmotionsDto(content), "лица");
        if (!chapter->isEnabled) {
            // What a hidden chapter lacks becomes a remark and leaves `Unread`. With 2 entries
            // before and 3 after, one is moved and the first two stay; several are told last one
            // first.
            while (job.Unread.size() > known)
                job.Remarks.Add(QString("серия %1 скрыта, пока без неё. ").arg(chapter->order) + job.Unread.takeLast());
            const auto leaveOut = [&](const char* table, auto& records) {
                const auto name = QString("%1/%2").arg(table).arg(chapter->id);
                // The table, such as "Bodies/12", is noted as spare whether or not it has
                // mistakes. Only one with mistakes has its records dropped, and the loops below
                // then find nothing in it.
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

} // namespace Code
