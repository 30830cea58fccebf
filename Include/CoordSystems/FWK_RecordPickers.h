#pragma once

#include "CoordSystems/FWK_RecordList.h"

#include "GUI_ComboLine.h"

namespace FWK {

/**
 * A choice of one record. The user chooses in the list that manages the records of that kind; when they take
 * none there, the former record stays chosen as long as it exists.
 */
template <class Record>
class RecordComboBoxC : public GUI::ComboBoxDynCtrlC {
public:
    explicit RecordComboBoxC(RecordListIteratorC<Record>* records) : ComboBoxDynCtrlC(0, 0, 0, records) {}

    /** The stored record; null while none is chosen. */
    Record* GetSelected();
    /** Whether the user is in the list. */
    bool IsOpen() const { return m_bOpen; }

    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void pagesClosed(long code) override;

private:
    /** What was chosen when the list was opened. */
    ODM::RefC<Record> m_oFormer;
    bool m_bOpen = false;
};

/** Such a choice as a line of a page. */
template <class Record>
class RecordComboLineC : public GUI::ComboLineCtrlC {
public:
    /** Without a database the line offers the records of the instrument. It owns the filter. */
    explicit RecordComboLineC(ODM::DbDatabaseC* database = nullptr, ODM::FilterC<Record>* filter = nullptr);

    RecordComboBoxC<Record>* GetRecordBox() const
    {
        return static_cast<RecordComboBoxC<Record>*>(GetComboBoxDynInputCtrl());
    }
};

using CrdSysComboBoxDynCtrlC = RecordComboBoxC<ODM::DbTransformationSetC>;
using EllipsComboBoxDynCtrlC = RecordComboBoxC<ODM::DbEllipsoidC>;
using ProjectionComboBoxDynCtrlC = RecordComboBoxC<ODM::DbProjectionC>;
using TransformationComboBoxDynCtrlC = RecordComboBoxC<ODM::DbTransformationC>;
using GeoidComboBoxDynCtrlC = RecordComboBoxC<ODM::DbGeoidModelC>;
using CscsComboBoxDynCtrlC = RecordComboBoxC<ODM::DbCSCSModelC>;

using CrdSysComboLineC = RecordComboLineC<ODM::DbTransformationSetC>;
using EllipsoidComboLineC = RecordComboLineC<ODM::DbEllipsoidC>;
using ProjectionComboLineC = RecordComboLineC<ODM::DbProjectionC>;
using TransformationComboLineC = RecordComboLineC<ODM::DbTransformationC>;
using GeoidComboLineC = RecordComboLineC<ODM::DbGeoidModelC>;
using CscsComboLineC = RecordComboLineC<ODM::DbCSCSModelC>;

extern template class RecordComboBoxC<ODM::DbTransformationSetC>;
extern template class RecordComboBoxC<ODM::DbEllipsoidC>;
extern template class RecordComboBoxC<ODM::DbProjectionC>;
extern template class RecordComboBoxC<ODM::DbTransformationC>;
extern template class RecordComboBoxC<ODM::DbGeoidModelC>;
extern template class RecordComboBoxC<ODM::DbCSCSModelC>;

extern template class RecordComboLineC<ODM::DbTransformationSetC>;
extern template class RecordComboLineC<ODM::DbEllipsoidC>;
extern template class RecordComboLineC<ODM::DbProjectionC>;
extern template class RecordComboLineC<ODM::DbTransformationC>;
extern template class RecordComboLineC<ODM::DbGeoidModelC>;
extern template class RecordComboLineC<ODM::DbCSCSModelC>;

}  // namespace FWK
