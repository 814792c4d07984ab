#include "menu/posters/PosterModelStorage.h"

#include "core/ILocalizationManager.h"

namespace Code {

void PosterModelStorage::Construct(
    IAppServerService& appServerService, IRequestService& requestService, ILocalizationManager& localization)
{
    _content = {appServerService, requestService};
    _localization = &localization;
}

Task<> PosterModelStorage::LoadAnew()
{
    _posters.clear();
    return LoadAsync(_localization->CurrentLocaleCode());
}

Task<> PosterModelStorage::LoadAsync(QString locale)
{
    if (Get(locale))
        return Finished();
    const auto running = _running.find(locale);
    if (running != _running.end() && !running->second.IsDone())
        return running->second;
    return _running.insert_or_assign(locale, Fetch(locale)).first->second;
}

const Posters* PosterModelStorage::Get(const QString& locale) const
{
    const auto known = _posters.find(locale);
    return known == _posters.end() ? nullptr : &known->second;
}

Task<> PosterModelStorage::Fetch(QString locale)
{
    const auto posters = co_await _content.GetList<PosterDto>("/PosterCarousel?locale=" + locale);
    if (posters)
        _posters[locale] = *posters;
    else
        Log::Error("[PosterModelStorage] Error loading models for locale " + locale);
}

} // namespace Code
