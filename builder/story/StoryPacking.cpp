/*
 * Spreads a job's pictures, sounds and animations over bundles of similar size while moving as
 * little as possible from where players already have it. Arrange groups the files by kind and
 * hands each kind to a worker, which works on copies of the job's data and moves the files on
 * disk. There, former bundles are kept first, in their order, and what is still loose is then
 * packed into new ones. Last, Arrange points the job's files to the folders where their pieces
 * ended up.
 */
#include "builder/story/StoryPacking.h"

#include "builder/common/Workplace.h"
#include "builder/manifests/StoryLists.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"

#include <QDir>
#include <QRegularExpression>

#include <numeric>

namespace Code {

namespace {

constexpr qint64 PackSize = 3 << 20; // three seconds on a phone's network
const QString Preload = "_preload";

// A picture, a sound, or an animation, which is a folder of files.
struct Piece
{
    QString Name;
    QString Bundle;      // in whose folder it lies
    bool IsFirst;        // the first slides need it
    bool IsLoose = true; // it may be moved
    // In bytes, over all files of the piece. Zero means that nothing was found for it on disk, and
    // Move then changes only its bundle.
    qint64 Size = 0;
};

// Names with a common beginning are neighbours in the sorted map, so the search stops at the first
// that differs. For "cat" it takes "cat" and "cat/1.png" but passes over "cat2".
TextFiles FilesOf(const Piece& piece, const TextFiles& all)
{
    TextFiles files;
    for (auto file = all.lower_bound(piece.Name); file != all.end() && file->first.startsWith(piece.Name); ++file)
        if (file->first == piece.Name || file->first[piece.Name.size()] == '/')
            files.insert(*file);
    return files;
}

qint64 SizeOf(const TextFiles& files)
{
    return std::accumulate(
        files.begin(), files.end(), qint64(0), [](qint64 sum, const auto& file) { return sum + file.second.size(); });
}

// All pieces of one kind, such as the places.
class Kind
{
public:
    // Sizes are read from the two folders that bear the kind's plain name, with and without the
    // suffix, so this must happen before anything is moved.
    Kind(QString name, std::vector<Piece> pieces, JobFolders folders)
        : _name(std::move(name)), _pieces(std::move(pieces)), _folders(std::move(folders))
    {
        for (const auto& bundle : {_name, _name + Preload})
            _files.merge(OwnBundles::ReadFiles(_folders.PathOf(bundle)));
        for (auto& piece : _pieces)
            piece.Size = SizeOf(FilesOf(piece, _files));
    }
    const std::vector<Piece>& Pieces() const { return _pieces; }
    // For "places" it accepts "places", "places_2", "places_preload" and "places_preload_3", but
    // not "places_old", which would be another kind.
    bool Has(const QString& bundle) const
    {
        static const QRegularExpression part("^(_preload)?(_[0-9]+)?$");
        return bundle.startsWith(_name) && part.match(bundle.mid(_name.size())).hasMatch();
    }

    // Leaves in a bundle what it had before. With `isFixed` lists stay that say so, whatever has changed.
    void Keep(const AssetBundlesData& bundle, const TextFiles& before, bool isFixed)
    {
        std::vector<Piece*> inside;
        auto others = before;
        bool isSame = true;
        for (auto& piece : _pieces) {
            const auto files = FilesOf(piece, before);
            // A piece stays loose if this bundle didn't have it, if an earlier bundle took it, or
            // if the first slides need it and the bundle isn't a preload one. Its files then count
            // among the others.
            if (files.empty() || !piece.IsLoose || (piece.IsFirst && !bundle.PreloadBundle))
                continue;
            inside.push_back(&piece);
            isSame = isSame && files == FilesOf(piece, _files);
            for (const auto& [path, content] : files)
                others.erase(path);
        }
        // At most half of the old bundle may be ballast: of 10 MB, 5 MB of other files are still
        // accepted, 6 MB are not.
        const bool isNeeded = SizeOf(others) * 2 <= SizeOf(before);
        if (inside.empty() || !(isFixed || (isSame && isNeeded)))
            return;
        // Reserves the name, so that TakeName doesn't give it to a new bundle.
        _taken.insert(bundle.BundleName);
        for (auto* piece : inside)
            Move(*piece, bundle.BundleName);
        const auto folder = _folders.PathOf(bundle.BundleName) + '/';
        for (const auto& [path, content] : isSame ? others : TextFiles()) { // so that the bundle stays the same
            QDir().mkpath(QFileInfo(folder + path).path());
            WriteFile(folder + path, content);
        }
    }
    // Packs what lies nowhere yet into as many bundles as it takes, all about equally large.
    void PackOthers(bool areFirst)
    {
        std::vector<Piece*> others;
        qint64 all = 0;
        for (auto& piece : _pieces)
            if (piece.IsLoose && piece.IsFirst == areFirst) {
                others.push_back(&piece);
                all += piece.Size;
            }
        // Rounds to the nearest number of packs, but at least one: 7 MB make two parts, 8 MB make
        // three.
        const auto parts = std::max(qint64(1), (all + PackSize / 2) / PackSize);
        QString bundle;
        qint64 packed = 0, last = -1;
        for (auto* piece : others) {
            // The middle of a piece decides its part. With three pieces of 2 MB there are two
            // parts, and the middles 1, 3 and 5 give 0, 1 and 1. A large piece may skip a number,
            // so a name is taken only when the part changes.
            const auto part = all == 0 ? 0 : (packed + piece->Size / 2) * parts / all;
            if (std::exchange(last, part) != part)
                bundle = TakeName(areFirst);
            packed += piece->Size;
            Move(*piece, bundle);
        }
    }

private:
    QString TakeName(bool isFirst)
    {
        const auto first = isFirst ? _name + Preload : _name;
        auto name = first;
        // Inserting both tests and reserves the name. If "places" and "places_2" are taken, the
        // result is "places_3".
        for (int number = 2; !_taken.insert(name).second; ++number)
            name = first + '_' + QString::number(number);
        return name;
    }
    void Move(Piece& piece, const QString& bundle)
    {
        piece.IsLoose = false;
        // The old bundle has to be read before it is replaced, hence the exchange in the first of
        // the two.
        const auto from = _folders.PathOf(std::exchange(piece.Bundle, bundle)), to = _folders.PathOf(bundle);
        if (from == to || piece.Size == 0) // it isn't made this time
            return;
        QDir().mkpath(to);
        // An animation's folder moves as a whole. The rename fails if the target already exists,
        // and that ends the job's packing.
        if (!QDir().rename(from + '/' + piece.Name, to + '/' + piece.Name))
            throw WriteError(to + '/' + piece.Name);
    }

    QString _name;
    std::vector<Piece> _pieces;
    JobFolders _folders;
    TextFiles _files;
    std::set<QString> _taken; // names of bundles
};

} // namespace

Task<> StoryPacking::Arrange(StoryJob& job, std::stop_token token) const
{
    OrderedMap<QString, std::vector<AssetFile*>> kinds;
    for (auto* file : job.Files.All()) {
        const auto& record = file->Folder->Record;
        // Preload bundles lose their suffix here, so both halves of a kind are arranged together
        // and a piece can move between them.
        if (record.BundleId == 0) // what is for one thing, such as a costume, lies together
            kinds[record.PreloadBundle ? record.BundleName.chopped(Preload.size()) : record.BundleName].push_back(file);
    }
    const auto own = _lists->ReadOwn(job.Param.StoryId);
    for (const auto& [name, files] : kinds) {
        std::vector<Piece> pieces;
        for (const auto* file : files)
            pieces.push_back({file->Name, file->Folder->Record.BundleName, file->Folder->Record.PreloadBundle});
        const bool areListsOld = !job.Param.IsSlides && !job.Param.IsCommon();
        // When the job writes neither slides nor common files, or the folder isn't wanted, pieces
        // must stay in their former bundles even if their content has changed.
        const bool isFixed = areListsOld || !files.front()->Folder->IsWanted;
        // Everything is captured by value, because the work runs apart from this coroutine and
        // mustn't touch the job.
        const auto arrange = [=, name = name, folders = job.Folders, before = job.Before,
                                 published = _workplace->OwnPublished()] {
            Kind kind(name, pieces, folders);
            for (const auto& bundle : before)
                if (kind.Has(bundle.BundleName))
                    kind.Keep(bundle, own.ReadOwnOrPublished(bundle, published), isFixed);
            kind.PackOthers(true);
            kind.PackOthers(false);
            return kind.Pieces();
        };
        const auto arranged = co_await OnWorker(arrange, token);
        // The pieces are never reordered, so the index matches each one to its file.
        for (size_t i = 0; i < files.size(); ++i) {
            const auto& bundle = arranged[i].Bundle;
            files[i]->Folder = &job.Folders.AddLike(*files[i]->Folder, bundle, bundle.startsWith(name + Preload));
        }
    }
}

} // namespace Code
