/*
 * Checks that a line factory is found by number and application together, and that the line it
 * creates receives the model.
 */
#include "Framework/FWK_ComboLineFactory.h"

#include "GUI_ComboLine.h"
#include "GUI_Model.h"

#include <gtest/gtest.h>

namespace FWK {

namespace {

class LineC : public GUI::ComboLineCtrlC {};
class ModelLineC : public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {};

TEST(ComboLineRegistryTest, EachApplicationHasNumbersOfItsOwn)
{
    const ComboLineFactoryC<LineC, 999, 1> ours;
    const ComboLineFactoryC<ModelLineC, 999, 1, 5> theirs;
    const auto* lines = ComboLineFactoryContainerC::Instance();
    EXPECT_EQ(lines->GetFactory(999), &ours);
    EXPECT_EQ(lines->GetFactory(999, 5), &theirs);

    const UTL::RefPtrC<GUI::ModelC> model(new GUI::ModelC);
    // LineC is no ModelHandlerC, so a model has nowhere to go and creation gives null; ModelLineC
    // is one and gets its line.
    EXPECT_EQ(lines->CreateComboLineCtrl(999, model.get()), nullptr) << "takes no model";
    const std::unique_ptr<GUI::ComboLineCtrlC> line(lines->CreateComboLineCtrl(999, model.get(), 5));
    ASSERT_TRUE(line);
    EXPECT_EQ(dynamic_cast<ModelLineC&>(*line).GetModel(), model.get());
}

}  // namespace

}  // namespace FWK
