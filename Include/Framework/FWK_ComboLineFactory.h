#pragma once

#include "Framework/FWK_FactoryTable.h"

#include <tuple>
#include <utility>

namespace GUI {
class ComboLineCtrlC;
class ModelC;
}  // namespace GUI

namespace FWK {

/** Makes one kind of combo line. */
class ComboLineFactoryI {
public:
    ComboLineFactoryI(const ComboLineFactoryI&) = delete;
    ComboLineFactoryI& operator=(const ComboLineFactoryI&) = delete;
    virtual ~ComboLineFactoryI() = default;

    /** Name of the line in lists from which the user chooses lines. */
    virtual unsigned short GetNameTok() const { return m_unNameTok; }

    /** The application whose texts hold the name. */
    unsigned long GetApplId() const { return m_ulApplId; }

    /** The line belongs to the caller until a dialog takes it. */
    virtual GUI::ComboLineCtrlC* Create() const = 0;

protected:
    /** The first parameter is the number of the line, as in the other factories. It is not kept: the registry
     * has it. */
    ComboLineFactoryI(unsigned short, unsigned short nameTok, unsigned long applId)
        : m_unNameTok(nameTok), m_ulApplId(applId)
    {
    }

private:
    unsigned short m_unNameTok;
    unsigned long m_ulApplId;
};

/** The factories of all combo lines, by number. Each application has numbers of its own. When a number is
 * registered twice, the first factory stays. */
class ComboLineFactoryContainerC {
public:
    static ComboLineFactoryContainerC* Instance();

    /** Destroys the registry, not the factories. */
    static void Cleanup();

    /** False when the number is taken. */
    bool RegisterFactory(unsigned short lineId, ComboLineFactoryI* factory, unsigned long applId);

    /** False when the number is not registered; true also without a registry. */
    static bool UnRegisterFactory(unsigned short lineId, unsigned long applId);

    /** Null when nobody registered the number. */
    ComboLineFactoryI* GetFactory(unsigned short lineId, unsigned long applId = 0) const;

    /** Null when the number is unknown or the line does not take the model. The line belongs to the caller.
     */
    GUI::ComboLineCtrlC* CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model = nullptr,
                                             unsigned long applId = 0) const;

private:
    FactoryTableC<ComboLineFactoryI> m_oFactories;
};

/** A factory that stands in the registry for as long as it lives, unless its number was taken. */
template <unsigned short lineId, unsigned short nameTok, unsigned long applId, unsigned long textApplId>
class RegisteredComboLineFactoryC : public ComboLineFactoryI {
public:
    RegisteredComboLineFactoryC()
        : ComboLineFactoryI(lineId, nameTok, textApplId ? textApplId : applId),
          m_bRegistered(ComboLineFactoryContainerC::Instance()->RegisterFactory(lineId, this, applId))
    {
    }

    ~RegisteredComboLineFactoryC() override
    {
        if (m_bRegistered)
            ComboLineFactoryContainerC::UnRegisterFactory(lineId, applId);
    }

private:
    bool m_bRegistered;
};

/**
 * Registers a line class. The display masks offer the lines of application 0: an add-on that wants its line
 * there gives 0 as applId and its own number as textApplId, because its own texts hold the name.
 */
template <class Line, unsigned short lineId, unsigned short nameTok, unsigned long applId = 0,
          unsigned long textApplId = 0>
class ComboLineFactoryC : public RegisteredComboLineFactoryC<lineId, nameTok, applId, textApplId> {
public:
    GUI::ComboLineCtrlC* Create() const override { return new Line; }
};

/** For a class that serves several lines: it is built with the number of the line. */
template <class Line, unsigned short lineId, unsigned short nameTok, unsigned long applId = 0,
          unsigned long textApplId = 0>
class TypedComboLineFactoryC : public RegisteredComboLineFactoryC<lineId, nameTok, applId, textApplId> {
public:
    GUI::ComboLineCtrlC* Create() const override { return new Line(lineId); }
};

/** For a class that serves lines with numbers in a row; their names are an array of tokens. */
template <class Line, unsigned short firstId, const auto& names,
          class = std::make_index_sequence<std::size(names)>>
class ComboLineFactoriesC;

template <class Line, unsigned short firstId, const auto& names, size_t... index>
class ComboLineFactoriesC<Line, firstId, names, std::index_sequence<index...>> {
    std::tuple<TypedComboLineFactoryC<Line, firstId + index, names[index]>...> m_aFactories;
};

}  // namespace FWK
