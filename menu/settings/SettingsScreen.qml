import QtQuick
import Platform
import Game

SettingsScreenBehaviour {
    id: screen

    objectName: "SettingsScreen"
    anchors.fill: parent
    _localizationSelector: languages
    _soundToggle: sound
    _fontSizeDropDownList: sizes
    _progressTransfer: transfer
    _simpleLoadingScreen: waiting
    _infoPopupParent: toasts

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
        }

        Flickable {
            anchors {
                top: header.bottom
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            contentHeight: groups.height + Theme.frame.safeBottom
            boundsBehavior: Flickable.StopAtBounds
            clip: true

            Column {
                id: groups
                x: Theme.frame.margin
                y: 12
                spacing: 30

                Panel {
                    width: general.width
                    height: general.height

                    Column {
                        id: general

                        SwitchRow {
                            id: sound
                            objectName: "sound"
                            icon: isOn ? "sound_on" : "sound_off"
                            text: Localisation.text("Settings.Sound")
                            remembers: Switches.SoundState
                            reportedAs: "Music"
                        }

                        ListRow {
                            id: languageRow
                            objectName: "language"
                            icon: "globe"
                            text: Localisation.text("Settings.Language")
                            value: languages.languages[languages.current] || ""
                            onClicked: languageList.open(languageRow)

                            LocalizationSelectorBehaviour {
                                id: languages
                            }
                        }

                        ListRow {
                            icon: "log"
                            text: Localisation.text("Settings.FontSize")
                            explanation: Localisation.text(
                                ["Settings.FontSize.Little", "Settings.FontSize.Medium", "Settings.FontSize.Big"][sizes.index])
                            leads: false
                            last: true

                            FontSizeDropDownList {
                                id: sizes
                                width: sizeChoice.width
                                height: sizeChoice.height

                                Segments {
                                    id: sizeChoice
                                    objectName: "size"
                                    count: sizes.sizes.length
                                    current: sizes.index
                                    onChosen: index => sizes.choose(index)

                                    face: GameText {
                                        text: "Aa"
                                        look: Theme.type.read
                                        size: sizes.sizes[index] - 3
                                        color: ink
                                    }
                                }
                            }
                        }
                    }
                }

                Panel {
                    visible: !screen.hideLoginUserLayout
                    width: account.width
                    height: account.height

                    Column {
                        id: account

                        ListRow {
                            icon: screen.isGuest ? "guest" : "profile"
                            text: screen.loginStatus
                            explanation: screen.isGuest ? Localisation.text("Settings.LinkHint") : ""
                            leads: false
                            last: screen.isGuest
                        }

                        Item {
                            visible: screen.isGuest
                            width: parent.width
                            height: 132

                            GameButton {
                                objectName: "link"
                                x: 36
                                width: parent.width - 2 * x
                                implicitHeight: 108
                                kind: "lamp"
                                text: Localisation.text("Settings.Link")
                                onClicked: screen.logOut()
                            }
                        }

                        ListRow {
                            objectName: "uid"
                            icon: "copy"
                            text: Localisation.text("Settings.Uid")
                            value: screen.uid
                            leads: false
                            onClicked: screen.copyUserID(screen.uid)
                        }

                        ListRow {
                            objectName: "transfer"
                            visible: screen.canTransferProgress
                            icon: "slots"
                            text: Localisation.text("Settings.Transfer")
                            last: screen.isGuest
                            onClicked: transfer.open()
                        }

                        ListRow {
                            objectName: "logOut"
                            visible: !screen.isGuest
                            icon: "exit"
                            text: Localisation.text("Settings.LogOut")
                            last: true
                            onClicked: screen.logOut()
                        }
                    }
                }

                Panel {
                    width: help.width
                    height: help.height

                    Column {
                        id: help

                        ListRow {
                            icon: "help"
                            text: Localisation.text("Settings.Support")
                            leads: false
                            onClicked: screen.openSupport()

                            Repeater {
                                model: [["VK", "vk"], ["Telegram", "telegram"], ["TikTok", "note"]]

                                RoundButton {
                                    required property var modelData

                                    objectName: "channel" + modelData[0]
                                    icon: modelData[1]
                                    onClicked: screen.openChannel(modelData[0])
                                }
                            }
                        }

                        ListRow {
                            objectName: "logs"
                            icon: "info"
                            text: Localisation.text("Settings.Logs")
                            leads: false
                            last: screen.hideLoginUserLayout
                            onClicked: screen.copyLogs()
                        }

                        ListRow {
                            objectName: "clearCache"
                            visible: !screen.hideLoginUserLayout
                            icon: "restart"
                            text: Localisation.text("Settings.ClearCache")
                            value: screen.cacheSize === "" ? "" : Localisation.text("Settings.Megabytes", screen.cacheSize)
                            valueColour: [Theme.colour.milk, Theme.colour.lamp, Theme.colour.coral][screen.freeSpace]
                            onClicked: screen.clearCache()
                        }

                        ListRow {
                            objectName: "delete"
                            visible: !screen.hideLoginUserLayout
                            icon: "close"
                            text: Localisation.text("DeleteProfile.Header")
                            dangerous: true
                            last: true
                            onClicked: screen.deleteProfile()
                        }
                    }
                }

                Row {
                    anchors.horizontalCenter: parent.horizontalCenter
                    spacing: 36

                    FootLink {
                        text: Localisation.text("Settings.Terms")
                        onClicked: screen.openTerms()
                    }
                    FootLink {
                        text: Localisation.text("Settings.Privacy")
                        onClicked: screen.openPrivacyPolicy()
                    }
                    FootLink {
                        text: Localisation.text("Settings.Version", screen.version)
                        interactable: false
                    }
                }
            }
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            wayOutIcon: "close"
            title: Localisation.text("Settings.Title")
            onClosed: screen.Close()
        }

        ChoiceList {
            id: languageList
            choices: languages.languages
            current: languages.current
            onChosen: index => languages.pick(index)
        }

        ProgressTransfer {
            id: transfer
            guest: screen.guestLeftBehind
            onCopied: screen.copyUserID(guest)
        }

        Item {
            id: toasts
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height
        }

        SimpleLoadingScreen {
            id: waiting
        }
    }
}
