/*
 * Turns the records of BundlesDebugService into a list for QML, newest first. Changes in the
 * service reach the view through bundlesChanged, on which it reads the whole list again; the panel
 * keeps no copy of its own.
 */
#include "content/bundles/BundlesStatusPanel.h"

#include <QClipboard>
#include <QGuiApplication>

namespace Code {

namespace {

template <class T>
QString Figure(const std::optional<T>& value)
{
    // Figures that the record doesn't have yet, such as the speed of a running download, are shown
    // as UND.
    return value ? QString::number(*value) : "UND";
}

QString DetailsOf(const BundleDownloadInfo& info)
{
    return QStringList{"Version: " + Figure(info.Version),
        QString("Is was cached: ") + (info.IsWasCached ? "True" : "False"),
        "File size: " + Figure(info.DownloadedMb) + " Mb", "Downloaded time: " + Figure(info.DownloadedTime) + " Sec",
        "Downloaded speed: " + Figure(info.DownloadedSpeed) + " Mbit/s", "Response code: " + Figure(info.ResponseCode),
        QString("Error message: ") + (info.ErrorMessage.isEmpty() ? "no" : "present")}
        .join('\n');
}

} // namespace

void BundlesStatusPanel::Awake()
{
    // Hidden until OnOpenPanel shows it.
    _canvasGroup->SetShown(false);
    _subscriptions += _closeButton->Clicked.Subscribe([this] { _canvasGroup->SetShown(false); });
    _subscriptions += _bundlesDebugService->NewItemAddedEvent.Subscribe([this](const auto&) { emit bundlesChanged(); });
    _subscriptions += _bundlesDebugService->ItemUpdatedEvent.Subscribe([this](const auto&) { emit bundlesChanged(); });
    _subscriptions += _bundlesDebugService->RemovedItemEvent.Subscribe([this](const auto&) { emit bundlesChanged(); });
}

const BundleDownloadInfo& BundlesStatusPanel::At(int index) const
{
    const auto& all = _bundlesDebugService->DownloadBundlesDictionary();
    // Counted from the end: of three records, index 0 is the one at position 2. The index must be
    // below their number.
    return all.values_container()[all.size() - 1 - index].second;
}

QVariantList BundlesStatusPanel::Bundles() const
{
    QVariantList bundles;
    // Before Construct there is no service, and the list is empty.
    if (_bundlesDebugService)
        for (int i = 0; i < int(_bundlesDebugService->DownloadBundlesDictionary().size()); ++i)
            bundles += QVariantMap{{"name", At(i).Name}, {"status", boost::describe::enum_to_string(At(i).Status, "")},
                {"details", DetailsOf(At(i))}};
    return bundles;
}

void BundlesStatusPanel::copy(int index) const
{
    // The JSON has the error message itself, where the details only say that one is present.
    QGuiApplication::clipboard()->setText(Json::Write(At(index)));
}

} // namespace Code
