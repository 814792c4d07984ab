/*
 * Takes a job from its collected tables to an entry in the story's list. Finish first completes
 * the text bundles with files that players have already, then gathers whatever is missing or
 * unreadable from several checks, and throws if there is anything. Only after that does it keep
 * the job's folders, date the records and pass them to the story lists. The steps share the job
 * object: WriteTexts leaves the full files in it and notes which bundles were completed,
 * CheckOutfits and the later checks read those files, and Date reads the notes.
 */
#include "builder/story/JobCompletion.h"

#include "builder/JobLog.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/checks/StoryProof.h"
#include "builder/common/Switches.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/PublishedBundles.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/JobName.h"
#include "builder/story/LostClothes.h"
#include "builder/story/ServedStories.h"
#include "builder/story/SlideTextDownloadedIterator.h"
#include "builder/story/WorkChecker.h"
#include "content/bundles/BundleEntries.h"
#include "outfits/OutfitClothes.h"
#include "platform/Files.h"

#include <QDir>

namespace Code {

namespace {

// Whether such a job builds bundles from this table. Other tables are only read for checks, and mistakes in them don't
// stop the job.
bool IsBuiltFrom(const QString& table, bool isChapter)
{
    // The kind is what stands before the first slash. "Slides/12" counts for a chapter's job but
    // not for the common one, and "ChaptersAll", having no slash, counts for neither.
    const auto kind = table.section('/', 0, 0);
    return isChapter ? QStringList{"Slides", "Emotions", "Bodies"}.contains(kind)
                     : table.contains('/') && kind != "Slides"; // the lists of all stories have no number
}

// Those from which the texts of this job are built, in its language.
TableHashes FindOwnTables(const StoryJob& job, const ChapterBundlesData* chapter)
{
    const auto& param = job.Param;
    TableHashes own;
    for (const auto& [address, hash] : *job.Tables) {
        // The name without its " (" part is the table itself. Naming that again in the job's
        // language and comparing drops the tables that were read in another language.
        const auto name = NameTable("/Data/" + address), table = name.section(" (", 0, 0);
        // The slash belongs to the comparison: without it chapter 12 would also take the tables of
        // chapter 112.
        const bool isOfChapter = !chapter || table.endsWith('/' + QString::number(chapter->ChapterId));
        if (name == NameTable(table, param.Locale) && isOfChapter && IsBuiltFrom(table, chapter))
            own[address] = hash;
    }
    return own;
}

// Whoever has the outfit wears what the content server names now.
void TakeClothes(OutfitSetConfig& outfit, const CharacterOutfitModel& now)
{
    // Makeup, costume, hair and accessory are replaced as a whole, so the lists end up with one
    // part each. The outfit's id and name stay, since the messages about lost clothes name it by
    // them.
    outfit.MakeupId = now.MakeupId;
    outfit.CostumeData = OutfitPartConfig{now.OutfitId};
    outfit.HairstylesData = {{now.HairId}};
    outfit.AccessoriesData = {{now.AccessoryId}};
}

} // namespace

void JobCompletion::Construct(const ServedStories& stories, const StoryLists& lists, PublishedBundles& published,
    WorkChecker& checker, const Workplace& workplace, const BuildOrder& order, const JobLog& log)
{
    // Just addresses are kept, so these objects must outlive this one. The pointers are null until
    // then, so this has to come before Finish.
    _order = &order;
    _workplace = &workplace;
    _stories = &stories;
    _lists = &lists;
    _published = &published;
    _checker = &checker;
    _log = &log;
}

// Players load a bundle of texts as a whole, so the tables that this job hasn't written are copied from the version
// before.
Task<> JobCompletion::WriteTexts(
    StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token) const
{
    for (auto& [folder, files] : job.Texts) {
        const auto known = std::ranges::find(before, folder->Record.BundleName, &AssetBundlesData::BundleName);
        const auto written = files.size();
        // Merging adds only names that aren't there yet, so a table that this job has written wins
        // over its published version.
        if (known != before.end())
            files.merge(co_await _published->ReadFiles(*known, own, token));
        // Growth shows that something was copied: 3 files written and 5 after the merge mark the
        // bundle, which Date then treats as partly old.
        if (files.size() > written)
            job.Copied.insert(folder->Record.BundleName);
        // The files move into the worker's function together with copies of all else it needs, and
        // come back as its result. Until then the job's own map is moved from and mustn't be read.
        const auto write = [all = std::move(files), path = job.Folders.PathOf(*folder), param = job.Param]() mutable {
            SlideTextDownloadedIterator::FitListToTables(all, param);
            QDir().mkpath(path);
            for (const auto& [name, content] : all)
                WriteFile(PathInside(path, name), content);
            return all;
        };
        // The job gets the fitted and completed files back, since the checks and FollowLists go by
        // them.
        files = co_await OnWorker(write, token);
    }
}

Task<> JobCompletion::CheckOutfits(
    StoryJob& job, std::vector<AssetBundlesData> before, OwnBundles own, std::stop_token token) const
{
    auto outfits = PublishedCatalogue(_workplace->Published(), OutfitsGroup).ReadOutfits(job.Param.StoryId);
    // Outfits that the job knows are judged by their new clothes. Those that it doesn't know keep
    // the clothes from the published catalogue.
    for (auto& outfit : outfits)
        if (const auto now = std::ranges::find(job.Outfits, outfit.Id, &WardrobeEntityDto::id);
            now != job.Outfits.end())
            TakeClothes(outfit, OutfitOf(*now));
    // Bundles that weren't published before have nothing to lose. Losses are just added to the job
    // here; Finish throws because of them later, together with the rest.
    for (const auto& [folder, files] : job.Texts)
        if (const auto known = std::ranges::find(before, folder->Record.BundleName, &AssetBundlesData::BundleName);
            known != before.end() && !outfits.empty())
            job.Missing += FindLostClothes(outfits, co_await _published->ReadFiles(*known, own, token), files);
}

// What comes from the version before is no newer than that.
Readings JobCompletion::Date(const StoryJob& job, const std::vector<AssetBundlesData>& records,
    const ChapterBundlesData* chapter, uint32_t ended) const
{
    const auto dates = _lists->ReadDates(job.Param.StoryId);
    Readings readings;
    for (const auto& record : records) {
        const auto before = std::ranges::find(job.Before, record.BundleName, &AssetBundlesData::BundleName);
        const bool isCopied = job.Copied.contains(record.BundleName) && before != job.Before.end();
        auto& reading = readings.Entries[record.Url] = {job.Begun, ended, job.Begun};
        // A bundle counts as copied only if its former record is found too, for its dates are
        // taken from that record.
        if (isCopied) {
            const auto source = dates.Of(*before);
            // The earlier time wins: with a job begun at 50 and a source whose oldest is 40, the
            // bundle gets 40.
            reading.Oldest = std::min(job.Begun, source.Oldest);
            reading.Tables = source.Tables;
            if (chapter)
                reading.Off = FindOff(job.Param);
        }
        // The hashes of this job go over those of the source, table by table, and the source's
        // others stay. Where Off has entries, the source's hashes are left as they are.
        if (IsText(record) && reading.Off.empty())
            for (const auto& [address, hash] : FindOwnTables(job, chapter))
                reading.Tables.insert_or_assign(address, hash);
    }
    return readings;
}

Task<> JobCompletion::Finish(StoryJob& job, StoryBundlesManifest manifest, std::optional<ChapterBundlesData> chapter,
    std::stop_token token) const
{
    const auto& param = job.Param;
    const auto& before = job.Before;
    const auto remarks = job.Remarks.Lines();
    for (const auto& remark : remarks)
        if (!_log->HasRemark(remark)) // a job before may have met the same
            _log->Remark(NameOf(param) + ", " + remark);
    for (const auto& hidden : job.Hidden)
        _log->Tell(hidden);
    // Read before Take changes the list, so that files are looked up as they were before this job.
    const auto ownBefore = _lists->ReadOwn(param.StoryId);
    const bool isWhole = !chapter && param.IsRussian(); // such a job writes all there is
    // A whole job gets an empty list of former bundles, so nothing is copied and a table that is
    // gone stays gone. This must come before CheckOutfits, which compares the finished files.
    co_await WriteTexts(job, isWhole ? std::vector<AssetBundlesData>() : before, ownBefore, token);
    if (isWhole)
        co_await CheckOutfits(job, before, ownBefore, token);
    auto unread = job.Unread + _stories->TellBrokenLists(param.StoryId);
    // Broken lists of the story are told by the line above already, and spare tables don't stop
    // the job.
    for (const auto& table : *job.Broken)
        if (IsBuiltFrom(table, chapter.has_value()) && !_stories->IsBrokenList(table) && !job.Spare.contains(table))
            unread += "В таблице " + table + " ошибки, они названы выше";
    Flaws missing;
    for (const auto& file : job.Missing)
        missing.push_back({file});
    // Files are looked for only when nothing else has failed the job yet.
    if (missing.empty() && unread.isEmpty())
        missing = co_await _checker->FindMissingFiles(job, before, ownBefore, token);
    if (chapter && param.IsRussian()) {
        // The worker gets copies and touches nothing of the job. A chapter's job must have at
        // least one entry in Texts, as its first is taken here and again below.
        const auto check = [texts = job.Texts.begin()->second, slides = job.Slides, param] {
            return WorkChecker::FindMissingTexts(texts, slides, param);
        };
        std::ranges::copy(co_await OnWorker(check, token), std::back_inserter(missing));
    }
    unread.removeDuplicates();
    if (!missing.empty() || !unread.isEmpty()) {
        for (const auto& line : unread)
            _log->Remark(line);
        QStringList told;
        // Different flaws may share a line. It is told and counted once, so three flaws with two
        // different lines give "не хватает 2".
        for (const auto& [line, help] : missing)
            if (!told.contains(line))
                _log->Fail("Не хватает: " + line), told += line;
        const auto count = told.isEmpty() ? QString() : QString(", не хватает %1").arg(told.size());
        // Thrown before the folders are kept and before the list takes anything, which is why the
        // former state stays.
        throw std::runtime_error(
            (NameOf(param) + ": не собрано" + count + ". Всё осталось как было" + DescribeHelp(missing)).toStdString());
    }

    auto records = job.Folders.Keep();
    records.insert(records.end(), job.Ready.begin(), job.Ready.end());
    if (chapter) {
        // The chapter gets its copy of the records after this call, so that it and the records
        // given to Take are the same.
        ManifestManager::FollowLists(records, job.Texts.begin()->second);
        chapter->AssetBundles = records;
    }
    const auto readings = Date(job, records, chapter ? &*chapter : nullptr,
        co_await _order->NextAfterPublished(_lists->PathOf(param.StoryId), token));
    const auto changes = co_await _lists->Take(std::move(manifest), records, chapter, readings, token);
    std::ranges::for_each(changes, [&](const auto& change) { _log->Detail(change); });
    QStringList sentences{QString("%1: собрано, бандлов %2.").arg(NameOf(param)).arg(records.size())};
    if (job.Endings.size() > 1) // they may be meant, or a way on was forgotten: the writer knows
        sentences += QString("Концовок %1, слайды %2.").arg(job.Endings.size()).arg(job.Endings.join(", "));
    // This counts all remarks of the job, also those not logged again above because an earlier job
    // had told them.
    if (!remarks.isEmpty())
        sentences += QString("Замечаний: %1").arg(remarks.size());
    else if (chapter || param.IsRussian()) // the publication tells which names have no translation
        sentences += "Всё на месте.";
    _log->Close(sentences.join(' '));
}

} // namespace Code
