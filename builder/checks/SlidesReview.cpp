#include "builder/checks/SlidesReview.h"

#include "builder/story/StoryJob.h"
#include "characters/LookDtoService.h"
#include "story/model/ChapterModel.h"
#include "story/model/IStoriesServices.h"
#include "story/model/SlideWalk.h"
#include "story/widgets/items/ItemModel.h"

#include <set>

namespace Code {

namespace {

// A table that can't be had is told by the job that needs it.
template <class T>
Task<Shared<std::vector<T>>> IfThere(Task<Shared<std::vector<T>>> table)
{
    co_await Settled(table);
    co_return table.IsFailed() ? nullptr : table.Result();
}

template <class T>
Task<StoryParts::Owners> OwnersIn(Task<Shared<std::vector<T>>> table)
{
    const auto records = co_await IfThere(table);
    if (!records)
        co_return std::nullopt;
    std::map<int, int> owners;
    for (const auto& record : *records)
        if constexpr (requires { record.character; })
            owners[record.id] = record.character;
        else
            owners[record.id] = 0;
    co_return owners;
}

// What happens to the reader, and what helps.
QString Explain(const SlideMistake& mistake)
{
    using Kind = SlideMistake::Kind;
    const bool isAnswer = mistake.Field.contains("choices[");
    switch (mistake.What) {
    case Kind::RepeatedSlide:
        return "слайд с таким id уже есть выше, и этот никто не увидит. Дайте ему свой id";
    case Kind::LostSlide:
        return isAnswer ? "слайда %1 нет, и этого ответа никто не увидит. Укажите слайд этой серии"
                        : "слайда %1 нет, и туда никто не попадёт. Укажите слайд этой серии";
    case Kind::UncertainWay:
        return "если ни одно условие не выполнится, читателю некуда идти. Добавьте путь без условий";
    case Kind::NoAnswer:
        return "если ни одно условие не выполнится, ответов не будет, и серия на этом кончится. Добавьте ответ без "
               "условий";
    case Kind::RelationWord:
        return "слова «%1» игра не знает, и очки просто прибавятся. Подходят add, sub, set";
    case Kind::ConditionWord:
        return "слова «%1» игра не знает, и условие сработает не так, как задумано. Подходят gt, lt, ge, le, eq, neq";
    case Kind::WardrobeWord:
        return "слова «%1» игра не знает, и гардероб не откроется. Подходят clothes, hairstyle, appearances, "
               "accessories, makeups, all";
    case Kind::VignetteWord:
        return "слова «%1» игра не знает, и виньетки не будет. Подходят poor, medium, strong";
    case Kind::LayerWord:
        return "слова «%1» игра не знает и примет слой за тело. Подходят body, emotion, hairstyle, costume, accessory";
    case Kind::SideWord:
        return "слова «%1» игра не знает, и персонаж встанет посередине. Подходят left, right, center";
    case Kind::HeightWord:
        return "слова «%1» игра не знает, и рост будет обычным. Подходят short, normal, tall";
    case Kind::EmptyLayer:
        return "у слоя %1 нет картинки. Укажите options";
    case Kind::NoEffects:
        return "эффекты включены, но ни одного нет. Опишите их или уберите is_effects_enabled";
    case Kind::Currency:
        return "валюты %1 нет, и этот ответ не выбрать. Подходят 1 (пончики), 2 (кофе), 3 (очки), 4 (звёзды)";
    case Kind::LostStat:
        return "у истории нет показателя персонажа %1, и этот ответ не выбрать. Укажите персонажа из stats истории";
    case Kind::LostPerson:
        return "персонажа %1 нет среди героев истории. Добавьте его или исправьте id";
    case Kind::LostItem:
        return "вещи %1 нет среди вещей истории, и её никто не увидит. Добавьте её или исправьте id";
    case Kind::LostLook:
        return "%1 нет в гардеробе этого персонажа, и этого никто не увидит. Добавьте или исправьте id";
    }
    return {};
}

// As far as links lead that the game follows.
std::set<int> FindReached(const std::map<int, std::shared_ptr<SlideModel>>& slides, int first)
{
    std::set<int> reached{first};
    for (std::vector<int> ahead{first}; !ahead.empty();) {
        const auto& slide = *slides.at(ahead.back());
        ahead.pop_back();
        const auto go = [&](int id) {
            if (reached.insert(id).second)
                ahead.push_back(id);
        };
        for (const auto& way : slide.childs)
            go(way.id);
        for (const auto& choice : slide.choices)
            go(choice.slide);
        for (const auto& choice : slide.items_choices)
            go(choice.Slide);
    }
    return reached;
}

} // namespace

Task<StoryParts> SlidesReview::LoadParts(Shared<StoryModel> story, std::stop_token token) const
{
    const StoryContent content{.storyId = story->id, .locale = "ru", .token = token};
    StoryParts parts{.Stats = StatsOf(*story)};
    const auto characters = _looks->GetCharactersDto(content);
    parts.People = co_await OwnersIn(characters);
    if (parts.People)
        for (const auto& character : *characters.Result())
            if (character.main)
                parts.Hero = character.id;
    parts.Items = co_await OwnersIn(_items->GetItemsDto(story->id, {}, "ru", token));
    if (!story->isCompositeWardrobe) {
        parts.Costumes = co_await OwnersIn(_looks->GetCostumesDto(content));
        co_return parts;
    }
    parts.Costumes = co_await OwnersIn(_looks->GetCompositeCostumesDto(content));
    parts.HairStyles = co_await OwnersIn(_looks->GetHairStylesDto(content));
    if (story->hasChoiceAppearance)
        parts.Appearances = co_await OwnersIn(_looks->GetAppearancesDto(content));
    if (story->supportsAccessories)
        parts.Accessories = co_await OwnersIn(_looks->GetAccessoriesDto(content));
    if (story->supportsMakeup)
        parts.Makeup = co_await OwnersIn(_looks->GetMakeupDto(content));
    co_return parts;
}

Task<> SlidesReview::CheckSeason(int storyId, int chapterId, StoryJob& job, std::stop_token token) const
{
    const auto chapters = co_await IfThere(_chapters->GetChaptersDto(storyId, "ru", token));
    const auto seasons = co_await OwnersIn(_seasons->GetSeasonsDto(storyId, "ru", token));
    ThrowIfStopped(token);
    for (const auto& chapter : chapters&& seasons ? *chapters : std::vector<ChapterDto>())
        if (chapter.id == chapterId && chapter.season_id != 0 && !seasons->contains(chapter.season_id))
            job.Remarks.Add(QString("season_id: сезона %1 у истории нет").arg(chapter.season_id));
}

Task<> SlidesReview::Read(Shared<StoryModel> story, int chapterId, Shared<std::vector<SlideDto>> slides, StoryJob& job,
    std::stop_token token) const
{
    co_await CheckSeason(story->id, chapterId, job, token);
    const auto parts = co_await LoadParts(story, token);
    ThrowIfStopped(token);
    const SlideWalk walk(*slides);
    std::map<int, std::shared_ptr<SlideModel>> built;
    for (size_t i = 0; i < slides->size(); ++i) {
        const auto& record = (*slides)[i];
        SlideMistakes mistakes;
        if (walk.IsRepeated(i)) {
            mistakes.push_back({SlideMistake::Kind::RepeatedSlide, "id"});
        } else {
            const auto slide = built[record.id] = BuildSlide(record, story->isCompositeWardrobe, walk, mistakes);
            std::ranges::copy(FindLostParts(*slide, parts), std::back_inserter(mistakes));
        }
        if (record.text.trimmed().isEmpty() && !record.cutscene && record.items_choices.empty())
            job.Remarks.AddOnSlide(record.id, "text: пусто, и читатель увидит пустую реплику");
        for (const auto& mistake : mistakes) {
            const auto what = Explain(mistake);
            job.Remarks.AddOnSlide(
                record.id, mistake.Field + ": " + (what.contains("%1") ? what.arg(mistake.Value) : what));
        }
    }
    const auto reached = FindReached(built, slides->front().id);
    for (const auto& [id, slide] : built)
        if (!reached.contains(id))
            job.Remarks.AddOnSlide(id, "сюда не ведёт ни один ответ и ни один слайд");
}

} // namespace Code
