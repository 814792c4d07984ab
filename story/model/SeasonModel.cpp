/*
 * Fills a season from its DTO.
 */
#include "story/model/SeasonModel.h"

namespace Code {

SeasonModel::SeasonModel(const SeasonDto& dto)
    : Name(dto.name), BannerPath(dto.banner), TitleBannerPath(dto.title_banner)
{
    // These belong to ISeasonModel, so the initializer list can't set them.
    Id = dto.id;
    Order = dto.order;
    IsFinished = dto.is_finished;
}

} // namespace Code
