#pragma once

#include "builder/common/JobFolders.h"
#include "builder/files/WantedFile.h"
#include "platform/Json.h"

#include <set>

namespace Code {

// The file that stands for a picture or sound of the content.
struct AssetFile
{
    QString Source{};
    FileKind Kind = FileKind::Picture;
    QString Name{};
    JobFolder* Folder = nullptr;
    QString Whose{}; // the place in the content that names it first
    bool IsSpare = false;
};

// Collects the pictures and sounds that a job must fetch, and decides what each is called and in which bundle it lies:
// one file for each source, however often it is named, in the bundle that players need first. It fetches nothing
// itself.
class AssetAddressableStorage
{
public:
    // `field` holds a source, or nothing, and must stay where it is in memory until ReplaceInRecords writes the file's
    // address into it. `whose` tells the writer where a missing file is named. A file is spare, that is, needed only
    // by what players don't see yet, as long as everybody adds it with `isSpare`.
    void Add(QString& field, FileKind kind, JobFolder& folder, const QString& whose, bool isSpare = false);
    // Writes the address of its file into every field. Fields whose file is missing become empty, and are returned.
    using Gaps = std::set<const QString*>;
    Gaps ReplaceInRecords(const std::vector<WantedFile>& missing = {});

    // All files, in the order in which they were added. Until ReplaceInRecords each may get another folder.
    std::vector<AssetFile*> All();
    // What is to be fetched, without the bundles that the tool's switches leave out.
    std::vector<WantedFile> FilesFor(const JobFolders& folders) const;

private:
    static QString AddressOf(const AssetFile& file);

    struct Field
    {
        QString* Source;
        FileKind Kind;
    };
    // The kind belongs to the key: a source that is named once as a picture and once as a sound makes two files.
    static QString KeyOf(const QString& source, FileKind kind) { return QString::number(int(kind)) + source; }

    OrderedMap<QString, AssetFile> _files; // by kind and source
    std::vector<Field> _fields;
};

} // namespace Code
