#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "builder/manifests/BuildOrder.h"
#include "platform/Task.h"

namespace Code {

class Proofreader;
class Workplace;

// Only those of the bundles that are in the catalogue.
Readings ReadingsFor(const CatalogueFile& catalogue, const Readings& all);

// Gives players the cards, outfits or posters that were made here, bundles first and the list last. What others publish
// meanwhile stays, and so does the entry of whatever has the same contents as before.
class CataloguePublisher
{
public:
    void Construct(const Workplace& workplace, const BuildOrder& order, const Proofreader& proofreader)
    {
        _order = &order;
        _workplace = &workplace;
        _proofreader = &proofreader;
    }

    struct Outcome
    {
        QStringList LeftOut; // what players don't get, since it has faults
        QStringList Older;   // the same, since others have built it later
        int New = 0;         // records that they do get, or whose pictures
    };
    // Publishes what this tool has made since it last published the catalogue.
    Task<Outcome> Publish(CatalogueGroup group, std::stop_token token) const;

private:
    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    const Proofreader* _proofreader = nullptr;
};

} // namespace Code
