#include "filter/sums.h"

#include <gtest/gtest.h>

#include <string>

using namespace ryxcv;

// A "number" that writes down how it was added up.
struct Written {
  std::string text = "0";
};
static Written operator+(const Written& a, const Written& b) { return {"(" + a.text + "+" + b.text + ")"}; }
static Written P(int i) { return {std::string(1, static_cast<char>('a' + i))}; }

TEST(Sums, AddInTheOrderOfTheirName) {
  EXPECT_EQ(AddAscending<Written>(P(0), 1, 4, P).text, "(((a+b)+c)+d)");
  EXPECT_EQ(AddDescending<Written>({}, 0, 3, P).text, "(((0+c)+b)+a)");
  EXPECT_EQ(OuterFirst<Written>(P).text, "((a+c)+b)");
  EXPECT_EQ(Paired<Written>(P).text, "(((a+b)+(c+d))+e)");
  EXPECT_EQ(Crossed<Written>(P).text, "(((a+c)+(b+d))+e)");
  EXPECT_EQ(Rotated<Written>(P).text, "(((b+d)+(c+e))+a)");
  EXPECT_EQ(Split<Written>(P).text, "(((a+b)+e)+(c+d))");
  EXPECT_EQ(Head<Written>(P).text, "((a+(b+c))+(d+e))");
}

TEST(Sums, AddInBlocks) {
  EXPECT_EQ((Folded<Written, 8>(P).text), "(((a+e)+(c+g))+((b+f)+(d+h)))");
  EXPECT_EQ((Lanes<Written, 2>(5, P).text), "((((0+a)+c)+((0+b)+d))+e)");
  EXPECT_EQ((AddLanes<Written, 2>(P(9), 1, 5, P).text), "(((j+b)+d)+((0+c)+e))");
  EXPECT_EQ((LanesFrom<Written, 4>(1, 3, P).text), "(((0+a)+b)+c)");
  EXPECT_EQ((AddFoldedBlocks<Written, 4>(P(9), 1, 7, P).text), "(((j+((b+d)+(c+e)))+g)+f)");
  EXPECT_EQ(ByThrees<Written>(5, P).text, "((((0+a)+(b+c))+d)+e)");
  EXPECT_EQ(BySixes<Written>(8, P).text, "(((0+(((((a+b)+c)+d)+e)+f))+g)+h)");
  EXPECT_EQ(GroupsOfFour<Written>(6, P).text, "(((((0+a)+(b+c))+d)+f)+e)");
}
