/*
 * Keeps a list of posters for each language, read from bundles where that service exists and from
 * the server otherwise. Loading and reading anew both end in Fetch, which stores the list that Get
 * hands out. LoadAsync keeps its tasks in _running, so that callers for one language share a
 * request. Construct must come before Initialize, which looks at the bundles to subscribe.
 */
#include "menu/posters/PosterModelStorage.h"

#include "content/bundles/PosterAssetBundlesService.h"
#include "core/ILocalizationManager.h"

namespace Code {

namespace {
constexpr Seconds PauseAfterFailure = 10s;
}

void PosterModelStorage::Construct(IAppServerService& appServerService, IRequestService& requestService,
    ILocalizationManager& localization, PosterAssetBundlesService* bundles)
{
    _content = {appServerService, requestService};
    _localization = &localization;
    _bundles = bundles;
}

void PosterModelStorage::Initialize()
{
    if (_bundles)
        _subscriptions += _bundles->MissingCame.Subscribe([this] { Forget(FetchAgain()); });
}

void PosterModelStorage::AskAhead()
{
    const auto locale = _localization->CurrentLocaleCode();
    // From bundles the list goes into the storage; from the server the request is only started,
    // and its result isn't stored here.
    if (_bundles)
        Forget(LoadAsync(locale));
    else
        ContentRequests::AskAhead([&] { Forget(FetchList(locale)); });
}

Task<Shared<std::vector<PosterDto>>> PosterModelStorage::FetchList(const QString& locale) const
{
    return _content.GetTranslated<Posters>("/PosterCarousel?locale=", locale);
}

Task<> PosterModelStorage::LoadAnew()
{
    const auto locale = _localization->CurrentLocaleCode();
    // Other languages are dropped, so that FetchAgain doesn't read them too.
    std::erase_if(_posters, [&](const auto& known) { return known.first != locale; });
    return Get(locale) ? FetchAgain() : LoadAsync(locale);
}

Task<> PosterModelStorage::LoadAsync(QString locale)
{
    if (Get(locale))
        return Finished();
    const auto running = _running.find(locale);
    // A finished task is replaced: its list never came or was dropped since, or Get would have
    // found it.
    if (running != _running.end() && !running->second.IsDone())
        return running->second;
    return _running.insert_or_assign(locale, Fetch(locale)).first->second;
}

// Adding languages doesn't move a std::map's entries, so the pointer holds until LoadAnew erases
// that language.
const Posters* PosterModelStorage::Get(const QString& locale) const
{
    const auto known = _posters.find(locale);
    return known == _posters.end() ? nullptr : &known->second;
}

// With bundles it tries until it succeeds, pausing 10 seconds after each failure. The server is
// asked once, and a failure leaves the earlier list in place.
Task<> PosterModelStorage::Fetch(QString locale)
{
    std::optional<Posters> posters;
    if (_bundles)
        while (!(posters = co_await FetchFromBundles(locale)))
            co_await DelayRealtime(PauseAfterFailure);
    else if (const auto list = co_await FetchList(locale))
        posters = *list;
    if (posters)
        _posters[locale] = *posters;
    else
        Log::Error("Error loading models for locale " + locale);
}

Task<> PosterModelStorage::FetchAgain()
{
    // A copy, since _posters can change while this waits.
    const auto known = _posters;
    for (const auto& [locale, posters] : known)
        co_await Fetch(locale);
    if (!known.empty())
        Changed();
}

Task<std::optional<Posters>> PosterModelStorage::FetchFromBundles(QString locale) const
{
    const auto configs = co_await _bundles->GetPosterConfigs();
    if (!configs)
        co_return std::nullopt;
    Posters posters;
    for (const auto& config : *configs)
        if (config)
            posters.push_back({config->Id, config->GetStoryName(locale), config->Story,
                config->GetPosterAddress(locale), config->Order, config->Enabled, config->Fixed});
    co_return posters;
}

} // namespace Code
