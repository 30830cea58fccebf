#include "Programs/FWK_FileModel.h"

namespace FWK {

void FileModelC::SetCurrentFileName(const StringC& name)
{
    if (name != m_sCurrent) {
        m_sCurrent = name;
        m_oSubject.Notify(NC_FILE_CHOSEN);
    }
}

void FileModelC::SetPath(const std::string& path)
{
    m_sPath = path;
    if (!path.empty() && path.back() != '\\' && path.back() != '/')
        m_sPath += '\\';
}

}  // namespace FWK
