#pragma once

#include <QString>

namespace Code {

enum class FileKind
{
    Picture,
    PngPicture, // for an older game
    Sound,
    Animation // a folder of files
};

inline QString EndingOf(FileKind kind)
{
    switch (kind) {
    case FileKind::Picture:
    case FileKind::PngPicture: return ".png";
    case FileKind::Sound: return ".mp3";
    case FileKind::Animation: break;
    }
    return {};
}

// A picture, sound or animation of the content, and where it shall lie.
struct WantedFile
{
    QString Source{};
    FileKind Kind = FileKind::Picture;
    QString Folder{};
    QString Name{};
    int MaxSize = 0;      // a larger picture is made smaller
    QString Whose{};      // where the content names it, so that the writer finds it when it is missing
    bool IsSpare = false; // only what players don't see yet needs it

    QString Path() const { return Source.mid(Source.startsWith('/')); } // relative to the server's folder "media"

    bool operator==(const WantedFile&) const = default;
};

// Follows the name of a missing file that is spare.
inline const QString OnlyHiddenNeedIt = ": нужно только скрытым сериям, пока без этого";

} // namespace Code
