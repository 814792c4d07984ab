#pragma once

#include "platform/services/IAppMetrica.h"
#include "platform/services/ServiceRecord.h"

namespace Code {

// Stands in for the analytics service where there is none: answers at once and writes everything to metrica.jsonl.
class RecordedAppMetrica : public IAppMetrica
{
public:
    explicit RecordedAppMetrica(const QString& folder = {}) : _record("metrica", folder) {}

    void Activate(const Config& config) override;
    bool IsActivated() const override { return _isActivated; }
    void ReportEvent(const QString& name, const QByteArray& parameters) override;
    void ReportError(const QString& identifier, const QString& message) override;
    void ReportAdRevenue(const AdRevenue& revenue) override;
    void RequestStartupParams(std::function<void(const StartupParams&)> callback) override;

private:
    ServiceRecord _record;
    bool _isActivated = false;
};

} // namespace Code
