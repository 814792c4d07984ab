/*
 * Sets out how the look records of a story are asked for, with an interface to each kind of item.
 * The calls are asynchronous and take a Progress to report to; what arrives is a shared vector of
 * records, held through a pointer that can be null. The scope differs: emotions and bodies go by
 * chapter, the rest by story and locale.
 */
#pragma once

#include "characters/CharacterModel.h"
#include "platform/Progress.h"
#include "platform/Task.h"

namespace Code {

// The look records of a story, or of a chapter, as the content server has them now. Empty when it sent nothing.

template <class T>
using LookRecords = Shared<std::vector<T>>;

class IMakeupDtoService
{
public:
    virtual ~IMakeupDtoService() = default;
    virtual Task<LookRecords<MakeupDto>> GetMakeupDto(int storyId, Progress progress, QString locale) = 0;
};
class IHairStylesDtoService
{
public:
    virtual ~IHairStylesDtoService() = default;
    virtual Task<LookRecords<HairStylesDto>> GetHairStylesDto(int storyId, Progress progress, QString locale) = 0;
};
// The id is the chapter's; a story's id would compile just as well, both being int.
class IEmotionsDtoService
{
public:
    virtual ~IEmotionsDtoService() = default;
    virtual Task<LookRecords<EmotionDto>> GetEmotionsDto(int chapterId, Progress progress) = 0;
};
class IBodiesDtoService
{
public:
    virtual ~IBodiesDtoService() = default;
    virtual Task<LookRecords<BodyDto>> GetBodiesDto(int chapterId, Progress progress) = 0;
};
class IAppearancesDtoService
{
public:
    virtual ~IAppearancesDtoService() = default;
    virtual Task<LookRecords<AppearanceDto>> GetAppearancesDto(int storyId, Progress progress, QString locale) = 0;
};
class IAccessoriesDtoService
{
public:
    virtual ~IAccessoriesDtoService() = default;
    virtual Task<LookRecords<AccessoryDto>> GetAccessoriesDto(int storyId, Progress progress, QString locale) = 0;
};
class ICostumesDtoService
{
public:
    virtual ~ICostumesDtoService() = default;
    virtual Task<LookRecords<CostumesDto>> GetCostumesDto(int storyId, Progress progress, QString locale) = 0;
    // These records have another type than those of GetCostumesDto, so neither call can stand in
    // for the other.
    virtual Task<LookRecords<CompositePartCharacterDto>> GetNewCostumesDto(
        int storyId, Progress progress, QString locale) = 0;
};
class ICharactersDtoService
{
public:
    virtual ~ICharactersDtoService() = default;
    virtual Task<LookRecords<CharacterDto>> GetCharactersDto(int storyId, Progress progress, QString locale) = 0;
};

} // namespace Code
