/*
 * Adapts a vector of poster models to what the carousel asks for. Construct has to come before the
 * carousel fills its views, as the services are kept as plain pointers, and OnPosterSelected must
 * be set before a choice, since calling an empty std::function throws.
 */
#pragma once

#include "menu/posters/IPosterScrollerDataSource.h"

namespace Code {

class IAsyncSpriteCreateService;
class ILocalizationManager;

// The menu's posters.
class PosterModelDataSource : public IPosterScrollerDataSource
{
public:
    std::function<void(const PosterModel&)> OnPosterSelected;

    void Construct(IAsyncSpriteCreateService& sprites, ILocalizationManager& localization)
    {
        _sprites = &sprites;
        _localization = &localization;
    }
    // The carousel takes over a new count only in its Initialize, which has to follow.
    void SetModels(std::vector<PosterModel> models) { _models = std::move(models); }

    int Count() const override { return int(_models.size()); }
    void Populate(int dataIndex, PosterView& view) override;
    void PopulateInfo(int dataIndex, ChapterInfoView& view) override;
    void HandleSelection(int dataIndex) override;

private:
    IAsyncSpriteCreateService* _sprites = nullptr;
    ILocalizationManager* _localization = nullptr;
    std::vector<PosterModel> _models;
};

} // namespace Code
