#pragma once

namespace Code {

struct ChapterBonusDto;

// The studio may give a chapter a new id after it was read, and the server gives nothing under the old one.
class IChapterIds
{
public:
    virtual ~IChapterIds() = default;
    virtual int FindContentId(const ChapterBonusDto& chapter) const = 0;
};

} // namespace Code
