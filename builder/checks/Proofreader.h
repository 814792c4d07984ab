#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "builder/checks/StoryProof.h"
#include "builder/common/SharedFolder.h"
#include "content/bundles/BundleManifests.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class Workplace;
struct AppSettingsConfig;
struct BuilderSettings;

// Opens what is about to be published as a player's game does, from the disk: `folders` are where it lies, the first
// one counts.
class Proofreader
{
public:
    using CatalogueProof = std::map<QString, Flaws>; // by key; only entries with flaws

    void Construct(
        const AppSettingsConfig& settings, const BuilderSettings& builderSettings, const Workplace& workplace)
    {
        _settings = &settings;
        _builderSettings = &builderSettings;
        _workplace = &workplace;
    }

    // Reads each chapter to its last slide, in each of its languages. The chapters in `waiting` are hidden and new:
    // they are also checked for what a reader could do without, such as their title picture.
    Task<StoryProof> Read(
        StoryBundlesManifest story, Chapters waiting, std::vector<SharedFolder> folders, std::stop_token token) const;
    // Cards, outfits, packs or posters: all that a list of the catalogue has.
    Task<CatalogueProof> Read(CatalogueGroup group, QString list, CatalogueFile catalogue,
        std::vector<SharedFolder> folders, std::stop_token token) const;

private:
    Task<CatalogueProof> ReadAll(CatalogueGroup group, QString list, CatalogueFile catalogue,
        std::vector<SharedFolder> folders, std::stop_token token) const;

    const AppSettingsConfig* _settings = nullptr;
    const BuilderSettings* _builderSettings = nullptr;
    const Workplace* _workplace = nullptr;
};

} // namespace Code
