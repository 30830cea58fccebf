#include "CPI_Archive.h"

#include "Store/ConfigSets.h"
#include "UTL_Files.h"

#include <nlohmann/json.hpp>

#include <cmath>
#include <limits>

namespace CPI {

using JsonT = nlohmann::json;

ArchiveC::ArchiveC(PlaceT place, unsigned long owner, unsigned long record)
    : m_ePlace(place), m_lOwner(owner), m_lRecord(record)
{
}

SIM::ConfigValueT ArchiveC::place() const
{
    return {
        .table = m_ePlace == PlaceT::Temporary ? SIM::TableT::Temporary : SIM::TableT::Records,
        .name = std::to_string(m_lOwner) + "/" + std::to_string(m_lRecord),
        .event = std::uint16_t(m_lOwner == 0 ? m_lRecord : 0),
        .inSet = m_ePlace == PlaceT::ConfigSet,
    };
}

bool ArchiveC::Load()
{
    Clear();
    const std::string* text = SIM::ConfigSetsC::find(place(), m_spProxy);
    if (!text)
        return false;
    const JsonT record = JsonT::parse(*text, nullptr, false);
    if (!record.is_object() || !record.contains("values"))
        return false;
    if (record.contains("version") && record["version"].is_number_unsigned())
        m_oVersion = record["version"].get<std::uint64_t>();
    for (const JsonT& value : record["values"]) {
        if (value.is_string()) {
            m_aValues.emplace_back(value.get<std::string>());
        } else if (value.is_number_unsigned()) {
            m_aValues.emplace_back(value.get<std::uint64_t>());
        } else if (value.is_number_integer()) {
            m_aValues.emplace_back(value.get<std::int64_t>());
        } else {
            // JSON knows no NaN and stores it as null.
            m_aValues.emplace_back(value.is_number() ? value.get<double>()
                                                     : std::numeric_limits<double>::quiet_NaN());
        }
    }
    return true;
}

bool ArchiveC::Store()
{
    JsonT record{{"values", JsonT::array()}};
    const auto toJson = [](const auto& value) { return JsonT(value); };
    if (m_oVersion)
        record["version"] = std::visit(toJson, *m_oVersion);
    for (const ValueT& value : m_aValues)
        record["values"].push_back(std::visit(toJson, value));
    return SIM::ConfigSetsC::write(place(), record.dump(-1, ' ', false, JsonT::error_handler_t::replace),
                                   m_spProxy);
}

void ArchiveC::Clear()
{
    m_oVersion.reset();
    m_aValues.clear();
    m_lNext = 0;
    m_bGood = true;
}

bool ArchiveC::SetVersionNumber(unsigned long version)
{
    m_oVersion = std::uint64_t(version);
    return true;
}

ArchiveC& ArchiveC::append(ValueT value)
{
    m_aValues.push_back(std::move(value));
    return *this;
}

const ArchiveC::ValueT* ArchiveC::take()
{
    return m_lNext < m_aValues.size() ? &m_aValues[m_lNext++] : nullptr;
}

const std::string* ArchiveC::takeText()
{
    const ValueT* next = take();
    const auto* text = next ? std::get_if<std::string>(next) : nullptr;
    m_bGood = text && m_bGood;
    return text;
}

ArchiveC& ArchiveC::operator>>(double& value)
{
    const ValueT* next = take();
    const bool isNumber = next && !std::holds_alternative<std::string>(*next);
    if (isNumber) {
        std::visit(
            [&value](const auto& number) {
                // A stored NaN counts as missing: the target keeps its value.
                if constexpr (std::is_arithmetic_v<std::decay_t<decltype(number)>>)
                    if (!std::isnan(double(number)))
                        value = double(number);
            },
            *next);
    }
    m_bGood = isNumber && m_bGood;
    return *this;
}

ArchiveC& ArchiveC::operator>>(float& value)
{
    double wide = value;
    *this >> wide;
    value = float(wide);
    return *this;
}

ArchiveC& ArchiveC::operator>>(StringC& text)
{
    if (const std::string* stored = takeText())
        text = StringC(*stored);
    return *this;
}

ArchiveC& ArchiveC::readText(wchar_t* text, std::size_t size)
{
    if (const std::string* stored = takeText())
        UTL::AsciiToUnicode(stored->c_str(), text, size);
    return *this;
}

ArchiveC& ArchiveC::readText(char* text, std::size_t size)
{
    if (const std::string* stored = takeText())
        UTL::UnicodeToAscii(StringC(*stored), text, size);
    return *this;
}

}  // namespace CPI
