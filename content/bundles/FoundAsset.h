#pragma once

#include "platform/Bundle.h"
#include "story/model/Models.h"

namespace Code {

// An asset and the bundle that it lies in, which stays open as long as somebody holds it.
struct FoundAsset
{
    Shared<Bundle> In{};
    QString Address{};

    explicit operator bool() const { return In != nullptr; }
    QByteArray Read() const { return In->Read(Address); }
    FileBytes Open() const { return In->Open(Address, AssetKind::Any); }
    QString Key() const { return In->KeyOf(Address); }
};

} // namespace Code
