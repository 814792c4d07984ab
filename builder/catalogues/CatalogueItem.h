#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "builder/files/WantedFile.h"
#include "content/LocalizedFields.h"
#include "platform/Json.h"

#include <set>

namespace Code {

// Where a kind of things stands in its catalogue.
struct CatalogueKind
{
    const CatalogueGroup& Group;
    QString List;
    QString Folder, Record; // the thing's id follows
    QString Title;          // in the log
    QString Table;          // of the content server

    // The table from which a member of the record comes.
    QString TableOf(const QString& member) const
    {
        return member == "SeasonsData" ? "SeasonsAll" : member == "LocalizedChapterNames" ? "ChaptersAll" : Table;
    }
};

inline const CatalogueKind StoryCardKind{
    MainMenuGroup, "Configs", "StoryCardAssets", "StoryCardConfig", "конфиг", "Stories"};
inline const CatalogueKind OutfitSetKind{
    OutfitsGroup, "SetsConfigs", "OutfitSet", "OutfitSetConfig", "конфиг образа", "WardrobeEntities"};
inline const CatalogueKind OutfitPackKind{
    OutfitsGroup, "PacksConfigs", "OutfitPack", "OutfitPackConfig", "конфиг пака образов", "PackWardrobeEntities"};
inline const CatalogueKind PosterKind{
    PostersGroup, "Configs", "PosterAssets", "PosterConfig", "конфиг", "PosterCarousel"};

// A card, an outfit, a pack or a poster, as the content server has it now: its record, and the files that this names.
// Nothing is fetched yet.
class CatalogueItem
{
public:
    // `begun` is the number that was drawn before it was read; see BuildOrder.
    CatalogueItem(const CatalogueKind& kind, int id, uint32_t begun = 0) : _kind(&kind), _id(id), _begun(begun) {}

    // The same thing, whatever has changed in it.
    friend bool operator==(const CatalogueItem& one, const CatalogueItem& other)
    {
        return one._kind == other._kind && one._id == other._id;
    }

    // Adds a file, and returns how the record names it; nothing when `source` is empty.
    AssetInfo Add(const QString& source, FileKind kind = FileKind::Picture, int maxSize = 0);
    // The same for a picture that only hidden chapters need.
    AssetInfo AddSpare(const QString& source);
    // The same in a folder that several items share.
    AssetInfo AddTo(const QString& folder, const QString& source, FileKind kind = FileKind::Picture, int maxSize = 0);
    template <class T>
    void SetRecord(const T& record)
    {
        _record = Json::Write(record);
    }

    const CatalogueKind& Kind() const { return *_kind; }
    int Id() const { return _id; }
    uint32_t Begun() const { return _begun; }
    QString Folder() const { return _kind->Folder + '_' + QString::number(_id); }
    QString RecordName() const { return _kind->Record + '_' + QString::number(_id) + ".asset"; }
    const QByteArray& Record() const { return _record; }
    const std::vector<WantedFile>& Files() const { return _files; } // their folders lie in the group's
    QString AddressOf(const WantedFile& file) const;
    // Takes a missing file, and its name, out of the record.
    void LeaveOut(WantedFile file);

    QString Name{};
    QString Details{};
    bool IsEnabled = true;
    bool IsSpare = false;         // players don't see it yet: what it lacks keeps nothing from them
    bool IsCopied = false;        // it is what players have, as far as the content has nothing newer
    QString Problem{};            // why it can't be built
    QStringList Remarks{};        // on the content; they hold nothing up
    std::set<QString> StandIns{}; // "Stories (tr)": tables that are the English ones, since there is no translation

private:
    const CatalogueKind* _kind;
    int _id;
    uint32_t _begun;
    QByteArray _record;
    std::vector<WantedFile> _files;
};

// "Assets/AssetBundles/MainMenu/StoryCardAssets_1/StoryCardConfig_1.asset".
QString CatalogueAddress(const CatalogueGroup& group, const QString& path);
// The path again; empty for another group's address.
QString CataloguePath(const CatalogueGroup& group, const QString& address);

} // namespace Code
