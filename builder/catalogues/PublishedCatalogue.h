#pragma once

#include "builder/catalogues/CatalogueItem.h"
#include "builder/common/SharedFolder.h"
#include "content/OutfitConfigs.h"

namespace Code {

// A catalogue as players have it.
class PublishedCatalogue
{
public:
    PublishedCatalogue(SharedFolder folder, const CatalogueGroup& group);

    bool Has(const QString& list, const QString& key) const;
    // Of the record; empty when there is none.
    QString BundleOf(const CatalogueKind& kind, int id) const;
    // The published record; null when there is none, or nobody can read it.
    Json::Value Read(const CatalogueKind& kind, int id) const;
    // Whether players have it, and something that they take from its record has changed since.
    bool IsOld(const CatalogueItem& item) const;
    // Whether they would take something else from this record, an earlier one of the item.
    bool IsOther(CatalogueItem item, const Json::Value& record) const;
    // The ids of what players see although the content server doesn't know it any more: publishing removes nothing.
    // `all` are those that it knows.
    std::vector<int> FindForgotten(const CatalogueKind& kind, const std::vector<CatalogueItem>& all) const;
    // All that players may have of a story, whatever the content server knows of it.
    std::vector<OutfitSetConfig> ReadOutfits(int storyId) const;

private:
    SharedFolder _folder;
    CatalogueFile _lists;
};

} // namespace Code
