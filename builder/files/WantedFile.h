#pragma once

#include <QString>

namespace Code {

enum class FileKind
{
    Picture,
    Sound,
    Animation // a folder of files
};

inline QString EndingOf(FileKind kind)
{
    return kind == FileKind::Picture ? ".png" : kind == FileKind::Sound ? ".mp3" : "";
}

// A picture, sound or animation of the content, and where it shall lie.
struct WantedFile
{
    QString Source{};
    FileKind Kind = FileKind::Picture;
    QString Folder{};
    QString Name{};
    int MaxSize = 0; // a larger picture is made smaller

    bool operator==(const WantedFile&) const = default;
};

} // namespace Code
