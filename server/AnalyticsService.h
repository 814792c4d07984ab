/*
 * Declares the service that labels stories for the statistics; Construct comes first, since titles
 * are read through its pointer.
 */
#pragma once

#include "server/IAnalyticsService.h"

#include <QString>

#include <unordered_map>

namespace Code {

class IMenuAssetBundlesService;

class AnalyticsService : public IAnalyticsService
{
public:
    void Construct(IMenuAssetBundlesService& menuBundles) { _menuAssetBundlesService = &menuBundles; }
    QString GetStoryAnalyticsParam(int storyId) override;

private:
    QString GetStoryAbb(int storyId);
    QString GenerateStoryAbb(int storyId);

    IMenuAssetBundlesService* _menuAssetBundlesService = nullptr;
    // By story id; without the fixed ones and without "TESTING".
    std::unordered_map<int, QString> _generatedStoriesAbb;
};

} // namespace Code
