import QtQuick
import Game

SafeAreaView {
    freeAbove: Theme.frame.safeTop
    freeBelow: Theme.frame.safeBottom
}
