#pragma once

#include <QString>

namespace Code {

// A full device takes no new preferences, and by the old ones the next start would log in a player who has left. But it
// still lets files be renamed. So there is an empty file whose name tells which login counts.
class LoginMark
{
public:
    // Any login where only an older version of the game has been, which left no mark.
    bool Allows(const QString& login) const;
    void Set(const QString& login) const;
};

} // namespace Code
