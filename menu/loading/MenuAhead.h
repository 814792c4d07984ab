#pragma once

#include "platform/Container.h"
#include "platform/Task.h"

namespace Code {

class BundleLists;
class CatalogueLoader;
class IConnect;
class ILocalizationManager;
class PosterModelStorage;

// What every menu shows is the same for everybody, so it is asked for while the player logs in: at the start as soon as
// a server answers.
class MenuAhead : public IInitializable
{
public:
    void Construct(IConnect& connect, ILocalizationManager& localization, CatalogueLoader& catalogue,
        PosterModelStorage& posters, BundleLists* bundles);
    void Initialize() override;

    // In the player's language, unless it has been asked for within the last minute.
    void Ask();

private:
    Task<> AskOnceConnected();

    IConnect* _connect = nullptr;
    ILocalizationManager* _localization = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    PosterModelStorage* _posters = nullptr;
    BundleLists* _bundles = nullptr; // null where the content comes as single files
};

} // namespace Code
