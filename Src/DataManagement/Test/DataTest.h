#pragma once

#include "../../Jobs/Test/JobTest.h"

#include "DataManagement/FWK_DataManagement.h"
#include "Jobs/FWK_FilterAccessors.h"

namespace FWK {

/** A job, its lists, and data management on it. */
class DataTest : public JobTest {
protected:
    using JobTest::JobTest;
    using PointT = SDI::PositionC;

    static std::string idsOf(GUI::ListIteratorC& list)
    {
        std::string ids;
        for (bool more = list.Reset(false); more; more = list.Advance())
            ids += (ids.empty() ? "" : " ") + list.GetElementStr().ToNarrow();
        return ids;
    }

    /** Changes the filter that the job keeps for its points. */
    template <class Change>
    void filterPoints(const Change& change)
    {
        write([&] {
            DMPointFilterAccessorC stored(FilterAccessorC::CreateFilterSettings(&job));
            change(stored);
        });
    }

    void openData()
    {
        GUI::AppMgntC::SetActiveApp(new DataManagementAppC(&job));
        OBS::Settle();
    }

    /** The first column of the table on the screen; the selected row stands in brackets. */
    std::string rows() const
    {
        const auto screen = driver.Screen();
        std::string text;
        for (size_t i = 0; screen.list && i < screen.list->rows.size(); ++i) {
            const std::string id = screen.list->rows[i].cells[0].text.ToNarrow();
            text += (i ? " " : "") + (int(i) == screen.list->selected ? "[" + id + "]" : id);
        }
        return text;
    }

    /** Into the line with this label. */
    void enter(const StringC& label, const StringC& value)
    {
        const auto screen = driver.Screen();
        const auto line = std::ranges::find(screen.lines, label, &GUI::ScreenT::LineT::label);
        ASSERT_NE(line, screen.lines.end()) << label.ToNarrow();
        driver.Tap(short(line->rect.x + line->rect.width - 5), short(line->rect.y + line->rect.height / 2));
        driver.Type(value);
        driver.Enter();
    }
};

}  // namespace FWK
