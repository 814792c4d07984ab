#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <optional>
#include <vector>

// What is sent to the payment provider, and what it answers.
namespace Code::Yookassa {

struct Amount
{
    float value = 0; // roubles
    QString currency;
};
BOOST_DESCRIBE_STRUCT(Amount, (), (value, currency))

struct Confirmation
{
    QString type;
    QString return_url;
    QString confirmation_url; // where the buyer pays
};
BOOST_DESCRIBE_STRUCT(Confirmation, (), (type, return_url, confirmation_url))

struct Customer
{
    QString full_name;
    QString email;
};
BOOST_DESCRIBE_STRUCT(Customer, (), (full_name, email))

struct Items
{
    QString description;
    float quantity = 1;
    Yookassa::Amount amount;
    int vat_code = 1;
    QString payment_mode = "full_payment";
    QString payment_subject = "commodity";
};
BOOST_DESCRIBE_STRUCT(Items, (), (description, quantity, amount, vat_code, payment_mode, payment_subject))

struct Receipt
{
    Yookassa::Customer customer;
    std::vector<Items> items;
};
BOOST_DESCRIBE_STRUCT(Receipt, (), (customer, items))

struct Payment
{
    Yookassa::Amount amount;
    bool capture = true; // at once
    Yookassa::Confirmation confirmation;
    Yookassa::Receipt receipt;
    QString description;
};
BOOST_DESCRIBE_STRUCT(Payment, (), (amount, capture, confirmation, receipt, description))

struct Recipient
{
    QString account_id, gateway_id;
};
BOOST_DESCRIBE_STRUCT(Recipient, (), (account_id, gateway_id))

struct PaymentDto
{
    QString id;
    QString status; // empty in what isn't a payment
    std::optional<Yookassa::Amount> amount;
    QString description;
    std::optional<Yookassa::Recipient> recipient;
    QString created_at;
    std::optional<Yookassa::Confirmation> confirmation;
    std::optional<bool> test, paid, refundable;
};
BOOST_DESCRIBE_STRUCT(
    PaymentDto, (), (id, status, amount, description, recipient, created_at, confirmation, test, paid, refundable))

} // namespace Code::Yookassa
