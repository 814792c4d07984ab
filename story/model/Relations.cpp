#include "story/model/Relations.h"

namespace Code {

RelationOperation RelationOperationUtils::ParseToEnum(const QString& operation)
{
    if (operation == u"add")
        return RelationOperation::Add;
    if (operation == u"sub")
        return RelationOperation::Sub;
    if (operation == u"set")
        return RelationOperation::Set;
    return RelationOperation::None;
}

bool FinishedPart::Has(int slideId) const
{
    for (size_t i = 0; i + 1 < Slides.size(); i += 2)
        if (Slides[i] <= slideId && slideId <= Slides[i + 1])
            return true;
    return false;
}

} // namespace Code
