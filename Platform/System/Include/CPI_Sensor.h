#pragma once

#include "BSS_Files.h"
#include "BSS_Task.h"
#include "CPI_Results.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace SDI {
class PositionC;
}

namespace CPI {

class IdTemplateCategoriesC;

struct ApplMessageInfoC {
    unsigned long application = 0;
    unsigned long kind = 0;
};

/** Short messages between the instrument's firmware and applications. */
class ApplCommunicatorC {
public:
    static constexpr unsigned long LENGTH_MAX = 520;

    /** Event: reference of a message that waits, data: its data word. */
    BSS::TSK::SubjectC* GetApplMessageSubject() { return &m_oMessage; }

    /** Takes the message with this reference out. The buffer must hold LENGTH_MAX bytes. RC_NA when no such
     * message waits. */
    long GetApplMessage(unsigned short reference, ApplMessageInfoC& info, unsigned char* buffer,
                        unsigned long& length, unsigned long& data);

    /** Hands an application's message to the firmware. */
    long WriteApplMessage(unsigned short reference, const ApplMessageInfoC& info, const unsigned char* buffer,
                          unsigned long length, unsigned long data);

    struct MessageT {
        unsigned short reference;
        ApplMessageInfoC info;
        std::vector<unsigned char> bytes;
        unsigned long data;
    };

    /** The firmware's side: sends a message, and takes what applications wrote. */
    void Send(const MessageT& message);
    std::vector<MessageT> TakeAnswers() { return std::exchange(m_aAnswers, {}); }

private:
    BSS::TSK::SubjectC m_oMessage;
    std::vector<MessageT> m_aWaiting;
    std::vector<MessageT> m_aAnswers;
};

enum DeviceT { devicePcCard = BSS::HAL::MEM_CARD, deviceInternal = BSS::HAL::MEM_INTERNAL };
enum FileTypeT { ftUnknown = 0 };

/** The total-station sensor, and what an application asks of the instrument. */
class SensorC {
public:
    static SensorC* GetInstance();

    bool Activate();
    void Deactivate();
    bool IsActive() const;

    /** Event: id of a measurement. */
    BSS::TSK::SubjectC* GetMeasSubject();

    /** The measured point, by the setup in force. False when a later measurement has replaced this one. */
    bool GetPosition(unsigned short measurement, SDI::PositionC& position);
    /** The sensor knows no setup. Whoever knows it sets this function, which turns a measured position into
     * one by the setup; with null, positions stay as they were measured. */
    static void SetPlacing(SDI::PositionC (*place)(const SDI::PositionC& measured));

    IdTemplateCategoriesC* GetTemplateCategories();
    ApplCommunicatorC* GetApplCommunicator();

    /** Root folder of the device. */
    std::string GetPath(int device, FileTypeT) const;
    long RemoveFile(const std::string& path);
};

inline SensorC* Sensor() { return SensorC::GetInstance(); }

}  // namespace CPI
