#include "save/SaveLoad.h"

#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "save/SaveError.h"

namespace Code {

namespace {

constexpr Seconds DELAY_AFTER_SAVING = 2.5s;

}

void LocalSaveLoad::SaveData(const LocalOptions& options)
{
    if (options.PrefsKey.isEmpty() || options.DataObject.isNull())
        return;
    _preferences->SetString(options.PrefsKey, options.DataObject);
    _preferences->Save();
}

QString LocalSaveLoad::LoadData(const LocalOptions& options)
{
    return _preferences->GetString(options.PrefsKey, "");
}

Task<QByteArray> RemoteSaveLoad::LoadDataAsync(RemoteOptions options)
{
    return ConfirmedAnswer(*_requestService, options.Request == RequestType::Get
                                                 ? RequestData::Get(options.URL)
                                                 : RequestData::Post(options.URL, options.DataObject));
}

Task<> RemoteSaveLoad::SaveDataAsync(RemoteOptions options)
{
    co_await LoadDataAsync(std::move(options));
}

Task<> RemoteSaveLoad::PauseAfterSaving()
{
    return Delay(DELAY_AFTER_SAVING);
}

} // namespace Code
