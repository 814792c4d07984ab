#include "platform/Text.h"

#include <gmock/gmock.h>

using namespace Code;

TEST(TextTest, OnlyTheGamesOwnMarkupMeansAnything)
{
    const std::pair<const char*, const char*> cases[] = {
        {"a <b>b</b> <I>c</I>", "a <b>b</b> <i>c</i>"},
        {"<color=#FF0010>r</color><color=#FF001080>h</color><color=\"red\">n</color>",
            "<font color=\"#ff0010\">r</font><font color=\"#80ff0010\">h</font><font color=\"#ff0000\">n</font>"},
        {"<link=\"12\">Lora</link>", "<a href=\"12\">Lora</a>"},
        {"one<br>two\nthree<br/>four", "one<br>two<br>three<br>four"},
        {"three   blanks", "three \u00a0\u00a0blanks"},
        // what isn't closed, or was never opened
        {"<b>a<i>b", "<b>a<i>b</i></b>"},
        {"a</b></color>", "a"},
        {"<color=none at all>a</color>", "a"},
        // what could load something, or pretend to be something else
        {"<img src='http://x/'>", "&lt;img src='http://x/'&gt;"},
        {"<a href=\"x\">&amp;", "&lt;a href=&quot;x&quot;&gt;&amp;amp;"},
        {"<link=x' onclick='y>z</link>", "<a href=\"x' onclick='y\">z</a>"},
        {"<b onclick=x>a < b", "&lt;b onclick=x&gt;a &lt; b"},
    };
    for (const auto& [markup, html] : cases)
        EXPECT_EQ(MarkupToQt(markup), QString(html)) << markup;
    EXPECT_EQ(
        MarkupToQt("<b>" + PlainInMarkup("<i>Eve</i>") + "</b>").remove(u'\u2060'), "<b>&lt;i&gt;Eve&lt;/i&gt;</b>");
}
