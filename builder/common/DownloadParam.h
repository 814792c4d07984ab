#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <cstdint>

namespace Code {

// What one job makes, and what it leaves as it was.
struct DownloadParam
{
    bool IsBackgrounds = true;
    bool IsIntegralChars = true;
    bool IsSlicedChars = true;
    bool IsPopUpText = true;
    bool IsReplicaText = true;
    bool IsCharName = true;
    bool IsChoices = true;
    bool IsItemsChoices = true;
    bool IsMusic = true;
    bool IsSound = true;
    bool IsSlides = true; // the lists of slides, faces and bodies

    int PreloadSlidesCount = 10;
    int SlicedCharacterDownloadSpeed = 8; // how many files are fetched at once
    bool IncludeHiddenChapters = false;

    QString StoryAbb{};
    int StoryId = 0;
    int ChapterOrder = 0;
    QString BundlesFolder{}; // "TL_1", "TL_Common"
    uint32_t FolderVersion = 0;
    QString Locale = "ru";

    bool IsCommon() const { return BundlesFolder.endsWith("_Common"); }
    bool IsRussian() const { return Locale == "ru"; }
    QString BundlePostfix() const { return BundlesFolder.toLower(); }
};
BOOST_DESCRIBE_STRUCT(DownloadParam, (),
    (IsBackgrounds, IsIntegralChars, IsSlicedChars, IsPopUpText, IsReplicaText, IsCharName, IsChoices, IsItemsChoices,
        IsMusic, IsSound, IsSlides, PreloadSlidesCount, SlicedCharacterDownloadSpeed, IncludeHiddenChapters, StoryAbb,
        StoryId, ChapterOrder, BundlesFolder, FolderVersion, Locale))

} // namespace Code
