import Game

BaseInfoPopupWidget {
    objectName: "storyPopup"
}
