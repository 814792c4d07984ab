/*
 * Compares what a job's lists name with what lies in bundles, and slide texts with the tables they
 * should stand in. FindMissingFiles gathers addresses from all the job's texts and looks each up
 * among the files of its bundle, made now or earlier; FindMissingTexts needs only the chapter's
 * own texts and the slides they were written for. Both leave it to HelpFor to choose between the
 * switch of a part and that of the list.
 */
#include "builder/story/WorkChecker.h"

#include "builder/common/FindAddresses.h"
#include "builder/common/Switches.h"
#include "builder/manifests/PublishedBundles.h"
#include "core/BundleXmlParser.h"
#include "platform/FrameLoop.h"
#include "story/model/SlideTextTables.h"

#include <QDirIterator>

namespace Code {

namespace {

std::set<QString> FindAllAddresses(const std::map<JobFolder*, TextFiles>& texts)
{
    std::set<QString> addresses;
    for (const auto& [folder, files] : texts)
        for (const auto& [name, content] : files)
            addresses.merge(FindAddresses(content));
    return addresses;
}

std::set<QString> ListFiles(const QString& folder)
{
    std::set<QString> names;
    // Cuts off the folder and the slash after it: in /out/pics the file /out/pics/Face/A.png
    // becomes face/a.png.
    for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        names.insert(files.next().mid(folder.size() + 1).toLower());
    return names;
}

// The switch that would have made what is missing: that of this part or, if it was on, that of the list of slides.
QString HelpFor(const Switch& part, const DownloadParam& param)
{
    // With the part off, its own name is the answer; with the part on and the slides off, the
    // list's; with both on, none.
    return !(param.*part.IsOn) ? part.Name : param.IsSlides ? QString() : ListOfSlides.Name;
}

} // namespace

Task<WorkChecker::Names> WorkChecker::ListBefore(
    std::vector<AssetBundlesData> before, QString name, OwnBundles own, std::stop_token token)
{
    const auto entry = std::ranges::find(before, name, &AssetBundlesData::BundleName);
    if (entry == before.end())
        co_return Names();
    if (const auto folder = own.FolderOf(*entry); !folder.isEmpty())
        co_return ListFiles(folder);
    const auto bundle = co_await _published->Open(*entry, token);
    Names names;
    // Drops five parts, as FindMissingFiles does with the addresses: a/b/c/d/pics/face/a.png
    // becomes face/a.png in both.
    for (const auto& address : bundle->GetAllAssetNames())
        names.insert(address.section('/', 5));
    co_return names;
}

Task<Flaws> WorkChecker::FindMissingFiles(
    const StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token)
{
    Flaws missing;
    std::map<QString, Names> bundles;
    const auto addresses = co_await OnWorker([texts = job.Texts] { return FindAllAddresses(texts); }, token);
    for (const auto& address : addresses) {
        const auto bundle = address.section('/', 4, 4), name = address.section('/', 5);
        const auto made = job.Folders.PathOf(bundle);
        const bool isMade = QDir(made).exists();
        if (!isMade && !job.Param.IsSlides)
            continue; // neither the list nor the bundle is new
        // Listed once for each bundle, as many addresses may share one. A bundle made now is
        // judged by its new files alone, without those from before.
        if (!bundles.contains(bundle))
            bundles[bundle] = isMade ? ListFiles(made) : co_await ListBefore(before, bundle, own, token);
        const auto* part = FindSwitch(bundle);
        // Lists name an animation without the ending of its description.
        if (!bundles[bundle].contains(name) && !bundles[bundle].contains(name + "_skeletondata.asset"))
            missing.push_back({address, part ? HelpFor(*part, job.Param) : QString()});
    }
    co_return missing;
}

Flaws WorkChecker::FindMissingTexts(
    const TextFiles& chapterTexts, const std::set<int>& slides, const DownloadParam& param)
{
    const auto list = chapterTexts.find("slides_config.json");
    if (list == chapterTexts.end())
        return {{"список слайдов", ListOfSlides.Name}};
    std::map<QString, BundleXmlParser::Texts> tables;
    for (const auto& name : SlideTextTables::Names())
        if (const auto file = chapterTexts.find(name + ".xml"); file != chapterTexts.end())
            tables[name] = BundleXmlParser::Parse(file->second, name);
    Flaws missing, gone;
    // Starts with all slides and loses those on the list. With slides 1 and 2 and a list of 2 and
    // 3, slide 3 is gone from the server and 1 from the list.
    auto unlisted = slides;
    // A list that can't be read counts as empty.
    for (const auto& slide : Json::Read<std::vector<SlideDto>>(list->second).value_or(std::vector<SlideDto>())) {
        if (!slides.empty() && !slides.contains(slide.id))
            gone.push_back({QString("слайда %1 на сервере").arg(slide.id)});
        unlisted.erase(slide.id);
        SlideTextTables::ForEachText(slide, [&](const SlideTextTables::Place& place, const QString& table) {
            // A table whose file is absent becomes an empty one here, so each slide text that
            // belongs in it is reported.
            if (!place.IsOfAnswer && !table.isEmpty() && !tables[table].contains(QString::number(place.Id)))
                missing.push_back({QString("текст слайда %1 в таблице %2").arg(place.Id).arg(table),
                    HelpFor(SwitchOf(table), param)});
        });
    }
    for (const int slide : unlisted)
        gone.push_back({QString("слайда %1 в списке").arg(slide)});
    if (!gone.empty())
        missing.push_back({Describe(gone), ListOfSlides.Name});
    return missing;
}

} // namespace Code
