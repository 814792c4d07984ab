#include "devserver/Backend.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

enum Status
{
    New = 1,
    Read = 2,
    Taken = 3
};

Json::Value GetMail(ServerCall& call)
{
    auto all = Json::Value::Array();
    for (const auto& letter : call.player.mail)
        all.Add(Json::Value::Object({{"mailID", letter.id}, {"status", letter.status}, {"date", letter.date}}));
    return all;
}

Json::Value Mark(ServerCall& call, Status status)
{
    const auto ids = call.Ints("mails");
    for (auto& letter : call.player.mail)
        if (Contains(ids, letter.id))
            letter.status = std::max(letter.status, int(status));
    return nullptr;
}

Json::Value DeleteMail(ServerCall& call)
{
    const auto ids = call.Ints("mails");
    std::erase_if(call.player.mail, [&](const Letter& letter) { return Contains(ids, letter.id); });
    return nullptr;
}

Json::Value UsePromoCode(ServerCall& call)
{
    const auto text = call.Text("code");
    const auto code = call.server.promoCodes.find(text.toUpper());
    if (code == call.server.promoCodes.end())
        throw Refusal(400, "PROMO_NOT_FOUND");
    if (!code->second.refusal.isEmpty())
        throw Refusal(400, code->second.refusal);
    if (std::ranges::count(call.player.usedCodes, code->first))
        throw Refusal(400, "PROMO_ALREADY_USED");
    call.player.usedCodes.push_back(code->first);
    call.player.balance += code->second.gift;
    return ToJson(code->second.gift);
}

Json::Value SaveReview(ServerCall& call)
{
    if (const int type = call.Int("data_type"); type != 1)
        throw Refusal(400, QString("\"data_type\" can't be %1").arg(type));
    call.player.review = call.Text("data");
    return nullptr;
}

constexpr Route MailList[] = {
    {"GET", "user/mail/get", GetMail},
    {"POST", "user/mail/set_read", [](ServerCall& call) { return Mark(call, Read); }},
    {"POST", "user/mail/set_taken", [](ServerCall& call) { return Mark(call, Taken); }},
    {"POST", "user/mail/delete", DeleteMail},
    {"POST", "user/promo/use", UsePromoCode},
    {"POST", "user/save_data", SaveReview},
};

} // namespace

constinit const std::span<const Route> MailRoutes = MailList;

} // namespace Code::Devserver
