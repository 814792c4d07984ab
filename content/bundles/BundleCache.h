#pragma once

#include "content/FileCacheService.h"
#include "platform/Bundle.h"
#include "story/model/Models.h"

#include <set>

namespace Code {

// A bundle as one of the lists on the content network names it.
struct ListedBundle
{
    QString Url{};
    QString Version{};
    QString Name{};  // the same in each edition of the list
    QString Group{}; // what is read or shown together, such as a chapter
};
using ListedBundles = std::vector<ListedBundle>;

// The bundles that stay on the device between runs. An address counts from "AssetBundles/" on, so that after a change
// of mirror nothing is fetched anew.
class BundleCache
{
public:
    static constexpr auto LISTS_FOLDER = "BundleLists";
    // The same at each mirror.
    static QString PathOf(const QString& url) { return url.mid(std::max<qsizetype>(0, url.indexOf("AssetBundles/"))); }
    void Construct(FileCacheService& files) { _files = &files; }

    bool IsVersionCached(const QString& url, const QString& version) const;
    // Throws ArchiveError when it is damaged.
    Task<Shared<Bundle>> Open(QString url, QString version, std::stop_token stop) const;
    std::vector<QString> FilesOf(const ListedBundles& bundles) const;
    // Where it goes while it comes.
    QString ArrivalOf(const QString& url, const QString& version) const;
    // Opens what has arrived there, or as bytes where the disk was full, and keeps it if there is room. Throws
    // ArchiveError when it isn't a whole bundle.
    Task<Shared<Bundle>> Keep(QString url, QString version, QByteArray bytes, std::stop_token stop) const;
    // With what was made of it. Other editions stay.
    void Remove(const QString& url, const QString& version) const;
    // The list that was kept last for this address. Null when there is none.
    Task<QByteArray> ReadList(QString url, std::stop_token stop) const;
    // False on a full disk.
    Task<bool> KeepList(QString url, QByteArray json, std::stop_token stop) const;
    // A device that goes over from one edition of a list to the next must lose nothing: it needs each bundle whose like
    // it had, and of a group of which it had all also what is new. Tells the paths (PathOf) of those that it lacks.
    // Until they are opened, they count as old as what the device had.
    Task<std::set<QString>> FindMissing(ListedBundles had, ListedBundles next, std::stop_token stop) const;
    // Drops all other bundles of the same folders.
    Task<> KeepOnly(ListedBundles bundles) const;

private:
    QString FileOf(const QString& url, const QString& version) const;
    QString FileOfList(const QString& url) const;

    FileCacheService* _files = nullptr;
};

} // namespace Code
