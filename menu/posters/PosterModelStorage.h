#pragma once

#include "menu/posters/PosterModel.h"
#include "platform/Container.h"
#include "story/model/ContentRequests.h"

namespace Code {

class ILocalizationManager;
class PosterAssetBundlesService;

// The posters by language, read anew each time the menu loads.
class PosterModelStorage : public IInitializable
{
public:
    // Posters that were known have been read anew.
    Event<> Changed;

    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        ILocalizationManager& localization, PosterAssetBundlesService* bundles);
    void Initialize() override;

    // Asks for the posters while the player logs in.
    void AskAhead();
    // Reads the posters of the present language, also when they are known: those stay until the new ones have come.
    Task<> LoadAnew();
    // Does nothing for a language that is known or on its way.
    Task<> LoadAsync(QString locale);
    // None when they aren't there.
    const Posters* Get(const QString& locale) const;

private:
    Task<> Fetch(QString locale);
    Task<Shared<std::vector<PosterDto>>> FetchList(const QString& locale) const;
    Task<> FetchAgain();
    Task<std::optional<Posters>> FetchFromBundles(QString locale) const;

    ContentRequests _content;
    ILocalizationManager* _localization = nullptr;
    PosterAssetBundlesService* _bundles = nullptr; // null where the content comes as single files
    std::map<QString, Posters> _posters;
    std::map<QString, Task<>> _running;
    Subscriptions _subscriptions;
};

} // namespace Code
