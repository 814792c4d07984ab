/*
 * Holds a poster's record as plain fields and finds its name and picture for a locale, leaving the
 * choice of language to ValueIn and FindFor.
 */
#pragma once

#include "content/LocalizedFields.h"

namespace Code {

// A poster of the menu in the catalogue of bundles.
struct PosterConfig
{
    QString GetStoryName(const QString& locale) const { return ValueIn(Names, locale); }
    QString GetPosterAddress(const QString& locale) const
    {
        // Null when no asset fits the locale, which callers see as an empty address.
        const auto* asset = FindFor(LocalizedAssets, locale);
        return asset ? asset->AssetAddress : QString();
    }

    int Id = 0;
    int Order = 0;
    int Story = 0;
    bool Enabled = false;
    bool Fixed = false;
    std::vector<LocalizedAssetPng> LocalizedAssets{};
    std::vector<LocalizedFieldString> Names{};
};
BOOST_DESCRIBE_STRUCT(PosterConfig, (), (Id, Order, Story, Enabled, Fixed, LocalizedAssets, Names))

} // namespace Code
