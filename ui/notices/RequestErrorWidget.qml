import QtQuick
import Game

RequestErrorWidgetBehaviour {
    id: widget
    anchors.fill: parent
    _button: copy
    _supportButton: support
    _popupContainer: toasts

    Notice {
        failed: true
        title: Localisation.text("RequestErrorWidget.Header")
        text: Localisation.text("RequestErrorWidget.Description")
        onClosed: widget.Close()
        buttons: [
            GameButton {
                id: support
                objectName: "support"
                width: parent.width
                kind: "lamp"
                text: Localisation.text("CustomLogs.ReportWidget.Support")
            },
            GameButton {
                id: copy
                objectName: "copy"
                width: parent.width
                icon: "copy"
                text: Localisation.text("CopyUID")
            }
        ]
    }

    Item {
        id: toasts
        anchors.fill: parent
    }
}
