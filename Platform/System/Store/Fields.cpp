#include "CCF_Fields.h"

#include "BSS_KeyStore.h"
#include "UTL_Files.h"

#include <nlohmann/json.hpp>

#include <algorithm>

namespace CCF {

using JsonT = nlohmann::json;
using BSS::UTI::KeyStoreC;

namespace {

constexpr std::string_view SECRETS[] = {"password", "pin", "puk"};

bool isSecret(std::string_view name) { return std::ranges::find(SECRETS, name) != std::end(SECRETS); }

}  // namespace

struct FieldsC::StateC {
    struct PlaceT {
        JsonT* value;
        bool secret;
    };

    JsonT root;
    std::vector<PlaceT> path;
    bool reading;

    JsonT& here() { return *path.back().value; }
};

FieldsC::FieldsC(const std::string& text, bool reading) : m_poState(new StateC)
{
    m_poState->root = JsonT::parse(text, nullptr, false);
    m_poState->path = {{&m_poState->root, false}};
    m_poState->reading = reading;
}

FieldsC::~FieldsC() = default;

std::string FieldsC::text() const
{
    return m_poState->root.dump(-1, ' ', false, JsonT::error_handler_t::replace);
}

bool FieldsC::enter(std::string_view& names)
{
    const std::size_t end = std::min(names.find(','), names.size());
    const std::string name(names.substr(0, end));
    names.remove_prefix(std::min(names.find_first_not_of(", ", end), names.size()));

    JsonT& here = m_poState->here();
    if (m_poState->reading && !(here.is_object() && here.contains(name)))
        return false;
    if (!here.is_object())
        here = JsonT::object();
    m_poState->path.push_back({&here[name], isSecret(name)});
    return true;
}

bool FieldsC::enter(std::size_t index)
{
    JsonT& here = m_poState->here();
    if (!here.is_array() || index >= here.size())
        return false;
    m_poState->path.push_back({&here[index], false});
    return true;
}

void FieldsC::leave() { m_poState->path.pop_back(); }

std::size_t FieldsC::count(std::size_t size)
{
    JsonT& here = m_poState->here();
    if (m_poState->reading)
        return here.is_array() ? here.size() : size;
    if (!here.is_array())
        here = JsonT::array();
    here.get_ref<JsonT::array_t&>().resize(size);
    return size;
}

void FieldsC::number(std::int64_t& value)
{
    JsonT& here = m_poState->here();
    if (!m_poState->reading)
        here = value;
    else if (here.is_number_integer())
        value = here.get<std::int64_t>();
}

void FieldsC::number(double& value)
{
    JsonT& here = m_poState->here();
    if (!m_poState->reading)
        here = value;
    else if (here.is_number())
        value = here.get<double>();
}

void FieldsC::string(StringC& value)
{
    JsonT& here = m_poState->here();
    const bool secret = m_poState->path.back().secret;
    const std::string stored = here.is_string() ? here.get<std::string>() : std::string();
    const std::string plain = secret ? KeyStoreC::reveal(stored) : stored;
    if (m_poState->reading) {
        if (here.is_string())
            value = StringC(plain);
        return;
    }
    // Each encryption gives another text: where the stored one still means the same it stays, so that the
    // field does not look changed.
    const std::string text = value.ToNarrow();
    if (!secret)
        here = text;
    else if (plain != text || !here.is_string() || !KeyStoreC::isProtected(stored))
        here = KeyStoreC::protect(text);
}

void FieldsC::string(char* value, std::size_t size)
{
    StringC text(value);
    string(text);
    if (m_poState->reading)
        UTL::UnicodeToAscii(text, value, size);
}

void FieldsC::string(wchar_t* value, std::size_t size)
{
    StringC text(value);
    string(text);
    if (m_poState->reading)
        UTL::AsciiToUnicode(text.ToNarrow().c_str(), value, size);
}

}  // namespace CCF
