#pragma once

#include <memory>

namespace UTL {

/** Decides whether a command may start, and tells the user why not unless messages are disabled. */
class ExecuteTesterI {
public:
    virtual ~ExecuteTesterI() = default;
    virtual bool CanExecute() const { return true; }

    void SetCommandId(unsigned long id) { m_ulCommandId = id; }
    unsigned long GetCommandId() const { return m_ulCommandId; }
    void SetMessagesDisabled(bool disabled) { m_bMessagesDisabled = disabled; }
    bool MessagesDisabled() const { return m_bMessagesDisabled; }

private:
    unsigned long m_ulCommandId = 0;
    bool m_bMessagesDisabled = false;
};

/** Something a user or a program can start. */
class CommandI {
public:
    enum TypeT : unsigned long {
        TYPE_PLAIN = 0,
        TYPE_CONTROLLER = 1,
        TYPE_APPLICATION = 2,
        TYPE_FUNCTION = 3
    };

    explicit CommandI(unsigned long id = 0, unsigned long type = 0, unsigned long application = 0)
        : m_ulCommandId(id), m_ulCommandType(type), m_ulApplicationId(application)
    {
    }
    virtual ~CommandI() = default;

    /** 0 done, -1 refused; commands that ask something answer the value. */
    virtual long Execute() = 0;
    virtual bool CanExecute() const { return true; }
    virtual std::unique_ptr<ExecuteTesterI> CreateExecuteTester() const { return nullptr; }

    void SetCommandId(unsigned long id) { m_ulCommandId = id; }
    unsigned long GetCommandId() const { return m_ulCommandId; }
    void SetCommandType(unsigned long type) { m_ulCommandType = type; }
    unsigned long GetCommandType() const { return m_ulCommandType; }
    unsigned long GetApplicationId() const { return m_ulApplicationId; }

private:
    unsigned long m_ulCommandId;
    unsigned long m_ulCommandType;
    unsigned long m_ulApplicationId;
};

/** Sorts command ids into classes, one bit each; 0 is no class. */
class CommandListingI {
public:
    using CommandTypeT = unsigned long;

    virtual ~CommandListingI() = default;
    virtual CommandTypeT GetCommandType(unsigned long id) = 0;
};

}  // namespace UTL
