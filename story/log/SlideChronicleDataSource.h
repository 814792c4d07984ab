#pragma once

#include "platform/Task.h"
#include "story/log/SlideChronicleItem.h"
#include "story/log/StoryChronicle.h"

namespace Code {

// The log's rows, for a list that shows only those in view.
class SlideChronicleDataSource : public IRecycleScrollDataSource
{
public:
    // Each is measured in a row that nobody sees. A long log takes some frames.
    Task<> Fill(std::vector<SlideChronicleEntry> entries, SlideChronicleItem& measurer, std::stop_token stop);

    int GetItemCount() const override { return int(_entries.size()); }
    QString GetItemText(int index) const override;
    std::optional<double> GetItemHeight(int index) const override { return _heights[index]; }
    void SetupItem(int index, RecycleScrollItem& item) const override;

private:
    std::vector<SlideChronicleEntry> _entries;
    std::vector<double> _heights;
    QColor _speakerColour;
};

} // namespace Code
