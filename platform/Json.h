#pragma once

#include "platform/JsonValue.h"

#include <boost/container/deque.hpp>
#include <boost/describe.hpp>
#include <boost/mp11.hpp>
#include <simdjson.h>
#include <tsl/ordered_map.h>

#include <QDateTime>

#include <optional>
#include <span>

namespace Code {

// A map that keeps the order in which its entries came. Entries change through `map[key]` or `entry.value()`. Empty
// maps, of which records have many, take no memory of their own.
template <class Key, class T,
    class Entries = boost::container::deque<std::pair<Key, T>, std::allocator<std::pair<Key, T>>>>
using OrderedMap =
    tsl::ordered_map<Key, T, std::hash<Key>, std::equal_to<Key>, typename Entries::allocator_type, Entries>;

// JSON to records and back. A record is a plain struct whose members are named like the JSON's keys; it is described
// once: BOOST_DESCRIBE_STRUCT(StoryDto, (), (id, order, name)). A key that C++ keeps for itself gets an underscore:
// `operator_`. `Needed` names what the record can't be without: JSON that lacks it, or has null or a blank text there,
// is an error. Of "token|error" one is enough:
//
//     struct AccountDto { static constexpr std::array Needed{"id", "userID"}; … };
//
// A type of another shape has `void FromJson(const Json::Value&)` and `Json::Value ToJson() const`.
//
// Keys match exactly, else ignoring case. Keys without a member are skipped, members without a key keep their values.
// Null empties whatever can be empty; in a number or a bool it is an error. Numbers may come as text and texts as
// numbers, enumerations by number or by name (BOOST_DESCRIBE_ENUM). Written members keep the order of the description;
// an empty optional and a null QString are written as null, enumerations as numbers. Dates and times are texts as in
// ISO 8601, without a zone in UTC; they are written in UTC.
namespace Json {

namespace Details {

using Element = simdjson::dom::element;

template <class T>
concept ConvertsItself = requires(T& to, const T& from, const Value& json) {
    to.FromJson(json);
    Value(from.ToJson());
};
template <class T>
concept Record = boost::describe::has_describe_members<T>::value;
template <class T>
concept CanLack = !requires { T::Needed; };
template <class T>
concept Map = requires { typename T::mapped_type; };
template <class T>
concept List = requires(T& to) { to.emplace_back(); };
template <class T>
concept Set = requires { typename T::key_type; } && !Map<T>;
template <class T>
concept Nullable = requires(T& to) {
    to.reset();
    to.emplace();
};
template <class T>
concept IsNeverBlank = std::is_same_v<T, QDateTime> || (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>);

// The parsed document lives as long as its parser.
class Document
{
public:
    explicit Document(QByteArrayView bytes);
    bool IsNull() const { return !_root || _root->is_null(); }
    Element Root() const { return *_root; }

private:
    simdjson::error_code Parse(QByteArrayView bytes);

    simdjson::dom::parser _parser;
    std::optional<Element> _root;
};

Value ReadValue(Element json);
QString ReadText(Element json);
bool ReadBool(Element json);
int64_t ReadInteger(Element json, int64_t least, int64_t most);
double ReadDouble(Element json);
void ReadDate(Element json, QDateTime& to);
bool IsBlankText(Element json);
// Throws unless the record has one of the keys ("token|error") with a value.
void Demand(Element record, std::string_view keys);
simdjson::dom::array ReadArray(Element json);
simdjson::dom::object ReadObject(Element json);
bool SameIgnoringCase(std::string_view a, std::string_view b);

void Write(const Value& from, QByteArray& to);
void Write(const QString& from, QByteArray& to);
void Write(double from, QByteArray& to);
void Write(float from, QByteArray& to);
void Write(const QDateTime& from, QByteArray& to);
void WriteText(std::string_view text, QByteArray& to);

constexpr std::string_view KeyOf(std::string_view member)
{
    return member.substr(0, member.size() - member.ends_with('_'));
}

template <class T>
void Read(Element json, T& to);

// Going through a record, a list or a map is compiled once for all types; only the functions that read a single value
// differ.
struct MemberReader
{
    std::string_view key;
    void (*read)(Element json, void* record);
};
void ReadMembers(Element json, void* record, std::span<const MemberReader> members);
void ReadItems(simdjson::dom::array items, void* list, void (*read)(Element item, void* list));
void ReadEntries(Element json, void* map, void (*read)(std::string_view key, Element value, void* map));

template <class T>
constexpr auto MembersOf = []<template <class...> class List, class... Members>(List<Members...>) {
    return std::array<MemberReader, sizeof...(Members)>{MemberReader{KeyOf(Members::name),
        [](Element json, void* record) { Read(json, static_cast<T*>(record)->*Members::pointer); }}...};
}(boost::describe::describe_members<T, boost::describe::mod_public | boost::describe::mod_inherited>());

constexpr bool AreMembers(std::string_view keys, std::span<const MemberReader> members)
{
    for (size_t from = 0, to = 0; to != std::string_view::npos; from = to + 1) {
        to = keys.find('|', from);
        const auto key = keys.substr(from, to - from);
        if (std::ranges::find(members, key, &MemberReader::key) == members.end())
            return false;
    }
    return true;
}

template <class T>
void ReadRecord(Element json, T& to)
{
    if constexpr (!CanLack<T>) {
        static_assert(std::ranges::all_of(T::Needed, [](auto keys) { return AreMembers(keys, MembersOf<T>); }),
            "Needed names no member");
        ReadObject(json);
        for (const auto* const keys : T::Needed)
            Demand(json, keys);
    }
    ReadMembers(json, &to, MembersOf<T>);
}

template <class T>
T KeyFromText(std::string_view text)
{
    if constexpr (std::is_same_v<T, QString>) {
        return QString::fromUtf8(text.data(), qsizetype(text.size()));
    } else {
        bool isNumber = false;
        const auto number = QByteArrayView(text).toLongLong(&isNumber);
        if (!isNumber || !std::in_range<int>(number))
            throw JsonError("the key is not a number");
        return T(number);
    }
}

template <class T>
void ReadMap(Element json, T& to)
{
    to.clear();
    ReadEntries(json, &to, [](std::string_view key, Element value, void* map) {
        typename T::mapped_type entry{};
        Read(value, entry);
        static_cast<T*>(map)->insert_or_assign(KeyFromText<typename T::key_type>(key), std::move(entry));
    });
}

template <class T>
void ReadList(Element json, T& to)
{
    const auto items = ReadArray(json);
    to.clear();
    if constexpr (requires { to.reserve(items.size()); })
        to.reserve(items.size());
    ReadItems(items, &to, [](Element item, void* list) { Read(item, static_cast<T*>(list)->emplace_back()); });
}

template <std::integral T>
T ReadWhole(Element json)
{
    using Limits = std::numeric_limits<T>;
    return T(ReadInteger(json, Limits::min(), int64_t(std::min<uint64_t>(Limits::max(), INT64_MAX))));
}

template <class T>
void ReadEnum(Element json, T& to)
{
    if constexpr (boost::describe::has_describe_enumerators<T>::value) {
        if (json.is_string()) {
            const std::string_view text = json.get_string().value_unsafe();
            bool found = false;
            boost::mp11::mp_for_each<boost::describe::describe_enumerators<T>>([&](auto enumerator) {
                if (!found && SameIgnoringCase(KeyOf(enumerator.name), text))
                    found = true, to = enumerator.value;
            });
            if (found)
                return;
        }
    }
    to = T(ReadWhole<std::underlying_type_t<T>>(json));
}

template <class T>
void Read(Element json, T& to)
{
    if constexpr (std::is_same_v<T, Value>)
        to = ReadValue(json);
    else if constexpr (ConvertsItself<T>)
        to.FromJson(ReadValue(json));
    else if constexpr (Nullable<T>)
        json.is_null() || (IsNeverBlank<typename T::value_type> && IsBlankText(json)) ? to.reset()
                                                                                      : Read(json, to.emplace());
    else if constexpr (std::is_same_v<T, QString>)
        to = ReadText(json);
    else if constexpr (std::is_same_v<T, QDateTime>)
        ReadDate(json, to);
    else if constexpr (std::is_same_v<T, bool>)
        to = ReadBool(json);
    else if constexpr (std::is_floating_point_v<T>)
        to = T(ReadDouble(json));
    else if constexpr (std::is_enum_v<T>)
        ReadEnum(json, to);
    else if constexpr (std::is_integral_v<T>)
        to = ReadWhole<T>(json);
    else if (CanLack<T> && json.is_null())
        to = T();
    else if constexpr (Record<T>)
        ReadRecord(json, to);
    else if constexpr (Map<T>)
        ReadMap(json, to);
    else if constexpr (List<T>)
        ReadList(json, to);
    else if constexpr (Set<T>) {
        std::vector<typename T::key_type> items;
        ReadList(json, items);
        to = T(items.begin(), items.end());
    } else
        static_assert(Record<T>, "Describe the record with BOOST_DESCRIBE_STRUCT");
}

template <class T>
void Write(const T& from, QByteArray& to);

struct MemberWriter
{
    std::string_view key;
    void (*write)(const void* record, QByteArray& to);
};
void WriteMembers(const void* record, std::span<const MemberWriter> members, QByteArray& to);

template <class T>
void WriteRecord(const T& from, QByteArray& to)
{
    static constexpr auto members = []<template <class...> class List, class... Members>(List<Members...>) {
        return std::array<MemberWriter, sizeof...(Members)>{
            MemberWriter{KeyOf(Members::name), [](const void* record, QByteArray& to) {
                             Write(static_cast<const T*>(record)->*Members::pointer, to);
                         }}...};
    }(boost::describe::describe_members<T, boost::describe::mod_public | boost::describe::mod_inherited>());
    WriteMembers(&from, members, to);
}

template <class T>
void WriteMap(const T& from, QByteArray& to)
{
    to += '{';
    bool isFirst = true;
    for (const auto& [key, value] : from) {
        if (!std::exchange(isFirst, false))
            to += ',';
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(key)>, QString>)
            WriteText(key.toUtf8().toStdString(), to);
        else
            WriteText(std::to_string(int64_t(key)), to);
        to += ':';
        Write(value, to);
    }
    to += '}';
}

template <class T>
void WriteList(const T& from, QByteArray& to)
{
    to += '[';
    bool isFirst = true;
    for (const auto& item : from) {
        if (!std::exchange(isFirst, false))
            to += ',';
        Write(item, to);
    }
    to += ']';
}

template <class T>
void Write(const T& from, QByteArray& to)
{
    if constexpr (ConvertsItself<T>)
        Write(Value(from.ToJson()), to);
    else if constexpr (Nullable<T>)
        from ? Write(*from, to) : void(to += "null");
    else if constexpr (std::is_same_v<T, bool>)
        to += from ? "true" : "false";
    else if constexpr (std::is_enum_v<T>)
        to += QByteArray::number(qlonglong(from));
    else if constexpr (std::is_integral_v<T>)
        to += QByteArray::number(from);
    else if constexpr (Record<T>)
        WriteRecord(from, to);
    else if constexpr (Map<T>)
        WriteMap(from, to);
    else
        WriteList(from, to);
}

} // namespace Details

// Reads a record. Returns nothing for `null` and for blank input; throws JsonError for all that isn't JSON or doesn't
// fit. What follows the first value is ignored.
template <class T>
std::optional<T> Read(QByteArrayView bytes)
{
    const Details::Document document(bytes);
    if (document.IsNull())
        return std::nullopt;
    std::optional<T> result(std::in_place);
    Details::Read(document.Root(), *result);
    return result;
}
template <class T>
std::optional<T> Read(QStringView text)
{
    return Read<T>(text.toUtf8());
}

// The same for callers that can't do without a record: null is an error, unless T is an optional.
template <class T>
T ReadAnswer(QByteArrayView bytes)
{
    if constexpr (Details::Nullable<T>) {
        return Read<typename T::value_type>(bytes);
    } else {
        if (auto record = Read<T>(bytes))
            return std::move(*record);
        throw JsonError("null");
    }
}

// Whether a text holds nothing: {}, [], null or blanks.
bool IsBare(QByteArrayView bytes);

template <class T>
QByteArray Write(const T& from)
{
    QByteArray to;
    Details::Write(from, to);
    return to;
}

} // namespace Json

} // namespace Code
