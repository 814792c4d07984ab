/*
 * Writes a slot's save to text for the device and reads it back. The save first becomes a JSON
 * tree, because dropping null members and renaming happen there, at every depth.
 */
#include "save/slots/StoryModelCopy.h"

namespace Code {

namespace {

// Lowers the leading capitals but spares the one that begins the next word: "SlotIndex" becomes
// "slotIndex", "URLPath" becomes "urlPath", and "ID" becomes "id".
QString ToCamelCase(QString name)
{
    for (int i = 0; i < name.size() && name[i].isUpper(); ++i) {
        if (i > 0 && i + 1 < name.size() && name[i + 1].isLower())
            break;
        name[i] = name[i].toLower();
    }
    return name;
}

// The keys of maps are ids, also those whose value is null.
bool IsKeyOfMap(const QString& name)
{
    return !name.isEmpty() && (name[0].isDigit() || name[0] == '-');
}

void ToCacheForm(Json::Value& value)
{
    if (value.IsArray())
        std::ranges::for_each(value.EditItems(), ToCacheForm);
    if (!value.IsObject())
        return;
    // Nulls under ids such as "12" or "-1" stay, since there the key itself is information.
    std::erase_if(
        value.EditMembers(), [](const auto& member) { return member.second.IsNull() && !IsKeyOfMap(member.first); });
    for (auto& [name, member] : value.EditMembers()) {
        name = ToCamelCase(name);
        ToCacheForm(member);
    }
}

} // namespace

QByteArray StoryModelCopy::ToText() const
{
    auto value = *Json::Read<Json::Value>(Json::Write(*this));
    ToCacheForm(value);
    return Json::Write(value);
}

std::optional<StoryModelCopy> StoryModelCopy::FromText(QByteArrayView text)
{
    auto save = Json::Read<StoryModelCopy>(text);
    return save && save->SlotIndex >= 1 ? save : std::nullopt;
}

} // namespace Code
