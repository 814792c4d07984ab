/*
 * Turns a skeleton's JSON and the text of its atlas into SkeletonData, or throws a SkeletonError
 * that names the place of the mistake. PagesOf tells which pictures an atlas wants, and PagesRoom
 * limits their pixels together; ReadSkeleton then takes the pictures by name. Atlas maps region
 * names to places on pages, and Reader walks the JSON through Entry, which checks kinds and
 * ranges. Names become indices on the way, so whoever plays the data can index its lists without
 * looking up or checking again.
 */
#include "platform/skeleton/SkeletonReader.h"

#include "platform/ContentBudget.h"
#include "platform/Json.h"
#include "platform/JsonValue.h"

#include <QColor>
#include <QRectF>

#include <cmath>
#include <set>

namespace Code {

namespace {

constexpr QLatin1String PageMark("page ");
constexpr int MostBones = 256, MostSlots = 256, MostPulls = 4;
// The corners must stay below 65,536, because triangles store their indices as quint16.
constexpr int MostCorners = 20'000, MostTriangles = 60'000, MostKeys = 100'000;
constexpr double LargestNumber = 100'000, Shortest = 0.01, Longest = 600;
constexpr double WeightSlack = 0.001;

// A value of the file that knows its place there, for the errors. It must not outlive the entry that it came from.
class Entry
{
public:
    explicit Entry(const Json::Value& value) : _value(value) {}
    Entry(const Json::Value& value, const Entry& outer, const QString& name)
        : _value(value), _outer(&outer), _name(name)
    {
    }

    // The path is put together only when something fails, from the outermost entry inwards, as in
    // "skeleton.bones.3.x: is not a number".
    [[noreturn]] void Fail(const char* what) const { throw SkeletonError((Path() + ": " + what).toStdString()); }

    bool Has(const char* key) const { return _value.Has(QString::fromUtf8(key)); }
    Entry operator[](const char* key) const { return {_value[key], *this, QString::fromUtf8(key)}; }
    Entry operator[](int index) const { return {_value[index], *this, QString::number(index)}; }
    int Count() const { return _value.Count(); }
    int CountOfList(int most) const
    {
        if (!_value.IsArray() && !_value.IsNull())
            Fail("is not a list");
        if (Count() > most)
            Fail("has too many");
        return Count();
    }
    template <class Function>
    void ForEachMember(Function function) const
    {
        if (!_value.IsObject() && !_value.IsNull())
            Fail("is not an object");
        for (const auto& [key, value] : _value.Members())
            function(key, Entry(value, *this, key));
    }
    bool IsArray() const { return _value.IsArray(); }
    QString Text(const QString& usual = {}) const
    {
        if (!_value.IsText() && !_value.IsNull())
            Fail("is not a text");
        return _value.Text(usual);
    }
    float Number(std::optional<double> usual = {}, double least = -LargestNumber, double most = LargestNumber) const
    {
        // The usual value stands in for null only and isn't checked against the range. Without
        // one, the number is required.
        if (_value.IsNull() && usual)
            return float(*usual);
        if (!_value.IsNumber())
            Fail("is not a number");
        const double number = _value.Double();
        // Written as a negation so that NaN, for which both comparisons are false, fails too.
        if (!(number >= least && number <= most))
            Fail("is out of range");
        return float(number);
    }
    int Index(int count) const
    {
        if (!_value.IsInteger() || _value.Int64() < 0 || _value.Int64() >= count)
            Fail("doesn't exist");
        return _value.Int();
    }

private:
    QString Path() const
    {
        if (!_outer)
            return "skeleton";
        return _outer->Path() + '.' + _name;
    }
    const Json::Value& _value;
    // The entry that this one was taken from. A chain such as bones[i]["x"].Number(0) is fine, as
    // its temporaries live to the end of the expression; storing the end of such a chain would
    // leave this pointer dangling.
    const Entry* _outer = nullptr;
    QString _name;
};

// The names of one kind, by which others refer to them.
class Names
{
public:
    void Add(const QString& name, const Entry& entry)
    {
        if (name.isEmpty())
            entry.Fail("has no name");
        // A name's number is how many were added before it: 0 for the first, 1 for the second.
        // Whoever adds a name has to append to the matching list in step, or the numbers point to
        // the wrong items.
        if (!_numbers.emplace(name, int(_numbers.size())).second)
            entry.Fail("is there twice");
    }
    int Find(const QString& name, const Entry& entry) const
    {
        const auto found = _numbers.find(name);
        if (found == _numbers.end())
            entry.Fail("is unknown");
        return found->second;
    }

private:
    std::map<QString, int> _numbers;
};

struct Region
{
    int page = -1; // none: the picture is missing
    QRectF place;  // on its page, from 0 to 1
};

// Reads the atlas line by line: "page NAME" begins a page, and "NAME left top width height", in
// pixels, puts a region on the page begun last. A page without a picture is no error; its regions
// are known all the same, with page -1, so that shapes can still refer to them.
class Atlas
{
public:
    Atlas(const QByteArray& text, const std::map<QString, QImage>& pictures)
    {
        if (text.size() > ContentBudget::Atlas)
            throw SkeletonError("the atlas is too large");
        int number = 0;
        for (const auto& line : QString::fromUtf8(text).split('\n')) {
            ++number;
            if (const auto words = line.simplified(); !words.isEmpty())
                ReadLine(words, pictures, "atlas line " + std::to_string(number) + ": ");
        }
    }
    const Region& Find(const Entry& name) const
    {
        const auto found = _regions.find(name.Text());
        if (found == _regions.end())
            name.Fail("is unknown");
        return found->second;
    }
    std::vector<QImage> pages;

private:
    void ReadLine(const QString& line, const std::map<QString, QImage>& pictures, const std::string& where)
    {
        if (line.startsWith(PageMark))
            return BeginPage(line.mid(PageMark.size()), pictures, where);
        const auto words = line.split(' ');
        // The last four words are the figures and all before them is the name, which may hold
        // spaces: "big tree 0 0 64 32" has six words, so the name is the first two. Fewer than
        // five words leave no name and fail.
        const int figures = int(words.size()) - 4;
        std::array<double, 4> place{};
        bool isGood = figures > 0;
        for (int i = 0; i < 4 && isGood; ++i)
            place[size_t(i)] = words[figures + i].toDouble(&isGood);
        if (!isGood)
            throw SkeletonError(where + "is neither a page nor a region");
        if (!_hasPage)
            throw SkeletonError(where + "stands before the first page");
        const auto [left, top, width, height] = place;
        Region region;
        if (!_page.isNull()) {
            if (!(left >= 0 && top >= 0 && width > 0 && height > 0 && left + width <= _page.width() &&
                    top + height <= _page.height()))
                throw SkeletonError(where + "lies outside its page");
            // As shares of the page: on one of 256 by 128 pixels, 64 32 128 64 becomes 0.25, 0.25,
            // 0.5, 0.5. The page's index is that of the last picture added, which is the current
            // one because BeginPage adds each picture that isn't null.
            region = {int(pages.size()) - 1,
                {left / _page.width(), top / _page.height(), width / _page.width(), height / _page.height()}};
        }
        if (!_regions.emplace(words.mid(0, figures).join(' '), region).second)
            throw SkeletonError(where + "names a region twice");
    }
    void BeginPage(const QString& name, const std::map<QString, QImage>& pictures, const std::string& where)
    {
        if (!_pageNames.insert(name).second)
            throw SkeletonError(where + "names a page twice");
        if (_pageNames.size() > ContentBudget::Pages)
            throw SkeletonError(where + "is one page too many");
        const auto found = pictures.find(name);
        // Kept apart from `_page`, which is also null after a page whose picture is missing;
        // regions are allowed there, but not before the first page.
        _hasPage = true;
        _page = found == pictures.end() ? QImage() : found->second;
        if (_page.width() > ContentBudget::PageSide || _page.height() > ContentBudget::PageSide)
            throw SkeletonError(where + "names a page that is too large");
        if (!_page.isNull())
            pages.push_back(_page);
    }

    std::map<QString, Region> _regions;
    std::set<QString> _pageNames;
    bool _hasPage = false;
    QImage _page; // the last one named
};

class Reader
{
public:
    // The order matters, as names can be found only once they were added: corners name bones,
    // slots name bones and shapes, animations name bones, slots and shapes. What is drawn can be
    // counted when all of these are there.
    Reader(const Entry& root, const Atlas& atlas) : _atlas(atlas)
    {
        const auto canvas = root["canvas"];
        _data->canvas = {canvas[0].Number({}, 1), canvas[1].Number({}, 1)};
        ReadBones(root["bones"]);
        root["shapes"].ForEachMember([&](const QString& name, const Entry& shape) {
            _shapes.Add(name, shape);
            _data->shapes.push_back(ReadShape(shape));
        });
        ReadSlots(root["slots"]);
        ReadAnimations(root["animations"]);
        CheckWhatIsDrawn(root);
        _data->pages = atlas.pages;
    }
    // Only once: it moves the data out and leaves the reader without any.
    std::shared_ptr<const SkeletonData> Take() { return std::move(_data); }

private:
    using Key = SkeletonData::Key;
    using Moves = SkeletonData::Track::Moves;

    void ReadBones(const Entry& bones)
    {
        for (int i = 0, count = bones.CountOfList(MostBones); i < count; ++i) {
            const auto bone = bones[i];
            // Looked up before the bone's own name is added, so a parent can only be an earlier
            // bone. This rules out circles and lets SkeletonPose place all bones in one pass.
            const int parent = bone.Has("parent") ? _bones.Find(bone["parent"].Text(), bone["parent"]) : -1;
            _data->bones.push_back({parent, bone["x"].Number(0), bone["y"].Number(0), bone["angle"].Number(0),
                bone["scaleX"].Number(1), bone["scaleY"].Number(1)});
            _bones.Add(bone["name"].Text(), bone);
        }
    }

    SkeletonData::Shape ReadShape(const Entry& shape)
    {
        const auto& region = _atlas.Find(shape["region"]);
        auto result = shape.Has("corners") ? ReadMesh(shape) : ReadRectangle(shape);
        result.page = region.page;
        for (auto& corner : result.corners) {
            // From shares of the region to shares of the page: in a region that begins at 0.25 and
            // is 0.5 wide, u = 1 becomes 0.75. Where the picture is missing the region is empty
            // and both become 0.
            corner.u = float(region.place.left() + corner.u * region.place.width());
            corner.v = float(region.place.top() + corner.v * region.place.height());
        }
        Count(_corners, int(result.corners.size()), MostCorners, shape);
        Count(_triangles, int(result.triangles.size() / 3), MostTriangles, shape);
        return result;
    }

    static SkeletonData::Shape ReadRectangle(const Entry& shape)
    {
        const float x = shape["x"].Number(0), y = shape["y"].Number(0);
        const float width = shape["width"].Number({}, 0), height = shape["height"].Number({}, 0);
        const double angle = shape["angle"].Number(0) * M_PI / 180, cosine = std::cos(angle), sine = std::sin(angle);
        SkeletonData::Shape result;
        for (const auto& [u, v] : {std::pair(0.f, 0.f), {1.f, 0.f}, {0.f, 1.f}, {1.f, 1.f}}) {
            // v grows downwards but y upwards, hence the opposite signs. For a width of 10 and a
            // height of 4 the upper left corner is at (-5, 2) from the middle; turned by 90
            // degrees it comes to (-2, -5). Bone -1 in the pull leaves it to the slot which bone
            // carries the shape.
            const double right = (u - 0.5) * width, up = (0.5 - v) * height;
            result.corners.push_back(
                {u, v, {{-1, float(x + right * cosine - up * sine), float(y + right * sine + up * cosine), 1}}});
        }
        // Both triangles share the diagonal from the upper right corner, 1, to the lower left one,
        // 2.
        result.triangles = {0, 1, 2, 2, 1, 3};
        return result;
    }

    SkeletonData::Shape ReadMesh(const Entry& shape) const
    {
        SkeletonData::Shape result;
        const auto corners = shape["corners"], triangles = shape["triangles"];
        for (int i = 0, count = corners.CountOfList(MostCorners); i < count; ++i) {
            const auto corner = corners[i];
            result.corners.push_back({corner[0].Number({}, 0, 1), corner[1].Number({}, 0, 1), ReadPulls(corner)});
        }
        const int count = triangles.CountOfList(3 * MostTriangles);
        if (count % 3 != 0)
            triangles.Fail("has an unfinished triangle");
        // Each index has to be below the number of corners, so drawing can't reach past their
        // list.
        for (int i = 0; i < count; ++i)
            result.triangles.push_back(quint16(triangles[i].Index(corners.Count())));
        return result;
    }

    std::vector<SkeletonData::Pull> ReadPulls(const Entry& corner) const
    {
        std::vector<SkeletonData::Pull> pulls;
        double sum = 0;
        // A corner is a list of u, v and then up to four pulls, each with a bone's name, x, y and
        // weight.
        for (int i = 2, count = corner.CountOfList(2 + MostPulls); i < count; ++i) {
            const auto pull = corner[i];
            pulls.push_back(
                {_bones.Find(pull[0].Text(), pull[0]), pull[1].Number(), pull[2].Number(), pull[3].Number()});
            sum += pulls.back().weight;
        }
        // Place adds up weighted points without dividing by the sum, so weights of 0.5 in all
        // would draw the corner halfway to the canvas's middle. Three of 0.3333 pass. A corner
        // without pulls has the sum 0 and fails, so each corner of a mesh hangs on at least one
        // bone.
        if (std::abs(sum - 1) > WeightSlack)
            corner.Fail("has weights whose sum isn't 1");
        return pulls;
    }

    void ReadSlots(const Entry& entries)
    {
        for (int i = 0, count = entries.CountOfList(MostSlots); i < count; ++i) {
            const auto slot = entries[i];
            // Added in step with `order`, so a slot's number is also its place in the drawing
            // order, and tracks can use it as their target.
            _slots.Add(slot["name"].Text(), slot);
            _data->order.push_back({_bones.Find(slot["bone"].Text(), slot["bone"]), ReadShapeName(slot["shape"]),
                ReadColour(slot["colour"]), ReadBlend(slot["blend"])});
        }
    }

    int ReadShapeName(const Entry& name) const { return name.Text().isEmpty() ? -1 : _shapes.Find(name.Text(), name); }

    // #rrggbb, or with alpha at its end.
    static std::array<float, 4> ReadColour(const Entry& colour)
    {
        const auto text = colour.Text("#ffffff");
        bool isGood = text.startsWith('#') && (text.size() == 7 || text.size() == 9);
        const auto value = isGood ? text.mid(1).toUInt(&isGood, 16) : 0;
        if (!isGood)
            colour.Fail("is not a colour");
        // Without alpha the colour is made opaque: "#ff8000" becomes ff8000ff, which gives 1,
        // about 0.502, 0 and 1.
        const uint full = text.size() == 9 ? value : value << 8 | 0xff;
        const auto part = [&](int shift) { return float(full >> shift & 0xff) / 255; };
        return {part(24), part(16), part(8), part(0)};
    }

    static SkeletonData::Blend ReadBlend(const Entry& blend)
    {
        const auto name = blend.Text("normal");
        // In the order of SkeletonData::Blend, since the position found is cast to it.
        constexpr std::array names{"normal", "add", "multiply", "screen"};
        const auto found = std::ranges::find(names, name);
        if (found == names.end())
            blend.Fail("is unknown");
        return SkeletonData::Blend(found - names.begin());
    }

    // All are checked; the first one plays.
    void ReadAnimations(const Entry& animations)
    {
        Names names;
        for (int i = 0, count = animations.CountOfList(MostKeys); i < count; ++i) {
            const auto animation = animations[i];
            names.Add(animation["name"].Text(), animation);
            SkeletonData::Animation result{animation["seconds"].Number({}, Shortest, Longest), {}};
            ReadTracks(animation["bones"], _bones,
                {{"x", Moves::X}, {"y", Moves::Y}, {"angle", Moves::Angle}, {"scaleX", Moves::ScaleX},
                    {"scaleY", Moves::ScaleY}},
                result.tracks);
            ReadTracks(animation["slots"], _slots, {{"alpha", Moves::Alpha}, {"shape", Moves::Shape}}, result.tracks);
            // Later animations are dropped here, but their keys have counted towards the limit.
            if (!_data->animation)
                _data->animation = std::move(result);
        }
    }

    void ReadTracks(const Entry& moved, const Names& known, std::initializer_list<std::pair<const char*, Moves>> kinds,
        std::vector<SkeletonData::Track>& to)
    {
        // SkeletonPose applies all tracks one after another, so a bone or slot given twice would
        // be moved twice.
        Names once;
        moved.ForEachMember([&](const QString& name, const Entry& tracks) {
            once.Add(name, tracks);
            const int target = known.Find(name, tracks);
            // Members that aren't among these kinds are passed over without an error.
            for (const auto& [key, moves] : kinds)
                if (tracks.Has(key))
                    to.push_back({moves, target, ReadKeys(tracks[key], moves == Moves::Shape)});
        });
    }

    std::vector<Key> ReadKeys(const Entry& keys, bool areShapes)
    {
        std::vector<Key> result;
        const int count = keys.CountOfList(MostKeys);
        Count(_keys, count, MostKeys, keys);
        for (int i = 0; i < count; ++i) {
            const auto key = keys[i];
            // A shape's key keeps the shape's index as its value, or -1 to show nothing;
            // SkeletonPose casts it back to int.
            Key read{key[0].Number(), areShapes ? float(ReadShapeName(key[1])) : key[1].Number()};
            // Equal times fail too, because Track::At divides by the distance between two keys.
            // The times are compared as floats, just as they are used there.
            if (!result.empty() && read.time <= result.back().time)
                key.Fail("doesn't come later than the one before");
            // Indices can't be blended: halfway from shape 2 to shape 4 would be shape 3, which
            // has nothing to do with either.
            if (areShapes)
                read.way = Key::Way::Hold;
            else if (key.Count() > 2)
                ReadWay(key[2], read);
            result.push_back(read);
        }
        return result;
    }

    static void ReadWay(const Entry& way, Key& to)
    {
        if (!way.IsArray()) {
            if (way.Text() != "hold")
                way.Fail("is unknown");
            to.way = Key::Way::Hold;
            return;
        }
        to.way = Key::Way::Curve;
        // Two handles, each a time and a value. The times stay from 0 to 1 so that time only grows
        // along the curve, which the search in SkeletonPose relies on; the values may go beyond,
        // so that a movement can overshoot.
        to.handles = {way[0].Number({}, 0, 1), way[1].Number(), way[2].Number({}, 0, 1), way[3].Number()};
    }

    // Several slots may show one shape, and each costs its corners in every frame.
    void CheckWhatIsDrawn(const Entry& root) const
    {
        std::vector<int> corners, triangles;
        const auto see = [&](size_t slot, int shape) {
            if (shape < 0)
                return;
            const auto& seen = _data->shapes[size_t(shape)];
            // A slot shows one shape at a time, so it counts with the most it can ever show: one
            // that changes between shapes of 4 and 10 corners counts 10, and two such slots count
            // 20. Corners and triangles are taken separately, even from different shapes.
            corners[slot] = std::max(corners[slot], int(seen.corners.size()));
            triangles[slot] = std::max(triangles[slot], int(seen.triangles.size() / 3));
        };
        corners.resize(_data->order.size());
        triangles.resize(_data->order.size());
        for (size_t slot = 0; slot < _data->order.size(); ++slot)
            see(slot, _data->order[slot].shape);
        if (_data->animation)
            for (const auto& track : _data->animation->tracks)
                if (track.moves == Moves::Shape)
                    for (const auto& key : track.keys)
                        see(size_t(track.target), int(key.value));
        int allCorners = 0, allTriangles = 0;
        for (size_t slot = 0; slot < _data->order.size(); ++slot) {
            Count(allCorners, corners[slot], MostCorners, root["slots"]);
            Count(allTriangles, triangles[slot], MostTriangles, root["slots"]);
        }
    }

    static void Count(int& sum, int more, int most, const Entry& entry)
    {
        // Can't overflow: the sum was within its limit before, or an earlier call would have
        // thrown, and callers add parts whose size is limited too.
        sum += more;
        if (sum > most)
            entry.Fail("is more than can be drawn");
    }

    const Atlas& _atlas;
    std::shared_ptr<SkeletonData> _data = std::make_shared<SkeletonData>();
    Names _bones, _shapes, _slots;
    int _corners = 0, _triangles = 0, _keys = 0;
};

} // namespace

// Finds page lines just as Atlas does, so the names match the keys that it looks for in the
// pictures. Nothing is refused here: too long a text is cut and surplus pages are left out, and
// Atlas throws for both later.
std::set<QString> PagesOf(const QByteArray& atlas)
{
    std::set<QString> pages;
    for (const auto& line : QString::fromUtf8(atlas.left(ContentBudget::Atlas)).split('\n'))
        if (const auto words = line.simplified(); words.startsWith(PageMark) && pages.size() < ContentBudget::Pages)
            pages.insert(words.mid(PageMark.size()));
    return pages;
}

WantedSize PagesRoom::For(const QByteArray& page)
{
    _bytes += page.size();
    // The function holds on to this PagesRoom, which has to outlive it. Each call adds to the
    // pixels of all pages so far and compares them with what the bytes seen by then allow, so
    // pages share one allowance. The product is taken in 64 bits, since two large sides would
    // overflow an int.
    return [this](QSize size) {
        if ((_pixels += qint64(size.width()) * size.height()) > ContentBudget::PagePixels(_bytes))
            throw SkeletonError("the pages are too large together");
        return size;
    };
}

std::shared_ptr<const SkeletonData> ReadSkeleton(
    const QByteArray& json, const QByteArray& atlas, const std::map<QString, QImage>& pictures)
{
    if (json.size() > ContentBudget::Skeleton)
        throw SkeletonError("the skeleton is too large");
    // Has to stay alive until the reader is done, as entries only refer to its values. A JsonError
    // is passed on as a SkeletonError, so broken JSON and wrong content reach the caller as the
    // same type.
    const auto root = [&] {
        try {
            return Json::Read<Json::Value>(json).value_or(Json::Value());
        } catch (const JsonError& error) {
            throw SkeletonError(error.what());
        }
    }();
    const Atlas regions(atlas, pictures);
    return Reader(Entry(root), regions).Take();
}

} // namespace Code
