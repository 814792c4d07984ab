#pragma once

#include "builder/checks/TableHashes.h"
#include "builder/common/AssetAddressableStorage.h"
#include "builder/common/Explain.h"
#include "builder/common/Remarks.h"
#include "builder/story/FormerTranslation.h"
#include "outfits/OutfitRecords.h"
#include "story/model/ContentRequests.h"

#include <map>
#include <set>

namespace Code {

using TextFiles = std::map<QString, QByteArray>; // by file name

// What a job has made so far. It doesn't stop at the first thing that is missing: all of them are told together in the
// end, and then nothing of the job is kept.
struct StoryJob
{
    StoryJob(const QString& outputFolder, const DownloadParam& param, BundleHierarchy hierarchy)
        : Param(param), Folders(outputFolder, param, hierarchy)
    {
    }
    StoryJob(const StoryJob&) = delete;

    // Adds a file, and tells the writer when the content names none.
    void Need(QString& source, FileKind kind, JobFolder& folder, const QString& whose, bool isSpare)
    {
        if (source.isEmpty())
            Remarks.Add("нет картинки: " + whose);
        Files.Add(source, kind, folder, whose, isSpare);
    }
    // Reads a table. One that the server refuses or that has mistakes is missing, and the job fails in the end. With
    // `isNeeded` false the game doesn't use the table in this story, and the server needn't have it.
    template <class T>
    Task<std::vector<T>> Take(Task<Shared<std::vector<T>>> table, const char* what, bool isNeeded = true)
    {
        try {
            if (const auto records = co_await table)
                co_return *records;
            if (isNeeded)
                Unread += QString("Сервер не отдал: ") + what;
        } catch (const ContentError& error) {
            if (error.Why == ContentError::Reason::Silence)
                throw;
            if (isNeeded)
                Unread += Explain(error);
        }
        co_return {};
    }
    // Notes that a file is missing, and where the content names it. The job fails then, unless only hidden chapters
    // need it.
    void Miss(const WantedFile& file)
    {
        const auto what = file.Path() + " (" + file.Whose + ')';
        if (file.IsSpare)
            Remarks.Add(what + OnlyHiddenNeedIt);
        else
            Missing += what;
    }

    const DownloadParam Param;
    uint32_t Begun = 0; // see BuildOrder
    JobFolders Folders;
    std::vector<AssetBundlesData> Before{}; // the bundles whose place this job's will take
    AssetAddressableStorage Files{};
    std::map<JobFolder*, TextFiles> Texts{}; // what is written; the rest of such a bundle stays as it was
    std::set<int> Slides{};                  // that the new texts are for, when the job doesn't write their list
    FormerTranslation Former{};              // what readers have in the job's language
    std::set<QString> Copied{};              // names of bundles in which something comes from the version before
    bool IsUntranslated = false;             // all its texts are Russian, though another language was asked for
    std::vector<AssetBundlesData> Ready{};   // films, which belong to no version
    QStringList Missing{};
    QStringList Unread{};               // what became of tables that can't be had
    std::set<QString> Spare{};          // tables of hidden chapters, which may be unfinished
    Shared<std::set<QString>> Broken{}; // tables with mistakes, which have been told
    Shared<TableHashes> Tables{};       // all that the job reads
    Code::Remarks Remarks{};
    QStringList Hidden{};  // what players don't see on purpose
    QStringList Endings{}; // the chapter's last slides
    std::vector<QString> LostParts{};
    std::vector<WardrobeEntityDto> Outfits{}; // the story's, as the content server has them now
};

} // namespace Code
