/*
 * Lines that show figures from the survey model: the quality of the position and the number of
 * automatically stored points. valueSubject names the subject that belongs to the figure, and
 * showValue reads the model and fills the input control. The static factory objects tie the
 * classes to their line ids and names.
 */
#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"

#include "Tokens/PointEntry.h"

namespace FWK {

namespace {

/** How good the present position is. */
class QualityCtrlC : public MeasCtrlBaseC {
public:
    explicit QualityCtrlC(unsigned short lineId) : MeasCtrlBaseC(GUI::IC_Distance, lineId)
    {
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
        // kind() goes by GetType(), so this test relies on the base constructor having taken
        // lineId already.
        if (kind() == SDI::PositionC::CQ_BOTH)
            setRect({0, 0, 0, HEIGHT});
    }

private:
    /** Legible while the receiver stands on its pole. */
    static constexpr short HEIGHT = 30;

    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetPositionSubject(); }

    // A tandem line gives the same kind as its plain counterpart, so both show the same figure for
    // one position. An id not listed here falls to the combined quality, which also gets the fixed
    // height in the constructor.
    SDI::PositionC::CQKindT kind() const
    {
        switch (GetType()) {
        case LINE_QUALITY_HEIGHT:
        case LINE_TANDEM_QUALITY_HEIGHT:
            return SDI::PositionC::CQ_HEIGHT;
        case LINE_QUALITY_PLAN:
        case LINE_TANDEM_QUALITY_PLAN:
            return SDI::PositionC::CQ_POSITION;
        default:
            return SDI::PositionC::CQ_BOTH;
        }
    }

    void showValue() override
    {
        float quality = 0;
        // When no quality can be calculated the line is emptied, because the initial 0 would read
        // as a perfect position. This needs SetEmptyAllowed in the constructor.
        if (GetSurveyModel()->GetPosition().CalculateCQ(kind(), quality))
            GetDistanceInputCtrl()->SetValueStd(quality);
        else
            GetDistanceInputCtrl()->SetEmpty();
    }
};

constexpr unsigned short NAMES[] = {HEIGHT_QUALITY_LINE_TOK, PLAN_QUALITY_LINE_TOK, QUALITY_LINE_TOK};
const ComboLineFactoriesC<QualityCtrlC, LINE_QUALITY_HEIGHT, NAMES> s_quality;
const ComboLineFactoriesC<QualityCtrlC, LINE_TANDEM_QUALITY_HEIGHT, NAMES> s_tandemQuality;

/** How many points have been stored automatically, shown while automatic points are being logged. */
class MsdAutoPtsCtrlC : public MeasCtrlBaseC {
public:
    MsdAutoPtsCtrlC()
        : MeasCtrlBaseC(GUI::IC_Integer, LINE_AUTO_POINTS, {.hidden = SurveyModelC::AR_AutoPointsHidden})
    {
        allow(CS_FocusUnable);
    }

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override
    {
        return model.GetAutoStoredPointsCountSubject();
    }
    void showValue() override
    {
        GetIntegerInputCtrl()->SetLong(static_cast<long>(GetSurveyModel()->GetAutoStoredPointsCount()));
    }
};

const ComboLineFactoryC<MsdAutoPtsCtrlC, LINE_AUTO_POINTS, AUTO_POINTS_LINE_TOK> s_autoPoints;

}  // namespace

}  // namespace FWK
