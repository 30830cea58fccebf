#include <cstdlib>

namespace {

/** A library that ends the instrument that loads it. */
const int s_crash = (std::abort(), 0);

}  // namespace

extern "C" int Start14060() { return s_crash; }
