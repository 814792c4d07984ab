/*
 * Builds a skeleton from an atlas, its pictures and a JSON file. Create reads the atlas first,
 * since it names the pages worth decoding, and one PagesRoom is shared by all of them. A page that
 * can't be decoded becomes a null image and the rest goes on.
 */
#include "story/stage/animated/SkeletonDataCreator.h"

#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/Log.h"
#include "platform/skeleton/SkeletonReader.h"

#include <QFileInfo>

namespace Code {

namespace {

void Tell(const QString& what)
{
    Log::Error(what);
}

QImage LoadTexture(const QString& path, PagesRoom& room)
{
    if (!QFileInfo::exists(path)) {
        Tell("File not found: " + path);
        return {};
    }
    try {
        const auto bytes = ReadFile(path);
        return DecodeImage(bytes, room.For(bytes), ContentBudget::Animations);
    } catch (const ImageError& error) {
        // Only an ImageError costs just this page. Other exceptions reach Create, which then gives
        // up the whole skeleton.
        Tell(QString("Failed to load texture %1: %2").arg(path, error.what()));
        return {};
    }
}

} // namespace

std::shared_ptr<const SkeletonData> SkeletonDataCreator::Create(const SpineData& spineData)
{
    try {
        const auto atlas = ReadFile(spineData.Atlas);
        const auto named = PagesOf(atlas);
        PagesRoom room;
        std::map<QString, QImage> pages;
        // Pages are matched by bare file name, whatever their folder; pictures that the atlas
        // doesn't name aren't decoded.
        for (const auto& path : spineData.Images)
            if (const auto name = QFileInfo(path).fileName(); named.contains(name))
                pages.emplace(name, LoadTexture(path, room));
        return ReadSkeleton(ReadFile(spineData.Json), atlas, pages);
    } catch (const std::exception& error) {
        Tell(QString("%1: %2").arg(spineData.Json, error.what()));
        return nullptr;
    }
}

} // namespace Code
