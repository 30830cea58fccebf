#pragma once

#include "GUI_Model.h"
#include "OBS_Observer.h"
#include "StringC.h"

namespace FWK {

/** A file of one folder, as the user chooses it. */
class FileModelC : public GUI::ModelC {
public:
    /** Of the subject: another file was chosen. */
    static constexpr unsigned short NC_FILE_CHOSEN = 1;

    const StringC& GetCurrentFileName() const { return m_sCurrent; }
    void SetCurrentFileName(const StringC& name);
    /** Proposed while no file is chosen. */
    UTL_FIELD(StringC, DefaultFileName, {})

    /** The folder, with its separator. */
    const std::string& GetPath() const { return m_sPath; }
    void SetPath(const std::string& path);
    /** Which files of the folder can be chosen, such as "*.frt". */
    UTL_FIELD(std::string, FileMask, "*.*")

    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    StringC m_sCurrent;
    std::string m_sPath;
    OBS::SubjectC m_oSubject;
};

}  // namespace FWK
