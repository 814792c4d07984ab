/*
 * Packs assets into a zip in memory, and reads them back through a libzip source that works on a
 * file or on bytes alike. Opening a bundle reads every entry once and fills the tables by which
 * IndexOf turns a name into an entry number. That number is the same in _names, in _keys and in
 * the zip. Each later read opens a ZipReader of its own, so that no reading position is shared
 * between calls.
 */
#include "platform/Bundle.h"

#include "platform/ContentBudget.h"
#include "platform/Files.h"
#include "platform/Zip.h"

#include <QFileInfo>
#include <QUuid>

#include <array>
#include <set>

namespace Code {

namespace {

using Zip::Fail;

struct Ending
{
    const char* suffix;
    AssetKind kind;
    bool isPacked; // packing it again would only cost time
};
constexpr std::array Endings{Ending{"json", AssetKind::Text, false}, Ending{"xml", AssetKind::Text, false},
    Ending{"atlas", AssetKind::Text, false}, Ending{"txt", AssetKind::Text, false},
    Ending{"png", AssetKind::Picture, true}, Ending{"webp", AssetKind::Picture, true},
    Ending{"jpg", AssetKind::Picture, true}, Ending{"jpeg", AssetKind::Picture, true},
    Ending{"mp3", AssetKind::Sound, true}, Ending{"ogg", AssetKind::Sound, true},
    Ending{"wav", AssetKind::Sound, false}, Ending{"mp4", AssetKind::Video, true},
    Ending{"webm", AssetKind::Video, true}, Ending{"asset", AssetKind::Record, false}};

// Compares exactly, so names must be in lower case already, as Pack and List make them. An unknown
// ending gives the kind Any, and such a file gets compressed.
Ending EndingOf(const QString& name)
{
    const auto suffix = QFileInfo(name).suffix();
    const auto* found =
        std::ranges::find_if(Endings, [&](const Ending& one) { return suffix == QLatin1String(one.suffix); });
    return found == Endings.end() ? Ending{"", AssetKind::Any, false} : *found;
}

qint64 MostOf(AssetKind kind)
{
    return kind == AssetKind::Text    ? ContentBudget::Answer
           : kind == AssetKind::Video ? ContentBudget::Film
                                      : ContentBudget::Media;
}

// The message belongs to the error, so it is copied into a QString before the destructor frees it.
struct ErrorText
{
    zip_error_t error;
    ErrorText() { zip_error_init(&error); }
    ~ErrorText() { zip_error_fini(&error); }
    operator QString() { return QString::fromUtf8(zip_error_strerror(&error)); }
};

// Reads a zip for libzip, piece by piece.
class ZipReader
{
public:
    // Keeps only a reference, so the bytes must outlive the reader. libzip holds `this`, so the
    // reader can't be copied either.
    explicit ZipReader(const FileBytes& bytes) : _bytes(bytes)
    {
        ErrorText error;
        auto* source = zip_source_function_create(Do, this, &error.error);
        _archive.reset(source ? zip_open_from_source(source, ZIP_RDONLY, &error.error) : nullptr);
        if (!_archive) {
            // Only an archive that has opened takes over the source; otherwise it has to be freed
            // here.
            if (source)
                zip_source_free(source);
            Fail("the bundle is unreadable: " + error);
        }
    }
    ZipReader(const ZipReader&) = delete;
    operator zip_t*() const { return _archive.get(); }

    // Where the bytes of a file begin that isn't packed. Nothing for any other.
    std::optional<FileBytes> FindStored(zip_uint64_t index)
    {
        zip_stat_t about;
        char first = 0;
        if (zip_stat_index(*this, index, 0, &about) != 0 || about.comp_method != ZIP_CM_STORE)
            return {};
        const std::unique_ptr<zip_file_t, Zip::Closer> file(zip_fopen_index(*this, index, 0));
        if (!file || zip_fread(file.get(), &first, 1) != 1)
            return {};
        // Reading one byte has moved _at just past it. If the contents begin at 130, _at is now
        // 131, and the part starts at 130. This counts on libzip fetching no more than that byte.
        // An empty file has none to read and was turned away above.
        return _bytes.Part(_at - 1, qint64(about.size));
    }

private:
    static zip_int64_t Do(void* reader, void* data, zip_uint64_t size, zip_source_cmd_t what)
    {
        auto& [bytes, at, error, archive] = *static_cast<ZipReader*>(reader);
        switch (what) {
        case ZIP_SOURCE_SUPPORTS: return ZIP_SOURCE_SUPPORTS_SEEKABLE;
        case ZIP_SOURCE_OPEN: return at = 0;
        case ZIP_SOURCE_READ: {
            const auto count = bytes.Read(at, static_cast<char*>(data), qint64(size));
            at += count;
            return count;
        }
        case ZIP_SOURCE_SEEK: {
            const auto to =
                zip_source_seek_compute_offset(zip_uint64_t(at), zip_uint64_t(bytes.Size()), data, size, &error.error);
            // A seek out of range gives -1; the place then becomes 0, so that it is never
            // negative.
            at = std::max<qint64>(to, 0);
            return to < 0 ? -1 : 0;
        }
        case ZIP_SOURCE_TELL: return at;
        case ZIP_SOURCE_STAT: {
            auto& about = *static_cast<zip_stat_t*>(data);
            zip_stat_init(&about);
            about.size = zip_uint64_t(bytes.Size());
            about.valid = ZIP_STAT_SIZE;
            return sizeof(about);
        }
        case ZIP_SOURCE_ERROR: return zip_error_to_data(&error.error, data, size);
        // Closing and freeing end up here: the bytes belong to someone else, so there is nothing
        // to do.
        default: return 0;
        }
    }

    // Do unpacks these members by position, so their order matters. The archive stays last, to be
    // destroyed first: closing it still calls Do, which uses the others.
    const FileBytes& _bytes;
    qint64 _at = 0;
    ErrorText _error;
    Zip::Archive _archive;
};

void Add(zip_t* archive, const QString& name, const QByteArray& bytes)
{
    // Makes no copy: libzip reads the bytes only in zip_close, so they must live until then.
    auto* source = zip_source_buffer(archive, bytes.constData(), zip_uint64_t(bytes.size()), 0);
    const auto index = source ? zip_file_add(archive, name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        zip_source_free(source);
        Fail("can't pack " + name + ": " + zip_strerror(archive));
    }
    // A fixed date, as the current time would make each packing differ. Day 1, plus month 1
    // shifted by 5 bits, plus year 0 after 1980, gives 1 + 32 + 0 = 0x21.
    constexpr zip_uint16_t firstOfJanuary1980 = 0x21;
    zip_file_set_dostime(archive, zip_uint64_t(index), 0, firstOfJanuary1980, 0);
    // What is stored as it is can later be handed out by FindStored without unpacking.
    zip_set_file_compression(archive, zip_uint64_t(index), EndingOf(name).isPacked ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0);
}

struct Release
{
    void operator()(zip_source_t* source) const { zip_source_free(source); }
};

QByteArray ReadAll(zip_source_t* source)
{
    zip_stat_t about;
    if (zip_source_stat(source, &about) != 0 || zip_source_open(source) != 0)
        Fail("can't read what was packed");
    QByteArray bytes(qsizetype(about.size), Qt::Uninitialized);
    const auto count = zip_source_read(source, bytes.data(), about.size);
    zip_source_close(source);
    if (count != bytes.size())
        Fail("can't read what was packed");
    return bytes;
}

} // namespace

QByteArray Bundle::Pack(const std::map<QString, QByteArray>& assets)
{
    // Sorts the entries by their final address, and finds names that differ only in capitals, such
    // as A.png and a.png. It also keeps the bytes alive until zip_close.
    std::map<QString, QByteArray> byAddress;
    for (const auto& [name, bytes] : assets)
        if (!byAddress.emplace(name.toLower(), bytes).second)
            Fail("two assets are called " + name);
    ErrorText error;
    const std::unique_ptr<zip_source_t, Release> packed(zip_source_buffer_create(nullptr, 0, 0, &error.error));
    Zip::Archive archive(packed ? zip_open_from_source(packed.get(), ZIP_TRUNCATE, &error.error) : nullptr);
    if (!archive)
        Fail("can't pack: " + error);
    zip_source_keep(packed.get()); // the archive lets go of it, too
    for (const auto& [name, bytes] : byAddress)
        Add(archive.get(), name, bytes);
    if (zip_close(archive.get()) != 0)
        Fail(QString("can't pack: ") + zip_strerror(archive.get()));
    // A successful zip_close has already freed the archive, so the pointer mustn't free it again.
    // After a failure it still owns it.
    std::ignore = archive.release();
    return ReadAll(packed.get());
}

void Bundle::Write(const QString& path, const std::map<QString, QByteArray>& assets)
{
    WriteFile(path, Pack(assets));
}

std::shared_ptr<const Bundle> Bundle::Open(const QString& path, const QString& name)
{
    const std::shared_ptr<Bundle> bundle(new Bundle);
    bundle->_name = name.isEmpty() ? path : name;
    std::shared_ptr<const QFile> file = OpenFile(path);
    if (!file)
        Fail("can't read " + path);
    bundle->_bytes = FileBytes(file, 0, file->size());
    bundle->List();
    return bundle;
}

std::shared_ptr<const Bundle> Bundle::Open(const QByteArray& bytes)
{
    const std::shared_ptr<Bundle> bundle(new Bundle);
    bundle->_name = QUuid::createUuid().toString();
    bundle->_bytes = bytes;
    bundle->List();
    return bundle;
}

void Bundle::List()
{
    if (_bytes.Size() == 0)
        Fail("the bundle is empty");
    const ZipReader archive(_bytes);
    Zip::CheckFiles(archive, _bytes.Size());
    qint64 texts = ContentBudget::TextsInBundle, others = ContentBudget::Unpacked(_bytes.Size());
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) {
        const auto name = QString::fromUtf8(zip_get_name(archive, zip_uint64_t(i), 0)).toLower();
        auto& bytesLeft = EndingOf(name).kind == AssetKind::Text ? texts : others;
        // The contents are dropped: this reading is there to find damage and excess size now
        // instead of in the middle of the game.
        Zip::ReadFile(archive, zip_uint64_t(i), name, bytesLeft, [](const char*, qint64) {});
        // Every entry must be added, in the order of the zip, or the numbers no longer match.
        _names.push_back(name);
        const QFileInfo file(name);
        zip_stat_t about;
        zip_stat_init(&about);
        zip_stat_index(archive, zip_uint64_t(i), 0, &about);
        // Without the folder: rooms/hall.png with 1200 bytes and checksum 77 gives
        // hall.png/1200/77.
        _keys.push_back(QString("%1/%2/%3").arg(file.fileName()).arg(about.size).arg(about.crc));
        // The set drops doubles: rooms/hall.png is entered as itself, as hall.png and as hall, but
        // a plain hall only once.
        for (const auto& key : std::set{name, file.fileName(), file.completeBaseName()})
            _places.emplace(key, int(i));
    }
}

int Bundle::IndexOf(const QString& name, AssetKind kind) const
{
    if (name.isEmpty()) {
        // Needs the very same kind, so Any finds only files with an unknown ending here.
        const auto first = std::ranges::find_if(_names, [&](const QString& one) { return EndingOf(one).kind == kind; });
        return first == _names.end() ? -1 : int(first - _names.begin());
    }
    // Equal keys keep the order in which they were entered. With hall.json and hall.png, "hall"
    // gives the picture when a Picture is asked for, and the earlier entry for Any.
    const auto [begin, end] = _places.equal_range(name.toLower());
    for (auto place = begin; place != end; ++place)
        if (kind == AssetKind::Any || EndingOf(_names[place->second]).kind == kind)
            return place->second;
    return -1;
}

QString Bundle::Find(const QString& name, AssetKind kind) const
{
    const int index = IndexOf(name, kind);
    return index < 0 ? QString() : _names[index];
}

QString Bundle::KeyOf(const QString& name) const
{
    const int index = IndexOf(name, AssetKind::Any);
    return index < 0 ? QString() : _keys[size_t(index)];
}

QByteArray Bundle::Read(const QString& name, AssetKind kind) const
{
    const int index = IndexOf(name, kind);
    if (index < 0)
        return {};
    const ZipReader archive(_bytes);
    // Empty but not null, so that an empty asset can be told from a missing one.
    QByteArray bytes("");
    qint64 bytesLeft = MostOf(EndingOf(_names[index]).kind);
    Zip::ReadFile(archive, zip_uint64_t(index), _names[index], bytesLeft,
        [&](const char* piece, qint64 count) { bytes.append(piece, count); });
    return bytes;
}

FileBytes Bundle::Open(const QString& name, AssetKind kind) const
{
    const int index = IndexOf(name, kind);
    const auto stored = index < 0 ? std::nullopt : ZipReader(_bytes).FindStored(zip_uint64_t(index));
    // A stored asset within the limit of its kind is handed out as a part of the bundle's own
    // bytes. Compressed, empty, missing or larger ones go through Read.
    if (stored && stored->Size() <= MostOf(EndingOf(_names[size_t(index)]).kind))
        return *stored;
    return Read(name, kind);
}

} // namespace Code
