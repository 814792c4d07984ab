/*
 * Declares an object set up in steps: Construct takes the services by reference, and Initialize
 * returns nothing that could be awaited, while the coroutine Start can wait.
 */
#pragma once

#include "builder/ui/DownloaderController.h"

namespace Code {

class FileCacheService;
class ILocalizationManager;
class ILocalizationSenderServer;
class LanguageProvider;

// Opens the builder's window once the texts are there.
class BundleDownloaderBootstrapper : public IInitializable
{
public:
    void Construct(ILocalizationManager& localizationManager, LanguageProvider& languageProvider,
        ILocalizationSenderServer& localizationSenderServer, FileCacheService& files,
        DownloaderController::Factory& factory);
    void Initialize() override;

private:
    Task<> Start();

    // Null until Construct has run. Plain pointers own nothing, so the services must outlive their
    // use here.
    ILocalizationManager* _localizationManager = nullptr;
    LanguageProvider* _languageProvider = nullptr;
    ILocalizationSenderServer* _localizationSenderServer = nullptr;
    FileCacheService* _files = nullptr;
    DownloaderController::Factory* _factory = nullptr;
};

} // namespace Code
