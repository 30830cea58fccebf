/*
 * Lets the user edit the mask for auto points: the constructor loads the definition into a model
 * that the page shares, and F1 writes the page back to it and saves.
 */
#include "Survey/FWK_EditAutoMask.h"

#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr long DLG_MASK = 0;

}  // namespace

EditAutoMaskControllerC::EditAutoMaskControllerC(GUI::SensorPlatformT platform)
{
    auto* const model = new ConfigMaskModelC(AUTO_MASK, platform);
    SetModel(model);
    mask().LoadConfigMaskDef();
    auto* const page = new EditMaskDialogC(platform, EditMaskDialogC::MODE_AUTO_POINTS);
    page->SetMaskModel(model);
    AddDialog(DLG_MASK, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK, this);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK, this);
}

void EditAutoMaskControllerC::OnF1Pressed()
{
    auto& page = static_cast<EditMaskDialogC&>(*GetDialog(DLG_MASK));
    page.WriteTo(mask());
    // When saving fails, the page stays open with a message, and the entries remain on it.
    if (mask().SaveConfigMaskDef())
        Close(EC_KEY_CONT);
    else
        page.ShowMsgTok(SET_CONFIG_FAILED_TOK);
}

}  // namespace FWK
