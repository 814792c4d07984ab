#pragma once

namespace Code {

struct ChapterBonusDto;

// Finds the id that a chapter has today. The studio may have changed it since it was read, and the server gives nothing
// under the old one.
class IChapterIds
{
public:
    virtual ~IChapterIds() = default;
    virtual int FindContentId(const ChapterBonusDto& chapter) const = 0;
};

} // namespace Code
