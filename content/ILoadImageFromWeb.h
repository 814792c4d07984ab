#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

#include <QString>

#include <vector>

namespace Code {

// Pictures and sounds of the content server come to the device, once for all runs. Their paths are known at once:
// whoever reads a file that hasn't come yet has it fetched, and waits for it a little.
class ILoadImageFromWeb
{
public:
    virtual ~ILoadImageFromWeb() = default;
    // `url` as the content names it; null for a blank one.
    virtual QString PathOf(const QString& url) = 0;
    // False while the file at that path is still on its way.
    virtual bool IsThere(const QString& /*path*/) const { return true; }
    // Ends when a new version of the file has come; cancelled when none can come any more.
    virtual Task<> UntilCorrected(const QString& /*path*/) const { return TaskSource<>().GetTask(); }
    // They will be seen together in a moment: all are fetched now, and whoever reads them waits for all at once.
    virtual void Want(const std::vector<QString>& /*paths*/) {}
    // False where the last download found no room on the device. Then nothing comes but what is wanted, and what will
    // be seen a few slides later (BringAhead).
    virtual bool HasRoom() const { return true; }
    virtual void BringAhead(const std::vector<QString>& /*paths*/) {}
    // From now on everything that was ever named comes to the device while the player goes on, the given paths first.
    // Ends when the first `needed` of them are there, or don't come.
    virtual Task<> BringAll(
        std::vector<QString> /*paths*/, size_t /*needed*/, Progress /*progress*/, std::stop_token /*stop*/)
    {
        return Finished();
    }
    // What hasn't come by now comes only for whoever wants it.
    virtual void BringNoMore() {}
    // The reader may leave: on a full device the first of these stay longest.
    virtual void KeepLongest(const std::vector<QString>& /*paths*/) {}
};

} // namespace Code
