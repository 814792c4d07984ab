/*
 * Starts the downloader by preparing the file cache, then the localization, and at last creating
 * the controller through its factory.
 */
#include "builder/ui/BundleDownloaderBootstrapper.h"

#include "content/FileCacheService.h"
#include "core/ILocalizationManager.h"

namespace Code {

void BundleDownloaderBootstrapper::Construct(ILocalizationManager& localizationManager,
    LanguageProvider& languageProvider, ILocalizationSenderServer& localizationSenderServer, FileCacheService& files,
    DownloaderController::Factory& factory)
{
    _localizationManager = &localizationManager;
    _languageProvider = &languageProvider;
    _localizationSenderServer = &localizationSenderServer;
    _files = &files;
    _factory = &factory;
}

void BundleDownloaderBootstrapper::Initialize()
{
    Forget(Start());
}

Task<> BundleDownloaderBootstrapper::Start()
{
    // Each step is awaited before the next, so the controller isn't created until both have
    // finished, nor when one throws.
    co_await _files->Initialize();
    co_await _localizationManager->Initialize(*_languageProvider, *_localizationSenderServer);
    _factory->Create();
}

} // namespace Code
