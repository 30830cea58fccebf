/*
 * Checks SideMissing(), which judges whether the last corner measured belongs between two earlier
 * neighbours. It returns the index of the side to put it in, or -1 if the corner should stay last.
 * Each shape is tried both as an open line and as a closed area, because the same corners can be
 * plain in one reading and doubtful in the other.
 */
#include "../MissedCorner.h"

#include <gtest/gtest.h>

namespace FWK {
namespace {

TEST(MissedCornerTest, OnlyACornerThatPlainlyBelongsBetweenTwoOthersIsFound)
{
    struct CaseT {
        const char* what;
        CornersT corners;
        // Expected side for each reading; side n runs from corner n to corner n + 1.
        int line, area;
    };
    // In the second case {8, 6} belongs between corner 1 at {8, 0} and corner 2 at {4, 9}, hence
    // side 1. The cases with -1 twice are shapes whose last corner comes near an earlier side or
    // corner for a good reason.
    const CaseT cases[] = {
        {"second corner of a square, measured last", {{0, 0}, {9, 9}, {0, 9}, {9, 0}}, 0, 0},
        {"third corner of a square, then the way back", {{0, 0}, {8, 0}, {4, 9}, {0, 9}, {8, 6}}, 1, 1},
        {"a bend of a path", {{0, 0}, {9, 0}, {30, 2}, {39, 0}, {51, 1}, {60, 0}, {20, -1}}, 1, -1},
        {"a post of a straight fence", {{0, 0}, {9, 0}, {30, 0}, {39, 0}, {51, 0}, {60, 0}, {20, 0}}, 1, -1},
        {"the only post between two others", {{0, 0}, {56, 0}, {31, .02}}, 0, -1},
        {"the last post but one", {{0, 0}, {20, 0}, {60, 0}, {40, .01}}, 1, -1},
        {"the end of a fence, measured again", {{0, 0}, {56, 0}, {55.99, 0}}, -1, -1},
        {"triangle that ends on its first side", {{0, 0}, {30, 0}, {30, 20}, {12, 0}}, -1, -1},
        {"thin wall, back on its other face", {{0, 0}, {0, 9}, {.1, 4}}, -1, -1},
        {"square, closed beside its first corner", {{0, 0}, {9, 0}, {9, 9}, {0, 9}, {.1, -.1}}, -1, -1},
        {"wall, back on its other side", {{0, 0}, {0, 5}, {0, 10}, {.3, 10}, {.3, 7}, {.3, 3}}, -1, -1},
        {"hedge, back on its other side", {{0, 0}, {0, 9}, {0, 21}, {2, 20}, {2, 12}, {2, 4}}, -1, -1},
        {"path with a curve, back on its outer side",
         {{30, 0}, {28, 12}, {21, 21}, {12, 28}, {0, 30}, {0, 33}, {8, 32}},
         -1,
         -1},
        {"U", {{0, 0}, {9, 0}, {9, 9}, {6, 9}, {6, 2}, {3, 2}, {3, 9}, {0, 9}}, -1, -1},
        {"path that ends on itself", {{0, 0}, {9, 0}, {18, 0}, {18, 9}, {13, 9}, {13, -.05}}, -1, -1},
        {"saw", {{0, 0}, {2, 6}, {4, 0}, {6, 6}, {8, 0}}, -1, -1},
        {"two points in one place", {{0, 0}, {0, 0}, {9, 0}, {9, 9}, {0, 9}}, -1, -1},
    };
    // Accuracy of the corners, in the unit of their coordinates.
    constexpr double FIXED = 0.01, WITHOUT_CORRECTIONS = 3;
    for (const auto& [what, corners, line, area] : cases) {
        EXPECT_EQ(SideMissing(corners, false, FIXED), line) << what;
        EXPECT_EQ(SideMissing(corners, true, FIXED), area) << what;
    }
    // The same square gives side 0 at an accuracy of 0.01; at 3, against sides of 9, no side is
    // plain enough.
    EXPECT_EQ(SideMissing(cases[0].corners, true, WITHOUT_CORRECTIONS), -1) << "it may lie anywhere";
    // The point lies 2 beside the middle of a side 40 long, too far off for an accuracy of 1.
    EXPECT_EQ(SideMissing({{0, 0}, {0, 40}, {2, 20}}, false, 1), -1) << "it may be the other side of a hedge";
}

}  // namespace
}  // namespace FWK
