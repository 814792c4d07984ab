/*
 * Implements a JSON value as a variant whose first alternative stands for null, together with the
 * error that tells where reading failed. Reads convert between kinds where they can and otherwise
 * give the caller's fallback; lookups that find nothing return shared empty constants, so they can
 * be chained and never change the value. Writes go through EditItems and EditMembers, which turn
 * null into the container needed and throw on another kind.
 */
#include "platform/JsonValue.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Code {

JsonError::JsonError(const std::string& what, const std::string& place) : std::runtime_error(what), _place(place)
{
    ComesFrom({});
}

void JsonError::ComesFrom(const std::string& outer)
{
    // "id" inside "chapters[2]" becomes "chapters[2].id", while "[2]" inside "chapters" takes no
    // dot. The message is built anew from the bare text in the base class, since the old message
    // already contains the shorter place.
    const bool needsDot = !outer.empty() && !_place.empty() && _place[0] != '[';
    _place = outer + (needsDot ? "." : "") + _place;
    _message = (_place.empty() ? "" : _place + ": ") + std::runtime_error::what();
}

} // namespace Code

namespace Code::Json {

namespace {
const Value Null;
const std::vector<Value> NoItems;
const std::vector<Member> NoMembers;
} // namespace

Value::Value(const QString& value)
{
    // A null QString leaves the value null, but an empty one that isn't null is stored as text.
    if (!value.isNull())
        _value = value;
}

Value Value::Array(std::vector<Value> items)
{
    Value value;
    value._value = std::move(items);
    return value;
}

Value Value::Object(std::vector<Member> members)
{
    Value value;
    value._value = std::move(members);
    return value;
}

bool Value::Bool(bool fallback) const
{
    if (IsBool())
        return std::get<bool>(_value);
    if (IsText())
        return Text().compare(u"true", Qt::CaseInsensitive) == 0;
    return IsNumber() ? Double() != 0 : fallback;
}

int Value::Int(int fallback) const
{
    const auto value = Int64(fallback);
    // A number beyond int, such as 3000000000, gives the fallback instead of being cut off.
    return std::in_range<int>(value) ? int(value) : fallback;
}

int64_t Value::Int64(int64_t fallback) const
{
    if (IsInteger())
        return std::get<int64_t>(_value);
    if (IsText()) {
        bool isNumber = false;
        const auto number = Text().toLongLong(&isNumber);
        return isNumber ? number : fallback;
    }
    // NAN fails the comparison below, so whatever isn't a number ends in the fallback, as do
    // doubles too large for the cast. The number 5.7 gives 5, but the text "5.7" has already given
    // the fallback above.
    const double value = Double(NAN);
    return std::abs(value) < 0x1p63 ? int64_t(value) : fallback;
}

double Value::Double(double fallback) const
{
    if (IsInteger())
        return double(std::get<int64_t>(_value));
    if (const auto* number = std::get_if<double>(&_value))
        return *number;
    bool isNumber = false;
    const double number = IsText() ? Text().toDouble(&isNumber) : 0;
    return isNumber ? number : fallback;
}

QString Value::Text(const QString& fallback) const
{
    if (const auto* text = std::get_if<QString>(&_value))
        return *text;
    if (IsInteger())
        return QString::number(std::get<int64_t>(_value));
    if (IsNumber())
        return QString::number(Double(), 'g', QLocale::FloatingPointShortest);
    if (IsBool())
        return Bool() ? "true" : "false";
    return fallback;
}

int Value::Count() const
{
    return int(IsArray() ? Items().size() : Members().size());
}

// From the end: of members written twice the last one counts.
const Value* Value::Find(QStringView key) const
{
    const auto& members = Members();
    const auto found =
        std::find_if(members.rbegin(), members.rend(), [&](auto& member) { return member.first == key; });
    return found == members.rend() ? nullptr : &found->second;
}

const Value& Value::operator[](QStringView key) const
{
    const auto* found = Find(key);
    return found ? *found : Null;
}

const Value& Value::operator[](int index) const
{
    const auto& items = Items();
    // A negative index turns into a huge size_t, so this one comparison rejects it too.
    return size_t(index) < items.size() ? items[index] : Null;
}

const std::vector<Value>& Value::Items() const
{
    return IsArray() ? std::get<std::vector<Value>>(_value) : NoItems;
}

const std::vector<Member>& Value::Members() const
{
    return IsObject() ? std::get<std::vector<Member>>(_value) : NoMembers;
}

std::vector<Value>& Value::EditItems()
{
    if (IsNull())
        _value = std::vector<Value>();
    if (!IsArray())
        throw JsonError("not an array");
    return std::get<std::vector<Value>>(_value);
}

std::vector<Member>& Value::EditMembers()
{
    if (IsNull())
        _value = std::vector<Member>();
    if (!IsObject())
        throw JsonError("not an object");
    return std::get<std::vector<Member>>(_value);
}

Value& Value::Edit(const QString& key)
{
    auto& members = EditMembers();
    if (const auto* found = Find(key))
        return const_cast<Value&>(*found);
    // The reference holds only until the list of members grows again.
    return members.emplace_back(key, Value()).second;
}

Value& Value::Set(const QString& key, Value value)
{
    Edit(key) = std::move(value);
    return *this;
}

Value& Value::Add(Value value)
{
    EditItems().push_back(std::move(value));
    return *this;
}

bool operator==(const Value& a, const Value& b)
{
    return a._value == b._value;
}

} // namespace Code::Json
