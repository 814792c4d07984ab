/*
 * Checks how JSON turns into described structs, enums, containers and free-form values, and back
 * into text. Most tests read a literal and compare fields, or write the result again and compare
 * the bytes. Reading is lenient about key case, encodings and numbers given as text, but strict
 * about syntax, ranges and needed fields, where it throws a JsonError that carries the place. The
 * structs' default values matter, since they show which keys were absent.
 */
#include "platform/Json.h"
#include "core/Optional.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

enum class Mood
{
    Calm,
    Angry = 4
};
BOOST_DESCRIBE_ENUM(Mood, Calm, Angry)

struct Line
{
    // Not zero, so a test can tell an absent id, which stays 7, from one that was read.
    int id = 7;
    QString text;
};
BOOST_DESCRIBE_STRUCT(Line, (), (id, text))

struct Slide : Line
{
    std::optional<int> next;
    bool isLast = false;
    double weight = 0;
    Mood mood = Mood::Calm;
    // A C++ keyword can't name a member; the key in JSON is operator, without the underscore.
    QString operator_;
    std::vector<Line> lines;
    OrderedMap<int, QString> names;
    Json::Value extra;
};
BOOST_DESCRIBE_STRUCT(Slide, (Line), (next, isLast, weight, mood, operator_, lines, names, extra))

struct Twins
{
    // The two differ in case alone, so a lookup that ignored case from the start would mix them
    // up.
    int name = 0, Name = 0;
};
BOOST_DESCRIBE_STRUCT(Twins, (), (name, Name))

TEST(JsonTest, RecordsComeBackAsTheyWereWritten)
{
    // The comparison is byte for byte: 2.0 keeps its fraction, an enum is written as its number,
    // the base's fields come first, and 12 stays before 3 because maps keep the order read.
    const QByteArray written =
        R"({"id":1,"text":"a\"b\\\n\u0001ж","next":null,"isLast":true,"weight":2.0,"mood":4,"operator":null,)"
        R"("lines":[{"id":7,"text":""}],"names":{"12":"z","3":"a"},"extra":{"b":[1,2.5,null],"a":{}}})";
    EXPECT_EQ(Json::Write(*Json::Read<Slide>(written)), written);
}

TEST(JsonTest, KeysMatchExactlyThenIgnoringCaseAndTheRestIsSkipped)
{
    // The similar key comes first, yet the exact one wins. Enum names ignore case as well, so
    // angry gives Angry.
    const auto slide = Json::Read<Slide>(R"({"Text":"similar","text":"exact","MOOD":"angry","unknown":[{}],"Next":5})");
    EXPECT_EQ(slide->text, "exact");
    EXPECT_EQ(slide->mood, Mood::Angry);
    EXPECT_EQ(slide->next, 5);
    EXPECT_EQ(slide->id, 7);
    const auto twins = Json::Read<Twins>(R"({"Name":1,"name":2})");
    EXPECT_EQ(twins->Name, 1);
    EXPECT_EQ(twins->name, 2);
}

TEST(JsonTest, NumbersComeAsTextAndTextsAsNumbers)
{
    // An empty text counts as no value for an optional number, and null is accepted for a list,
    // though a plain number refuses it.
    const auto slide = Json::Read<Slide>(R"({"id":"12","text":5,"next":"","isLast":1,"weight":"0.5","lines":null})");
    EXPECT_EQ(slide->id, 12);
    EXPECT_EQ(slide->text, "5");
    EXPECT_EQ(slide->next, std::nullopt);
    EXPECT_TRUE(slide->isLast);
    EXPECT_EQ(slide->weight, 0.5);
}

struct Offer
{
    QDateTime ends{{2026, 1, 1}, {}};
    std::optional<QDateTime> seen;
    Code::Optional<int> price;
    Code::Optional<Line> line;
};
BOOST_DESCRIBE_STRUCT(Offer, (), (ends, seen, price, line))

TEST(JsonTest, DatesAreInUtcAndWhatIsAbsentIsNull)
{
    // A time without a zone is taken as UTC, and one with an offset is converted: 02:00 on the
    // 23rd at +03:00 is 23:00 on the 22nd. Digits beyond milliseconds are cut. An explicit null
    // replaces the default of ends.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"ends":"2026-12-22T23:59:01.1234567Z","seen":"2026-12-23T02:00:00+03:00","price":"5",
            "line":{"text":"a"}})",
            R"({"ends":"2026-12-22T23:59:01.123Z","seen":"2026-12-22T23:00:00.000Z","price":5,)"
            R"("line":{"id":7,"text":"a"}})"},
        {R"({"ends":"2026-12-22T23:59:01","seen":"","price":null,"line":null})",
            R"({"ends":"2026-12-22T23:59:01.000Z","seen":null,"price":null,"line":null})"},
        {R"({"ends":null})", R"({"ends":null,"seen":null,"price":null,"line":null})"}};
    for (const auto& [read, written] : cases)
        EXPECT_EQ(Json::Write(*Json::Read<Offer>(QByteArrayView(read))), written);
    EXPECT_THROW(Json::Read<Offer>(QByteArrayView(R"({"ends":"tomorrow"})")), JsonError);
}

TEST(JsonTest, EveryDateIsReadInEveryZone)
{
    const auto zone = qgetenv("TZ");
    // A null array means TZ was unset, which differs from empty. The comma makes tzset run in both
    // cases, so later tests get their zone back.
    const auto end = qScopeGuard([&] { zone.isNull() ? qunsetenv("TZ") : qputenv("TZ", zone), tzset(); });
    // Each skips an hour in spring.
    for (const auto& [name, date, read] :
        {std::tuple{"EST5EDT,M3.2.0,M11.1.0", "2026-03-08T02:30:00", "2026-03-08T02:30:00.000Z"},
            std::tuple{"EET-2EEST,M4.5.5/0,M10.5.4/24", "2026-04-24", "2026-04-24T00:00:00.000Z"}})
    {
        // In the first zone 02:30 doesn't exist on that day, in the second midnight doesn't; going
        // through local time would shift them. The C library takes up the new TZ with tzset.
        qputenv("TZ", name);
        tzset();
        const auto offer = Json::Read<Offer>(R"({"ends":")" + QByteArray(date) + "\"}");
        EXPECT_EQ(offer->ends.toString(Qt::ISODateWithMs), read);
    }
}

struct Purse
{
    // The bar means that one of the two is enough.
    static constexpr std::array Needed{"id", "donuts|coffee"};
    QString id;
    int donuts = 0, coffee = 0;
};
BOOST_DESCRIBE_STRUCT(Purse, (), (id, donuts, coffee))

TEST(JsonTest, WhatARecordNeedsHasToBeThere)
{
    // Null and blank count as missing. The records are wrapped in a list because a bare null
    // document is no error but an empty result.
    for (const char* json : {"{}", "null", R"({"id":"a"})", R"({"donuts":1})", R"({"id":null,"donuts":1})",
             R"({"id":" ","donuts":1})", R"({"id":"a","coffee":null})"})
        EXPECT_THROW(Json::Read<std::vector<Purse>>(QByteArray("[") + json + ']'), JsonError) << json;
    // Zero is a value, so it meets the need.
    EXPECT_EQ(Json::Read<Purse>(QByteArrayView(R"({"ID":"a","coffee":0})"))->id, "a");
}

// Each pair of brackets would take a kilobyte.
TEST(JsonTest, AFewMegabytesDontFillTheMemory)
{
    // Gives one record more than asked for, hence 20'001 below.
    const auto list = [](int records) { return "[" + QByteArray("{},").repeated(records) + "{}]"; };
    EXPECT_EQ(Json::Read<std::vector<Slide>>(list(20'000))->size(), 20'001U);
    // About 900 KB of text, which at a kilobyte a record would grow to some 300 MB.
    EXPECT_THROW(Json::Read<std::vector<Slide>>(list(300'000)), JsonError);
    EXPECT_THROW(Json::Read<Json::Value>("[" + list(1'500'000) + ',' + list(1'500'000) + ']'), JsonError);
}

TEST(JsonTest, ErrorsTellWhere)
{
    // A value of the wrong kind is placed by its path, broken syntax by a byte offset from zero.
    // Cut-off text is placed at its length: 7 for the seven bytes of the unclosed record. A byte
    // order mark isn't counted, so the stray brace is at 17 and not 20. A raw line break is fine
    // between tokens but an error inside a text.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"id":null})", "id"},
        {R"({"isLast":null})", "isLast"},
        {R"({"weight":null})", "weight"},
        {R"({"id":3000000000})", "id"},
        {R"({"id":1.5})", "id"},
        {R"({"lines":[{},{"id":"x"}]})", "lines[1].id"},
        {R"({"names":{"x":"a"}})", "names.x"},
        {R"({"lines":{}})", "lines"},
        {R"([])", ""},
        {R"({"id":1,"text":})", "byte 15"},
        {R"({"id":1,"text":"cut)", "byte 19"},
        {R"({"id":1)", "byte 7"},
        {"\xEF\xBB\xBF{\"text\":\"\\ud83d\",}", "byte 17"},
        {"{\"id\":1,\n\"text\":\"a\nb\tc\"}", "byte 18"},
        {R"({"text":"\" C:\img"})", "byte 14"},
        {R"({"text":"a.","speed":.5})", "byte 21"},
        {R"({"speed":1.5,"strength":2.})", "byte 25"},
    };
    for (const auto& [json, place] : cases) {
        try {
            Json::Read<Slide>(json);
            ADD_FAILURE() << json;
        } catch (const JsonError& error) {
            EXPECT_EQ(error.Place(), place) << json;
        }
    }
}

TEST(JsonTest, ReadsWhatServersReallySend)
{
    const auto utf16 = [](QStringConverter::Encoding encoding) {
        QStringEncoder encoder(encoding, QStringConverter::Flag::WriteBom);
        return QByteArray(encoder(u"{\"text\":\"ж\"}"));
    };
    // Broken bytes and lone surrogates become U+FFFD instead of failing, and what follows the
    // first complete value is ignored. The b is spelled \x62 because a hex escape would swallow a
    // plain b as another digit.
    const std::pair<QByteArray, QString> cases[] = {
        {"\xEF\xBB\xBF{\"text\":\"a\"}", "a"},
        {utf16(QStringConverter::Utf16LE), "ж"},
        {utf16(QStringConverter::Utf16BE), "ж"},
        {"{\"text\":\"a\xFF\x62\"}", "a\uFFFDb"},
        {"{\"text\":\"a\xD0\"}", "a\uFFFD"},
        {R"( {"text":"}]"} and "more { )", "}]"},
        {R"({"text":"\ud83d\ude00 \\ud83d \ud83d"})", "😀 \\ud83d \uFFFD"},
    };
    for (const auto& [json, text] : cases)
        EXPECT_EQ(Json::Read<Line>(json)->text, text) << json.toStdString();
}

TEST(JsonTest, AnyValueIsADocumentAndNoneIsNothing)
{
    EXPECT_EQ(Json::Read<bool>("true"), true);
    EXPECT_EQ(Json::Read<int>("1 2"), 1);
    EXPECT_EQ(Json::Read<QString>(u"\"ж\""), "ж");
    EXPECT_EQ(Json::Read<std::vector<int>>("[1,2]"), (std::vector{1, 2}));
    for (const char* nothing : {"", " \n", "null", "\xEF\xBB\xBF"})
        EXPECT_FALSE(Json::Read<Line>(nothing)) << nothing;
}

TEST(JsonTest, ValuesKeepTheirOrderAndChange)
{
    auto value = *Json::Read<Json::Value>(R"({"z":{"b":"5"},"a":[true,null],"m":1})");
    EXPECT_EQ(value["z"]["b"].Int(), 5);
    EXPECT_TRUE(value["a"][0].Bool());
    // Looking up what isn't there gives an empty value that can be looked into further, down to
    // the fallback.
    EXPECT_EQ(value["nowhere"][3]["at all"].Text("-"), "-");
    // Replacing a member keeps its place, so a stays between z and m.
    value.Set("a", 2);
    // Edit creates missing members, and the first Add makes the new one a list.
    value.Edit("new").Edit("inner").Add("x").Add(1.0);
    EXPECT_EQ(Json::Write(value), R"({"z":{"b":"5"},"a":2,"m":1,"new":{"inner":["x",1.0]}})");
    // By now a is the number 2, which can't take members.
    EXPECT_THROW(value.Edit("a").Set("b", 1), JsonError);
}

} // namespace
