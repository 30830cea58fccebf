#pragma once

#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

/** For a line or area that was begun at once with that code: until its first point the values on the page are
 * its own. */
bool AwaitsValues(const ODM::DbFeatureRefC& feature, const ODM::DbCodeDescriptorRefC& code);

/**
 * Finds the line or area to which a point belongs. What comes first decides:
 *
 * 1. "Begin" makes a new one, "Reopen" takes that one, whatever the code is.
 * 2. What the user has just opened by hand, unless the code draws another one.
 * 3. Under the same code and string a logged point joins the user's line; his joins the logged one when he
 *    has just chosen that code, or has nothing open.
 * 4. What such points drew last, as long as code and string stay.
 * 5. The last one with the same code and string, else a new one. A code chosen anew that draws nothing closes
 *    what is open.
 *
 * `./days lines table` shows each case.
 */
class LineAreaSelectionC {
public:
    LineAreaSelectionC(SurveyModelC& model, bool isAutoPoint)
        : m_oModel(model),
          m_eOpener(isAutoPoint ? LinesAreasManagerC::OPENER_AUTO_POINTS : LinesAreasManagerC::OPENER_POINTS)
    {
    }

    /** A line or area that is to be opened again anyway, or null. False when the user gives no id for a new
     * one. */
    bool Select(const ODM::DbFeatureRefC& toOpen, double time);
    /** The page shows the line or area to which its code goes back: what the next point can do there, and its
     * values, but for those that were entered. */
    void Show();
    /** The user has just entered a code that draws nothing: the point has it on any line. */
    bool IsOwnCodeEntered();
    /** What was selected is open then, and nothing else. */
    void Open() const;

    /** The line or area that gets the code; null when it is one of points, or when it has it already. */
    const ODM::DbFeatureRefC& GetOwner() const { return m_oOwner; }
    bool IsCodeOfPoint() const { return m_bOfPoint; }
    /** False when the code has decided what is open, and nothing is left to do there. */
    bool IsForLinework() const;
    /** For the model; none leaves its value. */
    LineworkFlagT GetNextLinework() const { return m_eNext; }
    /** It goes on with the next point, and with it its values: defaults would take their place in the job. */
    bool IsCodeOfFeature() const { return m_eNext == LWF_Continue && !m_bOfPoint; }

private:
    using OpenerT = LinesAreasManagerC::OpenerT;

    void readCode();
    bool selectForDrawing(bool changed);
    bool selectForOther(bool changed);
    bool create();

    /** The linework value lets lines and areas as they are. */
    bool continues() const;
    bool begins() const;
    bool beginsAny() const;
    /** A new one is open, which waits for its first point, and not for points beside a logged way. */
    bool isAwaited(DMFeatureTypeT type, OpenerT opener) const;
    /** The same, but for one that a code began: it is empty because that was a slip. */
    bool isBegunByHand(DMFeatureTypeT type) const;
    /** A code chosen anew that leads back to none ends what the user draws. */
    bool endsOpen() const;
    /** The user has just opened a line or area by hand, and the code draws no other one. When it was changed
     * that ends what he drew before. */
    bool goesOnWithNew(bool changed) const;
    /** What the user has begun by hand waits for its first point. */
    bool isNewAwaited() const;
    /** A logged point goes on with the user's lines under the same code, true then; also with what he has
     * just opened. */
    bool joinUser(bool changed) const;
    /** His code draws what is being logged. He leaves his line for it only with another code. */
    bool isLogged(bool changed) const;
    bool joinLogged(bool changed) const;
    /** Open are the lines and areas of such points, or, true then, those of the others under the same code.
     */
    bool returnToOwn(bool changed) const;

    /** To which code and string lead back; null when there is none. */
    ODM::DbFeatureRefC find() const;
    ODM::DbFeatureRefC findCoded() const;
    /** For a code of points: by the id, when ids are made of it, else by the last point of its own. */
    ODM::DbFeatureRefC findStrung() const;
    /** The code of its last corner that has the one on the page. */
    ODM::DbCodeInstanceRefC lastOfString(const ODM::DbFeatureRefC& feature) const;
    /** Without a code: none. */
    bool isOfString(const ODM::DbCodeInstanceRefC& code) const;

    SurveyModelC& m_oModel;
    const OpenerT m_eOpener;
    ODM::DbFeatureRefC m_oToOpen;
    double m_dTime = 0;

    ODM::DbCodeDescriptorC* m_poCode = nullptr;
    /** Number of the attribute that tells strings apart; 0 for none. */
    unsigned short m_unAttribute = 0;
    ODM::DbVariantC m_oValue;
    DMFeatureTypeT m_eType = DMF_Lines;

    ODM::DbFeatureRefC m_oOwner;
    bool m_bOfPoint = false;
    /** Its points make lines or areas. */
    bool m_bDraws = false;
    bool m_bDecided = false;
    bool m_bCreated = false;
    LineworkFlagT m_eNext = LWF_None;
    ODM::DbFeatureRefC m_oSelected;
};

}  // namespace FWK
