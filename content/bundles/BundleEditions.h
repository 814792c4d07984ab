#pragma once

#include "content/bundles/BundleDownloads.h"

namespace Code {

// A list and the bundles that it names are one edition, and whatever is read or shown together is of the same one. When
// a new list is published, the device goes by the one before until it has as much of the new one as it had of that.
class BundleEditions
{
public:
    void Construct(BundleCache& cache, const BundleDownloads& downloads);

    template <class List>
    struct Edition
    {
        // None of its bundles is dropped as long as somebody holds it.
        Shared<List> Read{};
        Shared<List> Newer{}; // of which something is still missing
    };
    template <class List>
    using Naming = std::function<ListedBundles(const List&)>;
    // Fetches the bundles with these paths (BundleCache::PathOf). False when they don't come, or not soon enough.
    using Fetching = std::function<Task<bool>(std::set<QString> paths)>;

    // `newest` is what that list says now, downloaded as one that IsOfEdition.
    template <class List>
    Task<Edition<List>> Choose(
        QString uri, Shared<List> newest, Naming<List> name, Fetching fetch, std::stop_token token)
    {
        const auto json = co_await ReadKept(uri, token);
        if (json.isEmpty() || json == Json::Write(*newest)) {
            Hold(uri, newest, name);
            co_return Edition<List>{newest};
        }
        const auto kept = co_await OnWorker([json] { return Parse<List>(json); }, token);
        const auto had = name(*kept), next = name(*newest);
        auto missing = co_await _cache->FindMissing(had, next, token);
        if (!missing.empty()) {
            if (!co_await fetch(missing)) {
                Hold(uri, kept, name);
                co_await DropOthers(uri, next);
                co_return Edition<List>{kept, newest};
            }
            missing = co_await _cache->FindMissing(had, next, token); // the disk may be full
        }
        Hold(uri, newest, name);
        if (missing.empty())
            co_await Take(uri, newest, name);
        co_return Edition<List>{newest};
    }
    // The device goes by this edition from now on, whatever it lacks.
    template <class List>
    Task<> Take(QString uri, Shared<List> list, Naming<List> name)
    {
        if (co_await _cache->KeepList(uri, Json::Write(*list), {}))
            co_await DropOthers(uri, name(*list));
    }

private:
    struct Held
    {
        std::weak_ptr<const void> By;
        std::function<ListedBundles()> Name; // only when it is asked: for outfits there are thousands
    };
    Task<QByteArray> ReadKept(QString uri, std::stop_token token) const;
    // One that is damaged names nothing.
    template <class List>
    static Shared<List> Parse(const QByteArray& json)
    {
        try {
            return std::make_shared<const List>(Json::Read<List>(json).value_or(List()));
        } catch (const JsonError&) {
            return std::make_shared<const List>();
        }
    }
    template <class List>
    void Hold(const QString& uri, const Shared<List>& list, const Naming<List>& name)
    {
        auto& held = _held[BundleCache::PathOf(uri)];
        std::erase_if(held, [](const Held& one) { return one.By.expired(); });
        held.push_back({list, [list = std::weak_ptr(list), name] {
                            const auto living = list.lock();
                            return living ? name(*living) : ListedBundles();
                        }});
    }
    // Keeps these, and those of editions that somebody holds.
    Task<> DropOthers(QString uri, ListedBundles bundles);

    BundleCache* _cache = nullptr;
    const BundleDownloads* _downloads = nullptr;
    std::map<QString, std::vector<Held>> _held; // by the list's path
};

} // namespace Code
