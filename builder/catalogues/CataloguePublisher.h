#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "builder/manifests/BuildOrder.h"
#include "platform/Task.h"

#include <optional>

namespace Code {

class Deliveries;
class Delivery;
class JobLog;
class Proofreader;
class Workplace;

// Only those of the bundles that are in the catalogue.
Readings ReadingsFor(const CatalogueFile& catalogue, const Readings& all);

// Gives players the cards, outfits or posters that were made here. What others publish meanwhile stays, and so does the
// entry of whatever has the same contents as before.
class CataloguePublisher
{
public:
    void Construct(const Workplace& workplace, const BuildOrder& order, const Proofreader& proofreader,
        const Deliveries& deliveries, const JobLog& log)
    {
        _order = &order;
        _workplace = &workplace;
        _proofreader = &proofreader;
        _deliveries = &deliveries;
        _log = &log;
    }

    struct Outcome
    {
        QStringList LeftOut; // what players don't get, since it has faults
        QStringList Older;   // the same, since others have built it later
        QStringList New;     // records that they do get, or whose pictures
    };
    // Publishes what this tool has made since it last published the catalogue. Once players have it, nothing breaks it
    // off any more.
    Task<Outcome> Publish(CatalogueGroup group, std::shared_ptr<Delivery> delivery, std::stop_token token) const;

private:
    // Nothing when somebody else has published the catalogue meanwhile.
    Task<std::optional<Outcome>> TryToPublish(
        CatalogueGroup group, std::shared_ptr<Delivery> delivery, std::stop_token token) const;

    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    const Proofreader* _proofreader = nullptr;
    const Deliveries* _deliveries = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
