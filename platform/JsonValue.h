#pragma once

#include <QByteArray>
#include <QString>

#include <cstdint>
#include <initializer_list>
#include <stdexcept>
#include <variant>
#include <vector>

namespace Code {

// JSON that can't be read, or doesn't fit the record it is read into. The message begins with the place.
class JsonError : public std::runtime_error
{
public:
    JsonError(const std::string& what, const std::string& place = {});
    const char* what() const noexcept override { return _message.c_str(); }
    // "byte 17" where the text is malformed, "chapters[2].id" where a value doesn't fit.
    const std::string& Place() const { return _place; }
    // While an error leaves the values around it, each puts its own name in front.
    void ComesFrom(const std::string& outer);

private:
    std::string _place;
    std::string _message;
};

} // namespace Code

namespace Code::Json {

class Value;
// Name and value.
using Member = std::pair<QString, Value>;

// Any JSON value; the members of an object keep their order. Reading is forgiving: what isn't there is null, and null
// reads as 0, false, an empty text, nothing to go through. So value["a"]["b"].Int() needs no questions before it.
class Value
{
public:
    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : _value(value) {}
    template <std::integral T>
    Value(T value) : _value(int64_t(value))
    {
    }
    Value(double value) : _value(value) {}
    Value(const QString& value);
    Value(const char* value) : Value(QString::fromUtf8(value)) {}
    static Value Array(std::vector<Value> items = {});
    static Value Object(std::vector<Member> members = {});

    bool IsNull() const { return _value.index() == 0; }
    bool IsBool() const { return std::holds_alternative<bool>(_value); }
    bool IsNumber() const { return IsInteger() || std::holds_alternative<double>(_value); }
    bool IsInteger() const { return std::holds_alternative<int64_t>(_value); }
    bool IsText() const { return std::holds_alternative<QString>(_value); }
    bool IsArray() const { return std::holds_alternative<std::vector<Value>>(_value); }
    bool IsObject() const { return std::holds_alternative<std::vector<Member>>(_value); }

    // Numbers written as text read as numbers, and the other way round.
    bool Bool(bool fallback = false) const;
    int Int(int fallback = 0) const;
    int64_t Int64(int64_t fallback = 0) const;
    double Double(double fallback = 0) const;
    QString Text(const QString& fallback = {}) const;

    int Count() const;
    bool Has(QStringView key) const { return Find(key) != nullptr; }
    // `lifetimebound`: the compiler warns when the result would outlive the value.
    const Value& operator[](QStringView key) const [[clang::lifetimebound]];
    const Value& operator[](const char* key) const [[clang::lifetimebound]] { return (*this)[QString::fromUtf8(key)]; }
    const Value& operator[](int index) const [[clang::lifetimebound]];
    const std::vector<Value>& Items() const [[clang::lifetimebound]];
    const std::vector<Member>& Members() const [[clang::lifetimebound]];

    // Writing turns null into the array or object that is needed; anything else that is neither is an error.
    Value& Set(const QString& key, Value value);
    Value& Add(Value value);
    // The member to change in place, made if it is missing: value.Edit("a").Set("b", 5).
    Value& Edit(const QString& key);
    std::vector<Value>& EditItems();
    std::vector<Member>& EditMembers();

    friend bool operator==(const Value& a, const Value& b);

private:
    const Value* Find(QStringView key) const;

    std::variant<std::monostate, bool, int64_t, double, QString, std::vector<Value>, std::vector<Member>> _value;
};

} // namespace Code::Json
