import QtQuick
import Platform
import Game

BaseInfoPopupWidgetBehaviour {
    id: popup
    objectName: "popup"
    anchors.fill: parent
    _bodyCanvasGroup: body
    _blackoutCanvasGroup: blackout
    _bodyTransform: box
    _buttonsRoot: buttons
    _contentRoot: texts
    _title: title
    _primaryButton: button
    _secondaryButton: button
    _currencyButton: button
    _content: text
    _smallContent: text
    _scrollContent: text
    _uidContent: text

    CanvasGroup {
        id: blackout
        anchors.fill: parent
        MouseArea { anchors.fill: parent }
        Rectangle { anchors.fill: parent; color: "#B80F070A" }
    }
    CanvasGroup {
        id: body
        anchors.fill: parent
        Rectangle {
            id: box
            anchors.centerIn: parent
            width: 888
            height: rows.height + 120
            radius: 60
            color: "#3A242B"
            Column {
                id: rows
                anchors.centerIn: parent
                width: 768
                spacing: 36
                PopupContent {
                    id: title
                    active: popup.hasTitle
                    width: parent.width
                    height: 60
                    _text: Label { parent: title; width: title.width }
                }
                Column { id: texts; width: parent.width; spacing: 24 }
                Column { id: buttons; width: parent.width; spacing: 24 }
            }
        }
    }
    Component {
        id: text
        PopupContent {
            id: content
            width: 768
            height: words.height
            _text: words
            Label { id: words; width: parent.width }
        }
    }
    Component {
        id: button
        PopupButton {
            id: row
            width: 768
            height: 132
            _button: pressed
            Button { id: pressed; anchors.fill: parent }
            Label { anchors.centerIn: parent; text: row.title }
        }
    }
}
