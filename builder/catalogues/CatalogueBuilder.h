#pragma once

#include "builder/catalogues/CatalogueItem.h"
#include "platform/Task.h"

namespace Code {

class BuildOrder;
class CataloguePublisher;
class Deliveries;
class JobLog;
class RegularDownloaderService;
class Workplace;

// Tells what a catalogue can hold.
class ICatalogueSource
{
public:
    virtual ~ICatalogueSource() = default;
    virtual const CatalogueGroup& Group() const = 0;
    // All there is now, with its texts in every language. Fails when one of the lists can't be had.
    virtual Task<std::vector<CatalogueItem>> GetItems(std::stop_token token) = 0;
};

// Makes the files and records of cards, outfits or posters, and their catalogue. What a run doesn't make, or can't,
// keeps its place there.
class CatalogueBuilder
{
public:
    void Construct(const Workplace& workplace, const BuildOrder& order, RegularDownloaderService& downloader,
        const Deliveries& deliveries, CataloguePublisher& publisher, JobLog& log);

    // Returns the names of what was left out. When it is stopped or fails, at any moment, everything is as before.
    Task<QStringList> Build(CatalogueGroup group, std::vector<CatalogueItem> items, std::stop_token token);
    // Tells of posters that players still see although their records are gone. `posters` are those that have one.
    void TellForgotten(const std::vector<CatalogueItem>& posters) const;
    // Tells what players have in an older version, and what outfits and posters they lack: of what is made here, and of
    // others' menu the card of the story `own`. `help` is what builds it.
    Task<> TellOld(ICatalogueSource& source, QString help, int own, std::stop_token token) const;
    bool IsMade(const CatalogueGroup& group) const;
    // Throws when something stays out.
    Task<> Publish(CatalogueGroup group, std::stop_token token);

private:
    // Only what was made here: others' entries stay in the published catalogue.
    CatalogueFile ReadOwn(const CatalogueGroup& group) const;
    // Returns the files that couldn't be had.
    Task<std::vector<WantedFile>> Download(
        const std::vector<CatalogueItem>& items, QString aside, std::stop_token token);
    QString PathOf(const CatalogueGroup& group) const;

    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    RegularDownloaderService* _downloader = nullptr;
    const Deliveries* _deliveries = nullptr;
    CataloguePublisher* _publisher = nullptr;
    JobLog* _log = nullptr;
};

} // namespace Code
