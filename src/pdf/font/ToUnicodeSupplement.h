// Character codes that came into use after a font's /ToUnicode map was made.
#pragma once

namespace qox::SDF {
class Obj;
}

namespace qox::PDF::Fnt {

// Adds them to the map, a stream. The supplement is a dictionary from codes in hexadecimal to Unicode values.
void MergeToUnicodeSupplement(SDF::Obj& to_unicode, const SDF::Obj& supplement);

}  // namespace qox::PDF::Fnt
