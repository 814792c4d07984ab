#pragma once

#include "platform/Container.h"
#include "platform/Preferences.h"
#include "save/SaveError.h"

namespace Code {

class SaveNotices;

// JSON that the device keeps. A large one can be made on a worker when it is written, if nobody changes any more what
// it is made of.
class DeviceText
{
public:
    DeviceText(QByteArray text = {}) : _text(std::move(text)) {}
    DeviceText(const char* text) : _text(text) {}
    static DeviceText MadeByWorker(std::function<QByteArray()> make);

    bool IsMissing() const { return _text.isNull() && !_unmade.valid(); }
    void WriteTo(Preferences& file, const QString& key, Preferences::Kind kind) const;

private:
    QByteArray _text;
    std::shared_future<QString> _unmade;
};

struct LocalOptions
{
    QString PrefsKey;
    DeviceText DataObject{}; // to be saved
    Preferences::Kind Kind = Preferences::Kind::Players;
};

// What the device keeps of the player who is logged in.
class ILocalSaveLoad
{
public:
    virtual ~ILocalSaveLoad() = default;
    // Written at once. Does nothing without a key or data.
    virtual void SaveData(const LocalOptions& options) = 0;
    // For what changes often: `data` is called when it is written, with the next SaveData or after five seconds.
    virtual void KeepData(const QString& key, std::function<DeviceText()> data) = 0;
    virtual void DeleteData(const QString& key) = 0;
    virtual void DeleteAll() = 0;
    virtual QString LoadData(const LocalOptions& options) = 0;
    // The device had no room for what was written last.
    virtual bool HasLost() const = 0;
};

// A file for each player. All of it is written together, so that its parts always fit.
class LocalSaveLoad : public ILocalSaveLoad, public IDisposable
{
public:
    void Construct(AppLife& life, const Preferences* settings = nullptr, SaveNotices* notices = nullptr);
    void Dispose() override { _life.request_stop(); }

    // Whose data this is from now on. That of nobody is remembered for this run only.
    void Open(const QString& userId);

    void SaveData(const LocalOptions& options) override;
    void KeepData(const QString& key, std::function<DeviceText()> data) override;
    void DeleteData(const QString& key) override;
    void DeleteAll() override;
    QString LoadData(const LocalOptions& options) override;
    bool HasLost() const override { return _file->HasLost(); }

private:
    Task<> WriteLater();
    void Write();

    AppLife* _appLife = nullptr;
    SaveNotices* _notices = nullptr;
    Subscriptions _subscriptions;
    std::stop_source _life;
    std::optional<Preferences> _file{QString()};
    std::map<QString, std::function<DeviceText()>> _kept;
    bool _isWriteDue = false, _isSomebodys = false;
};

} // namespace Code
