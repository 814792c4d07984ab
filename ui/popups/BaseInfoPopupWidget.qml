import QtQuick
import Platform
import Game

BaseInfoPopupWidgetBehaviour {
    id: popup

    readonly property real column: 768

    objectName: "popup"
    anchors.fill: parent
    _bodyCanvasGroup: body
    _blackoutCanvasGroup: blackout
    _bodyTransform: box
    _buttonsRoot: buttons
    _contentRoot: texts
    _title: title
    _primaryButton: primaryButton
    _secondaryButton: secondaryButton
    _currencyButton: currencyButton
    _content: content
    _smallContent: smallContent
    _scrollContent: scrollContent
    _uidContent: smallContent

    CanvasGroup {
        id: blackout
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }
    }

    CanvasGroup {
        id: body
        anchors.fill: parent

        Panel {
            id: box
            anchors.centerIn: parent
            width: 888
            height: rows.height
            radius: Theme.radius.popup

            RoundedArt {
                visible: popup.hasErrorTitle
                anchors.fill: parent
                radius: parent.radius
                edge: Theme.surface.brick

                Rectangle {
                    width: parent.width
                    height: heading.height
                    gradient: Gradient {
                        GradientStop {
                            position: 0
                            color: Theme.surface.brick.fillTop
                        }
                        GradientStop {
                            position: 1
                            color: Theme.surface.brick.fillBottom
                        }
                    }
                }
            }

            Column {
                id: rows
                width: parent.width
                bottomPadding: 60

                Item {
                    id: heading
                    width: parent.width
                    height: title.active ? words.height + (popup.hasErrorTitle ? 104 : 108) : 60

                    PopupContent {
                        id: title
                        active: popup.hasTitle
                        anchors.horizontalCenter: parent.horizontalCenter
                        y: popup.hasErrorTitle ? 54 : 72
                        width: popup.column - (popup.hasTopCloseButton ? 60 : 0)
                        height: words.height
                        _text: words

                        GameText {
                            id: words
                            width: parent.width
                            horizontalAlignment: Text.AlignHCenter
                            look: Theme.type.title
                        }
                    }
                }

                Column {
                    id: texts
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: popup.column
                    topPadding: popup.hasErrorTitle && children.length > 0 ? 24 : 0
                    bottomPadding: children.length > 0 && buttons.children.length > 0 ? 48 : 0
                    spacing: 24
                }

                Column {
                    id: buttons
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: popup.column
                    spacing: 24
                }
            }

            RoundButton {
                visible: popup.hasTopCloseButton
                anchors {
                    right: parent.right
                    top: parent.top
                    margins: -18
                }
                icon: "close"
                onClicked: popup.Close()
            }
        }
    }

    Component {
        id: content

        PopupContent {
            id: paragraph
            width: popup.column
            height: paragraphWords.height
            _text: paragraphWords

            GameText {
                id: paragraphWords
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                size: 38
                color: Theme.colour.milk
            }
        }
    }

    Component {
        id: smallContent

        PopupContent {
            width: popup.column
            height: smallWords.height
            _text: smallWords

            GameText {
                id: smallWords
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                size: 28
                color: Theme.colour.dust
            }
        }
    }

    Component {
        id: scrollContent

        PopupContent {
            width: popup.column
            height: Math.min(longWords.height, popup.height * 0.4)
            _text: longWords

            Flickable {
                anchors.fill: parent
                clip: true
                contentHeight: longWords.height
                boundsBehavior: Flickable.StopAtBounds

                GameText {
                    id: longWords
                    width: popup.column
                    color: Theme.colour.milk
                }
            }
        }
    }

    Component {
        id: primaryButton

        PopupButton {
            id: primary
            width: popup.column
            height: Theme.size.button
            _button: primaryFace

            GameButton {
                id: primaryFace
                objectName: "primary"
                anchors.fill: parent
                kind: icon === "crown" ? "porcelain" : "lamp"
                text: primary.title
                icon: primary.leftIcon || primary.rightIcon
                iconAfter: !primary.leftIcon && primary.rightIcon
            }
        }
    }

    Component {
        id: secondaryButton

        PopupButton {
            id: secondary
            width: popup.column
            height: Theme.size.button
            _button: secondaryFace

            GameButton {
                id: secondaryFace
                objectName: "secondary"
                anchors.fill: parent
                text: secondary.title
                icon: secondary.leftIcon || secondary.rightIcon
                iconAfter: !secondary.leftIcon && secondary.rightIcon
            }
        }
    }

    Component {
        id: currencyButton

        PopupButton {
            id: currency
            width: popup.column
            height: Theme.size.button
            _button: currencyFace

            GameButton {
                id: currencyFace
                objectName: "currency"
                anchors.fill: parent
                kind: "glaze"
                text: currency.title
                icon: currency.leftIcon
                price: currency.currencyText
                priceIcon: currency.currencyIcon
            }
        }
    }
}
