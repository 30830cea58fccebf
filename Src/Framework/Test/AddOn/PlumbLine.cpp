/**
 * The smallest add-on application. For one of your own:
 * 1. Take a free application number from 10000 on for the library, its texts and its start function.
 * 2. Build a library named <Name>Q7_VC8.dll and put it beside the instrument's program, with its texts.
 * The instrument loads it at its next start and offers it in the programs menu; choosing it there calls
 * Start<number>.
 */

#include "Framework/FWK_ApplicationCommand.h"

#include "GUI_Controller.h"
#include "GUI_Dialog.h"
#include "LOD_Apps.h"
#include "OS.h"
#include "Tokens/common.h"
#include "UTL_Text.h"

namespace {

constexpr unsigned long APPLICATION = 12500;

enum TextT : unsigned short { NAME = 1, ADVICE = 2 };

/** The texts come and go with the library. */
struct TextsT {
    TextsT() { UTL::TextsC::Load(file); }
    ~TextsT() { UTL::TextsC::Unload(file); }

    std::string file = OS::executableDirectory() + "PlumbLine.txt";
} const s_texts;

LOD::APP::DescriptionT Describe()
{
    LOD::APP::DescriptionT description;
    description.id = APPLICATION;
    description.displayName = "Plumb line";
    description.version = LOD::APP::VersionC(1, 0);
    return description;
}

/** Makes the application known to the instrument. */
const LOD::APP::RegistrationC s_registration(Describe());

class PlumbLineControllerC : public GUI::ControllerC {
public:
    PlumbLineControllerC()
    {
        auto* page = new GUI::DialogC;
        page->SetTitleTok(NAME, APPLICATION);
        page->ShowMsgStr(StringC(APPLICATION, ADVICE));
        page->SetFunctionKey(KEY_F1, CONT_TOK, this);
        AddDialog(0, page, true);
    }

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
};

}  // namespace

extern "C" long Start12500(unsigned long, unsigned long, unsigned long*)
{
    auto* application = new GUI::SingleControllerAppC;
    application->SetController(new PlumbLineControllerC);
    return FWK::StartApplication(application, nullptr, APPLICATION, APPLICATION) ? RC_OK : CPI::RCE::RC_NOTOK;
}
