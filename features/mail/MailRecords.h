#pragma once

#include "platform/Json.h"

namespace Code {

// What the server knows of a letter.
enum class MailStatusType : quint16
{
    MAIL_NEW = 1,
    MAIL_READ = 2,
    MAIL_TAKEN = 3
};

// A letter in the player's mailbox.
struct MailUserResponseDto
{
    quint32 mailID = 0;
    MailStatusType status = MailStatusType::MAIL_NEW;
    QString date;
};
BOOST_DESCRIBE_STRUCT(MailUserResponseDto, (), (mailID, status, date))
using Mailbox = std::vector<MailUserResponseDto>;

struct LatterImage
{
    QString src; // on the content network
    friend bool operator==(const LatterImage&, const LatterImage&) = default;
};
BOOST_DESCRIBE_STRUCT(LatterImage, (), (src))

// What a letter says, in one language.
struct MessageDto
{
    static constexpr std::array Needed{"subject|body"};

    QString subject;
    QString body; // markup
    std::vector<LatterImage> images;
    friend bool operator==(const MessageDto&, const MessageDto&) = default;
};
BOOST_DESCRIBE_STRUCT(MessageDto, (), (subject, body, images))

// The translation of a letter, as far as there is one.
struct TranslatedMessageDto
{
    QString subject;
    QString body;
    std::vector<LatterImage> images;
};
BOOST_DESCRIBE_STRUCT(TranslatedMessageDto, (), (subject, body, images))

struct MailSetRequestDto
{
    std::vector<quint32> mails;
};
BOOST_DESCRIBE_STRUCT(MailSetRequestDto, (), (mails))

// What the player did with letters and the server hasn't confirmed yet.
struct MailMarks
{
    std::vector<quint32> read, deleted;
};
BOOST_DESCRIBE_STRUCT(MailMarks, (), (read, deleted))

struct LetterModel
{
    quint32 Id = 0;
    std::optional<QDateTime> Date{};
    bool HasRead = false;
    std::optional<MessageDto> Message{}; // once it has come
};

} // namespace Code
