#pragma once

#include "StringC.h"

#include <map>
#include <string>
#include <type_traits>
#include <variant>

namespace FWK {

/** Named texts and numbers of up to 32 bits or double that applications hand to one another. */
class DataExchangeC {
public:
    virtual ~DataExchangeC() = default;

    template <class T>
    requires std::is_arithmetic_v<T>
    void SetValue(const char* name, T value) { m_mapValues[name] = double(value); }
    void SetString(const char* name, const StringC& text) { m_mapValues[name] = text; }

    /** False without a number of this name; the variable then stays as it is. */
    template <class T>
    requires std::is_arithmetic_v<T>
    bool GetValue(const char* name, T& value) const
    {
        const double* number = Find<double>(name);
        if (number)
            value = std::is_integral_v<T> ? T((long long)(*number)) : T(*number);
        return number;
    }

    /** The same for texts. */
    bool GetString(const char* name, StringC& text) const
    {
        const StringC* held = Find<StringC>(name);
        if (held)
            text = *held;
        return held;
    }

private:
    template <class T>
    const T* Find(const char* name) const
    {
        const auto place = m_mapValues.find(name);
        return place == m_mapValues.end() ? nullptr : std::get_if<T>(&place->second);
    }

    std::map<std::string, std::variant<double, StringC>> m_mapValues;
};

}  // namespace FWK
