#pragma once

#include "devserver/Backend.h"

namespace Code::Devserver {

// What people see in a browser: logins by other accounts, the web shop, payments.
std::optional<Answer> AnswerPage(Backend& server, const HttpCall& call);

} // namespace Code::Devserver
