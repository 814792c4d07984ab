/*
 * Answers in place of the analytics service: each report becomes one record with the call's name
 * and a JSON object, and the startup parameters come back within the call itself. Activating sets
 * a flag, but reports are written with or without it.
 */
#include "platform/services/RecordedAppMetrica.h"

#include "platform/Json.h"

#include <QCryptographicHash>
#include <QSysInfo>

namespace Code {

using Json::Value;

void RecordedAppMetrica::Activate(const Config& config)
{
    _isActivated = true;
    _record.Write("Activate",
        Value::Object({{"sessionTimeout", config.SessionTimeout}, {"isUpdate", config.FirstActivationAsUpdate}}));
}

void RecordedAppMetrica::ReportEvent(const QString& name, const QByteArray& parameters)
{
    _record.Write("Event", Value::Object({{"name", name}, {"parameters", QString::fromUtf8(parameters)}}));
}

void RecordedAppMetrica::ReportError(const QString& identifier, const QString& message)
{
    _record.Write("Error", Value::Object({{"identifier", identifier}, {"message", message}}));
}

void RecordedAppMetrica::ReportAdRevenue(const AdRevenue& revenue)
{
    // The record takes a tree of values, so the text is read back into one.
    _record.Write("AdRevenue", *Json::Read<Value>(Json::Write(revenue)));
}

void RecordedAppMetrica::RequestStartupParams(std::function<void(const StartupParams&)> callback)
{
    const auto device = "metrica " + QSysInfo::machineUniqueId() + QSysInfo::machineHostName().toUtf8();
    callback({QCryptographicHash::hash(device, QCryptographicHash::Sha256).toHex().left(32), {}});
}

} // namespace Code
