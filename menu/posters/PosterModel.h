#pragma once

#include "content/Translated.h"
#include "menu/cards/StoryCardData.h"

namespace Code {

// A poster as the server names it: which story it is for, its picture, and its place among the others.
struct PosterDto
{
    int Id = 0;
    QString Name{};
    int Story = 0;
    QString Poster{};
    int Order = 0; // counted from 1; only for a fixed one
    bool Enabled = false;
    bool Fixed = false;
};
BOOST_DESCRIBE_STRUCT(PosterDto, (), (Id, Name, Story, Poster, Order, Enabled, Fixed))
template <>
inline constexpr auto OfLanguage<PosterDto> = std::tuple{&PosterDto::Name, &PosterDto::Poster};

using Posters = std::vector<PosterDto>;

// The posters that are shown, in the order of the carousel: fixed ones in their places, the others by lot. The same
// seed draws the same lots.
Posters ApplyDisplayOrder(const Posters& posters, unsigned seed);

// A poster with the story that it leads to.
struct PosterModel
{
    PosterDto Data;
    std::shared_ptr<StoryCardData> CardData;
};

} // namespace Code
