#include "platform/JsonReview.h"

#include "platform/JsonValue.h"

#include <QStringDecoder>

#include <charconv>
#include <cstring>

namespace Code {

namespace {

thread_local JsonReview* reviewing = nullptr;

} // namespace

JsonReview::JsonReview() : _outer(std::exchange(reviewing, this)) {}

JsonReview::~JsonReview()
{
    reviewing = _outer;
}

JsonReview* JsonReview::Current()
{
    return reviewing;
}

void JsonReview::Enter(const std::string& place)
{
    _way.push_back(place);
}

void JsonReview::Leave()
{
    _way.pop_back();
}

std::string JsonReview::Way() const
{
    std::string way;
    for (const auto& place : _way)
        way += (way.empty() || place[0] == '[' ? "" : ".") + place;
    return way;
}

void JsonReview::Add(const JsonError& error)
{
    const auto within = error.Place().empty() ? "" : '.' + error.Place();
    Misfits.push_back({Way() + within, error.std::runtime_error::what()});
}

void JsonReview::AddKey(std::string_view key, std::string_view meant)
{
    const auto way = Way();
    Misspellings.push_back({way + (way.empty() ? "" : ".") + std::string(key), std::string(meant)});
}

} // namespace Code

namespace Code::Json {

namespace {

// The rest of the text, behind its first value and the comma or colon after that.
std::string_view SkipValue(std::string_view text)
{
    const auto value = FirstValue(text);
    text.remove_prefix(size_t(value.data() + value.size() - text.data()));
    const auto next = text.find_first_not_of(Blanks);
    text.remove_prefix(std::min(next, text.size()));
    if (!text.empty() && strchr(",:", text[0]))
        text.remove_prefix(1);
    return text;
}

} // namespace

std::optional<QByteArray> Unmark(QByteArrayView text)
{
    const auto encoding = QStringConverter::encodingForData(text);
    if (!encoding)
        return std::nullopt;
    return QString(QStringDecoder(*encoding)(text)).toUtf8();
}

std::string_view FirstValue(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    if (text.empty())
        return text;
    if (!strchr("{[\"", text[0]))
        return text.substr(0, text.find_first_of(" \t\r\n,]}"));
    int depth = 0;
    bool isInText = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (isInText && c == '\\')
            ++i;
        else if (c == '"')
            isInText = !isInText;
        else if (!isInText)
            depth += (c == '{' || c == '[') - (c == '}' || c == ']');
        if (depth == 0 && !isInText)
            return text.substr(0, i + 1);
    }
    return text;
}

std::string_view FindValue(std::string_view text, std::string_view place)
{
    auto value = FirstValue(text);
    while (!place.empty() && value.size() > 2) {
        const bool isIndex = place[0] == '[';
        const auto end = isIndex ? place.find(']') : place.find_first_of(".[");
        const auto step = place.substr(isIndex, end - isIndex);
        place.remove_prefix(std::min(place.size(), end == std::string_view::npos ? place.size() : end + isIndex));
        if (place.starts_with('.'))
            place.remove_prefix(1);
        auto rest = value.substr(1, value.size() - 2);
        if (isIndex) {
            size_t index = 0;
            std::from_chars(step.data(), step.data() + step.size(), index);
            for (; index > 0; --index)
                rest = SkipValue(rest);
        } else {
            while (!FirstValue(rest).empty() && FirstValue(rest) != '"' + std::string(step) + '"')
                rest = SkipValue(SkipValue(rest));
            rest = FirstValue(rest).empty() ? rest : SkipValue(rest);
        }
        value = FirstValue(rest);
    }
    return place.empty() ? value : std::string_view();
}

} // namespace Code::Json
