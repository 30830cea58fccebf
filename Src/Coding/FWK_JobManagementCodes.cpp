#include "Jobs/FWK_JobManagement.h"

#include "OfferLinework.h"

#include "Jobs/FWK_MemoryDevices.h"

#include "Coding/FWK_TapsetsCodeBlock.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_SourceJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"
#include "Tokens/Coding.h"

#include "CPI_Archive.h"
#include "GUI_Desktop.h"
#include "OBS_Later.h"

namespace FWK {

namespace {

using eDevicesT = AppSystemInfoC::eDevicesT;

constexpr double KILOBYTE = 1024;

/** The two databases between which codes are copied. */
class CodeCopyC {
public:
    /** False when one is missing; of errors the user has been told. */
    bool Open(const ODM::DbDatabaseInfoC* source, eDevicesT sourceDevice, const ODM::DbDatabaseInfoC* target,
              eDevicesT targetDevice)
    {
        // The target is looked at only after the source is open: opening a job also opens the measurement
        // job, and only then its description, which may be the target, has a database name.
        if (!isThere(source) || !m_oSource.Open(*source, sourceDevice, source->GetKind()) || !isThere(target))
            return false;
        // When the source does not open, SourceJobC tells the user.
        const bool isOpen = m_oTarget.Open(*target, targetDevice, target->GetKind());
        if (!isOpen)
            ShowMessage(MsgDefC(MSG_JOB_VERSION));
        return isOpen;
    }

    ODM::DbDatabaseC* Source() const { return m_oSource.GetDatabase(); }
    bool IsInPart() const { return m_oSource.IsInPart(); }
    ODM::DbDatabaseC* Target() const { return m_oTarget.GetDatabase(); }

private:
    static bool isThere(const ODM::DbDatabaseInfoC* info) { return info && !info->GetDatabaseName().empty(); }

    GUI::HourGlasC m_oHourglass;
    SourceJobC m_oSource;
    JobHelperC m_oTarget;
};

bool HasRoom(const ODM::DbDatabaseC& source, eDevicesT device)
{
    const unsigned long size = source.GetConnection()->GetSizeOfLocalCodelist(source.GetDBName());
    const unsigned long free = AppSystemInfoC::GetFreeSpaceOnDevice(device);
    if (size <= free)
        return true;
    const StringC name = NameOfDeviceInSentence(NumberOf(device));
    const StringC what(0, CODELIST_TOK);
    ShowMessage(MsgDefC(MSG_NO_SPACE_ONE, 0, name, what, what, size / KILOBYTE, name, free / KILOBYTE));
    return false;
}

void Report(unsigned long copied, unsigned long known, const StringC& where, bool isInPart)
{
    MsgDefC message(MSG_CODES_COPIED, 0, copied, where);
    if (known > 0)
        message.SetMsgText(StringC().Format(StringC(0, CODES_PARTLY_COPIED_TOK), copied, where, known));
    ShowMessage(isInPart ? ReportInPart(message) : message);
}

/** The first point code that draws lines or areas; empty without one. */
StringC FirstThatDraws(const ODM::DbDatabaseC* codes)
{
    ODM::DbCodeDescriptorIteratorC code;
    const ODM::DbCodeDescriptorExtentC all(codes);
    for (all.SetupIterator(code); code.Not_done(); code.Advance())
        if (code.GetElement()->GetIntendedUse() == ODM::DbCodeDescriptorC::IUK_PointCode &&
            code.GetElement()->GetStringableFlag())
            return code.GetElement()->GetCodeId();
    return {};
}

/** As delivered, linework is off, and the codes of the office would draw nothing all day. Whoever has stored
 * the settings for coding, or answered NO, keeps it off on purpose, and is only told. */
void TellWhenLineworkIsOff(const StringC& codeId)
{
    if (CodingSettings().GetLinework() != CL_On)
        OfferLinework(codeId, !CPI::ConfigSetArchiveC(0, SET_CODING).Load());
}

}  // namespace

void JobManagementControllerC::ImportCodes(const ODM::DbDatabaseInfoC* source, eDevicesT sourceDevice,
                                           const ODM::DbDatabaseInfoC* target, eDevicesT targetDevice,
                                           bool sourceText, bool report)
{
    CodeCopyC copy;
    if (!copy.Open(source, sourceDevice, target, targetDevice) || !HasRoom(*copy.Source(), targetDevice))
        return;
    unsigned long copied = 0;
    unsigned long known = 0;
    StringC drawing;
    const bool done = TransactionManagerC::Write([&] {
        ODM::DbJobC::ImportCodeDescriptors(copy.Source(), copy.Target(), copied, known);
        ODM::DbJobC& job = *copy.Target()->GetJobObject();
        if (copied > 0 && job.GetKind() != ODM::DbJobC::JK_Codelist) {
            job.SetCodelistName(source->GetJobName());
            job.SetCodeDescriptorSorting(copy.Source()->GetJobObject()->GetCodeDescriptorSorting());
            drawing = FirstThatDraws(copy.Source());
        }
    });
    if (done && sourceText)
        CopyTapsetBlocks(source, sourceDevice, target, targetDevice);
    if (done && report)
        Report(copied, known, StringC(0, sourceText ? INTO_JOB_TOK : INTO_CODELIST_TOK), copy.IsInPart());
    // Another configuration set may come into force together with the codelist.
    if (done && !drawing.IsEmpty())
        OBS::Later([drawing] { TellWhenLineworkIsOff(drawing); });
}

void JobManagementControllerC::CopyTapsetBlocks(const ODM::DbDatabaseInfoC* source, eDevicesT sourceDevice,
                                                const ODM::DbDatabaseInfoC* target, eDevicesT targetDevice)
{
    CodeCopyC copy;
    const auto open = [&] {
        // The code blocks are copied after the codes, and by then the user has been told what is wrong with
        // the source.
        const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_OK, false);
        return copy.Open(source, sourceDevice, target, targetDevice);
    };
    if (open()) {
        TransactionManagerC::Write([&] {
            // Codes on the keys of a job stay. Those of a codelist are replaced, unless the source has none.
            const bool isJob = copy.Target()->GetJobObject()->GetKind() != ODM::DbJobC::JK_Codelist;
            if (!TapsetBlockCollectionC::HasCodes(copy.Target()) ||
                (!isJob && TapsetBlockCollectionC::HasCodes(copy.Source())))
                TapsetBlockCollectionC::CopyAttachments(copy.Source(), copy.Target());
        });
    }
}

}  // namespace FWK
