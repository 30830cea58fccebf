#pragma once

#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_FeatureListIterator.h"

namespace FWK {

/** Whether the line or area has this code with its default values, but no point yet, as after "New line at
 * once". Its first point then gives it the values on the page. */
bool AwaitsValues(const ODM::DbFeatureRefC& feature, const ODM::DbCodeDescriptorRefC& code);

/**
 * Decides which line a measured point joins, by the code on the page. All that is said of lines here goes for
 * areas, too. Who does what while a point is stored, in this order:
 *
 * - PointStoreC calls the others.
 * - LineworkHelperC finds the line that "Reopen" means, perhaps by asking the user.
 * - LineAreaSelectionC finds or makes the line that the code means (Select), opens it and closes the others
 *   (Open).
 * - LineworkHelperC does what is left of the choice under Linework, such as "Reopen". Then the point joins
 *   each open line, and "End" closes them. A corner of an open area that is measured again keeps its place.
 * - LinesAreasManagerC holds the open lines all the time. The user's points have their own, and so have the
 *   auto points, which the instrument logs by itself. Lines are opened and closed there by hand, too.
 *
 * The first of these rules that fits tells which line it is. A string is the value of the string attribute,
 * such as the 2 of KERB 2.
 *
 * 1. "Begin" makes a new line, and "Reopen" takes a former one, whatever the code is. One exception: when the
 *    code begins an area or goes back to one, "Begin line" is ignored. So is "Begin area" for a line.
 * 2. A line that the user has just opened by hand takes his next point, unless the code draws another line.
 *    Of several, those drawn with other codes close when he has just chosen a code that draws. When an auto
 *    point can take it instead, LinesAreasManagerC::TakeNew tells.
 * 3. The user and the auto points draw one line together when they have the same code and string: an auto
 *    point joins the user's line; a point of the user joins the line of the auto points when its code draws
 *    lines, and he has just chosen this code or has no line open.
 * 4. While code and string stay the same, the point joins the lines that are open.
 * 5. Else it joins the last line with the same code and string. Where there is none, or the code has no
 *    string, a new line begins. The first point with a code that draws nothing closes the open lines.
 *
 * While linework is switched off, the code decides nothing: each point joins the lines that are open.
 * `./days lines table` shows an example of each case.
 */
class LineAreaSelectionC {
public:
    LineAreaSelectionC(SurveyModelC& model, bool isAutoPoint)
        : m_oModel(model),
          m_eOpener(isAutoPoint ? LinesAreasManagerC::OPENER_AUTO_POINTS : LinesAreasManagerC::OPENER_POINTS)
    {
    }

    /** Chooses the line or area, and makes it if need be. toOpen is the one that "Reopen" means, or null.
     * False when the user gives no id for a new one: then the point must not be stored. */
    bool Select(const ODM::DbFeatureRefC& toOpen, double time);
    /** Called when the user has entered a code: finds the line or area with which the code goes on. The page
     * then offers the choices under Linework that fit it, and shows its values, except where the user has
     * entered others. */
    void Show();
    /** Called when the user has entered a value. Who enters another owner for his second lawn may believe
     * that an area of its own begins with it. Said once: others mean the corner. */
    void TellOfArea();
    /** The user has just entered a code that draws nothing, such as TREE, or values for it. The point keeps
     * it, even when "Reopen" takes a line that has another code. */
    bool IsOwnCodeEntered();
    /** Opens the selected line or area, if there is one, and closes the others. Where the code has decided
     * nothing, all stay as they are. */
    void Open();

    /** The line or area with which a measured point goes on: the first open one or, when the user has just
     * chosen the code or nothing is open, that which the auto points draw with it, or to which it leads back.
     * Null when there is none. */
    ODM::DbFeatureRefC FindToGoOn();
    /** Whether a new line or area begins with the next point, which is a corner of another one with this code
     * already, or any known point while the code waits: the user may only want to check it. */
    bool BeginsAtCorner();
    /** What the next point may belong to, or not: only the user knows. */
    struct DoubtT {
        enum KindT {
            NONE,
            /** Another code has closed it, and its own comes back, as behind a gully on the way. Not for an
             * area as in FAR. */
            CUT,
            /** Opened by hand and drawn with another code, which draws nothing else. */
            OPENED,
            /** The open area could be complete, and all of its corners are further away than it is wide. */
            FAR
        } kind = NONE;
        ODM::DbFeatureRefC feature;
    };
    DoubtT FindDoubt();
    DMFeatureTypeT GetType() const { return m_eType; }
    /** The code on the page draws lines or areas, and linework is on. */
    bool IsDrawing() const { return m_bDraws; }

    /** The choice under Linework neither begins, reopens, bends nor ends anything. */
    bool Continues() const;
    /** The line or area with which the code on the page is stored. Null when the code is stored with the
     * point, or when an open line or area goes on with the code that it has. */
    const ODM::DbFeatureRefC& GetOwner() const { return m_oOwner; }
    bool IsCodeOfPoint() const { return m_bOfPoint; }
    /** The line or area that the code on the page draws; null when it draws none, or several are open. */
    const ODM::DbFeatureRefC& GetDrawn() const { return m_oDrawn; }
    /** Whether the choice under Linework is still to be carried out. False when Select and Open have done all
     * of it. */
    bool IsForLinework() const;
    /** What the page shows under Linework for the next point, unless IsForLinework; LWF_None leaves what it
     * shows. */
    LineworkFlagT GetNextLinework() const { return m_eNext; }
    /** The code belongs to the line or area, which goes on with the next point. Its values must stay on the
     * page: default values there would replace them in the job. */
    bool IsCodeOfFeature() const { return m_eNext == LWF_Continue && !m_bOfPoint; }

private:
    using OpenerT = LinesAreasManagerC::OpenerT;

    void readCode();
    void readCode(const EnteredCodeC& entered);
    bool selectForDrawing(bool changed);
    bool selectForOther(bool changed);
    bool create();

    bool begins() const;
    bool beginsAny() const;
    /** Exactly one line or area of this type is open, and it waits for its first point: it has neither points
     * nor a code. One that takes only the offset points beside auto points does not count. */
    bool isAwaited(DMFeatureTypeT type, OpenerT opener) const;
    /** As isAwaited, but the user has opened the line or area by hand. One that a code opened is empty
     * because its only point was a slip and was deleted: it waits for nothing. */
    bool isBegunByHand(DMFeatureTypeT type) const;
    /** Asked for a code that was just chosen and belongs to no line: whether the next point closes the lines
     * that the user draws. */
    bool endsOpen() const;
    /** Another configuration set may have switched linework off. Said once, and only where the code has drawn
     * a line or area of the job that another one closed: others leave linework off on purpose. */
    void tellOfLinework() const;
    /** The code leads back to a closed line or area. Whoever adds a forgotten corner may believe that it
     * comes where he stands. Said once a start: others draw two kerbs in turn. */
    void tellOfEnd() const;
    /** Remembers for findCut which line or area the point being stored closes. */
    void noteClosed() const;
    /** The line or area that was drawn last with the code on the page, if only another code has closed it, or
     * a start while the auto points drew it. */
    ODM::DbFeatureRefC findCut() const;
    bool isFar(const ODM::DbFeatureC& area) const;
    /** The user has just opened a line or area by hand, and the code draws no other one: his point joins
     * it. */
    bool joinsNew() const;
    /** Answers joinsNew. When the user has also changed the code, the lines that he drew before are closed.
     */
    bool goOnWithNew(bool changed);
    /** Of what the user has just opened by hand, only that goes on which has the code on the page, or is
     * drawn without one, such as a new area along a kerb. */
    void leaveOtherCodes();
    /** A line or area of the user is open and waits for its first point. */
    bool isNewAwaited() const;
    /** For an auto point. True when the user's lines have the same code and string: the point joins them.
     * Else it may still join a line that the user has just opened by hand. */
    bool joinUser(bool changed);
    /** For a point of the user: its code and string are those of the line that the auto points draw. While he
     * has a line of his own, he leaves it for that one only after choosing a code. */
    bool isLogged(bool changed) const;
    bool joinLogged(bool changed);
    /** From here on the user's lines and areas count as open for a point of the user, those of the auto
     * points for an auto point. True when these are the same now, as they have the same code and string. */
    bool returnToOwn(bool changed);

    /** The last line or area with the code and string on the page; null when there is none. */
    ODM::DbFeatureRefC find() const;
    ODM::DbFeatureRefC findCoded() const;
    /** For codes that are stored with points: finds the line or area by its id where ids are made of code and
     * string, else by the codes of its points. */
    ODM::DbFeatureRefC findStrung() const;
    /** Only one line or area is open, and once it is closed, its code and string lead back to it. */
    bool leadsBackToOpen() const;
    /** The stored code, with its values, of the last corner that has the code and string on the page; null
     * without one. */
    ODM::DbCodeInstanceRefC lastOfString(const ODM::DbFeatureRefC& feature) const;
    /** The stored code has the code and string of the page. Without a code on the page only null does. */
    bool isOfString(const ODM::DbCodeInstanceRefC& code) const;
    /** As isOfString. Where no string is entered, any one will do. */
    bool isOfCode(const ODM::DbCodeInstanceRefC& code) const;

    SurveyModelC& m_oModel;
    const OpenerT m_eOpener;
    ODM::DbFeatureRefC m_oToOpen;
    double m_dTime = 0;

    ODM::DbCodeDescriptorC* m_poCode = nullptr;
    /** Number of the string attribute in the coding settings, counted from 1; 0 for none. */
    unsigned short m_unAttribute = 0;
    ODM::DbVariantC m_oValue;
    DMFeatureTypeT m_eType = DMF_Lines;

    ODM::DbFeatureRefC m_oOwner;
    ODM::DbFeatureRefC m_oDrawn;
    /** The code is stored with the point, not with the line or area. */
    bool m_bOfPoint = false;
    /** The code draws lines or areas, and linework is on. */
    bool m_bDraws = false;
    /** Open has to open the selected line or area, or to close all. */
    bool m_bDecided = false;
    bool m_bCreated = false;
    LineworkFlagT m_eNext = LWF_None;
    ODM::DbFeatureRefC m_oSelected;
    /** The user has drawn this line or area until he opened another one by hand and chose its code. */
    ODM::DbFeatureRefC m_oBefore;
    /** Opened by hand, too, but the code on the page has closed them. */
    std::vector<ODM::DbFeatureRefC> m_oLeft;
};

}  // namespace FWK
