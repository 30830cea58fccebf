#pragma once

#include "GUI_List.h"

namespace FWK {

using ListColsT = GUI::ListConfigColsC;

/** One more view of the list: width, alignment and number of each column, from left to right. */
inline void AddView(GUI::ListMultiColCtrlC& list, std::initializer_list<ListColsT::ColT> columns)
{
    ListColsT view;
    for (const auto& [width, align, column] : columns)
        view.AddCol(width, align, column);
    list.AddColConfig(view, true);
}

}  // namespace FWK
