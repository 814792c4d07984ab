#pragma once

#include "devserver/Backend.h"

namespace Code::Devserver {

// With an outfit come the looks it is made of.
void GiveOutfit(const Backend& server, Player& player, int id);

// What is sold for real money: currencies, days of subscription (source: as in Subscription). False when there is no
// such product.
bool GiveProduct(const Backend& server, Player& player, const QString& product, int source = 1);

void Subscribe(const Backend& server, Player& player, const QString& product, Seconds lasts);

} // namespace Code::Devserver
