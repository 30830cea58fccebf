/*
 * Checks two ways in which survey data and notes are exchanged: the seismic record written from a
 * survey model, and notes that devices send into that model. The fixture stacks the GPM model on a
 * plain one, and both tests work on that pair. Device settings have to be active before the note
 * input is created, since the flags of each note are checked straight after that.
 */
#include "Survey/GPM_MeasResults.h"

#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Survey/GPM_AnnotationInput.h"

#include "CCF_Items.h"
#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "SIM_Receiver.h"

namespace {

// Makes the inherited writer callable from the test, whatever its access in the base class.
class ResultsC : public GPM::MeasResultsC {
public:
    using GPM::MeasResultsC::WriteSeismicRecord;
};

class GpsResultsTest : public InstrumentTest {
protected:
    // Must stay declared before the other model, which takes this pointer in its initializer.
    const UTL::RefPtrC<FWK::SurveyModelC> plain{new FWK::SurveyModelC};
    const UTL::RefPtrC<GPM::SurveyModelC> survey{new GPM::SurveyModelC(plain.get())};
};

}  // namespace

TEST_F(GpsResultsTest, SeismicRecordHasFixedPlaces)
{
    SDI::GPSDOPsC dops;
    // Comes out as 0.0 in the record, whereas the other DOPs, all small, appear with one decimal.
    dops.SetGDOP(150);
    dops.SetPDOP(2.3F);
    dops.SetHDOP(1.2F);
    dops.SetVDOP(1.9F);
    SDI::GPSAntHeightC antenna;
    antenna.SetHeight(1.5F, false);
    SDI::GPSMeasDataC data;
    data.SetDOPs(dops);
    data.SetAntHeight(antenna);
    // Of these two numbers the record carries the second, 7.
    data.SetSatInfo(9, 7);
    data.SetOccupationTime({0, 300'000});
    survey->SetMeasData(data);
    survey->SetStaticEpochs(60);
    SDI::PositionC position;
    position.SetCoordinateClass(SDI::PositionC::CLASS_NAVIGATED);
    survey->SetPosition(position);

    ResultsC results;
    results.SetModel(survey.get());
    StringC record;
    EXPECT_TRUE(results.WriteSeismicRecord(record));
    EXPECT_EQ(record.Left(36), L"@GSE11 0.0 2.3 1.2 1.9  1.500 7 60 5");
    // The last 13 characters are checked by their length only.
    EXPECT_EQ(record.GetLength(), 36 + 7 + 6);
}

TEST_F(GpsResultsTest, DevicesWriteTheNotesThatTheSettingsGiveThem)
{
    CCF::AsciiInputConfigC devices;
    devices.useDevice = true;
    devices.port = 1;
    devices.m_aAnnotations[0].accept = true;
    devices.m_aAnnotations[1].accept = true;
    ASSERT_EQ(devices.activate(true), RC_OK);
    CPI::ConfigSetArchiveC seismic(0, FWK::SET_SEISMIC_RECORDING);
    seismic << true;
    ASSERT_TRUE(seismic.Store());
    auto input = std::make_unique<GPM::AnnotationInputC>(survey.get());
    using ModelC = FWK::SurveyModelC;
    // Notes count from 0, as do the settings: entry 1 accepts a device, so note 1 is awaited; note
    // 2 has no entry set here and stays without flags; note 3 is taken by the seismic record.
    EXPECT_EQ(survey->GetAnnotationControl(1), ModelC::AC_OnPage | ModelC::AC_Awaited);
    EXPECT_EQ(survey->GetAnnotationControl(2), 0u);
    EXPECT_EQ(survey->GetAnnotationControl(3), ModelC::AC_OnPage | ModelC::AC_SeismicRecord);

    // Ports count from 1 and notes from 0. Sending the second text first shows that the port, not
    // the order of arrival, picks the note.
    instrument.receiver().sendText(2, "12.7 m");
    instrument.receiver().sendText(1, "hard");
    OBS::Settle();
    EXPECT_EQ(survey->GetAnnotation(0), L"hard");
    EXPECT_EQ(survey->GetAnnotation(1), L"12.7 m");
    EXPECT_EQ(survey->GetAnnotationControl(1), ModelC::AC_OnPage | ModelC::AC_Received);

    const auto send = [this](const char* text) {
        instrument.receiver().sendText(2, text);
        OBS::Settle();
        return survey->GetAnnotation(1);
    };
    // Without the flag for received text, a note that is not empty counts as the user's and is
    // kept. Once emptied, it takes device text again.
    survey->SetAnnotationControl(1, ModelC::AC_OnPage);
    survey->SetAnnotation(1, L"dry");
    EXPECT_EQ(send("12.8 m"), L"dry") << "the user's own note";
    survey->SetAnnotation(1, {});
    EXPECT_EQ(send("12.9 m"), L"12.9 m") << "the next point";

    // Destroying the input gives note 3 back: the record's flag goes and the page's flag stays.
    input.reset();
    EXPECT_EQ(survey->GetAnnotationControl(3), ModelC::AC_OnPage) << "free for another survey";
}
