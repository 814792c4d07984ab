#pragma once

#include "platform/Observable.h"

#include <QString>

namespace Code {

// The player's country. The game has one region for all.
class RegionService
{
public:
    void Init() { _countryCodeProperty = QString("ru"); }
    const Observable<QString>& CountryCodeProperty() const { return _countryCodeProperty; }

private:
    Observable<QString> _countryCodeProperty;
};

} // namespace Code
