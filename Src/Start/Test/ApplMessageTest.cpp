/*
 * Tests how ApplMessageHandlerC treats messages from the firmware to an application. The tests
 * send raw bytes through the communicator, let the queue settle and then look at the start counter
 * and the answers. A refused start has to be answered with a reason, a running application keeps
 * the handler silent, and messages that are too short have no effect.
 */
#include "Framework/FWK_ApplicationCommand.h"
#include "Start/FWK_ApplMessage.h"

#include "../../Framework/Test/InstrumentTest.h"

namespace FWK {

namespace {

constexpr unsigned long APPLICATION = 10142;
constexpr unsigned short START = 0x2102;

// The factory takes this class as a type and not as an object, so the switch has to be static.
struct TesterC : UTL::ExecuteTesterI {
    static inline bool s_bAllows = true;
    bool CanExecute() const override { return s_bAllows; }
};

int s_iStarts = 0;

void start() { ++s_iStarts; }

using FactoryC = FunctionCommandFactoryC<start, APPLICATION, 1, 2, 0, TesterC>;

class ApplMessageTest : public InstrumentTest {
protected:
    // The counter and the switch are static and outlive a test, so they are set back before each
    // one.
    ApplMessageTest()
    {
        s_iStarts = 0;
        TesterC::s_bAllows = true;
        handler.Attach();
    }

    void send(const std::vector<unsigned char>& bytes)
    {
        communicator.Send({++reference, CPI::ApplMessageInfoC{APPLICATION, 0}, bytes, 77});
        OBS::Settle();
    }

    void send(unsigned short code)
    {
        // The code travels with its low byte first: 0x2102 becomes 0x02, 0x21. The first byte, 8,
        // equals the length of the message.
        send({8, 21, 16, static_cast<unsigned char>(code), static_cast<unsigned char>(code >> 8), 5, 0, 22});
    }

    unsigned short reference = 0;
    CPI::ApplCommunicatorC& communicator = *CPI::SensorC::GetInstance()->GetApplCommunicator();
    ApplMessageHandlerC handler;
};

TEST_F(ApplMessageTest, FirmwareHearsWhyAnApplicationDoesNotStart)
{
    std::optional<FactoryC> factory;
    // With no factory the answer is 0x2503. With a factory whose tester refuses it is 0x2501.
    const std::pair<unsigned short, std::function<void()>> cases[] = {
        {0x2503, [] {}},
        {0x2501, [&] { factory.emplace(), TesterC::s_bAllows = false; }},
    };
    // Raised before each comparison, so the first answer must carry 2 and the second 3.
    unsigned char sequence = 1;
    for (const auto& [code, prepare] : cases) {
        prepare();
        send(START);
        const auto answers = communicator.TakeAnswers();
        ASSERT_EQ(answers.size(), 1u);
        EXPECT_EQ(answers[0].reference, 77);
        EXPECT_EQ(answers[0].info.application, APPLICATION);
        EXPECT_EQ(answers[0].bytes,
                  (std::vector<unsigned char>{8, 21, 16, static_cast<unsigned char>(code),
                                              static_cast<unsigned char>(code >> 8), ++sequence, 5, 22}));
    }
    EXPECT_EQ(s_iStarts, 0);
}

TEST_F(ApplMessageTest, ApplicationStartsOnceAndThenListensItself)
{
    const FactoryC factory;
    send(START);
    EXPECT_EQ(s_iStarts, 1);
    // From here on the application counts as running, and the handler neither starts it again nor
    // answers for it.
    run(APPLICATION);
    send(START);
    send(START + 1);
    EXPECT_EQ(s_iStarts, 1);
    EXPECT_TRUE(communicator.TakeAnswers().empty());

    driver.Esc();
    send(START + 1);
    ASSERT_EQ(communicator.TakeAnswers().size(), 1u) << "unknown request";
}

TEST_F(ApplMessageTest, ShortMessagesAreIgnored)
{
    const FactoryC factory;
    // Tries the lengths 0 to 7, up to one byte less than the messages built by send.
    for (std::size_t length = 0; length < 8; ++length)
        send(std::vector<unsigned char>(length, 0x21));
    EXPECT_EQ(s_iStarts, 0);
    EXPECT_TRUE(communicator.TakeAnswers().empty());
}

}  // namespace

}  // namespace FWK
