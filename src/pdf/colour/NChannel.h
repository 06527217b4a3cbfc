// Writes a DeviceN colour space for inks with names, such as the channels of a picture.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "pdf/colour/ColorSpace.h"

namespace qox::PDF::Color {

struct NamedInk {
  std::string name;                          // may be empty
  std::optional<std::array<double, 3>> lab;  // its colour at full tint
};

// [/DeviceN names /DeviceCMYK function attributes]. Spot colours that the document has already look as they do there.
ColorSpace CreateNChannelColorSpace(SDF::Document& doc, const std::vector<NamedInk>& inks);

// [/Separation name /DeviceCMYK function]: a new indirect object.
SDF::Obj* CreateSeparationCS(SDF::Document& doc, const std::string& name, const std::array<double, 4>& cmyk);

}  // namespace qox::PDF::Color
