#include "../../DataManagement/Test/DataTest.h"

#include "Map/FWK_MapDialog.h"

namespace FWK {

namespace {

using StrokeT = GUI::ScreenT::StrokeT;

/** A job on a map in its own grid. */
class MapTest : public DataTest {
protected:
    MapTest() : DataTest(SIM::EDITION_TOTAL_STATION)
    {
        AppSystemInfoC& system = *AppSystemInfoC::Instance();
        system.SetCurrentTransformationSet(system.GetCurrentTransformationSet(), false);
    }

    static std::vector<StrokeT> strokes(const GUI::ScreenT& screen, StrokeT::KindT kind)
    {
        std::vector<StrokeT> found;
        for (const auto& drawing : screen.drawings) {
            std::ranges::copy_if(drawing.strokes, std::back_inserter(found),
                                 [kind](const StrokeT& stroke) { return stroke.kind == kind; });
        }
        return found;
    }

    /** Sorted, one line a text. */
    std::string texts() const
    {
        std::set<std::string> words;
        for (const StrokeT& stroke : strokes(driver.Screen(), StrokeT::TEXT)) {
            words.insert(stroke.text.ToNarrow());
        }
        std::string all;
        for (const std::string& word : words) {
            all += (all.empty() ? "" : " ") + word;
        }
        return all;
    }
};

}  // namespace

TEST_F(MapTest, ShowsThePointsOfTheJob)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    open(new MapControllerC(10, &job));
    EXPECT_EQ(texts(), "30 m A B");
}

}  // namespace FWK
