#pragma once

#include "GUI_Model.h"
#include "OBS_Observer.h"
#include "StringC.h"

namespace FWK {

/** A file of one folder, as the user chooses it. */
class FileModelC : public GUI::ModelC {
public:
    /** What the subject tells: another file was chosen, a new one was made, or one was deleted. */
    enum NotificationT : unsigned short { NC_FILE_CHOSEN = 1, NC_FILE_MADE = 2, NC_FILE_DELETED = 3 };

    const StringC& GetCurrentFileName() const { return m_sCurrent; }
    void SetCurrentFileName(const StringC& name);
    /** The file that is proposed while none is chosen. */
    UTL_FIELD(StringC, DefaultFileName, {})

    /** The folder, with its separator. */
    const std::string& GetPath() const { return m_sPath; }
    void SetPath(const std::string& path);
    /** Which files of the folder can be chosen, such as "*.frt". */
    UTL_FIELD(std::string, FileMask, "*.*")

    /** Whether the user can make a new, empty file. */
    UTL_FIELD(bool, NewEnabled, false)
    /** What the list of the files is called. */
    UTL_FIELD(unsigned short, TitleTok, 0)

    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    StringC m_sCurrent;
    std::string m_sPath;
    OBS::SubjectC m_oSubject;
};

}  // namespace FWK
