/*
 * Checks the text of content tables as they are read, and tells the job's log in which line and
 * record the mistakes are. Read is given to the request service as its way to read an answer; it
 * gathers notes and keeps them on the shelf by URL. Tell comes when the request is completed,
 * takes those notes off the shelf, logs them and fills the sets handed out by ReadOn and Note.
 * Both lock the shelf's maps, and the handles are held weakly, so they count just as long as their
 * callers keep them.
 */
#include "builder/checks/TablesReview.h"

#include "builder/JobLog.h"
#include "builder/common/Explain.h"
#include "platform/JsonReview.h"
#include "platform/JsonTables.h"
#include "platform/JsonValue.h"
#include "platform/Text.h"
#include "server/RequestService.h"

#include <QRegularExpression>

namespace Code {

namespace {

// Bytes that aren't UTF-8 become U+FFFD here, which FindUnreadable relies on.
QString ToText(std::string_view utf8)
{
    return QString::fromUtf8(utf8.data(), qsizetype(utf8.size()));
}

int LineAt(std::string_view text, size_t position)
{
    return 1 + int(std::ranges::count(text.substr(0, position), '\n'));
}

// The record, and its field with the ids of what it lies in: "401006, choices[4010061].price".
QString NamePlace(std::string_view text, const std::string& place)
{
    // Goes piece by piece, each up to its closing bracket: "[0].choices[2].price" is read as
    // "[0]", ".choices[2]" and ".price". With the ids put in for the indexes it is
    // "[401006].choices[4010061].price", and the last step makes the leading bracket "id 401006,
    // ".
    std::string named;
    for (size_t from = 0, to = 0; from < place.size(); from = to) {
        // Without another bracket, find gives npos, and the minimum turns it into the end of the
        // place.
        to = std::min(place.find(']', from), place.size() - 1) + 1;
        const bool isRecord = place[to - 1] == ']';
        // The id is looked up by the original place, with indexes, since the text can't be
        // searched by the ids already put in.
        auto id = isRecord ? Json::FindValue(text, place.substr(0, to) + ".id") : std::string_view();
        if (isRecord && id.empty())
            id = Json::FindValue(text, place.substr(0, to) + ".Id"); // of posters
        const auto bracket = place.find('[', from);
        named += id.empty() ? place.substr(from, to - from)
                            : place.substr(from, bracket - from) + '[' + std::string(id) + ']';
    }
    static const QRegularExpression record(R"(^\[(\d+)\]\.?)");
    return ToText(named).replace(record, "id \\1, ");
}

// A character that can't stand there, and what to write instead.
QString ExplainStray(char stray)
{
    switch (stray) {
    case '\n':
    case '\r': return "посреди текста перенос строки. Напишите вместо него \\n";
    case '\t': return "посреди текста табуляция. Напишите вместо неё пробел";
    case '.': return "у числа нет цифры перед точкой или после неё. Напишите 0.5 или 1.0";
    case '\\': return "посреди текста знак \\. Напишите его дважды или уберите";
    default: return "посреди текста невидимый знак. Напишите текст заново";
    }
}

// Where the text breaks off, with what stands there.
QString ExplainSyntax(std::string_view text, const JsonError& error)
{
    constexpr size_t context = 40;
    const auto place = ToText(error.Place());
    // Errors placed otherwise than by byte concern a value and not the syntax, so they have no
    // position to show.
    if (!place.startsWith("byte "))
        return ExplainMisfit(error.what());
    // The error counts its bytes from the first value, so the blanks before it are added: after 2
    // blanks, "byte 10" is position 12. The limit lets an error at the very end quote what
    // precedes it.
    const auto blanks = size_t(Json::FirstValue(text).data() - text.data());
    const auto position = std::min(blanks + size_t(place.mid(5).toInt()), text.size());
    // Depends on the exact wording of the exception; with another one, stray characters would get
    // the general message below.
    if (position < text.size() && std::string_view(error.what()).ends_with("JSON has no such thing"))
        return QString("строка %1: ").arg(LineAt(text, position)) + ExplainStray(text[position]);
    // The minimum keeps the unsigned subtraction from wrapping: position 100 quotes from 60,
    // position 12 from 0.
    const auto from = position - std::min(position, context);
    return QString("строка %1: не хватает запятой, кавычки или скобки, или одна лишняя. Это здесь: %2 ← ")
        .arg(LineAt(text, position))
        .arg(ToText(text.substr(from, position - from)).simplified());
}

// Letters that aren't UTF-8, and the line of the first. One may be damaged; when most are, it is another encoding.
struct Unreadable
{
    int Line = 0;
    bool IsForeign = false;
};
std::optional<Unreadable> FindUnreadable(std::string_view text)
{
    const auto decoded = ToText(text);
    const auto first = decoded.indexOf(QChar::ReplacementCharacter);
    // Zero bytes are valid UTF-8 and leave no replacement character, so they are looked for
    // separately.
    const bool isWide = text.find('\0') != text.npos; // two bytes for each letter
    if (first < 0 && !isWide)
        return std::nullopt;
    // ASCII isn't counted, as keys and punctuation look the same in many encodings and would
    // outweigh the damaged letters. With 3 damaged letters among 200 Cyrillic ones the table is
    // still UTF-8.
    const auto isLetter = [](QChar one) { return one > u'\x7f' && one != QChar::ReplacementCharacter; };
    // With zero bytes alone, first is -1 and left returns the whole text, so Line means something
    // just when IsForeign is false.
    return Unreadable{1 + int(decoded.left(first).count('\n')),
        isWide || decoded.count(QChar::ReplacementCharacter) > std::ranges::count_if(decoded, isLetter)};
}

// Visits a value before what it holds, and spells places as FindValue and NamePlace take them:
// "[0].choices[2]", with no dot at the start.
void ForEachValue(const Json::Value& value,
    const std::function<void(const Json::Value& value, const std::string& place)>& visit, const std::string& place = {})
{
    visit(value, place);
    for (int i = 0; i < int(value.Items().size()); ++i)
        ForEachValue(value[i], visit, place + '[' + std::to_string(i) + ']');
    for (const auto& [key, member] : value.Members())
        ForEachValue(member, visit, place + (place.empty() ? "" : ".") + key.toStdString());
}

// The keys that a record has more than once.
QStringList FindRepeatedKeys(const Json::Value& record)
{
    std::map<QString, int> counts;
    QStringList repeated;
    // Case doesn't matter: "price" and "Price" are one key. Comparing with exactly 2 lists a key
    // once, even if it stands there three times.
    for (const auto& [key, member] : record.Members())
        if (++counts[key.toLower()] == 2)
            repeated += key;
    return repeated;
}

} // namespace

void TablesReview::Initialize()
{
    // Captures the shelf and not this, so that reading needs nothing else of the review.
    _requests->ReadBy(
        [shelf = _shelf](const auto& url, const auto& answer, const auto& read) { Read(*shelf, url, answer, read); });
    _completed = _requests->RequestCompletedEvent.Subscribe([this](const QString& url) { Tell(url); });
}

// While the handle lives, Read lets tables with misfits through instead of throwing, and Tell adds
// the names of the broken ones to it.
std::shared_ptr<const TablesReview::Broken> TablesReview::ReadOn()
{
    ++_shelf->Readers;
    // The deleter has its own hold on the shelf, so the count goes down correctly whenever the
    // caller lets go.
    const std::shared_ptr<Broken> reader(new Broken, [shelf = _shelf](Broken* broken) {
        delete broken;
        --shelf->Readers;
    });
    std::erase_if(_readers, [](const auto& one) { return one.expired(); });
    _readers.push_back(reader);
    return reader;
}

// The caller sees the hashes as const, while Tell goes on filling them through the weak pointer
// kept here. Tables completed before the call aren't in it.
std::shared_ptr<const TableHashes> TablesReview::Note()
{
    const auto hashes = std::make_shared<TableHashes>();
    std::erase_if(_noting, [](const auto& one) { return one.expired(); });
    _noting.push_back(hashes);
    return hashes;
}

void TablesReview::Read(
    Shelf& shelf, const QString& url, const QByteArray& answer, const std::function<void(const QByteArray&)>& read)
{
    // Lines and places are found in the unmarked text, but the hash and read take the answer as it
    // came. The view below points into this copy, which must outlive it.
    const auto unmarked = Json::Unmark(answer).value_or(answer);
    const std::string_view text(unmarked.data(), size_t(unmarked.size()));
    Notes notes{.Hash = HashOf(answer)};
    // Must be called once the notes are full, as it copies them to the shelf, and before anything
    // throws, or Tell would have nothing to log.
    const auto keep = [&] {
        const auto name = NameTable(url);
        const std::lock_guard lock(shelf.Noting);
        // Equal answers for several languages share the least name: of "T" and "T (en)" it is "T".
        // A longer name that comes later is then not logged again by Tell.
        auto& table = shelf.Versions[name.section(" (", 0, 0)][qHash(answer)];
        notes.Table = table = table.isEmpty() ? name : std::min(table, name); // Russian has the shortest
        shelf.ByUrl[url] = notes;
    };
    if (const auto unreadable = FindUnreadable(text); unreadable && unreadable->IsForeign)
        notes.Mistakes += "таблица сохранена не в UTF-8, и вместо букв читатель увидит �. Сохраните её в UTF-8";
    else if (unreadable)
        notes.Remarks += QString("строка %1: здесь испорчена буква, и читатель увидит �").arg(unreadable->Line);
    std::optional<JsonReview> review(std::in_place);
    try {
        read(answer);
    } catch (const JsonError& error) {
        // A wrong encoding already explains why the syntax fails, so a second mistake would only
        // confuse.
        if (notes.Mistakes.isEmpty())
            notes.Mistakes += ExplainSyntax(text, error);
        keep();
        throw;
    }
    const auto locate = [&](const std::string& place) {
        // The found value is a view into the same text, so the distance between the pointers is
        // its byte position.
        const auto value = Json::FindValue(text, place);
        return QString("строка %1, ").arg(LineAt(text, size_t(value.data() - text.data()))) + NamePlace(text, place);
    };
    for (const auto& [place, meant] : review->Misspellings)
        notes.Remarks += locate(place) + ": такого поля игра не знает." + TellMeant(place, meant);
    for (const auto& [place, what] : review->Misfits)
        notes.Mistakes +=
            locate(place) + " = " + ToText(Json::FindValue(text, place)).left(40) + ": " + ExplainMisfit(what);
    const auto first = Json::FirstValue(text);
    // In "[1] [2]" the first value ends at 3, and the remark points at the second list, at 4.
    const auto rest = text.substr(size_t(first.data() + first.size() - text.data()));
    if (const auto more = rest.find_first_not_of(Json::Blanks); more != rest.npos)
        notes.Remarks += QString("строка %1: таблица здесь уже закончилась, и остального никто не прочтёт. Уберите его "
                                 "или соедините списки в один")
                             .arg(LineAt(text, size_t(rest.data() - text.data()) + more));
    // Reads the table once more as plain values, since repeated keys and tags in texts have to be
    // sought in all of it, whatever type read expects.
    ForEachValue(Json::Read<Json::Value>(answer).value_or(Json::Value()), [&](const auto& value, const auto& place) {
        for (const auto& key : FindRepeatedKeys(value))
            notes.Remarks += locate(place + (place.empty() ? "" : ".") + key.toStdString()) +
                             ": это поле записано дважды, и прочтут только последнее. Оставьте одно";
        for (const auto& tag : FindUnknownTags(value.IsText() ? value.Text() : QString()))
            notes.Remarks +=
                locate(place) + ": «" + tag + "» игра не знает, и читатель это увидит. Подходят b, i, color, link и br";
    });
    keep();
    review.reset(); // as long as it lived, reading went on after each mistake
    // Here read gets the same answer a second time, and after a mistake of encoding alone it may
    // succeed twice, so it must bear being repeated.
    if (!notes.Mistakes.empty() && shelf.Readers == 0) {
        const Json::WholeLists whole;
        read(answer); // throws at the first one, since nobody has asked to read on in spite of them
    }
}

void TablesReview::Tell(const QString& url)
{
    // Taking the notes out keeps the shelf from growing and from telling them twice. The lock ends
    // here, before logging. A URL without notes yields empty ones, and nothing below happens.
    const auto notes = [&] {
        const std::lock_guard lock(_shelf->Noting);
        const auto found = _shelf->ByUrl.extract(url);
        return found ? found.mapped() : Notes();
    }();
    if (notes.Table == NameTable(url))
        for (const auto& line : notes.Mistakes + notes.Remarks)
            _log->Remark(NameTable(url) + ", " + line);
    // Comes before the return below, so that broken tables have their hashes noted too. The key is
    // what follows "/Data/", with the query.
    if (!notes.Hash.isEmpty())
        for (const auto& noting : _noting)
            if (const auto hashes = noting.lock())
                hashes->insert_or_assign(url.section("/Data/", 1), notes.Hash);
    if (notes.Mistakes.isEmpty())
        return;
    // Remarks alone don't make a table broken. Readers get the shared name, which may be that of
    // another language with the same bytes.
    for (const auto& reader : _readers)
        if (const auto broken = reader.lock())
            broken->insert(notes.Table);
}

} // namespace Code
