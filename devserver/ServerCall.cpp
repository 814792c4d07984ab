#include "devserver/ServerCall.h"

namespace Code::Devserver {

namespace {

[[noreturn]] void RefuseMember(const char* name, const char* expected, const Json::Value& got)
{
    throw Refusal(
        400, QString("\"%1\" has to be %2, but it is %3").arg(name, expected, QString::fromUtf8(Json::Write(got))));
}

bool IsInt(const Json::Value& value)
{
    return value.IsInteger() && std::in_range<int>(value.Int64());
}

int ToInt(const QString& text, const QString& what)
{
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (!isNumber)
        throw Refusal(400, QString("%1 has to be a number, but it is \"%2\"").arg(what, text));
    return number;
}

} // namespace

Json::Value ReadJson(const QByteArray& text, const QString& what)
{
    try {
        return Json::Read<Json::Value>(text).value_or(nullptr);
    } catch (const JsonError& error) {
        throw Refusal(400, QString("%1 isn't JSON: %2").arg(what, error.what()));
    }
}

const Json::Value& ServerCall::Member(const char* name) const
{
    if (!_body.IsObject())
        throw Refusal(400, QString("the body has to be a JSON object with \"%1\"").arg(name));
    if (!_body.Has(QString(name)))
        throw Refusal(400, QString("\"%1\" is missing").arg(name));
    return _body[name];
}

int ServerCall::Int(const char* name) const
{
    const auto& member = Member(name);
    if (!IsInt(member))
        RefuseMember(name, "a whole number", member);
    return member.Int();
}

QString ServerCall::Text(const char* name) const
{
    const auto& member = Member(name);
    if (!member.IsText())
        RefuseMember(name, "a text", member);
    return member.Text();
}

bool ServerCall::Bool(const char* name) const
{
    const auto& member = Member(name);
    if (!member.IsBool())
        RefuseMember(name, "true or false", member);
    return member.Bool();
}

Json::Value ServerCall::ObjectInText(const char* name) const
{
    const auto object = ReadJson(Text(name).toUtf8(), QString("the text in \"%1\"").arg(name));
    if (!object.IsObject())
        RefuseMember(name, "the text of a JSON object", Member(name));
    return object;
}

std::optional<QString> ServerCall::TextOrNull(const char* name) const
{
    return Member(name).IsNull() ? std::nullopt : std::optional(Text(name));
}

std::vector<int> ServerCall::Ints(const char* name) const
{
    const auto& member = Member(name);
    if (!member.IsArray() || !std::ranges::all_of(member.Items(), IsInt))
        RefuseMember(name, "a list of whole numbers", member);
    std::vector<int> all;
    for (const auto& item : member.Items())
        all.push_back(item.Int());
    return all;
}

QString ServerCall::InPath(const char* name) const
{
    return _path.at(name);
}
int ServerCall::IntInPath(const char* name) const
{
    return ToInt(InPath(name), QString("the %1 in the address").arg(name));
}

QString ServerCall::InQuery(const char* name) const
{
    if (!_query.hasQueryItem(name))
        throw Refusal(400, QString("the address lacks \"?%1=\"").arg(name));
    return _query.queryItemValue(name, QUrl::FullyDecoded);
}
int ServerCall::IntInQuery(const char* name) const
{
    return ToInt(InQuery(name), QString("\"%1\" in the address").arg(name));
}

} // namespace Code::Devserver
