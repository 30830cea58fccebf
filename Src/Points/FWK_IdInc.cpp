#include "Points/FWK_IdInc.h"

#include <limits>

namespace FWK {

namespace {

/** A number of so many digits always fits into an unsigned. */
constexpr int DIGITS = 9;
constexpr unsigned LARGEST = std::numeric_limits<unsigned>::max();

bool IsDigit(wchar_t character) { return character >= L'0' && character <= L'9'; }

}  // namespace

bool IDIncC::SetID(const StringC& id)
{
    if (id.GetLength() > ID_LENGTH)
        return false;
    m_sId = id;
    m_iNumber = id.GetLength();
    while (m_iNumber > 0 && id.GetLength() - m_iNumber < DIGITS && IsDigit(id[m_iNumber - 1]))
        --m_iNumber;
    return true;
}

bool IDIncC::canGrow() const { return m_iNumber == 0 || !IsDigit(m_sId[m_iNumber - 1]); }

unsigned IDIncC::GetIDNumeric() const
{
    unsigned long value = 0;
    m_sId.Mid(m_iNumber).Scan(L"%lu", value);
    return static_cast<unsigned>(value);
}

bool IDIncC::SetIDNumeric(unsigned value)
{
    const int width = m_sId.GetLength() - m_iNumber;
    const auto digits = std::to_wstring(value);
    const int missing = width - static_cast<int>(digits.size());
    const StringC number = std::wstring(static_cast<size_t>(std::max(missing, 0)), L'0') + digits;
    if (m_iNumber + number.GetLength() > ID_LENGTH || (missing < 0 && !canGrow()))
        return false;
    m_sId = m_sId.Left(m_iNumber) + number;
    return true;
}

bool IDIncC::Inc()
{
    const unsigned value = GetIDNumeric();
    return m_uInc <= LARGEST - value && SetIDNumeric(value + m_uInc);
}

unsigned IDIncC::GetIncCountMax() const
{
    const int digits = canGrow() ? ID_LENGTH - m_iNumber : m_sId.GetLength() - m_iNumber;
    if (digits <= 0 || m_uInc == 0)
        return 0;
    unsigned largest = LARGEST;
    if (digits <= DIGITS) {
        largest = 1;
        for (int i = 0; i < digits; ++i)
            largest *= 10;
        --largest;
    }
    return (largest - GetIDNumeric()) / m_uInc;
}

}  // namespace FWK
