import QtQuick
import Platform
import Game
import Builder

DownloaderControllerBehaviour {
    id: tool

    property var switches: ({
            IsBackgrounds: true,
            IsIntegralChars: true,
            IsSlicedChars: true,
            IsReplicaText: true,
            IsCharName: true,
            IsChoices: true,
            IsItemsChoices: true,
            IsPopUpText: true,
            IsSlides: true,
            IsMusic: true,
            IsSound: true,
            PreloadSlidesCount: 10,
            SlicedCharacterDownloadSpeed: 8
        })
    readonly property bool isRussian: language === "ru"
    // Switches for what a translation doesn't have.
    readonly property var russianOnly: ["IsBackgrounds", "IsIntegralChars", "IsSlicedChars", "IsSlides", "IsMusic", "IsSound"]

    function isOn(name) {
        return switches[name] && (isRussian || !russianOnly.includes(name));
    }
    function change(name, value) {
        switches = Object.assign({}, switches, {
            [name]: value
        });
    }
    function chosen() {
        const all = Object.assign({}, switches);
        for (const name of russianOnly)
            all[name] = isOn(name);
        return all;
    }

    component Heading: GameText {
        look: Theme.type.label
        color: Theme.colour.milk
        leftPadding: 36
        topPadding: 24
        bottomPadding: 12
    }

    component Switches: Panel {
        property alias model: rows.model

        width: 840
        height: column.height

        Column {
            id: column

            Repeater {
                id: rows

                ListRow {
                    id: option

                    required property var modelData
                    required property int index

                    objectName: modelData[0]
                    width: 840
                    implicitHeight: 99
                    text: modelData[1]
                    leads: false
                    last: index === rows.count - 1
                    interactable: tool.isRussian || !tool.russianOnly.includes(modelData[0])
                    onClicked: tool.change(modelData[0], !tool.switches[modelData[0]])

                    Toggle {
                        scale: 0.67
                        interactable: option.interactable
                        on: tool.isOn(modelData[0])
                        onClicked: tool.change(modelData[0], !tool.switches[modelData[0]])
                    }
                }
            }
        }
    }

    // A row that starts a job at once. Other rows lead to a screen.
    component Job: ListRow {
        id: row

        width: 900
        leads: false

        Glyph {
            anchors.verticalCenter: parent.verticalCenter
            width: 36
            height: width
            name: "play"
            color: row.interactable ? Theme.colour.milk : Theme.colour.dust
        }
    }

    component Field: TextField {
        id: field

        signal edited

        firstLine: 132

        Connections {
            target: field.input
            function onTextEdited() {
                field.edited();
            }
        }
    }

    component Choice: DropDown {
        implicitHeight: 132
        page: tool
    }

    component Slider: Item {
        id: slider

        property int value: 1
        readonly property int most: 16
        readonly property real place: (value - 1) / (most - 1)

        signal moved(int value)

        width: 360
        height: 72

        ProgressBar {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width
            value: slider.place
        }

        Rectangle {
            x: slider.place * (slider.width - width)
            anchors.verticalCenter: parent.verticalCenter
            width: 48
            height: width
            radius: width / 2
            color: Theme.colour.milk
        }

        MouseArea {
            function take(x) {
                slider.moved(1 + Math.round(Math.max(0, Math.min(x / width, 1)) * (slider.most - 1)));
            }

            anchors.fill: parent
            onPressed: mouse => take(mouse.x)
            onPositionChanged: mouse => take(mouse.x)
        }
    }

    // Back in Russian, all switches that translations don't have are on again.
    onIsRussianChanged: if (isRussian)
        for (const name of russianOnly)
            change(name, true)

    objectName: "DownloaderController"
    anchors.fill: parent

    Ground {
        anchors.fill: parent
        reach: Qt.size(1200, 720)
    }

    Row {
        x: 48
        y: 54
        spacing: 30

        Glyph {
            width: 102
            height: width
            name: "emblem"
        }

        GameText {
            anchors.verticalCenter: parent.verticalCenter
            look: Theme.type.title
            text: "Сборка историй"
        }
    }

    GameButton {
        objectName: "checks"
        visible: tool.ready
        x: 948 - width
        y: 57
        small: true
        text: "Проверки"
        onClicked: checks.visible = !checks.visible
    }

    Column {
        id: what
        visible: tool.ready
        x: 48
        y: 204
        width: 900
        spacing: 24

        Choice {
            width: parent.width
            caption: "История"
            listWidth: width
            objectName: "stories"
            choices: tool.stories
            current: tool.story
            onClicked: tool.readStories()
            onChosen: index => tool.story = index
        }

        Row {
            spacing: 24

            Choice {
                width: 438
                caption: "Серия"
                objectName: "chapters"
                choices: tool.chapters
                current: tool.chapter
                onChosen: index => tool.chapter = index
            }

            Choice {
                width: 438
                caption: "Язык"
                objectName: "languages"
                choices: ["ru", "en", "es", "tr"]
                current: choices.indexOf(tool.language)
                onChosen: index => tool.language = choices[index]
            }
        }

        Row {
            spacing: 24

            Field {
                width: 438
                caption: "Версия серий"
                text: tool.chapterVersion
                onEdited: tool.chapterVersion = text
            }

            Field {
                width: 438
                caption: "Версия общего"
                text: tool.commonVersion
                onEdited: tool.commonVersion = text
            }
        }

        Panel {
            width: parent.width
            height: jobs.height

            Column {
                id: jobs

                Job {
                    icon: "catalogue"
                    text: "Все серии"
                    onClicked: tool.downloadAllChapters(tool.chosen())
                }

                Job {
                    objectName: "common"
                    icon: "bookmark"
                    text: "Общее для истории"
                    explanation: tool.isRussian ? "Одежда, вещи, глоссарий и фильмы" : "Собирается по-русски"
                    interactable: tool.isRussian
                    onClicked: tool.downloadCommon(tool.chosen())
                }

                Job {
                    icon: "globe"
                    text: "Перевод общего"
                    explanation: tool.isRussian ? "Для русского не нужен: он уже в общем" : ""
                    interactable: !tool.isRussian
                    onClicked: tool.downloadCommon(tool.chosen())
                }

                Job {
                    objectName: "posters"
                    icon: "bookmark"
                    text: "Постеры"
                    onClicked: tool.downloadPosters()
                }

                ListRow {
                    objectName: "menu"
                    width: 900
                    icon: "home"
                    text: "Меню"
                    onClicked: tool.openMenu()
                }

                ListRow {
                    objectName: "outfits"
                    width: 900
                    last: true
                    icon: "costume"
                    text: "Наряды"
                    onClicked: tool.openOutfits()
                }
            }
        }
    }

    Column {
        visible: tool.ready
        x: 48
        anchors {
            bottom: parent.bottom
            bottomMargin: 48
        }
        width: 900
        spacing: 24

        GameButton {
            objectName: "downloadChapter"
            width: parent.width
            kind: "lamp"
            icon: "play"
            interactable: tool.chapters.length > 0
            text: tool.chapters.length > 0 ? "Собрать серию " + tool.chapters[tool.chapter] : "Серий ещё нет"
            onClicked: tool.downloadChapter(tool.chosen())
        }

        GameButton {
            objectName: "publish"
            width: parent.width
            text: "Опубликовать в «" + tool.target + "»"
            onClicked: tool.publish()
        }
    }

    Column {
        visible: tool.ready
        x: 996
        y: 180
        width: 840

        Heading {
            text: "Картинки"
        }

        Switches {
            model: [["IsBackgrounds", "Фоны"], ["IsIntegralChars", "Герои целиком"], ["IsSlicedChars", "Герои слоями"]]
        }

        Heading {
            text: "Тексты"
        }

        Switches {
            model: [["IsReplicaText", "Реплики"], ["IsCharName", "Имена"], ["IsChoices", "Выборы"], ["IsItemsChoices", "Выбор вещей"], ["IsPopUpText", "Сообщения"], ["IsSlides", "Список слайдов"]]
        }

        GameText {
            visible: !tool.isRussian
            width: parent.width
            leftPadding: 36
            topPadding: 12
            look: Theme.type.caption
            color: Theme.colour.milk
            text: "Картинки, звуки и список слайдов у всех языков общие: они собираются по-русски."
        }

        Heading {
            text: "Звуки"
        }

        Switches {
            model: [["IsMusic", "Музыка"], ["IsSound", "Эффекты"]]
        }

        Heading {
            text: "Слайды"
        }

        Panel {
            width: parent.width
            height: slides.height

            Column {
                id: slides

                ListRow {
                    width: 840
                    implicitHeight: 99
                    text: "Готовы сразу"
                    leads: false
                    onClicked: count.input.forceActiveFocus()

                    Field {
                        id: count
                        width: 174
                        firstLine: 75
                        text: tool.switches.PreloadSlidesCount
                        onEdited: tool.change("PreloadSlidesCount", parseInt(text) || 0)
                        input.horizontalAlignment: TextInput.AlignHCenter
                        input.validator: IntValidator {
                            bottom: 0
                            top: 999
                        }
                    }
                }

                ListRow {
                    width: 840
                    implicitHeight: 99
                    text: "Файлов за раз"
                    leads: false
                    last: true

                    Slider {
                        value: tool.switches.SlicedCharacterDownloadSpeed
                        onMoved: value => tool.change("SlicedCharacterDownloadSpeed", value)
                    }

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        width: 60
                        horizontalAlignment: Text.AlignHCenter
                        text: tool.switches.SlicedCharacterDownloadSpeed
                    }
                }
            }
        }
    }

    Panel {
        id: checks
        visible: false
        x: 48
        y: 180
        width: 900
        height: checkRows.height
        look: Theme.surface.glass.filled("#2E1B22", Theme.colour.night1) // as other lists that open over the page

        Column {
            id: checkRows

            Repeater {
                model: [["Испанский: кто говорит", "checkSpeakers"], ["Испанский: все имена", "checkSpeakerNames"], ["Английский: кто говорит", "checkEnglishSpeakers"], ["Версии на сервере", "checkVersions"]]

                ListRow {
                    required property var modelData
                    required property int index

                    objectName: modelData[1]
                    width: 900
                    icon: index < 3 ? "globe" : "info"
                    text: modelData[0]
                    last: index === 3
                    onClicked: {
                        checks.visible = false;
                        tool[modelData[1]]();
                    }
                }
            }
        }
    }

    Veil {
        visible: tool.busy
        anchors.fill: parent
    }

    Panel {
        anchors {
            fill: parent
            leftMargin: tool.ready ? 1884 : parent.width / 2
            rightMargin: 48
            topMargin: 60
            bottomMargin: 48
        }

        GameText {
            id: job
            x: 48
            y: 42
            width: parent.width - 360
            look: Theme.type.label
            size: 42
            elide: GameText.ElideRight
            maximumLineCount: 1
            text: tool.job
        }

        GameText {
            anchors {
                right: parent.right
                rightMargin: 48
                baseline: job.baseline
            }
            visible: tool.count > 0
            look: Theme.type.figure
            color: tool.busy ? Theme.colour.lamp : Theme.colour.milk
            text: tool.done + " из " + tool.count
        }

        ProgressBar {
            x: 48
            y: 114
            width: parent.width - 96
            value: tool.count > 0 ? tool.done / tool.count : 0
        }

        GameButton {
            id: breakOff
            objectName: "breakOff"
            anchors {
                right: parent.right
                bottom: parent.bottom
                margins: 24
            }
            visible: tool.busy
            small: true
            text: "Прервать"
            onClicked: tool.breakOff()
        }

        Surface {
            anchors {
                fill: parent
                margins: 24
                topMargin: 162
                bottomMargin: tool.busy ? breakOff.height + 48 : 24
            }
            radius: Theme.radius.tile
            look: Theme.surface.sunk

            GameText {
                visible: lines.count === 0
                anchors.centerIn: parent
                text: "Здесь будет видно, что сделано и чего не хватает."
                look: Theme.type.read
                size: 36
                italic: true
                color: Theme.colour.dust
            }

            ListView {
                id: lines

                property bool isEndRead: true

                function follow() {
                    if (isEndRead)
                        positionViewAtEnd();
                }

                objectName: "log"
                anchors {
                    fill: parent
                    margins: 30
                }
                clip: true
                spacing: 12
                reuseItems: true
                model: tool.log
                onContentYChanged: if (moving)
                    isEndRead = atYEnd
                onCountChanged: Qt.callLater(follow)
                onHeightChanged: Qt.callLater(follow)
                delegate: Row {
                    required property string time
                    required property string text
                    required property int kind

                    spacing: 30

                    GameText {
                        width: 123
                        size: 30
                        color: Theme.colour.dust
                        text: parent.time
                    }

                    TextEdit {
                        objectName: ["step", "failure", "done", "step"][parent.kind]
                        width: lines.width - 180
                        readOnly: true
                        selectByMouse: true
                        wrapMode: TextEdit.Wrap
                        font.family: Theme.type.body.family
                        font.pixelSize: parent.kind === 2 ? 36 : 30
                        font.bold: parent.kind === 2
                        color: [Theme.colour.milk, Theme.colour.coral, Theme.colour.mint, Theme.colour.milk][parent.kind]
                        text: parent.text
                    }
                }
            }
        }
    }

    Panel {
        visible: !tool.ready
        x: 48
        anchors.verticalCenter: parent.verticalCenter
        width: 900
        height: beginning.height + 96

        Column {
            id: beginning
            x: 48
            y: 48
            width: parent.width - 96
            spacing: 24

            Choice {
                id: platform
                width: parent.width
                caption: "Платформа"
                choices: ["Android", "iOS", "WebGL", "StandaloneWindows64"]
                onChosen: index => current = index
            }

            // Choosing the content also chooses the catalogue of the same name: unfinished content mustn't reach
            // players.
            Row {
                spacing: 24

                Choice {
                    id: deployment
                    width: 390
                    objectName: "deployment"
                    caption: "Содержимое"
                    choices: ["Prod", "Test"]
                    onChosen: index => {
                        current = index;
                        catalogue.current = index;
                    }
                }

                Choice {
                    id: catalogue
                    width: 390
                    objectName: "catalogue"
                    caption: "Каталог"
                    choices: ["Prod", "Test"]
                    onChosen: index => current = index
                }
            }

            Choice {
                id: addresses
                width: parent.width
                caption: "Адреса"
                choices: ["Direct", "Mirror"]
                onChosen: index => current = index
            }

            ListRow {
                id: hiddenStories
                property bool isOn: true

                width: parent.width
                text: "Скрытые истории"
                leads: false
                onClicked: isOn = !isOn

                Toggle {
                    on: hiddenStories.isOn
                    onClicked: hiddenStories.Click()
                }
            }

            ListRow {
                id: hiddenChapters
                property bool isOn: true

                width: parent.width
                text: "Скрытые серии"
                leads: false
                last: true
                onClicked: isOn = !isOn

                Toggle {
                    on: hiddenChapters.isOn
                    onClicked: hiddenChapters.Click()
                }
            }

            GameText {
                visible: tool.failure !== ""
                width: parent.width
                color: Theme.colour.coral
                text: tool.failure
            }

            GameButton {
                objectName: "start"
                width: parent.width
                kind: "lamp"
                busy: tool.busy
                interactable: !tool.busy
                text: tool.failure === "" ? "Начать" : "Попробовать ещё раз"
                onClicked: tool.start(platform.choices[platform.current], deployment.choices[deployment.current], catalogue.choices[catalogue.current], addresses.choices[addresses.current], hiddenStories.isOn, hiddenChapters.isOn)
            }
        }
    }

    Loader {
        anchors.fill: parent
        active: tool.catalogue !== ""

        sourceComponent: BundlesScreenView {
            owner: tool
        }
    }
}
