/*
 * Gathers the ids of the outfits that can be bought or won from the server's sales and wheel
 * boxes, and keeps them with the open stories and chapters for SeenOutfits::Has.
 */
#include "builder/checks/SeenOutfits.h"

#include "builder/common/Required.h"

namespace Code {

std::set<int> FindOffered(const std::vector<ShopWardrobeEntityDto>& sales, const std::vector<WheelBoxDto>& boxes)
{
    std::set<int> offered;
    for (const auto& sale : sales) {
        if (!sale.IsOnSale())
            continue;
        // A pack's own id names no outfit, so its items count instead: pack 7 with items 3 and 5
        // adds 3 and 5.
        if (sale.pack_type == WardrobePackType::Pack)
            offered.insert(sale.pack_items.begin(), sale.pack_items.end());
        else
            offered.insert(sale.id);
    }
    for (const auto& box : boxes)
        for (const auto& prize : box.items)
            offered.insert(prize.id);
    return offered;
}

Task<SeenOutfits> SeenOutfits::Load(
    ContentRequests content, std::set<int> openStories, std::set<int> openChapters, std::stop_token token)
{
    const auto askingSales = IfThere(content.GetList<ShopWardrobeEntityDto>("/ShopWardrobeEntities", {}, token));
    const auto boxes = co_await IfThere(content.GetList<WheelBoxDto>("/ActualWheelBox", {}, token));
    const auto sales = co_await askingSales;
    // After a stop an answer may be lacking, which must not pass for a server that doesn't tell.
    ThrowIfStopped(token);
    SeenOutfits seen;
    seen._openStories = std::move(openStories);
    seen._openChapters = std::move(openChapters);
    // With one table alone, the outfits of the other would look unseen, so it takes both.
    if (sales && boxes)
        seen._offered = FindOffered(*sales, *boxes);
    co_return seen;
}

} // namespace Code
