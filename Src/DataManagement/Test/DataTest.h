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
};

}  // namespace FWK
