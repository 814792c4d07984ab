#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "platform/Task.h"

namespace Code {

class Proofreader;
class Workplace;

// Gives players the cards, outfits or posters that were made here, bundles first and the list last. What others publish
// meanwhile stays, and so does the entry of whatever has the same contents as before.
class CataloguePublisher
{
public:
    void Construct(const Workplace& workplace, const Proofreader& proofreader)
    {
        _workplace = &workplace;
        _proofreader = &proofreader;
    }

    // Publishes what this tool has made since it last published the catalogue. Returns what players don't get, and
    // why.
    Task<QStringList> Publish(CatalogueGroup group, std::stop_token token) const;

private:
    const Workplace* _workplace = nullptr;
    const Proofreader* _proofreader = nullptr;
};

} // namespace Code
