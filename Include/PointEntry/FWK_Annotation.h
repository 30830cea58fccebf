#pragma once

namespace FWK {

/** Letters that a note of a point can have. */
inline constexpr unsigned short ANNOTATION_LENGTH = 30;

}  // namespace FWK
