#pragma once

#include "story/model/Models.h"

#include <QString>

#include <boost/describe.hpp>

namespace Code {

struct SeasonDto
{
    int id = 0;
    int order = 0;
    QString name{};
    bool is_finished = false;
    QString banner{};
    QString title_banner{};
};
BOOST_DESCRIBE_STRUCT(SeasonDto, (), (id, order, name, is_finished, banner, title_banner))

// A season as everybody sees it. Its banners depend on where it comes from: SeasonModel from the content server, the
// catalogue's SeasonData from bundles.
struct ISeasonModel
{
    virtual ~ISeasonModel() = default;

    int Id = 0;
    int Order = 0;
    bool IsFinished = false;
};
BOOST_DESCRIBE_STRUCT(ISeasonModel, (), (Id, Order, IsFinished))

struct SeasonModel : ISeasonModel
{
    SeasonModel() = default;
    explicit SeasonModel(const SeasonDto& dto);

    QString Name;
    QString BannerPath;
    QString TitleBannerPath;
};

} // namespace Code
