#pragma once

#include "platform/Event.h"

#include <QString>

#include <boost/describe.hpp>

namespace Code {

// An advertisement that was seen, as the networks account for it.
struct AdImpression
{
    double revenue = 0; // in US dollars
    QString network;
    QString creativeIdentifier;
    QString priceAccuracy;
};
BOOST_DESCRIBE_STRUCT(AdImpression, (), (revenue, network, creativeIdentifier, priceAccuracy))

// The SDK that gets advertisements from several networks, as far as the game uses it. The next one of each kind is
// loaded by itself.
class IAdMediation
{
public:
    class Ad
    {
    public:
        virtual ~Ad() = default;
        virtual bool IsReady() const = 0;
        virtual void Present() = 0;

        Event<const AdImpression&> Impression;
        Event<const QString&> FailedToShow; // why
        Event<> RewardEarned;               // of rewarded ones only, before they close
        Event<> Closed;
    };

    virtual ~IAdMediation() = default;
    // Ends in one of the two events, maybe much later.
    virtual void Start() = 0;
    Event<> Initialized;
    Event<const QString&> InitializationFailed; // why

    virtual Ad& Interstitial() = 0;
    virtual Ad& Rewarded() = 0;
};

} // namespace Code
