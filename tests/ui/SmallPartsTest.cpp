/*
 * Checks the small building blocks of the UI, such as tabs, fitting texts, buttons, blinking
 * images and toasts. Most tests build a few lines of QML with Make, act on them and read the
 * properties back through names. Where real mouse, touch or wheel input or a drawn picture is
 * needed, a local QQuickWindow takes part, and a piece lent to it is taken out again before the
 * window dies. The tests at the end need no container and call the class under test directly.
 */
#include "ScreenFixture.h"

#include "core/AppSettingsConfig.h"
#include "ui/debug/FrameRate.h"
#include "ui/notices/RequestFailedWidgets.h"
#include "ui/parts/BlinkView.h"
#include "ui/parts/SmallButtons.h"
#include "ui/parts/TabGroup.h"
#include "ui/parts/UIRichTextLineGradient.h"
#include "ui/screens/InputBroadcaster.h"
#include "ui/screens/SafeAreaView.h"
#include "ui/screens/ScreenBinding.h"

#include "../platform/Tap.h"
#include "../support/FakeServer.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPainter>

using namespace testing;

namespace Code {

// Plays the fortune wheel that BlinkView listens to, switched by hand through Set.
struct FakeWheel : IFortuneViewNotification
{
    bool IsNotificationEnabled() const override { return IsOn; }
    // The field is assigned before the event is raised, so a listener that asks
    // IsNotificationEnabled gets the new value.
    void Set(bool isOn) { OnNotificationChanged(IsOn = isOn); }
    bool IsOn = false;
};

struct SmallPartsTest : ScreenFixture
{
    // Searches the whole tree below the piece. The name has to exist there with the type T,
    // because the pointer is dereferenced without a check.
    template <class T = QQuickItem>
    T& Named(QQuickItem& piece, const QString& name)
    {
        return *piece.findChild<T*>(name);
    }
    // Calls Click directly instead of sending a mouse event, so the piece needs no window, size or
    // position.
    void Press(QQuickItem& piece, const QString& name) { Named<Button>(piece, name).Click(); }
};

TEST_F(SmallPartsTest, TabsShowOneFormAtATime)
{
    // C++ can't find items by their QML id, hence an objectName on all that the test looks up.
    // SelectFirst waits for the group's completion, when the list of tabs has been set.
    auto& piece = Make(R"(Item {
        TabGroup { id: group; tabs: [one, two, three]; Component.onCompleted: SelectFirst() }
        Tab { id: one; tabId: "one"; _tabGroup: group; _button: a; _selected: litA; form: formA
            Button { id: a; objectName: "a" } Item { id: litA; objectName: "litA" } }
        Tab { id: two; tabId: "two"; _tabGroup: group; _button: b; _selected: litB; form: formB
            Button { id: b; objectName: "b" } Item { id: litB; objectName: "litB" } }
        Tab { id: three; tabId: "three"; _tabGroup: group; _button: c; _selected: litC; form: formC
            Button { id: c; objectName: "c" } Item { id: litC; objectName: "litC" } }
        Item { id: formA; objectName: "formA" } Item { id: formB; objectName: "formB" } Item { id: formC; objectName: "formC" }
    })");
    // Goes through lights and forms in a fixed order, so one comparison proves both what is shown
    // and that nothing else is. After a press on b the list has to be litB, formB and no more.
    const auto shown = [&] {
        QStringList names;
        for (const QString name : {"litA", "formA", "litB", "formB", "litC", "formC"})
            if (Named(piece, name).isVisible())
                names << name;
        return names;
    };
    EXPECT_EQ(shown(), QStringList({"litA", "formA"}));
    Press(piece, "b");
    EXPECT_EQ(shown(), QStringList({"litB", "formB"}));
    // A second press on the open tab must leave it open, not switch it off.
    Press(piece, "b");
    EXPECT_EQ(shown(), QStringList({"litB", "formB"}));
}

TEST_F(SmallPartsTest, NothingIsWiderThanItsRoom)
{
    // Each piece goes with the number of lines it has to take. The long word forces a break inside
    // it, and the exact count catches a text that stays narrow by dropping lines or by breaking
    // too often.
    const std::pair<const char*, int> cases[] = {
        {R"(GameText { width: 300; text: "The lighthousekeepersapprentice" })", 3},
        {R"(BalancedText { room: 300; text: "The lighthousekeepersapprentice" })", 3},
        {R"(FittingText { width: 300; letters: 25; elide: Text.ElideRight; text: "The lighthousekeepersapprentice" })",
            2}, // in smaller letters
        {R"(FittingText { width: 300; letters: 84; text: "The lighthousekeepersapprentice" })", 4},
    };
    for (const auto& [piece, lines] : cases) {
        auto& text = Make(piece);
        // In three of the cases the piece sets its own width to 300, so width would prove nothing;
        // contentWidth is what the letters really take.
        EXPECT_LE(text.property("contentWidth").toDouble(), 300) << piece;
        EXPECT_EQ(text.property("lineCount").toInt(), lines) << piece;
    }
    auto& counters = Make("Balances { room: 600; Repeater { model: 3; Counter { amount: 9999999 } } }");
    StepFor(1s); // they count up
    // The row fits its room by scaling, and width doesn't include the scale, so the product is the
    // width that is seen: 600, give or take 1.
    EXPECT_NEAR(counters.width() * counters.scale(), 600, 1);
}

// Tests draw without one.
TEST_F(SmallPartsTest, WhatIsOutOfFocusIsSeenWithoutAGraphicsCard)
{
    auto& piece = Make("SoftPicture { width: 100; height: 100 }");
    // A picture of a single colour keeps that colour however much it is softened, so the middle
    // pixel can be compared exactly.
    QImage image(20, 20, QImage::Format_RGBX8888);
    image.fill(Qt::red);
    piece.setProperty("image", image);
    QQuickWindow window;
    window.resize(100, 100);
    piece.setParentItem(window.contentItem());
    window.grabWindow(); // its layer is drawn
    EXPECT_EQ(window.grabWindow().pixelColor(50, 50), QColor(Qt::red));
    // The fixture owns the piece, which therefore outlives the local window and has to leave its
    // scene first.
    piece.setParentItem(nullptr);
}

TEST_F(SmallPartsTest, TemplatesNeedNoClassForWhatIsUsual)
{
    // Connects the parts in QML alone: hide closes popup, pass hands its click to target, press
    // tints image, and the toggle sits on target, which takes no clicks of its own.
    auto& piece = Make(R"(Item {
        Button { id: hide; objectName: "hide" }
        Button { id: pass; objectName: "pass" }
        Button { id: target; objectName: "target"; interactable: false }
        Button { id: press; objectName: "press"; width: 10; height: 10 }
        Behaviour { id: popup; objectName: "popup" }
        Rectangle { id: image; objectName: "image"; color: "#808080" }
        HidePopupButton { _buttons: [hide]; _popup: popup }
        PassClickButton { _button: pass; _passClickButton: target }
        UIClickTint { _button: press; _childImages: [image]; _tintColor: "#ffffff" }
        ToggleButtonUI { objectName: "toggle"; _button: target }
        Glyph { id: glyph; objectName: "glyph" }
        IconInstaller { _image: glyph; _iconType: "Wheel" }
    })");
    // The installer turns the icon type Wheel into the glyph name wheel_small.
    EXPECT_EQ(Named(piece, "glyph").property("name"), "wheel_small");
    Press(piece, "hide");
    EXPECT_FALSE(Named<Behaviour>(piece, "popup").IsActive());

    auto& toggle = Named<ToggleButtonUI>(piece, "toggle");
    int changes = 0;
    const auto counting = toggle.ChangedState.Subscribe([&] { ++changes; });
    toggle.SetState(true);
    // Setting the state from code raises no event; a click does. That keeps a listener from
    // hearing its own change.
    EXPECT_EQ(changes, 0);
    Press(piece, "pass"); // reaches the switch, although its button is closed
    EXPECT_EQ(changes, 1);
    // SetState had made it true, so the one click that came through turned it back to false.
    EXPECT_FALSE(toggle.State());

    QQuickWindow window;
    piece.setParentItem(window.contentItem());
    const auto colour = [&] { return Named(piece, "image").property("color").value<QColor>(); };
    // The button press covers 0 to 10 in both directions, so the point 5, 5 lies in its middle.
    SendMouse(window, QEvent::MouseButtonPress, {5, 5});
    EXPECT_EQ(colour(), QColor("#ffffff"));
    SendMouse(window, QEvent::MouseButtonRelease, {5, 5});
    // Letting go brings back the colour from before the press, not a default one.
    EXPECT_EQ(colour(), QColor("#808080"));
    piece.setParentItem(nullptr);
}

TEST_F(SmallPartsTest, TheWheelTurnsNothingBehindAVeil)
{
    // The content is 300 high in a page of 100, so there are 200 to scroll, and a page that stands
    // still does so because of the veil.
    auto& piece = Make(R"(Item { width: 100; height: 100
        Flickable { objectName: "page"; anchors.fill: parent; contentHeight: 300 }
        Veil { objectName: "veil"; anchors.fill: parent }
    })");
    QQuickWindow window;
    piece.setParentItem(window.contentItem());
    EXPECT_FALSE(IsTurnedByWheel(window, {50, 50}, Named(piece, "page")));
    // The counter-check: with the veil hidden, the same turn of the wheel at the same point must
    // reach the page.
    Named(piece, "veil").setVisible(false);
    EXPECT_TRUE(IsTurnedByWheel(window, {50, 50}, Named(piece, "page")));
    piece.setParentItem(nullptr);
}

TEST_F(SmallPartsTest, ARingThatNobodySeesStandsStill)
{
    auto& ring = Make("Waiting { visible: false }");
    // Asks every object below the ring for a property called running. Those without one give an
    // invalid QVariant, which counts as false, so no animation has to be known by name.
    const auto turns = [&] {
        return std::ranges::any_of(
            ring.findChildren<QObject*>(), [](auto* part) { return part->property("running").toBool(); });
    };
    EXPECT_FALSE(turns());
    ring.setVisible(true);
    // No frame is stepped in between, so the animation has to start with the change of visibility
    // itself.
    EXPECT_TRUE(turns());
}

TEST_F(SmallPartsTest, ARowHasRoomForAllItsWords)
{
    // Long texts in all three places make the row grow, since its height has to follow the words
    // and not the other way round.
    auto& row = Make(R"(ListRow {
        text: "You are not signed in. If that seems odd, write to us"
        explanation: "Link a sign-in, so that no story gets lost"
        value: "184 MB"
    })");
    for (auto* words : row.findChildren<Label*>()) {
        // A label's own y is relative to its parent, so the rectangle is mapped to the row before
        // it is held against the row's height.
        const auto place = words->mapRectToItem(&row, words->boundingRect());
        EXPECT_GE(place.top(), 0) << words->Text().toStdString();
        EXPECT_LE(place.bottom(), row.height()) << words->Text().toStdString();
    }
}

TEST_F(SmallPartsTest, AnImageBlinksAsLongAsTheWheelCalls)
{
    FakeWheel wheel;
    // The wheel has to be bound before Make, which builds the BlinkView that asks for it.
    app->BindInstance<FakeWheel, IFortuneViewNotification>(wheel);
    Behaviour::Link<BlinkView>();
    auto& image = Named(Make(R"(Item {
        Rectangle { id: image; objectName: "image"; color: "#000000" }
        BlinkView { _image: image; _targetColor: "#ffffff" }
    })"),
        "image");
    // Lightness runs from 0 for black to 255 for white, so one number tells how far the blink has
    // come.
    const auto light = [&] { return image.property("color").value<QColor>().lightness(); };
    StepFor(0.3s);
    EXPECT_EQ(light(), 0);
    wheel.Set(true);
    // Half a second leads nearly to the target colour and another half nearly back, so one blink
    // takes about a second.
    StepFor(0.5s);
    EXPECT_GT(light(), 240);
    StepFor(0.5s);
    EXPECT_LT(light(), 15);
    // Stops in the middle of a blink, so that the image is partly lit when the wheel falls silent.
    StepFor(0.3s);
    wheel.Set(false);
    // Checked without a step: the old colour must be back at once, not at the end of the blink.
    // The next check shows that no running blink paints over it.
    EXPECT_EQ(light(), 0);
    StepFor(0.3s);
    EXPECT_EQ(light(), 0);
}

TEST_F(SmallPartsTest, TheFrameRateIsThatOfTheLastHalfSecond)
{
    // The setting has to be on before the counter is made; the counter made at the end, with the
    // setting off, isn't active.
    settings.EnableFramerateCounter = true;
    auto& counter = Make("UIFramerateCounter {}");
    auto& text = *counter.findChild<Label*>();
    // Runs two seconds at the given rate, for example 40 frames of 50 ms for 20. That is longer
    // than the half second measured, so nothing of the previous rate is left in the result.
    const auto shownAt = [&](int framesASecond) {
        for (int frame = 0; frame < 2 * framesASecond; ++frame)
            loop.Step(1s / double(framesASecond));
        return text.Text();
    };
    EXPECT_EQ(shownAt(60), "60");
    EXPECT_EQ(shownAt(20), "20");
    loop.SetTimeScale(0);
    // With game time standing still the text isn't renewed: it keeps 20 although frames now come
    // at 60 a second.
    EXPECT_EQ(shownAt(60), "20");
    settings.EnableFramerateCounter = false;
    EXPECT_FALSE(static_cast<Behaviour&>(Make("UIFramerateCounter {}")).IsActive());
}

TEST_F(SmallPartsTest, ALiftedFingerIsToldOnceInTheNextFrame)
{
    QQuickWindow window;
    InputBroadcaster broadcaster;
    broadcaster.ListenTo(window);
    int told = 0;
    {
        // The registration lasts as long as this handle. The inner scope ends it, and the tap
        // after it must not be counted.
        const auto listening = broadcaster.RegisterCallback([&] { ++told; });
        SendMouse(window, QEvent::MouseButtonPress, {5, 5});
        loop.Step();
        EXPECT_EQ(told, 0);
        SendMouse(window, QEvent::MouseButtonRelease, {5, 5});
        loop.Step();
        // The second step shows that the lift is told once and not in every frame that follows.
        loop.Step();
        EXPECT_EQ(told, 1);
    }
    Tap(window, {5, 5});
    loop.Step();
    EXPECT_EQ(told, 1);
}

TEST_F(SmallPartsTest, OnATouchScreenEveryFingerCounts)
{
    QQuickWindow window;
    window.resize(540, 960);
    Button button(window.contentItem());
    // The button covers 0 to 20 from the corner: a finger at 5, 5 hits it, one at 300, 300
    // doesn't.
    button.setSize({20, 20});
    int pressed = 0;
    const auto counting = button.Clicked.Subscribe([&] { ++pressed; });
    InputBroadcaster broadcaster;
    broadcaster.ListenTo(window);
    int told = 0;
    const auto listening = broadcaster.RegisterCallback([&] { ++told; });
    // The lambda is mutable, so now lives on between calls and each event gets a time 200 later
    // than the one before. The step in front lets the previous event take effect first.
    auto touch = [&, now = quint64(0)](std::vector<Finger> fingers) mutable {
        loop.Step();
        Touch(window, fingers, now += 200);
    };
    // The first finger rests beside the button all the time, so the second one's tap has to count
    // although the screen is never free of fingers.
    touch({{1, QEventPoint::Pressed, {300, 300}}});
    touch({{1, QEventPoint::Stationary, {300, 300}}, {2, QEventPoint::Pressed, {5, 5}}});
    touch({{1, QEventPoint::Stationary, {300, 300}}, {2, QEventPoint::Released, {5, 5}}});
    loop.Step();
    EXPECT_EQ(told, 1);
    EXPECT_EQ(pressed, 1);
    // Lifting the remaining finger is told too, which makes two.
    touch({{1, QEventPoint::Released, {300, 300}}});
    loop.Step();
    EXPECT_EQ(told, 2);
}

TEST_F(SmallPartsTest, OneToastConfirmsACopiedNumber)
{
    FakeAccount account;
    // The account is bound before the widget is made, so that the widget gets this one.
    app->BindInstance<FakeAccount, IAccountService>(account);
    Behaviour::Link<NetworkFailedWidget>();
    BindScreen<NetworkFailedWidget>(*app);
    auto& widget = app->Get<NetworkFailedWidget::Factory>().Create();
    loop.Step();
    // Empties the clipboard first, so that an earlier copy can't pass for a new one. Two quick
    // presses must still leave at most one toast.
    const auto copied = [&] {
        QGuiApplication::clipboard()->clear();
        Press(widget, "copy");
        Press(widget, "copy");
        EXPECT_LE(widget.findChildren<PopupWindowSystem*>().size(), 1);
        return QGuiApplication::clipboard()->text();
    };
    EXPECT_EQ(copied(), "vera");
    StepFor(1s);
    EXPECT_TRUE(widget.findChild<PopupWindowSystem*>()->IsVisible());
    EXPECT_EQ(copied(), "") << "the toast is still there";
    // The id changes after the widget was made, so the last copy shows that it is read at the
    // press and not kept from the start.
    account.UserId = "lev";
    StepFor(2s);
    EXPECT_EQ(copied(), "lev");
    widget.Close();
    loop.Step();
}

TEST(UIRichTextLineGradientTest, ColoursLieEvenlyBetweenTheEnds)
{
    const auto three = UIRichTextLineGradient::GetGradients(Qt::black, Qt::white, 3);
    ASSERT_EQ(three.size(), 3u);
    EXPECT_EQ(three[0], QColor(Qt::black));
    // Black is 0 and white is 1, so the middle one of three colours lies at 0.5.
    EXPECT_NEAR(three[1].redF(), 0.5, 0.001);
    EXPECT_EQ(three[2], QColor(Qt::white));
    // A text without letters asks for no colours and gets an empty list.
    EXPECT_TRUE(UIRichTextLineGradient::GetGradients(Qt::black, Qt::white, 0).empty());
}

TEST(UIRichTextLineGradientTest, EveryLetterHasItsColour)
{
    // The using declaration makes Draw public here, so the test can paint into an image without a
    // window.
    struct Painted : UIRichTextLineGradient
    {
        using UIRichTextLineGradient::Draw;
    } text;
    text.setProperty("look", QVariant::fromValue(TextLook{"Vollkorn", 700, 60, 1}));
    text.setProperty("firstColor", QColor(Qt::red));
    text.setProperty("lastColor", QColor(Qt::blue));
    text.setProperty("text", "The lamps are lit");
    // The text gets exactly the size it asks for, so x divided by the image width is the place
    // along the gradient.
    text.setSize({text.implicitWidth(), text.implicitHeight()});
    QImage image(text.size().toSize(), QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    text.Draw(painter);
    painter.end();
    int end = 0;
    // Looks at fully opaque pixels alone, as the half-covered edges of letters would blur the
    // colours. Blue has to grow with x, about 0.5 in the middle, while red and blue together stay
    // near 1, as in any mixture of the two.
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (const QColor colour = image.pixelColor(x, y); colour.alpha() == 255) {
                end = std::max(end, x);
                ASSERT_NEAR(colour.blueF(), double(x) / image.width(), 0.2) << x; // letters differ in width
                ASSERT_NEAR(colour.redF() + colour.blueF(), 1, 0.02) << x;
            }
    // The rightmost opaque pixel has to lie in the last twentieth of the image, otherwise the end
    // of the text was cut off or squeezed.
    EXPECT_GT(end, image.width() * 0.95) << "all words have room";
}

TEST(SafeAreaViewTest, LeavesOutWhatIsCovered)
{
    EXPECT_EQ(SafeAreaView::Anchors({1000, 2000}, {}), QRectF(0, 0, 1, 1));
    // The result is in fractions of the window: 100 of 2000 covered at the top gives a y of 0.05,
    // and the 1850 left between top and bottom give a height of 0.925.
    EXPECT_EQ(SafeAreaView::Anchors({1000, 2000}, {0, 100, 0, 50}), QRectF(0, 0.05, 1, 0.925));
}

} // namespace Code
