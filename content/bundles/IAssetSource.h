#pragma once

#include "content/bundles/FoundAsset.h"
#include "platform/Progress.h"
#include "platform/Task.h"

#include <vector>

namespace Code {

// Bundles in which pictures and sounds are looked for, where the content comes in such: those of the open story, and
// those of the menu's catalogues.
class IAssetSource
{
public:
    virtual ~IAssetSource() = default;
    // By the name that the content's records give it. Nothing, and not a word, when it isn't here.
    virtual Task<FoundAsset> FindAsset(QString name, AssetKind kind) = 0;
    // Whether a picture or an animation is here already, for whoever shows it late.
    virtual bool IsHere(const QString& /*name*/) const { return false; }
    // Ends when something of it may have changed; cancelled when it can't.
    virtual Task<> UntilNewer(const QString& /*name*/) { return TaskSource<>().GetTask(); }
    // Whether it may be in a bundle that hasn't come yet.
    virtual bool IsComing(const QString& /*name*/) const { return false; }
    // As in ILoadImageFromWeb.
    virtual void Want(const std::vector<QString>& /*names*/) {}
    virtual bool HasRoom() const { return true; }
    virtual void BringAhead(const std::vector<QString>& /*names*/) {}
    virtual Task<> BringAll(
        std::vector<QString> /*names*/, size_t /*needed*/, Progress /*progress*/, std::stop_token /*stop*/)
    {
        return Finished();
    }
    virtual void BringNoMore() {}
    virtual void KeepLongest(const std::vector<QString>& /*names*/) {}
};

// Whether bundles have it, where there are any: files on the device and what players or the server add, such as the
// pictures of letters, begin with a slash.
inline bool IsInBundles(const std::vector<IAssetSource*>& bundles, const QString& name)
{
    return !bundles.empty() && !name.startsWith('/');
}
// The first that has it; nothing, and logged, when none does.
Task<FoundAsset> FindInBundles(std::vector<IAssetSource*> bundles, QString name, AssetKind kind);

} // namespace Code
