#pragma once

/** What the calls of the system answer. 0 is done; after a failed getter its outputs are untouched. */
namespace CPI::RCE {

inline constexpr long RC_OK = 0;
inline constexpr long RC_IVPARAM = 0x02000002;
inline constexpr long RC_FAILED = 0x02000003;
inline constexpr long RC_FATAL = 0x02000004;
inline constexpr long RC_NO_ANSWER = 0x02000006;
inline constexpr long RC_ABORT = 0x02000008;
inline constexpr long RC_NO_ADDRESS = 0x0200000A;
inline constexpr long RC_CONFIG_REFUSED = 0x02000011;
/** Refused, exists already, or in use. */
inline constexpr long RC_NOTOK = 0x0200001A;
/** Not there, or not supported. */
inline constexpr long RC_NA = 0x0200001B;

inline constexpr long RC_LOADER_NOT_FOUND = 0x03105001;
inline constexpr long RC_LOADER_UNRESOLVED = 0x03105003;
/** The file of the application is damaged, or its library lacks the function to start. */
inline constexpr long RC_LOADER_DAMAGED = 0x03105004;
inline constexpr long RC_LOADER_VERSION = 0x03105005;
inline constexpr long RC_LOADER_TYPE = 0x03105006;
inline constexpr long RC_LOADER_NO_MEMORY = 0x03105008;
inline constexpr long RC_LOADER_IN_USE = 0x0310500A;
/** The application came with the instrument and cannot be removed or replaced. */
inline constexpr long RC_LOADER_DELIVERED = 0x0310500D;
inline constexpr long RC_LOADER_LANGUAGE_IN_USE = 0x0310500E;

inline constexpr long RC_UPLOAD_DAMAGED = 0x03200006;
inline constexpr long RC_UPLOAD_MISSING = 0x03201013;

inline constexpr long RC_TRANSFER_EXISTS = 0x03400001;
inline constexpr long RC_TRANSFER_NO_SPACE = 0x03400002;

}  // namespace CPI::RCE

namespace CPI {
using RCE::RC_NA;
using RCE::RC_OK;
}  // namespace CPI

using CPI::RCE::RC_IVPARAM;
using CPI::RCE::RC_OK;
