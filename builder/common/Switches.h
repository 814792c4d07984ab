#pragma once

#include "builder/common/DownloadParam.h"

#include <vector>

namespace Code {

// A switch in the tool's window, by which a job leaves out a part of its work.
struct Switch
{
    bool DownloadParam::* IsOn;
    QString Name; // in the tool's window
};
inline const Switch ListOfSlides{&DownloadParam::IsSlides, "Список слайдов"};

// The switch for a chapter's bundle, found by the bundle's name; null for a bundle that each job makes.
const Switch* FindSwitch(const QString& bundle);

// The switch for a table of texts.
struct TextSwitch : Switch
{
    QString Missing; // how its absence is told
};
const TextSwitch& SwitchOf(const QString& table);
// The names of those that are off, and with which a chapter's job leaves texts as they were.
std::vector<QString> FindOff(const DownloadParam& param);

} // namespace Code
