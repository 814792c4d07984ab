#include "story/model/ChapterModel.h"

namespace Code {

ChapterModel::ChapterModel(const ChapterDto& dto, Shared<ISeasonModel> season)
    : id(dto.id), order(dto.order), isEnabled(dto.enabled), name(dto.name), previous(dto.previous),
      background(dto.background), backgroundPos(dto.background_pos), orderInSeason(dto.order_in_season),
      season(std::move(season))
{
}

} // namespace Code
