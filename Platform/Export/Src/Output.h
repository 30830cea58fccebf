#pragma once

#include "PRF_Controller.h"

#include <memory>

namespace PRF {

/** Where the text goes, block by block. */
class OutputC {
public:
    virtual ~OutputC() = default;

    /** The file of that path, or without one the device that the active configuration set has for exported
     * points. */
    static std::unique_ptr<OutputC> Open(const std::string& path, bool append);

    /** After the first error all further text is left out; Finish answers that error. */
    void Write(const std::string& text)
    {
        if (m_eResult == PRF_OK)
            m_eResult = write(text);
    }
    ResultT Finish() { return m_eResult == PRF_OK ? finish() : m_eResult; }
    bool IsGood() const { return m_eResult == PRF_OK; }

protected:
    virtual ResultT write(const std::string& text) = 0;
    virtual ResultT finish() { return PRF_OK; }

private:
    ResultT m_eResult = PRF_OK;
};

}  // namespace PRF
