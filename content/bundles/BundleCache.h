#pragma once

#include "content/FileCacheService.h"
#include "platform/Bundle.h"
#include "story/model/Models.h"

#include <set>

namespace Code {

// The bundles that stay on the device between runs. An address counts from "AssetBundles/" on, so that after a change
// of mirror nothing is fetched anew.
class BundleCache
{
public:
    // The same at each mirror.
    static QString PathOf(const QString& url) { return url.mid(std::max<qsizetype>(0, url.indexOf("AssetBundles/"))); }
    void Construct(FileCacheService& files) { _files = &files; }

    bool IsVersionCached(const QString& url, const QString& version) const;
    // Throws ArchiveError when it is damaged.
    Task<Shared<Bundle>> Open(QString url, QString version, std::stop_token stop) const;
    // Opens what has arrived and keeps it, in place of older versions. On a full disk it is only opened. Throws
    // ArchiveError when the bytes aren't a whole bundle.
    Task<Shared<Bundle>> Keep(QString url, QString version, QByteArray bytes, std::stop_token stop) const;
    void ClearAllCachedVersions(const QString& url) const;
    // The list that was kept last for this address. Null when there is none.
    Task<QByteArray> ReadList(QString url, std::stop_token stop) const;
    Task<> KeepList(QString url, QByteArray json, std::stop_token stop) const;
    // Drops what a list no longer names. All of its addresses lie in one folder of the content network.
    Task<> KeepOnly(std::set<QString> urls) const;

private:
    // A folder for each story or part of the menu, in it <name>.<version>.
    struct Place
    {
        QString folder;
        QString name;
    };
    Place PlaceOf(const QString& url) const;
    QString FileOfList(const QString& url) const;

    FileCacheService* _files = nullptr;
};

} // namespace Code
