#pragma once

#include "devserver/Backend.h"

namespace Code::Devserver {

// Offers come as the player gives reason for them, each at most once a day: when they begin a story, can't pay for
// something, have let the newcomer's pack pass a day ago, or have no subscription any more.
void OfferForStory(const Backend& server, Player& player, int story);
void OfferForLack(const Backend& server, Player& player);
void OfferWhatIsDue(const Backend& server, Player& player);

// In place of an older one of the same kind.
void MakeOffer(Player& player, const Offer& offer);
// It ends when its product is bought.
void EndOfferOf(Player& player, const QString& product);

} // namespace Code::Devserver
