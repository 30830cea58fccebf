/*
 * Tells the lists which line or area to select: UpdateList keeps the id and notifies, and the page
 * that is told fetches it with GetUniqueIdToSelect.
 */
#include "DataManagement/FWK_DataManagementModel.h"

#include <utility>

namespace FWK {

namespace {

std::unique_ptr<DataManagementNotifyC> s_upNotifier;

}  // namespace

DataManagementNotifyC* DataManagementNotifyC::Instance()
{
    if (!s_upNotifier)
        s_upNotifier = std::make_unique<DataManagementNotifyC>();
    return s_upNotifier.get();
}

bool DataManagementNotifyC::Destroy() { return std::exchange(s_upNotifier, nullptr) != nullptr; }

void DataManagementNotifyC::UpdateList(unsigned short code, const StringC& id)
{
    if (code == NC_UPDATE_LINE_LIST || code == NC_UPDATE_LINE_LIST_ITR)
        m_sLine = id;
    else if (code == NC_UPDATE_AREA_LIST || code == NC_UPDATE_AREA_LIST_ITR)
        m_sArea = id;
    else
        return;
    // Comes after the id is stored, since observers fetch it during this call.
    m_oSubject.Notify(code, 0);
}

// Knows just the plain list codes and gives an empty id for the ITR ones. With clear, an id is
// handed out once.
StringC DataManagementNotifyC::GetUniqueIdToSelect(unsigned short code, bool clear)
{
    if (code != NC_UPDATE_LINE_LIST && code != NC_UPDATE_AREA_LIST)
        return {};
    StringC& id = code == NC_UPDATE_LINE_LIST ? m_sLine : m_sArea;
    return clear ? std::exchange(id, {}) : id;
}

}  // namespace FWK
