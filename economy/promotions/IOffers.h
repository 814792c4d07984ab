#pragma once

#include <QString>

namespace Code {

// Products that are sold only as long as the server offers them to the player.
class IOffers
{
public:
    virtual ~IOffers() = default;
    virtual bool IsOffer(const QString& productId) const = 0;
    // The server has said so: without an answer none is over.
    virtual bool IsOver(const QString& productId) const = 0;
};

} // namespace Code
