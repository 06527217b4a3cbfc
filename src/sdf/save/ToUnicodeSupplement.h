// Character codes that came into use after a font's /ToUnicode map was made.
#pragma once

namespace qox::SDF {

class Obj;

// Adds them to the map, a stream. The supplement is a dictionary from codes in hexadecimal to Unicode values.
void MergeToUnicodeSupplement(Obj& to_unicode, const Obj& supplement);

}  // namespace qox::SDF
