/*
 * Builds the rows of the log and measures them ahead of time. Fill has to finish before heights
 * are asked for, since it adds them row by row. It sets up the measuring row with the same
 * SetupItem that the list uses, so both get the same content.
 */
#include "story/log/SlideChronicleDataSource.h"

#include "platform/FrameLoop.h"
#include "platform/Layout.h"

namespace Code {

void SlideChronicleItem::SetOptions(const QStringList& options, int taken)
{
    // A row set up again with the same options announces no change.
    if (_options == options && _taken == taken)
        return;
    _options = options;
    _taken = taken;
    emit optionsChanged();
}

Task<> SlideChronicleDataSource::Fill(
    std::vector<SlideChronicleEntry> entries, SlideChronicleItem& measurer, std::stop_token stop)
{
    constexpr int rowsInAFrame = 20;
    _entries = std::move(entries);
    _heights.clear();
    _speakerColour = measurer.SpeakerColour();
    for (int i = 0; i < GetItemCount(); ++i) {
        // The pauses come before rows 19, 39 and so on, counted from 0, so a log of 19 rows needs
        // none.
        if (i % rowsInAFrame == rowsInAFrame - 1)
            co_await NextFrame(stop);
        SetupItem(i, measurer);
        LayoutNow(measurer);
        _heights.push_back(measurer.implicitHeight());
    }
}

QString SlideChronicleDataSource::GetItemText(int index) const
{
    const auto& [slideId, speaker, phrase, options, taken] = _entries[index];
    if (speaker.isEmpty() || speaker == "...")
        return phrase;
    const auto header = QString("<b><color=%1>%2</color></b>").arg(_speakerColour.name(), speaker);
    return phrase.isEmpty() ? header : header + ": " + phrase;
}

void SlideChronicleDataSource::SetupItem(int index, RecycleScrollItem& item) const
{
    item.SetText(GetItemText(index));
    // The cast isn't checked, so the list must be made of SlideChronicleItem rows.
    static_cast<SlideChronicleItem&>(item).SetOptions(_entries[index].options, _entries[index].taken);
}

} // namespace Code
