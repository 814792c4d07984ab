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

} // namespace Code
