#pragma once

#include "content/bundles/BundleManifests.h"

namespace Code {

using BundleEntries = std::vector<AssetBundlesData>;

inline bool IsTranslation(const AssetBundlesData& entry)
{
    return Is(entry.ContentType, ContentType::LocalizedText);
}

inline bool IsText(const AssetBundlesData& entry)
{
    return Is(entry.ContentType, ContentType::Text) || IsTranslation(entry);
}

inline bool IsSound(const AssetBundlesData& entry)
{
    return Is(entry.ContentType, ContentType::Audio);
}

inline bool IsRequired(const AssetBundlesData& entry)
{
    return Is(entry.BundlePriority, BundlePriority::Required);
}

// Only when the reader comes to see it: costumes that are one picture with whoever wears them, and what the glossary
// shows.
inline bool ComesWhenSeen(const AssetBundlesData& entry)
{
    return Is(entry.BundleType, BundleType::IntegralCostumes) || entry.BundleName.startsWith("glossary_articles_icons");
}

inline bool IsNamed(const AssetBundlesData& entry, const QString& name)
{
    return entry.BundleName.compare(name, Qt::CaseInsensitive) == 0;
}

// An asset's address names its bundle. An animation lies there in a folder of its own, which is called like it.
inline QString BundleOf(const QString& asset)
{
    const auto name = asset.section('/', -1), folder = asset.section('/', -2, -2);
    return (folder == name ? asset.section('/', -3, -3) : folder).toLower();
}

template <class Condition>
BundleEntries Select(const BundleEntries& entries, const Condition& isWanted)
{
    BundleEntries selected;
    std::ranges::copy_if(entries, std::back_inserter(selected), isWanted);
    return selected;
}

inline void Append(BundleEntries& to, const BundleEntries& more)
{
    to.insert(to.end(), more.begin(), more.end());
}

inline QString NamesOf(const BundleEntries& entries)
{
    QStringList names;
    for (const auto& entry : entries)
        names += entry.BundleName;
    return names.join(',');
}

} // namespace Code
