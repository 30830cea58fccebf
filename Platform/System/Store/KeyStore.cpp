#include "BSS_KeyStore.h"

#include "SIM_Instrument.h"
#include "Store/Files.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
