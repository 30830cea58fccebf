#pragma once

#include "CPI_IdTemplates.h"
#include "GUI_Model.h"
#include "OBS_Observer.h"
#include "StringC.h"
#include "Tokens/PointEntry.h"

#include <memory>
#include <optional>

namespace FWK {

/** What an input for the id of a point, line or area shows. Its subject tells of every change with data 0. */
class PointIdModelC : public GUI::ModelC {
public:
    enum NotificationT : unsigned short {
        NC_ON_VALUE_CHANGED = 1,
        NC_ON_DISPLAY_FORMAT_CHANGED = 2,
        NC_ON_CURSOR_POS_CHANGED = 3,
        NC_ON_POINT_ID_MODE_CHANGED = 4,
        NC_ON_ACCESS_MODE_CHANGED = 5,
        /** Asks the inputs to write into the model what they hold. */
        NC_DO_MODEL_UPDATE = 6
    };

    PointIdModelC() = default;

    virtual const StringC& GetPointId() const { return m_spId->id; }
    /** With keepBackup, Restore brings back what stood before the first of such changes. */
    virtual void SetPointId(const StringC& id, bool keepBackup = false);
    virtual void Restore();
    void DeleteBackups() { m_spId->backup.reset(); }
    /** The id that the user had typed for this point before he typed another one over it; mostly empty. */
    const StringC& GetReplacedId() const { return m_spId->replaced; }
    void SetReplacedId(const StringC& id) { m_spId->replaced = id; }

    unsigned char GetPtIdCursorPos() const { return m_spId->cursor; }
    virtual void SetPtIdCursorPos(unsigned char position);
    CPI::eIdTemplateMode GetPointIdMode() const { return m_spId->mode; }
    virtual void SetPointIdMode(CPI::eIdTemplateMode mode);
    bool IsPointIdReadOnly() const { return m_spId->readOnly; }
    virtual void SetPointIdAccessMode(bool readOnly);

    // The prompts are not notified: inputs show them with the next change of anything else.
    unsigned short GetRunningPtIdPrompt() const { return m_spId->runningPrompt; }
    void SetRunningPtIdPrompt(unsigned short token) { m_spId->runningPrompt = token; }
    unsigned short GetIndivPtIdPrompt() const { return m_spId->individualPrompt; }
    void SetIndivPtIdPrompt(unsigned short token) { m_spId->individualPrompt = token; }
    /** Shows a fixed text in place of an id made of date and time. */
    bool IsPointIdTimeAndDateView() const { return m_spId->timeAndDate; }
    virtual void SetPointIdTimeAndDateView(bool timeAndDate) { m_spId->timeAndDate = timeAndDate; }

    OBS::SubjectC* GetPointIdSubject() const { return &m_spId->subject; }
    /** Notified when the input is to take the focus. */
    OBS::SubjectC* GetFocusPointIdSubject() const { return &m_spId->focusSubject; }
    void FocusPointId() { m_spId->focusSubject.Notify(0); }

protected:
    /** Shares everything with the other model. */
    PointIdModelC(const PointIdModelC& other) = default;
    PointIdModelC& operator=(const PointIdModelC&) = delete;

private:
    struct IdT {
        StringC id;
        std::optional<StringC> backup;
        StringC replaced;
        unsigned char cursor = 0;
        CPI::eIdTemplateMode mode = CPI::ID_TEMPLATE_RUNNING;
        bool timeAndDate = false;
        bool readOnly = false;
        unsigned short runningPrompt = POINT_ID_TOK;
        unsigned short individualPrompt = INDIVIDUAL_ID_TOK;
        OBS::SubjectC subject;
        OBS::SubjectC focusSubject;
    };
    std::shared_ptr<IdT> m_spId = std::make_shared<IdT>();
};

}  // namespace FWK
