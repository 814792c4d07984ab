#include "devserver/Faults.h"

namespace Code::Devserver {

namespace {

// Changes everything in it that holds nothing else.
Json::Value Spoil(const Json::Value& json, Json::Value (*change)(const Json::Value&))
{
    if (json.IsObject()) {
        auto members = json.Members();
        for (auto& [key, value] : members)
            value = Spoil(value, change);
        return Json::Value::Object(std::move(members));
    }
    if (json.IsArray()) {
        auto items = json.Items();
        for (auto& item : items)
            item = Spoil(item, change);
        return Json::Value::Array(std::move(items));
    }
    return change(json);
}

QByteArray Spoil(const QByteArray& answer, Json::Value (*change)(const Json::Value&))
{
    try {
        return Json::Write(Spoil(Json::Read<Json::Value>(answer).value_or(nullptr), change));
    } catch (const JsonError&) {
        return "\"other\""; // it was a picture
    }
}

// A text becomes a list, a number or a truth a text that is none.
Json::Value WithOtherType(const Json::Value& one)
{
    return one.IsText() ? Json::Value::Array({"other"}) : Json::Value("other");
}

Json::Value WithoutTruth(const Json::Value& one)
{
    return one.IsBool() ? Json::Value(nullptr) : one;
}

QByteArray HalfOf(const QByteArray& answer)
{
    return answer.first(answer.size() / 2);
}

constexpr auto ForeignPage = "<!DOCTYPE html>\n<html><body><h1>Welcome! Please accept our terms.</h1></body></html>\n";

constexpr bool Undone = false, Done = true;

constexpr FaultKind Kinds[] = {
    // The given status.
    {"status", Undone, [](auto& at) { at.Hear("a fault was asked for", "text/plain", at.fault.status); }},
    // No answer, the connection stays open.
    {"silence", Undone, [](auto& at) { at.writer.Withhold(at.socket); }},
    // The page with which a provider or a hotel answers in the server's place.
    {"page", Undone, [](auto& at) { at.Hear(ForeignPage, "text/html"); }},
    // The way to such a page.
    {"hotel", Undone, [](auto& at) { at.Hear("", "text/html", 302, {{"Location", "/"}}); }},
    // The server has moved, and nothing is done here. The new address is the old one: there the next answer counts.
    {"moved", Undone, [](auto& at) { at.Hear("", "text/html", 308, {{"Location", "#"}}); }},

    // The right answer, its body spread over `lasts`.
    {"slow", Done, [](auto& at) { Forget(at.writer.WriteSlowly(&at.socket, at.right, at.fault.lasts)); }},
    // The right answer, whole, after `lasts`.
    {"late", Done, [](auto& at) { Forget(at.writer.WriteLate(&at.socket, at.right, at.fault.lasts)); }},
    // Half of the right answer, then the connection closes.
    {"half", Done,
        [](auto& at) {
            at.writer.WriteBeginning(at.socket, at.right, HalfOf(at.right.body));
            at.socket.disconnectFromHost();
        }},
    // The connection closes without a word; what was only read is asked for again, up to four times.
    {"hangup", Done, [](auto& at) { at.socket.disconnectFromHost(); }},

    // A header without end, and a body whose first chunk has a name without end.
    {"header", Undone, [](auto& at) { at.writer.WriteWithoutEnd(at.socket, "HTTP/1.1 200 OK\r\nX: "); }},
    {"chunk", Undone,
        [](auto& at) {
            at.writer.WriteWithoutEnd(at.socket, "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n");
        }},

    // Good answers that say something else.
    {"badjson", Done, [](auto& at) { at.Hear("{\"broken\": [1, "); }}, {"{}", Done, [](auto& at) { at.Hear("{}"); }},
    {"[]", Done, [](auto& at) { at.Hear("[]"); }}, {"null", Done, [](auto& at) { at.Hear("null"); }},
    {"nothing", Done, [](auto& at) { at.Hear(""); }},
    {"unmarked", Done, [](auto& at) { at.Hear(at.right.body, at.right.type, at.right.status); }}, // no ETag
    {"cut", Done, [](auto& at) { at.Hear(HalfOf(at.right.body), at.right.type, at.right.status); }},
    {"types", Done, [](auto& at) { at.Hear(Spoil(at.right.body, WithOtherType)); }},
    {"untold", Done, [](auto& at) { at.Hear(Spoil(at.right.body, WithoutTruth)); }}, // null for each yes or no
};

} // namespace

constinit const std::span<const FaultKind> FaultKinds = Kinds;

const FaultKind& FindFault(const QString& name)
{
    const auto kind = std::ranges::find(FaultKinds, name, &FaultKind::name);
    if (kind == FaultKinds.end())
        throw Refusal(400, "there is no fault \"" + name + "\"");
    return *kind;
}

} // namespace Code::Devserver
