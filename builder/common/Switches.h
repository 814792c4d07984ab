#pragma once

#include "builder/common/DownloadParam.h"

namespace Code {

// What a job may leave out.
struct Switch
{
    bool DownloadParam::* IsOn;
    QString Name; // in the tool's window
};
inline const Switch ListOfSlides{&DownloadParam::IsSlides, "Список слайдов"};

// Of a chapter's bundle; nothing for one that each job makes.
const Switch* FindSwitch(const QString& bundle);

// Of a text table.
struct TextSwitch : Switch
{
    QString Missing; // how its absence is told
};
const TextSwitch& SwitchOf(const QString& table);

} // namespace Code
