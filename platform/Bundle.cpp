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

struct ErrorText
{
    zip_error_t error;
    ErrorText() { zip_error_init(&error); }
    ~ErrorText() { zip_error_fini(&error); }
    operator QString() { return QString::fromUtf8(zip_error_strerror(&error)); }
};

Zip::Archive OpenBytes(const QByteArray& bytes)
{
    ErrorText error;
    auto* source = zip_source_buffer_create(bytes.constData(), zip_uint64_t(bytes.size()), 0, &error.error);
    Zip::Archive archive(source ? zip_open_from_source(source, ZIP_RDONLY, &error.error) : nullptr);
    if (!archive) {
        if (source)
            zip_source_free(source);
        Fail("the bundle is unreadable: " + error);
    }
    return archive;
}

void Add(zip_t* archive, const QString& name, const QByteArray& bytes)
{
    auto* source = zip_source_buffer(archive, bytes.constData(), zip_uint64_t(bytes.size()), 0);
    const auto index = source ? zip_file_add(archive, name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        zip_source_free(source);
        Fail("can't pack " + name + ": " + zip_strerror(archive));
    }
    constexpr zip_uint16_t firstOfJanuary1980 = 0x21;
    zip_file_set_dostime(archive, zip_uint64_t(index), 0, firstOfJanuary1980, 0);
    zip_set_file_compression(archive, zip_uint64_t(index), EndingOf(name).isPacked ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0);
}

qint64 NumberAt(QByteArrayView zip, qint64 at, int bytes)
{
    qint64 number = 0;
    while (bytes-- > 0)
        number = number << 8 | (at + bytes < zip.size() ? uchar(zip[at + bytes]) : 0);
    return number;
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
    std::ignore = archive.release();
    return ReadAll(packed.get());
}

void Bundle::Write(const QString& path, const std::map<QString, QByteArray>& assets)
{
    WriteFile(path, Pack(assets));
}

std::shared_ptr<const Bundle> Bundle::Open(const QString& path)
{
    const std::shared_ptr<Bundle> bundle(new Bundle);
    bundle->_name = path;
    bundle->_file = OpenFile(path);
    const auto* mapped = bundle->_file ? bundle->_file->map(0, bundle->_file->size()) : nullptr;
    if (!mapped)
        Fail("can't read " + path);
    bundle->_bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(mapped), bundle->_file->size());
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
    if (_bytes.isEmpty())
        Fail("the bundle is empty");
    const auto archive = OpenBytes(_bytes);
    Zip::CheckFiles(archive.get(), _bytes.size());
    qint64 texts = ContentBudget::TextsInBundle, others = ContentBudget::Unpacked(_bytes.size());
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        const auto name = QString::fromUtf8(zip_get_name(archive.get(), zip_uint64_t(i), 0)).toLower();
        auto& bytesLeft = EndingOf(name).kind == AssetKind::Text ? texts : others;
        Zip::ReadFile(archive.get(), zip_uint64_t(i), name, bytesLeft, [](const char*, qint64) {});
        _names.push_back(name);
        const QFileInfo file(name);
        for (const auto& key : std::set{name, file.fileName(), file.completeBaseName()})
            _places.emplace(key, int(i));
    }
}

int Bundle::IndexOf(const QString& name, AssetKind kind) const
{
    if (name.isEmpty()) {
        const auto first = std::ranges::find_if(_names, [&](const QString& one) { return EndingOf(one).kind == kind; });
        return first == _names.end() ? -1 : int(first - _names.begin());
    }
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

QByteArray Bundle::Read(const QString& name, AssetKind kind) const
{
    const int index = IndexOf(name, kind);
    if (index < 0)
        return {};
    const auto archive = OpenBytes(_bytes);
    QByteArray bytes("");
    qint64 bytesLeft = MostOf(EndingOf(_names[index]).kind);
    Zip::ReadFile(archive.get(), zip_uint64_t(index), _names[index], bytesLeft,
        [&](const char* piece, qint64 count) { bytes.append(piece, count); });
    return bytes;
}

// Where an asset lies as it is, and how large it is; nowhere when it is packed. libzip would only copy it.
std::pair<qint64, qint64> Bundle::FindStored(int index) const
{
    const auto number = [this](qint64 at, int bytes) { return NumberAt(_bytes, at, bytes); };
    auto entry = number(_bytes.lastIndexOf("PK\5\6") + 16, 4);
    for (int i = 0; i < index; ++i)
        entry += 46 + number(entry + 28, 2) + number(entry + 30, 2) + number(entry + 32, 2);
    const auto isPacked = number(entry + 10, 2) != 0;
    const auto size = number(entry + 20, 4), file = number(entry + 42, 4), name = number(file + 26, 2),
               begin = file + 30 + name + number(file + 28, 2);
    const bool isIt = begin + size <= _bytes.size() && size <= MostOf(EndingOf(_names[size_t(index)]).kind) &&
                      QString::fromUtf8(_bytes.constData() + file + 30, name).toLower() == _names[size_t(index)];
    return isIt && !isPacked ? std::pair(begin, size) : std::pair<qint64, qint64>();
}

FileBytes Bundle::Open(const QString& name, AssetKind kind) const
{
    const int index = IndexOf(name, kind);
    if (const auto [begin, size] = index < 0 || !_file ? std::pair<qint64, qint64>() : FindStored(index); size > 0)
        return {_file, begin, size};
    return Read(name, kind);
}

} // namespace Code
