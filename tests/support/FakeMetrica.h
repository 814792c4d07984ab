/*
 * Puts itself in as the receiver of analytics events on construction and takes itself out on
 * destruction, keeping the last event and all error identifiers for the test to read.
 */
#pragma once

#include "platform/services/IAppMetrica.h"
#include "server/AnalyticsEvent.h"

#include <QStringList>

#include <gtest/gtest.h>

namespace Code {

// Remembers what the game reports as long as it lives.
struct FakeMetrica : IAppMetrica
{
    FakeMetrica() { AnalyticsEvent::SendTo(this); }
    // Leaves no receiver rather than the former one, so two of these mustn't overlap.
    ~FakeMetrica() override { AnalyticsEvent::SendTo(nullptr); }
    void Activate(const Config& config) override { isUpdate = config.FirstActivationAsUpdate; }
    bool IsActivated() const override { return true; }
    void ReportEvent(const QString& name, const QByteArray& parameters) override
    {
        // Each event replaces the one before; trimming drops the space when there are no
        // parameters.
        last = (name + ' ' + parameters).trimmed();
    }
    void ReportError(const QString& identifier, const QString& message) override
    {
        errors << identifier;
        EXPECT_FALSE(message.isEmpty()) << "how it came to that";
    }
    void ReportAdRevenue(const AdRevenue&) override {}
    void RequestStartupParams(std::function<void(const StartupParams&)>) override {}
    QString last;
    QStringList errors;
    bool isUpdate = false;
};

} // namespace Code
