// A GUID as text: {00010203-0405-0607-0809-0A0B0C0D0E0F}, the bytes in the order in which they are stored.
#pragma once

#include "base/core/StringRef.h"

namespace qox {

StringRef FormatGUID(const unsigned char (&guid)[16], char (&buffer)[38]);

}  // namespace qox
