/*
 * Stores the definitions of function keys and turns a pressed key into a call of the matching
 * handler. LoopC looks up the definition and calls press on its receiver, which is the object
 * holding the key unless another was given. A missing entry means that the key is undefined,
 * whereas a hidden or inactive one is defined but does nothing when pressed.
 */
#include "GUI_FunctionKey.h"

namespace GUI {

void FunctionKeyI::press(FncKeys key)
{
    using OperationT = void (FunctionKeyI::*)();
    // The key is the index, so the order has to match FncKeys: 5 calls OnF6Pressed and 7 calls
    // OnSHF2Pressed.
    static constexpr OperationT OPERATIONS[] = {
        &FunctionKeyI::OnF1Pressed,   &FunctionKeyI::OnF2Pressed,   &FunctionKeyI::OnF3Pressed,
        &FunctionKeyI::OnF4Pressed,   &FunctionKeyI::OnF5Pressed,   &FunctionKeyI::OnF6Pressed,
        &FunctionKeyI::OnSHF1Pressed, &FunctionKeyI::OnSHF2Pressed, &FunctionKeyI::OnSHF3Pressed,
        &FunctionKeyI::OnSHF4Pressed, &FunctionKeyI::OnSHF5Pressed, &FunctionKeyI::OnSHF6Pressed,
    };
    const OperationT operation = OPERATIONS[key];
    (this->*operation)();
}

FunctionKeyEventI::FunctionKeyEventI(const FunctionKeyEventI& other)
    : FunctionKeyI(other), m_bOnBar(other.m_bOnBar)
{
    for (size_t i = 0; i < m_aKeys.size(); ++i) {
        if (!other.m_aKeys[i])
            continue;
        KeyC& key = m_aKeys[i].emplace(*other.m_aKeys[i]);
        // A key that called the original has to call the copy; other receivers stay.
        if (key.definition.receiver == &other)
            key.definition.receiver = this;
    }
}

void FunctionKeyEventI::SetFunctionKey(FncKeys key, const FKDef& definition)
{
    m_bOnBar = true;
    if (definition.IsEmpty()) {
        m_aKeys[key].reset();
        return;
    }
    // Setting a key anew also shows it again if it was hidden.
    m_aKeys[key] = KeyC{definition, false};
    if (!definition.receiver)
        m_aKeys[key]->definition.receiver = this;
}

void FunctionKeyEventI::SetFunctionKey(FncKeys key, unsigned short token, FunctionKeyI* receiver, bool active)
{
    SetFunctionKey(key, FKDef(token, receiver, active));
}

FKDef FunctionKeyEventI::GetFunctionKey(FncKeys key) const
{
    return m_aKeys[key] ? m_aKeys[key]->definition : FKDef();
}

void FunctionKeyEventI::HideFunctionKey(FncKeys key)
{
    // An undefined key gets an empty entry to carry the mark.
    if (!m_aKeys[key])
        m_aKeys[key].emplace();
    m_aKeys[key]->hidden = true;
}

void FunctionKeyEventI::DisableFunctionKey(FncKeys key)
{
    if (m_aKeys[key])
        m_aKeys[key]->definition.active = false;
}

void FunctionKeyEventI::EnableFunctionKey(FncKeys key)
{
    if (m_aKeys[key])
        m_aKeys[key]->definition.active = true;
}

void FunctionKeyEventI::ResetFunctionKeys() { m_aKeys = {}; }

const FunctionKeyEventI::KeyC* FunctionKeyEventI::keyOnBar(FncKeys key) const
{
    return m_bOnBar && m_aKeys[key] ? &*m_aKeys[key] : nullptr;
}

}  // namespace GUI
