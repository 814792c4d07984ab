/*
 * Declares the catalogue source for outfits and packs of them: Group tells which catalogue it
 * fills, and GetItems is a task that yields the items. What it works with is held in plain
 * pointers that start as null, so Construct has to come before GetItems.
 */
#pragma once

#include "builder/catalogues/CatalogueBuilder.h"
#include "outfits/OutfitClothes.h"
#include "story/model/ContentRequests.h"

#include <set>

namespace Code {

class BuildOrder;
class IChaptersDtoService;
class IStoriesDtoService;
class ILocalizationManager;
class Workplace;
struct BuilderSettings;

// Outfits, and packs of them. The pictures come from their Russian records.
class OutfitsAssetsDownloader : public ICatalogueSource
{
public:
    // The pointers below own nothing: whatever is passed here must outlive this object and its
    // running tasks.
    void Construct(const BuilderSettings& settings, const Workplace& workplace,
        ILocalizationManager& localizationManager, const BuildOrder& order, IStoriesDtoService& stories,
        IChaptersDtoService& chapters, const IAppServerService& appServerService, IRequestService& requestService);

    const CatalogueGroup& Group() const override { return OutfitsGroup; }
    // Sets, then packs.
    Task<std::vector<CatalogueItem>> GetItems(std::stop_token token) override;

private:
    Task<std::set<int>> FindOpenChapters(std::stop_token token) const;
    using Clothes = std::map<QString, Shared<std::vector<ClothesDto>>>; // by table
    // `known` is a reference, so the caller's map must live until the task ends; the outfit is a
    // copy.
    Task<bool> CanBeWorn(CharacterOutfitModel outfit, Clothes& known, std::stop_token token) const;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    const BuildOrder* _order = nullptr;
    IStoriesDtoService* _stories = nullptr;
    IChaptersDtoService* _chapters = nullptr;
    ContentRequests _content;
};

} // namespace Code
