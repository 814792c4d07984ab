/*
 * Reads JSON into values, records, lists and maps, and writes them back, while the memory that a
 * document may cost is counted. A Document sets the thread's allowance and lets simdjson parse the
 * text; the Read functions then walk its elements and take from that allowance before they build,
 * so they belong on the thread that made the Document and before it makes another. Members, items
 * and entries go through ReadAt, which adds their place to an error on its way out or notes it in
 * a JsonReview. The writers only append to a QByteArray and touch none of this state.
 */
#include "platform/Json.h"

#include "platform/JsonReview.h"
#include "platform/JsonTables.h"
#include "platform/LatinLetters.h"

#include <QJsonDocument>

#include <charconv>

namespace Code::Json {

namespace {

// Set by each new Document. Below zero means used up. Before a thread's first Document it is 0, so
// taking even one byte throws.
thread_local qint64 roomLeft = 0; // how many bytes may still be made of the document that is being read
// A second allowance, which can span several documents. While it is set, each Take lowers both.
thread_local Room* sharedRoom = nullptr;
// While true, ReadFittingItems throws at the first item that doesn't fit instead of leaving it
// out.
thread_local bool areListsWhole = false;

bool IsFull()
{
    // Exactly zero left is still fine.
    return roomLeft < 0 || (sharedRoom && *sharedRoom < 0);
}

void Take(size_t bytes)
{
    // Lowered before the check, so the count stays negative after the throw. By that ReadAt and
    // ReadFittingItems tell a used-up allowance from an ordinary mistake.
    roomLeft -= qint64(bytes);
    if (sharedRoom)
        *sharedRoom -= qint64(bytes);
    if (IsFull())
        throw JsonError("there is too much in the document");
}

} // namespace

// Remembers the outer room and puts it back at the end, so these can be nested, the inner one
// ending first. Meanwhile the outer room isn't charged.
TakingRoom::TakingRoom(Room& room) : _outer(std::exchange(sharedRoom, &room)) {}

TakingRoom::~TakingRoom()
{
    sharedRoom = _outer;
}

WholeLists::WholeLists()
{
    // A flag and not a count: one of these at a time on a thread.
    areListsWhole = true;
}

WholeLists::~WholeLists()
{
    areListsWhole = false;
}

} // namespace Code::Json

namespace Code::Json::Details {

namespace {

std::string_view ToView(QByteArrayView bytes)
{
    return {bytes.data(), size_t(bytes.size())};
}

QString ToText(std::string_view utf8)
{
    constexpr size_t besides = 32;
    // Taken before the text is made. A byte of UTF-8 becomes at most one UTF-16 unit of two bytes,
    // so 10 bytes count as 32 + 20 = 52.
    Take(besides + 2 * utf8.size());
    return QString::fromUtf8(utf8.data(), qsizetype(utf8.size()));
}

// Content names the same pictures, people and words again and again. So short texts that are the same share their
// memory.
QString ToSharedText(std::string_view utf8)
{
    constexpr size_t longest = 64;
    // An empty text would match an entry that is still unused, and come back as a null QString
    // instead of an empty one.
    if (utf8.empty() || utf8.size() > longest)
        return ToText(utf8);
    struct Known
    {
        std::string utf8;
        QString text;
    };
    // Lives as long as the thread, across documents. A text found here takes nothing from the
    // allowance: a name of 5 bytes costs 42 the first time and 0 while it stays known.
    thread_local std::array<Known, 512> known;
    auto& entry = known[std::hash<std::string_view>()(utf8) % known.size()];
    // Two texts that fall on the same entry push each other out; whoever holds the older one keeps
    // it. If ToText throws, the entry is still as it was, because both halves are made before the
    // assignment.
    if (entry.utf8 != utf8)
        entry = {std::string(utf8), ToText(utf8)};
    return entry.text;
}

// Finds the first mistake that simdjson refuses and Qt accepts: within texts line breaks, tabs and "\" before a wrong
// letter, within numbers a point without digits on both sides. The text's size if there is none.
size_t FindStray(std::string_view json)
{
    constexpr std::string_view escapes = "\"\\/bfnrtu";
    bool isText = false;
    // For a point at the very start `i - 1` wraps round to the largest size_t, which fails the
    // first test, so ".5" counts as a stray at byte 0.
    const auto isDigit = [&](size_t i) { return i < json.size() && json[i] >= '0' && json[i] <= '9'; };
    // After a "\" the index moves on to the letter behind it, so an escaped quote doesn't end the
    // text. A wrong letter is reported at its "\", hence `i - 1`.
    for (size_t i = 0; i < json.size(); ++i)
        if (json[i] == '"')
            isText = !isText;
        else if (isText && uint8_t(json[i]) < ' ')
            return i;
        else if (isText && json[i] == '\\' && escapes.find(json.substr(++i, 1)) == escapes.npos)
            return i - 1;
        else if (!isText && json[i] == '.' && !(isDigit(i - 1) && isDigit(i + 1)))
            return i;
    return json.size();
}

// simdjson doesn't say where it stopped, so Qt's parser looks for the place.
JsonError SyntaxError(std::string_view text, simdjson::error_code code)
{
    // Qt's parser goes through the text again, so a large one gets the message without a place.
    if (text.size() > ContentBudget::Located)
        return JsonError(simdjson::error_message(code));
    QJsonParseError error;
    // The brackets let a bare value such as 5 pass as a document.
    QJsonDocument::fromJson("[" + QByteArray(text.data(), text.size()) + "]", &error);
    if (error.error == QJsonParseError::NoError) {
        const auto stray = FindStray(text);
        return stray == text.size() ? JsonError(simdjson::error_message(code))
                                    : JsonError("JSON has no such thing", "byte " + std::to_string(stray));
    }
    // Qt's offset 5 means byte 3 of the text without its bracket. The lower bound keeps the
    // unsigned subtraction from wrapping, the upper one keeps the place within the text or just
    // behind it.
    const auto position = std::clamp<size_t>(error.offset, 2, text.size() + 2) - 2; // one for the bracket, one past
    return JsonError(error.errorString().toStdString(), "byte " + std::to_string(position));
}

// A text cut in the middle of a pair of surrogates leaves half of it behind. It is no character, but no reason either
// to refuse the document.
QByteArray ReplaceLoneSurrogates(QByteArray text)
{
    // `kinds` are the digits allowed after "d": 8 to b begin a pair, c to f end one. The `| ' '`
    // makes a capital D small.
    const auto isHalf = [&](qsizetype at, QByteArrayView kinds) {
        return at + 6 <= text.size() && text[at] == '\\' && text[at + 1] == 'u' && (text[at + 2] | ' ') == 'd' &&
               kinds.contains(text[at + 3]);
    };
    for (qsizetype at = 0; (at = text.indexOf('\\', at)) >= 0; at += 2)
        if (isHalf(at, "89abAB") && isHalf(at + 6, "cdefCDEF"))
            at += 10;
        else if (isHalf(at, "89abcdefABCDEF"))
            text.replace(at, 6, "\\ufffd");
    return text;
}

// How much memory each part is counted with. A record is as large as its members, however little is written of it.
constexpr size_t BytesOfItem = 32, BytesOfMember = 32, BytesOfEntry = 128, BytesOfEmptyRecord = 1000;

// What the parser itself needs: it notes of each value where it begins, and what it is.
qint64 BytesToParse(QByteArrayView bytes)
{
    // Signs within texts count as well, so this is rather too much than too little. "[1,2]" has
    // two of them and counts as 24 bytes.
    return 12 * std::ranges::count_if(bytes, [](char c) { return c == ',' || c == ':' || c == '[' || c == '{'; });
}

// A number with more digits than the parser takes at once costs it ten microseconds, so a text may have only some of
// them.
qint64 CountLongNumbers(QByteArrayView bytes)
{
    constexpr int usual = 19;
    // Goes up just once for each long run, at its 20th digit. A point doesn't end the run, as the
    // digits on both sides belong to one number; digits within texts count, too.
    qint64 count = 0;
    int digits = 0;
    for (const char c : bytes)
        if (c >= '0' && c <= '9')
            count += ++digits == usual + 1;
        else if (c != '.')
            digits = 0;
    return count;
}

// Nothing unless the whole text is one number that fits T: "12 ", "+12" and an empty text are
// refused.
template <class T>
std::optional<T> ParseNumber(std::string_view text)
{
    T number{};
    const auto end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    if (text.empty() || error != std::errc() || stop != end)
        return std::nullopt;
    return number;
}

template <class T>
void WriteDouble(T from, QByteArray& to)
{
    // JSON has no way to write infinity or NaN.
    if (!std::isfinite(from)) {
        to += "null";
        return;
    }
    char text[32];
    // The shortest digits that give the same T back. That is why float has its own instance: 0.1f
    // becomes 0.1, while as a double it would be 0.10000000149011612.
    const auto end = std::to_chars(text, text + sizeof(text), from).ptr;
    to.append(text, end - text);
    // So that it is still a number with a fraction for whoever reads it.
    if (std::none_of(text, end, [](char c) { return c == '.' || c == 'e'; }))
        to += ".0";
}

} // namespace

Document::Document(QByteArrayView bytes)
{
    // What the parser needs is set aside first, so a text of nothing but brackets is refused
    // before it is parsed.
    roomLeft = ContentBudget::Parsed(bytes.size()) - BytesToParse(bytes);
    if (roomLeft < 0 || CountLongNumbers(bytes) > ContentBudget::LongNumbers)
        throw JsonError("there is too much in the document");
    // No error: _root is left untouched.
    if (bytes.isEmpty())
        return;
    // Owns the bytes whenever `bytes` no longer views the caller's, so it has to live until the
    // last Parse.
    QByteArray decoded;
    if (auto unmarked = Unmark(bytes))
        bytes = decoded = std::move(*unmarked);
    // Tried as it stands first, so that a good document pays for none of the repairs below.
    auto error = Parse(bytes);
    if (error == simdjson::SUCCESS)
        return;
    // The way through QString puts U+FFFD in place of bytes that aren't UTF-8.
    if (error == simdjson::UTF8_ERROR)
        bytes = decoded = QString::fromUtf8(bytes).toUtf8();
    bytes = FirstValue(ToView(bytes));
    if (bytes.isEmpty())
        return;
    error = Parse(bytes);
    // `bytes` may view `decoded`, so toByteArray copies it before `decoded` is given its new
    // content.
    if (error == simdjson::STRING_ERROR)
        error = Parse(bytes = decoded = ReplaceLoneSurrogates(bytes.toByteArray()));
    if (error != simdjson::SUCCESS)
        throw SyntaxError(ToView(bytes), error);
}

// Elements point into _parser: they last no longer than the Document, and a second Parse makes
// those of the first invalid. A failed one leaves _root alone.
simdjson::error_code Document::Parse(QByteArrayView bytes)
{
    const auto result = _parser.parse(bytes.data(), size_t(bytes.size()));
    if (!result.error())
        _root = result.value_unsafe();
    return result.error();
}

Value ReadValue(Element json)
{
    switch (json.type()) {
    case simdjson::dom::element_type::NULL_VALUE: return {};
    case simdjson::dom::element_type::BOOL: return json.get_bool().value_unsafe();
    case simdjson::dom::element_type::INT64: return json.get_int64().value_unsafe();
    // simdjson calls only numbers above the largest int64_t UINT64. They become doubles and lose
    // their last digits: 18446744073709551615 turns into about 1.8446744073709552e19.
    case simdjson::dom::element_type::UINT64:
    case simdjson::dom::element_type::DOUBLE: return json.get_double().value_unsafe();
    case simdjson::dom::element_type::STRING: return ToText(json.get_string().value_unsafe());
    case simdjson::dom::element_type::ARRAY: {
        // ReadArray has already taken room for the items, so the reserve below can't exceed the
        // allowance.
        const auto array = ReadArray(json);
        std::vector<Value> items;
        items.reserve(array.size());
        for (const auto item : array)
            items.push_back(ReadValue(item));
        return Value::Array(std::move(items));
    }
    case simdjson::dom::element_type::OBJECT: {
        const auto object = ReadObject(json);
        // ReadObject takes nothing by itself, since each of its callers counts members
        // differently.
        Take(object.size() * sizeof(Member));
        std::vector<Member> members;
        members.reserve(object.size());
        for (const auto [key, value] : object)
            members.push_back({ToText(key), ReadValue(value)});
        return Value::Object(std::move(members));
    }
    }
    return {};
}

QString ReadText(Element json)
{
    // Refused first, as ReadValue would build the whole tree only to have it thrown away.
    if (json.is_array() || json.is_object())
        throw JsonError("not a text");
    if (json.is_string())
        return ToSharedText(json.get_string().value_unsafe());
    return ReadValue(json).Text();
}

// Takes numbers, where all but 0 is true, and "true" or "false" as texts in any case. The text "1"
// and null are refused.
bool ReadBool(Element json)
{
    if (json.is_number())
        return json.get_double().value_unsafe() != 0;
    if (json.is_bool())
        return json.get_bool().value_unsafe();
    if (json.is_string())
        for (const bool value : {true, false})
            if (SameIgnoringCase(json.get_string().value_unsafe(), value ? "true" : "false"))
                return value;
    throw JsonError("not true or false");
}

// Both bounds are included. 3.0 is read as 3, but 3.5 and the text "3.0" are not whole numbers
// here.
int64_t ReadInteger(Element json, int64_t least, int64_t most)
{
    std::optional<int64_t> number;
    if (json.is_string())
        number = ParseNumber<int64_t>(json.get_string().value_unsafe());
    else if (json.is_int64())
        number = json.get_int64().value_unsafe();
    else if (json.is_double())
        if (const double value = json.get_double().value_unsafe();
            value == std::trunc(value) && std::abs(value) < 0x1p63)
            number = int64_t(value);
    // A double of 2^63 or more ends up here as well: casting it to int64_t would be undefined.
    if (!number)
        throw JsonError("not a whole number");
    if (*number < least || *number > most)
        throw JsonError("the number doesn't fit: " + std::to_string(*number));
    return *number;
}

double ReadDouble(Element json)
{
    if (json.is_number())
        return json.get_double().value_unsafe();
    const auto number = json.is_string() ? ParseNumber<double>(json.get_string().value_unsafe()) : std::nullopt;
    if (!number)
        throw JsonError("not a number");
    return *number;
}

void ReadDate(Element json, QDateTime& to)
{
    // The counterpart of Write, which writes an invalid date as null.
    if (json.is_null())
        return void(to = {});
    const auto text = ReadText(json).trimmed();
    to = QDateTime::fromString(text, Qt::ISODateWithMs);
    // Read again as UTC: "2024-03-31" gets "T00:00Z", and "2024-03-31T02:30" gets "Z". A text that
    // couldn't be read also counts as local time, passes through here and fails the check below.
    if (to.timeSpec() == Qt::LocalTime) // the text names no zone, and this device's may skip an hour in spring
        to = QDateTime::fromString(text + (text.contains(':') ? "Z" : "T00:00Z"), Qt::ISODateWithMs);
    if (!to.isValid())
        throw JsonError("not a date");
    // A given offset is worked in: 12:00+03:00 becomes 09:00 UTC.
    to = to.toUTC();
}

// True for an empty text, too. Demand treats such a member as absent.
bool IsBlankText(Element json)
{
    return json.is_string() && json.get_string().value_unsafe().find_first_not_of(Blanks) == std::string_view::npos;
}

simdjson::dom::array ReadArray(Element json)
{
    if (!json.is_array())
        throw JsonError("not an array");
    const auto array = json.get_array().value_unsafe();
    // Counted for the whole array at once, before a caller makes anything of it: 1000 items take
    // 32000 bytes.
    Take(array.size() * BytesOfItem);
    return array;
}

simdjson::dom::object ReadObject(Element json)
{
    if (!json.is_object())
        throw JsonError("not an object");
    return json.get_object().value_unsafe();
}

// Keys mostly come in the order of the members, so the search begins behind the last one found.
static const MemberReader* FindMember(std::string_view key, std::span<const MemberReader> members, size_t& next)
{
    for (size_t i = 0; i < members.size(); ++i) {
        // Wraps round: with three members and `next` 2 it tries 2, 0, 1. `next` may equal the size
        // after the last member was found.
        const size_t at = (next + i) % members.size();
        // The last letter tells most keys of the same length apart.
        if (members[at].key.size() == key.size() && members[at].key.back() == key.back() && members[at].key == key)
            return next = at + 1, &members[at];
    }
    // Only after no key matches exactly, so an exact name wins over one that differs in case.
    // `next` stays where it was.
    const auto similar = std::ranges::find_if(members, [&](auto& member) { return SameIgnoringCase(member.key, key); });
    return similar == members.end() ? nullptr : &*similar;
}

// Reads one value. Its place is added to the error if it doesn't fit. With a JsonReview the error is only noted there,
// and reading goes on.
template <class Place, class Reading>
static void ReadAt(const Place& place, const Reading& read)
{
    // `place` is a function so that its string is made only for a review or an error; ordinary
    // reading pays nothing for it.
    auto* const review = JsonReview::Current();
    if (review)
        review->Enter(place());
    try {
        read();
    } catch (JsonError& error) {
        // Once the room is used up even a review has to stop. The innermost place is added first
        // and the outer ones follow as the error passes through their ReadAt.
        if (!review || IsFull()) {
            error.ComesFrom(place());
            throw;
        }
        review->Add(error);
    }
    if (review)
        review->Leave();
}

// Whether a key is probably this member's, misspelt: with one letter more, less or another, with two that have changed
// places, or with only the beginning.
static bool IsMisspelt(QStringView key, QStringView member)
{
    // From here `key` is the shorter one, so a letter too many and a letter too few are the same
    // case.
    if (key.size() > member.size())
        std::swap(key, member);
    constexpr qsizetype shortest = 3;
    if (key.size() < shortest)
        return false;
    // The length of the common beginning. If that is all of the shorter word, as with "pic" and
    // "picture", it counts as a match.
    const auto same = std::ranges::mismatch(key, member).in1 - key.begin();
    if (same == key.size())
        return true;
    const auto rest = key.mid(same), other = member.mid(same);
    // "tile" for "title": after "ti" remain "le" and "tle", and "tle" without its first letter is
    // "le".
    if (key.size() < member.size())
        return rest == other.mid(1);
    // Of equal length: "tifle" differs from "title" in one letter, as "le" follows in both. In
    // "tilte" the rests "lte" and "tle" have their first two letters crossed and "e" in common.
    return rest.mid(1) == other.mid(1) ||
           (rest.size() > 1 && rest[0] == other[1] && rest[1] == other[0] && rest.mid(2) == other.mid(2));
}

// The key in Latin letters, even where somebody has typed Russian ones that look the same.
static QString LettersOf(std::string_view key)
{
    return ToLatinLetters(QString::fromUtf8(key.data(), qsizetype(key.size())));
}

static void ReviewKey(std::string_view key, const simdjson::dom::object& record, std::span<const MemberReader> members)
{
    const auto letters = LettersOf(key);
    // Reports only the first member that suits, in the order of `members`. It needs a current
    // JsonReview, which ReadMembers has made sure of.
    const auto tellFirst = [&](const auto& isMeant) {
        const auto meant = std::ranges::find_if(members, [&](const MemberReader& member) {
            return isMeant(QString::fromLatin1(member.key.data(), qsizetype(member.key.size())).toLower(), member.key);
        });
        if (meant != members.end())
            JsonReview::Current()->AddKey(key, meant->key);
        return meant != members.end();
    };
    // A key that differs only by alphabet or case is the surer guess, so misspellings are tried
    // only without one. A member that the record already has is no candidate: "names" beside
    // "name" is then simply unknown.
    if (!tellFirst([&](const QString& name, auto) { return letters == name; }))
        tellFirst([&](const QString& name, auto member) {
            return IsMisspelt(letters, name) && record.at_key_case_insensitive(member).error();
        });
}

// `keys` are alternatives, such as "name|title", and one that is neither null nor blank is enough.
// If none is, the error names the whole list.
void Demand(Element record, std::string_view keys)
{
    for (size_t from = 0, to = 0; to != std::string_view::npos; from = to + 1) {
        to = keys.find('|', from);
        const auto name = keys.substr(from, to - from);
        const auto value = record.at_key_case_insensitive(name);
        if (!value.error() && !value.value_unsafe().is_null() && !IsBlankText(value.value_unsafe()))
            return;
        // Tells of a key that looks like the wanted one but is typed in other letters, which may
        // be why it seems absent.
        if (auto* review = JsonReview::Current())
            for (const auto [key, _] : ReadObject(record))
                if (!SameIgnoringCase(key, name) && LettersOf(key) == LettersOf(name))
                    review->AddKey(key, name);
    }
    throw JsonError("not there", std::string(keys));
}

// `members` must describe the very type that `record` points to, as the pointer carries none. A
// key that comes twice is read twice into the same member; an unknown one is passed over unless
// there is a review.
void ReadMembers(Element json, void* record, std::span<const MemberReader> members)
{
    size_t next = 0;
    const auto fields = ReadObject(json);
    // By the members the record has, not those written: with ten of them even "{}" takes 320
    // bytes.
    Take(members.size() * BytesOfMember);
    for (const auto [key, value] : fields)
        if (const auto* member = FindMember(key, members, next))
            ReadAt([&] { return std::string(member->key); }, [&] { member->read(value, record); });
        else if (JsonReview::Current())
            ReviewKey(key, fields, members);
}

void ReadItems(simdjson::dom::array items, void* list, void (*read)(Element item, void* list))
{
    size_t count = 0;
    for (const auto item : items) {
        // Four letters in the text can still become a whole record in the list.
        if (item.is_null())
            Take(BytesOfEmptyRecord);
        ReadAt([&] { return "[" + std::to_string(count) + "]"; }, [&] { read(item, list); });
        ++count;
    }
}

// Leaves out items that don't fit and returns how many; `why` tells of the first five, each with
// up to 60 characters of its JSON. Of seven misfits it returns 7 and describes 5. Under a
// JsonReview, ReadAt notes the errors itself, so they aren't counted here.
int ReadFittingItems(simdjson::dom::array items, void* list, void (*read)(Element item, void* list), QString& why)
{
    constexpr int told = 5, beginning = 60;
    int misfits = 0;
    size_t count = 0;
    for (const auto item : items) {
        try {
            ReadAt([&] { return "[" + std::to_string(count) + "]"; }, [&] { read(item, list); });
        } catch (const JsonError& error) {
            if (areListsWhole || IsFull())
                throw;
            // May throw itself, and so ends a list that consists of little but misfits.
            Take(BytesOfEmptyRecord); // each costs time, too
            if (++misfits <= told)
                why += (why.isEmpty() ? "" : "; ") + QString(error.what()) + " in " +
                       QString::fromStdString(simdjson::minify(item)).left(beginning);
        }
        ++count;
    }
    return misfits;
}

void ReadEntries(Element json, void* map, void (*read)(std::string_view key, Element value, void* map))
{
    const auto entries = ReadObject(json);
    Take(entries.size() * BytesOfEntry);
    for (const auto [key, value] : entries)
        ReadAt([&] { return std::string(key); }, [&] { read(key, value, map); });
}

bool SameIgnoringCase(std::string_view a, std::string_view b)
{
    // Sizes first: a view needn't end with a zero, and a mere beginning must not count as the
    // same.
    return a.size() == b.size() && qstrnicmp(a.data(), b.data(), a.size()) == 0;
}

void WriteMembers(const void* record, std::span<const MemberWriter> members, QByteArray& to)
{
    to += '{';
    for (const auto& member : members) {
        // Told by address, so that every member but the first gets a comma before it.
        if (&member != &members.front())
            to += ',';
        WriteText(member.key, to);
        to += ':';
        member.write(record, to);
    }
    to += '}';
}

void Write(const Value& from, QByteArray& to)
{
    // Whole numbers and true or false are left for the last branch, where their text is already
    // JSON. Other numbers go through Write(double) to keep their fraction.
    if (from.IsObject())
        WriteMap(from.Members(), to);
    else if (from.IsArray())
        WriteList(from.Items(), to);
    else if (from.IsText())
        Write(from.Text(), to);
    else if (from.IsNull())
        to += "null";
    else if (from.IsNumber() && !from.IsInteger())
        Write(from.Double(), to);
    else
        to += from.Text().toLatin1();
}

void Write(const QString& from, QByteArray& to)
{
    // A null text and an empty one stay different: null and "".
    if (from.isNull())
        to += "null";
    else
        WriteText(ToView(from.toUtf8()), to);
}

void WriteText(std::string_view text, QByteArray& to)
{
    to += '"';
    for (size_t from = 0; from < text.size();) {
        // Runs without special signs are appended in one piece. As uchar the bytes of other
        // alphabets are above 127; as signed chars they would be below ' ' and be escaped.
        const auto end =
            std::find_if(text.begin() + from, text.end(), [](uchar c) { return c < ' ' || c == '"' || c == '\\'; });
        to.append(text.data() + from, end - text.begin() - from);
        if (end == text.end())
            break;
        from = end - text.begin() + 1;
        const auto shortForm = std::string_view("\"\\\n\r\t").find(*end);
        if (shortForm != std::string_view::npos)
            (to += '\\') += "\"\\nrt"[shortForm];
        else
            to += "\\u" + QByteArray::number(*end, 16).rightJustified(4, '0');
    }
    to += '"';
}

void Write(const QDateTime& from, QByteArray& to)
{
    // An invalid date becomes a null QString and is therefore written as null.
    Write(from.isValid() ? from.toUTC().toString(Qt::ISODateWithMs) : QString(), to);
}

void Write(double from, QByteArray& to)
{
    WriteDouble(from, to);
}
void Write(float from, QByteArray& to)
{
    WriteDouble(from, to);
}

} // namespace Code::Json::Details

namespace Code::Json {

bool IsBare(QByteArrayView bytes)
{
    constexpr int longest = 20;
    const auto text = bytes.trimmed();
    // Checked before anything is copied, so a large document costs only the trimming of a view.
    if (text.size() > longest)
        return false;
    // Blanks within the brackets don't matter: "{ }" becomes "{}".
    const auto packed = text.toByteArray().simplified().replace(' ', "");
    return packed.isEmpty() || packed == "{}" || packed == "[]" || packed == "null";
}

} // namespace Code::Json
