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

struct LatterImage
{
    QString src; // on the content network
};
BOOST_DESCRIBE_STRUCT(LatterImage, (), (src))

// What a letter says, in one language.
struct MessageDto
{
    static constexpr std::array Needed{"subject|body"};

    std::optional<quint32> id;
    QString subject;
    QString body; // markup
    std::vector<LatterImage> images;
};
BOOST_DESCRIBE_STRUCT(MessageDto, (), (id, subject, body, images))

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
    QString Title;
    QString Text; // markup
    std::optional<QDateTime> Date;
    bool HasRead = false;
    QString Picture; // on the content network; empty: none
    QString Locale;  // the language of title and text
};

} // namespace Code
