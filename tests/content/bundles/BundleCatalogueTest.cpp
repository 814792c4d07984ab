/*
 * Reads a catalogue from text, writes it back and compares the two, then looks entries up by key.
 * Keys stay in the order in which they were first met.
 */
#include "content/bundles/BundleCatalogue.h"

#include <gtest/gtest.h>

using namespace Code;

namespace {

// Whether a list is another edition is told by its text.
TEST(BundleCatalogueTest, IsWrittenAsItWasRead)
{
    const auto entry = [](const QByteArray& address, const QByteArray& version) {
        return R"({"FileName":"","AssetAddress":")" + address + R"(","BundleName":"карта_)" + version +
               R"(.bundle","Hash":")" + version + "\"}";
    };
    const auto list = [&](const QByteArray& assets) {
        return R"({"Configs":{"7":)" + entry("b", "1") + R"(,"-2":)" + entry("", "2") + R"(},"Assets":{)" + assets +
               "}}";
    };
    const QByteArray a = R"("a":)", b = R"("b":)";
    // Neither 7 before -2 nor b before a is sorted order, so a map that sorted its keys would fail
    // here.
    const auto whole = list(b + entry("b", "3") + ',' + a + entry("a", "4"));
    EXPECT_EQ(Json::Write(Json::ReadAnswer<Catalog>(whole)), whole);

    // b comes twice, with 1 and then with 3: it keeps its first place, ahead of a, and takes the
    // last value.
    const auto repeated = list(b + entry("b", "1") + ',' + a + entry("a", "4") + ',' + b + entry("b", "3"));
    const auto catalogue = Json::ReadAnswer<Catalog>(repeated);
    EXPECT_EQ(Json::Write(catalogue), whole) << "the last one counts";
    EXPECT_EQ(catalogue.Configs.Find(-2)->Hash, "2");
    EXPECT_EQ(catalogue.Assets.Find("a")->Hash, "4");
    EXPECT_FALSE(catalogue.Assets.Find("c"));
}

} // namespace
