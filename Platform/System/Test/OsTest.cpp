/*
 * Checks stored settings, messages to the firmware and requests that it has to answer. Messages
 * and requests are announced by a number only, and the receiver then fetches the content or gives
 * its answer under that number. settle() lets the announcements arrive.
 */
#include "OS.h"
#include "CMN_Accessor.h"
#include "CPI_Sensor.h"
#include "CSC_Exchange.h"
#include "SIM_Test.h"

namespace {

class OsTest : public SIM::TestC {};

TEST_F(OsTest, MissingKeyAndMissingValueDiffer)
{
    OS::UserSettingC setting;
    // A value that a failed read must leave as it is.
    unsigned long value = 7;
    EXPECT_FALSE(setting.open("SOFTWARE\\Instrument"));
    ASSERT_TRUE(setting.create("SOFTWARE\\Instrument"));
    EXPECT_FALSE(setting.readNumber("bShow", value));
    EXPECT_EQ(value, 7u);
    // A stored 0 is a value like any other: after the restart it is read with success, unlike the
    // missing one above.
    ASSERT_TRUE(setting.writeNumber("bShow", 0));

    restart();
    OS::UserSettingC again;
    ASSERT_TRUE(again.open("SOFTWARE\\Instrument"));
    EXPECT_TRUE(again.readNumber("bShow", value));
    EXPECT_EQ(value, 0u);
}

TEST_F(OsTest, MessagesOfTheFirmwareWaitForTheirReader)
{
    CPI::ApplCommunicatorC communicator;
    std::vector<std::pair<int, int>> heard;
    const auto connection = communicator.GetApplMessageSubject()->connect(
        [&](unsigned short reference, unsigned long data) { heard.emplace_back(reference, data); });
    communicator.Send({3, {10142, 0}, std::vector<unsigned char>(600, 1), 9});
    settle();
    // Only the reference 3 and the number 9 are announced; the 600 bytes wait until they are
    // fetched.
    EXPECT_EQ(heard, (std::vector{std::pair(3, 9)}));

    unsigned char buffer[CPI::ApplCommunicatorC::LENGTH_MAX];
    CPI::ApplMessageInfoC info;
    unsigned long length = 0, data = 0;
    EXPECT_EQ(communicator.GetApplMessage(4, info, buffer, length, data), CPI::RC_NA);
    EXPECT_EQ(communicator.GetApplMessage(3, info, buffer, length, data), RC_OK);
    EXPECT_EQ(info.application, 10142u);
    // The message is cut to the size of the buffer, and fetching it removes it, so the second
    // attempt finds nothing.
    EXPECT_EQ(length, sizeof buffer);
    EXPECT_EQ(communicator.GetApplMessage(3, info, buffer, length, data), CPI::RC_NA);
    // 521 bytes are refused outright, so only the answer with 8 bytes is there to be taken.
    EXPECT_EQ(communicator.WriteApplMessage(9, info, buffer, 521, 0), RC_IVPARAM);
    EXPECT_EQ(communicator.WriteApplMessage(9, info, buffer, 8, 0), RC_OK);
    EXPECT_EQ(communicator.TakeAnswers().at(0).bytes.size(), 8u);
}

TEST_F(OsTest, FirmwareRequestsAreAnsweredOneByOne)
{
    using namespace CSC::AXC;
    ZuzExchangeControllerC& exchange = *CMN::CommonSystemAccessorC::getZuzExchangeController();
    std::vector<int> asked;
    const auto connection = exchange.getRequestSubject()->connect(
        [&](unsigned short classId, unsigned long) { asked.push_back(classId); });
    int active = -1;
    ExchangeLoadInformationC load;
    load.name = "Deutsch";
    exchange.Send(load);
    exchange.Send<ExchangeSurveyStateC>({},
                                        [&](const ExchangeSurveyStateC& answer) { active = answer.active; });
    settle();
    // Two requests were sent, but the second is not announced until the first has been answered.
    EXPECT_EQ(asked, std::vector<int>{CLASS_LOAD});
    EXPECT_EQ(exchange.getLoad()->name, "Deutsch");
    EXPECT_EQ(exchange.getSurveyState(), nullptr);

    // An answer to a request whose turn has not come is ignored, and the first one stays open.
    exchange.signalAnswer(CLASS_SURVEY_STATE);
    ASSERT_NE(exchange.getLoad(), nullptr);
    exchange.signalAnswer(CLASS_LOAD);
    settle();
    EXPECT_EQ(asked.back(), CLASS_SURVEY_STATE);
    // The receiver fills in the waiting object itself; signalling the answer then hands it to the
    // sender's function, which sets active from -1 to 1.
    exchange.getSurveyState()->active = 1;
    exchange.signalAnswer(CLASS_SURVEY_STATE);
    EXPECT_EQ(active, 1);
}

}  // namespace
