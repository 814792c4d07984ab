#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <optional>

namespace Code {

BOOST_DEFINE_FIXED_ENUM_CLASS(VerificationResult, int,
    Success,               // the server has credited the order
    Error,                 // the receipt can't be read, or the server won't have it
    ErrorNoResponse,       // no answer, or only a gateway's
    EmptyPayloadError,     // the receipt's payload is empty
    FailedToParseResponse, // an answer, but no balance
    IncorrectSKUError,     // the server doesn't sell this
    NotValidatedError,     // the store told the server that nothing was paid
    RepeatPurchaseError)   // credited before

// The server may have credited the order or not: it has to be asked again.
inline bool IsUnclear(VerificationResult result)
{
    return result == VerificationResult::ErrorNoResponse || result == VerificationResult::FailedToParseResponse;
}
inline bool IsCredited(VerificationResult result)
{
    return result == VerificationResult::Success || result == VerificationResult::RepeatPurchaseError;
}

// The receipt as the phone's store gives it.
struct ReceiptData
{
    std::optional<QString> Payload;
    QString Store;
    QString TransactionID;
};
BOOST_DESCRIBE_STRUCT(ReceiptData, (), (Payload, Store, TransactionID))

struct PurchaseVerificationData
{
    QString Payload; // in Base64
    QString Store;
    QString IapVersion;
    std::optional<QString> TransactionID;
};
BOOST_DESCRIBE_STRUCT(PurchaseVerificationData, (), (Payload, Store, IapVersion, TransactionID))

} // namespace Code
