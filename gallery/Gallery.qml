import QtQuick
import Platform
import Game
import Gallery

// Every piece of the look in every state, on one page.
Item {
    id: gallery

    property bool russian: true
    property var screens: []
    property var stories: [] // samples: { name, tags, status, progress, banner, title }
    readonly property Item parts: page
    readonly property real unit: height > 1.4 * width ? width / Theme.frame.width : height / Theme.frame.height

    signal opened(string screen)
    signal spoken(string language)

    function say(inRussian, inEnglish) {
        return russian ? inRussian : inEnglish;
    }

    function scrollTo(part) {
        view.contentY = part.y - 24;
    }

    Ground {
        anchors.fill: parent
    }

    Flickable {
        id: view
        x: (gallery.width - width * scale) / 2
        width: Theme.frame.width
        height: gallery.height / gallery.unit
        scale: gallery.unit
        transformOrigin: Item.TopLeft
        contentHeight: page.height + 1920

        Column {
            id: page
            x: Theme.frame.margin
            width: Theme.frame.width - 2 * Theme.frame.margin
            topPadding: 36
            spacing: 48

            GalleryPart {
                objectName: "screens"
                title: gallery.say("Экраны и окна", "Screens and popups")

                Repeater {
                    model: gallery.screens

                    GameButton {
                        required property string modelData
                        small: true
                        text: modelData
                        onClicked: gallery.opened(modelData)
                    }
                }
            }

            GalleryPart {
                objectName: "buttons"
                title: gallery.say("Кнопки: покой · нажата · ждёт · закрыта", "Buttons: at rest · pressed · waiting · closed")

                Repeater {
                    model: [
                        {
                            kind: "lamp",
                            icon: "play",
                            text: gallery.say("Читать", "Read")
                        },
                        {
                            kind: "glaze",
                            wide: true,
                            price: "25",
                            text: gallery.say("Надеть", "Wear")
                        },
                        {
                            kind: "raised",
                            text: gallery.say("Не сейчас", "Not now")
                        },
                        {
                            kind: "porcelain",
                            wide: true,
                            icon: "crown",
                            text: gallery.say("Подписка", "Subscription")
                        },
                        {
                            kind: "berry",
                            text: Theme.figure(1990) + " ₽"
                        }
                    ]

                    Flow {
                        id: sample
                        required property var modelData
                        width: 984
                        spacing: 24

                        Repeater {
                            model: sample.modelData.wide ? 2 : 3

                            GameButton {
                                required property int index
                                width: sample.modelData.wide ? 480 : 312
                                kind: sample.modelData.kind
                                icon: sample.modelData.icon || ""
                                text: sample.modelData.text
                                price: sample.modelData.price || ""
                                down: index === 1
                                busy: index === 2
                            }
                        }
                    }
                }

                GameButton {
                    width: 312
                    interactable: false
                    icon: "play"
                    text: gallery.say("Читать", "Read")
                }
                GameButton {
                    width: 480
                    interactable: false
                    price: "25"
                    text: gallery.say("Надеть", "Wear")
                }
                GameButton {
                    width: 984
                    height: 150
                    kind: "lamp"
                    icon: "play"
                    iconAfter: true
                    text: gallery.say("Следующая серия", "Next chapter")
                    secondLine: gallery.say("«Вырезанная страница»", "The missing page")
                }
                GameButton {
                    small: true
                    kind: "lamp"
                    icon: "play"
                    text: gallery.say("Читать", "Read")
                }
                GameButton {
                    small: true
                    kind: "glaze"
                    price: "50"
                    text: gallery.say("Открыть", "Open")
                }
                GameButton {
                    width: 600
                    text: gallery.say("Продолжить без подтверждения почты", "Go on without confirming the address")
                }
            }

            GalleryPart {
                objectName: "round"
                title: gallery.say("Круглые кнопки, блюдца, счётчики", "Round buttons, saucers, counters")

                RoundButton {
                    icon: "back"
                }
                RoundButton {
                    icon: "close"
                    kind: "glass"
                }
                RoundButton {
                    icon: "settings"
                    interactable: false
                }
                RoundButton {
                    implicitWidth: 144
                    icon: "wardrobe"
                }
                Saucer {
                    icon: "donut"
                }
                Saucer {
                    icon: "coffee"
                }
                Saucer {
                    icon: "star"
                }
                Saucer {
                    icon: "heart"
                    iconColour: Theme.colour.glazeLight
                }
                Counter {
                    icon: "coffee"
                    amount: 2
                    leadsToStore: true
                    countdown: "01:42:10"
                }
                Counter {
                    amount: 12800
                    leadsToStore: true
                    onClicked: {
                        amount -= 300;
                        highlight();
                    }
                }
                Counter {
                    icon: "star"
                    amount: 36
                }
            }

            GalleryPart {
                objectName: "choices"
                title: gallery.say("Реплика и выборы: обычный · с часами · уже куплен · золотая лихорадка · за черту характера", "A line and its choices: free · with a clock · bought before · gold rush · for character")

                Item {
                    width: 984
                    height: 30
                }
                SpeechBox {
                    speaker: gallery.say("Вера", "Vera")
                    complete: true

                    GameText {
                        width: parent.width
                        look: Theme.type.read
                        text: gallery.say("Сорок два моста, сорок один фонарь. Первый обход без старших, и ни одного разбитого стекла.", "Forty-two bridges, forty-one lamps. My first round alone, and not one broken pane.")
                    }
                }
                Item {
                    width: 984
                    height: fuse.height

                    Fuse {
                        id: fuse
                        anchors.centerIn: parent
                        value: 0.6
                    }
                }
                ChoiceButton {
                    takesItself: true
                    text: gallery.say("Промолчать и отойти к окну", "Say nothing and walk to the window")
                }
                ChoiceButton {
                    text: gallery.say("Спросить, кто сегодня дежурит у большого моста и почему там темно", "Ask who is on duty at the great bridge tonight, and why it is dark there")

                    Chip {
                        icon: "heart"
                        text: "+1"
                    }
                }
                ChoiceButton {
                    kind: "berry"
                    price: "0"
                    text: gallery.say("Остаться до рассвета", "Stay until dawn")
                }
                ChoiceButton {
                    kind: "berry"
                    price: "15"
                    strucken: true
                    text: gallery.say("Пригласить Льва на бал", "Take Lev to the ball")
                }
                ChoiceButton {
                    kind: "stat"
                    price: "3"
                    priceIcon: "stats"
                    text: gallery.say("Прочесть чужую память", "Read another's memory")
                }
                ChoiceButton {
                    interactable: false
                    text: gallery.say("Закрытый ответ", "A closed answer")
                }
            }

            GalleryPart {
                objectName: "fields"
                title: gallery.say("Поля, список, переключатели", "Fields, a list, switches")

                TextField {
                    width: 480
                    icon: "search"
                    hint: gallery.say("Найти историю", "Find a story")
                }
                TextField {
                    width: 480
                    text: gallery.say("Вера", "Vera")
                    focused: true
                }
                TextField {
                    width: 480
                    text: gallery.say("Я", "I")
                    mistake: gallery.say("Слишком короткое имя", "That name is too short")
                }
                DropDown {
                    width: 480
                    page: gallery
                    choices: ["Русский", "English", "Español", "Türkçe"]
                    current: gallery.russian ? 0 : 1
                    onChosen: index => gallery.spoken(["ru", "en", "es", "tr"][index])
                }
                Toggle {
                    on: true
                    onClicked: on = !on
                }
                Toggle {
                    onClicked: on = !on
                }
                Toggle {
                    interactable: false
                }
                ProgressBar {
                    width: 282
                    value: 0.6
                }
                Ring {
                    width: 84
                    height: 84
                    value: 0.35
                    color: Theme.colour.lamp
                    track: Theme.colour.night3
                }
                Waiting {
                    width: 84
                }
            }

            GalleryPart {
                objectName: "tabs"
                title: gallery.say("Вкладки и метки", "Tabs and tags")

                TabBar {
                    current: 1
                    tabs: [
                        {
                            icon: "coffee",
                            text: gallery.say("Кофе", "Coffee")
                        },
                        {
                            icon: "donut",
                            text: gallery.say("Пончики", "Donuts")
                        },
                        {
                            icon: "crown",
                            text: gallery.say("Подписка", "Subscription")
                        },
                        {
                            icon: "costume",
                            text: gallery.say("Наряды", "Outfits")
                        },
                        {
                            icon: "star",
                            text: gallery.say("Звёзды", "Stars"),
                            closed: true
                        }
                    ]
                    onChosen: index => current = index
                }
                Chip {
                    text: gallery.say("Романтика", "Romance")
                }
                Chip {
                    icon: "clock"
                    text: "23:14:06"
                    ink: Theme.colour.lamp
                }
                Chip {
                    marked: true
                    text: "+25 %"
                }
                Chip {
                    marked: true
                    icon: "bookmark"
                    text: gallery.say("канон", "canon")
                }
            }

            GalleryPart {
                objectName: "rows"
                title: gallery.say("Панель со строками", "A panel of rows")

                Panel {
                    width: 984
                    height: rows.height

                    Column {
                        id: rows
                        width: parent.width

                        ListRow {
                            icon: "sound_on"
                            text: gallery.say("Звук", "Sound")
                            leads: false

                            Toggle {
                                on: true
                            }
                        }
                        ListRow {
                            icon: "globe"
                            text: gallery.say("Язык", "Language")
                            value: gallery.say("Русский", "English")
                            onClicked: gallery.spoken(gallery.russian ? "en" : "ru")
                        }
                        ListRow {
                            icon: "guest"
                            text: gallery.say("Вы вошли как гость", "You came as a guest")
                            explanation: gallery.say("Привяжите вход, чтобы не потерять истории", "Link a sign-in, so that no story gets lost")
                            leads: false
                        }
                        ListRow {
                            icon: "close"
                            text: gallery.say("Удалить профиль", "Delete the profile")
                            dangerous: true
                            last: true
                        }
                    }
                }
            }

            GalleryPart {
                objectName: "notes"
                title: gallery.say("Записка, всплывающая поверх истории", "A note that comes up over the story")

                Note {
                    icon: "heart"
                    text: gallery.say("Лев запомнил ваши слова", "Lev will remember what you said")
                    change: "+1"
                }
                Note {
                    text: gallery.say("Номер скопирован", "The number is copied")
                }
                Note {
                    icon: "friendship"
                    text: gallery.say("Мира отвернулась", "Mira turned away")
                    change: "−2"
                    lost: true
                }
            }

            GalleryPart {
                objectName: "stories"
                title: gallery.say("Короткие пути, полки историй, нижняя полоса", "Short ways, shelves of stories, the bottom bar")

                Item {
                    width: 984
                    height: 1022

                    Column {
                        x: -48
                        width: 1080
                        spacing: 30

                        Row {
                            x: 48
                            spacing: 24

                            QuickTile {
                                icon: "ad"
                                text: gallery.say("+1 пончик", "+1 donut")
                                secondLine: gallery.say("за рекламу", "for an ad")
                            }
                            QuickTile {
                                kind: "porcelain"
                                icon: "crown"
                                text: gallery.say("Подписка", "Subscription")
                                secondLine: gallery.say("с кофе к утру", "coffee by dawn")
                            }
                            QuickTile {
                                interactable: false
                                icon: "costume"
                                text: gallery.say("Наряды", "Outfits")
                                secondLine: gallery.say("скоро", "soon")
                            }
                        }

                        StoryRow {
                            category: "Continue"
                            text: gallery.say("Продолжить", "Continue")
                            allText: gallery.say("Все истории", "All stories")
                            stories: gallery.stories
                        }

                        BottomBar {
                            places: [
                                {
                                    icon: "catalogue",
                                    text: gallery.say("Истории", "Stories")
                                },
                                {
                                    icon: "store",
                                    text: gallery.say("Магазин", "Store")
                                },
                                {
                                    icon: "wheel_small",
                                    text: gallery.say("Колесо", "Wheel"),
                                    raised: true
                                },
                                {
                                    icon: "mail_new",
                                    text: gallery.say("Почта", "Mail"),
                                    news: true
                                },
                                {
                                    icon: "profile",
                                    text: gallery.say("Профиль", "Profile")
                                }
                            ]
                            onChosen: index => current = index
                        }
                    }
                }
            }

            GalleryPart {
                objectName: "type"
                title: gallery.say("Буквы", "Letters")

                Repeater {
                    model: ["display", "title", "heading", "read", "choice", "button", "label", "body", "caption", "figure"]

                    GameText {
                        required property string modelData
                        width: 984
                        look: Theme.type[modelData]
                        text: gallery.say("Сорок два моста, 41 фонарь", "Forty-two bridges, 41 lamps")
                    }
                }
                UIRichTextLineGradient {
                    look: Theme.type.title
                    text: gallery.say("Фонари зажжены", "The lamps are lit")
                    firstColor: Theme.colour.lampLight
                    lastColor: Theme.colour.glazeLight
                }
                GameText {
                    look: Theme.type.read
                    size: 34
                    text: "Әңгіме қайда? · სად არის ლამპა? · Ո՞ւր է լամպը"
                }
                GameText {
                    look: Theme.type.label
                    text: "Әрі қарай оқу · კითხვის გაგრძელება · Շարունակել"
                }
            }
        }
    }
}
