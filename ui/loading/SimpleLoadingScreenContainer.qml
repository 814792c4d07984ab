import Game

SimpleLoadingScreenContainerBehaviour {
    anchors.fill: parent
    _loadingScreen: loading

    NoGreetings {}

    SimpleLoadingScreen {
        id: loading
    }
}
