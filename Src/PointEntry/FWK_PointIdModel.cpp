/*
 * Keeps a point id and how it is edited in state behind m_spId. Setters write first and notify
 * afterwards, so an observer that reads back finds the new value.
 */
#include "PointEntry/FWK_PointIdModel.h"

namespace FWK {

void PointIdModelC::SetPointId(const StringC& id, bool keepBackup)
{
    // With id A, setting B and then C with keepBackup leaves A as the backup, since an existing
    // one is not overwritten.
    if (!keepBackup)
        m_spId->backup.reset();
    else if (!m_spId->backup)
        m_spId->backup = m_spId->id;
    if (id != m_spId->id)
        m_spId->replaced = {};
    m_spId->id = id;
    m_spId->subject.Notify(NC_ON_VALUE_CHANGED);
}

void PointIdModelC::Restore()
{
    // The copy is needed: SetPointId takes a reference and may reset the backup that it would
    // refer to.
    if (m_spId->backup)
        SetPointId(StringC(*m_spId->backup));
}

void PointIdModelC::SetPtIdCursorPos(unsigned char position)
{
    m_spId->cursor = position;
    m_spId->subject.Notify(NC_ON_CURSOR_POS_CHANGED);
}

void PointIdModelC::SetPointIdMode(CPI::eIdTemplateMode mode)
{
    m_spId->mode = mode;
    m_spId->subject.Notify(NC_ON_POINT_ID_MODE_CHANGED);
}

void PointIdModelC::SetPointIdAccessMode(bool readOnly)
{
    m_spId->readOnly = readOnly;
    m_spId->subject.Notify(NC_ON_ACCESS_MODE_CHANGED);
}

}  // namespace FWK
