import Game

LocalizationSelectorBehaviour {
    id: selector

    implicitWidth: box.implicitWidth
    implicitHeight: box.implicitHeight

    DropDown {
        id: box
        anchors.fill: parent
        choices: selector.languages
        current: selector.current
        onChosen: index => selector.pick(index)
    }
}
