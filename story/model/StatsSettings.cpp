/*
 * Looks up stat icons by id and falls back to one default picture, which is drawn from an SVG
 * resource when no other is given.
 */
#include "story/model/StatsSettings.h"

#include "platform/Log.h"

#include <QPainter>
#include <QSvgRenderer>

namespace Code {

namespace {

QImage DrawGlyph(const QString& name)
{
    QImage picture(156, 156, QImage::Format_ARGB32_Premultiplied);
    // A new QImage has undefined pixels, so without this the gaps in the glyph would show garbage.
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    QSvgRenderer(":/Game/" + name + ".svg").render(&painter);
    return picture;
}

} // namespace

// With no entries set up, each id gets the glyph.
StatsSettings::StatsSettings() : StatsSettings({}, DrawGlyph("stats")) {}

StatsSettings::StatsSettings(const std::vector<StatSetting>& stats, QImage defaultIcon)
    : _defaultIcon(std::move(defaultIcon))
{
    for (const auto& stat : stats)
        if (!_icons.try_emplace(stat.Id, stat.Sprite).second)
            Log::Error(QString("StatsSettings: Stat with id %1 already created").arg(stat.Id));
}

QImage StatsSettings::GetSprite(int id) const
{
    if (const auto found = _icons.find(id); found != _icons.end())
        return found->second;
    Log::Warning(QString("StatSettings: Stat with id %1 doesnt exist").arg(id));
    return _defaultIcon;
}

} // namespace Code
