// Lengths of office files as those of the layout.
#pragma once

#include "io/schema/Value.h"
#include "layout/values/Units.h"

namespace qox::OOXML {

constexpr double kEmuPerPoint = 12700;
constexpr XML::Emu kEmuPerTwip = 635;

constexpr double ToPoints(XML::Emu length) { return static_cast<double>(length) / kEmuPerPoint; }
inline Layout::Unit ToUnits(XML::Emu length) { return Layout::ToUnits({ToPoints(length)}); }

}  // namespace qox::OOXML
