/*
 * Pins the order in which the summation helpers add, because rounding makes float sums depend on
 * it. Letters hands out a, b, c as terms and Written's operator+ brackets both sides, so the final
 * text shows the whole tree of additions.
 */
#include "filter/sums.h"

#include <gtest/gtest.h>

#include <string>

using namespace ryxcv;

namespace {

// A "number" that writes down how it was added up.
struct Written {
  // A sum that starts from an empty value shows this 0, as in ((0+c)+b).
  std::string text = "0";
};
Written operator+(const Written& a, const Written& b) { return {"(" + a.text + "+" + b.text + ")"}; }

// The products a, b, c …
struct Letters {
  int count;
  int size() const { return count; }
  Written operator()(int i) const { return {std::string(1, static_cast<char>('a' + i))}; }
};

TEST(Sums, AddInTheOrderOfTheirName) {
  EXPECT_EQ(kOuterFirst(Letters{3}).text, "((a+c)+b)");
  EXPECT_EQ(kPaired(Letters{5}).text, "(((a+b)+(c+d))+e)");
  EXPECT_EQ(kCrossed(Letters{5}).text, "(((a+c)+(b+d))+e)");
  EXPECT_EQ(kRotated(Letters{5}).text, "(((b+d)+(c+e))+a)");
  EXPECT_EQ(kHead(Letters{5}).text, "((a+(b+c))+(d+e))");
  EXPECT_EQ(kSplit(Letters{5}).text, "(((a+b)+e)+(c+d))");
  EXPECT_EQ(kAscending(Letters{4}).text, "(((a+b)+c)+d)");
  EXPECT_EQ(kDescendingFromZero(Letters{3}).text, "(((0+c)+b)+a)");
}

TEST(Sums, AddInBlocks) {
  EXPECT_EQ(Folded<8>(Letters{8}).text, "(((a+e)+(c+g))+((b+f)+(d+h)))");
  EXPECT_EQ(kLanes<2>(Letters{5}).text, "((((0+a)+c)+((0+b)+d))+e)");
  // The starting value j joins the first lane and the second lane starts from 0; the range 1 to 5
  // leaves out a.
  EXPECT_EQ(AddLanes<2>(Written{"j"}, 1, 5, Letters{5}).text, "(((j+b)+d)+((0+c)+e))");
  EXPECT_EQ(LanesFrom<4>(1, Letters{3}).text, "(((0+a)+b)+c)");
  // One block of four, b to e, fits into 1 to 7; the rest follows from the end, g before f.
  EXPECT_EQ(AddFoldedBlocks<4>(Written{"j"}, 1, 7, Letters{7}).text, "(((j+((b+d)+(c+e)))+g)+f)");
  EXPECT_EQ(kByThrees(Letters{5}).text, "((((0+a)+(b+c))+d)+e)");
  EXPECT_EQ(kBySixes(Letters{8}).text, "(((0+(((((a+b)+c)+d)+e)+f))+g)+h)");
  EXPECT_EQ(kGroupsOfFour(Letters{6}).text, "(((((0+a)+(b+c))+d)+f)+e)");
}

}  // namespace
