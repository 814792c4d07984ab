/*
 * Turns the server's records into promotions by a fixed table, and works out what the player can
 * do with one from its type, its story and the chapters read. IsOutOfReach builds on
 * GetPromotionActivity, so a change to the one alters the other.
 */
#include "economy/promotions/PromotionFactory.h"

#include "save/ISlotsProgress.h"
#include "story/model/ChaptersModelsStorage.h"

namespace Code {

namespace {

struct KnownOffer
{
    int id; // as the server numbers it
    const char* product;
    PromotionType type;
};
// A record whose number has no row here is dropped, so a new offer needs one. The product becomes
// the promotion's Id, by which the other classes find it.
constexpr KnownOffer Offers[] = {
    {1, "5_coffee_2000_donuts_offer", PromotionType::Santa},
    {2, "500_donuts_offer", PromotionType::Lacking},
    {3, "1200_donuts_offer", PromotionType::Fast},
    {4, "pack_1_offer", PromotionType::NewbieRepeat},
    {5, "500_donuts_postsub_offer", PromotionType::PostSubscription},
};

} // namespace

bool PromotionFactory::IsOffer(const QString& productId)
{
    return std::ranges::any_of(Offers, [&](const KnownOffer& offer) { return productId == offer.product; });
}

std::shared_ptr<Promotion> PromotionFactory::CreatePromotion(const PromotionDto& record) const
{
    const auto* offer = std::ranges::find(Offers, record.id, &KnownOffer::id);
    if (offer == std::end(Offers))
        return nullptr;
    auto promotion = std::make_shared<Promotion>();
    promotion->Id = offer->product;
    promotion->Type = offer->type;
    promotion->StoryId = record.data;
    return promotion;
}

PromotionActivity PromotionFactory::GetPromotionActivity(const Promotion& promotion) const
{
    if (promotion.Type == PromotionType::Santa)
        return PromotionActivity::RedirectToStore;
    const int storyId = promotion.StoryId.value_or(0);
    const bool isForReaders = promotion.Type == PromotionType::Fast && storyId != 0;
    // With story 12 and one chapter read, 1 < 2 gives Close; from the second chapter on it is
    // Purchase.
    if (isForReaders && _slotsService->GetNumberOfChaptersCompletedOverTime(storyId) < PURCHASE_AVAILABLE_FROM_CHAPTER)
        return PromotionActivity::Close;
    return PromotionActivity::Purchase;
}

bool PromotionFactory::IsOutOfReach(const Promotion& promotion) const
{
    // An empty catalogue says nothing about a story, so until it is read no offer counts as out of
    // reach.
    const bool isCatalogueRead = !_chapters->ChapterModelsDictionary().empty();
    if (!isCatalogueRead || GetPromotionActivity(promotion) != PromotionActivity::Close)
        return false;
    const auto& stories = _chapters->FilteredChapterModels();
    // StoryId has a value here, since Close only comes from a story other than 0. A new case of
    // Close without a story would break this.
    const auto story = stories.find(*promotion.StoryId);
    return story == stories.end() || story->second.size() < PURCHASE_AVAILABLE_FROM_CHAPTER;
}

} // namespace Code
