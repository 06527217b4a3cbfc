// The places of letters in few characters: see TextData.h.
#pragma once

#include <span>
#include <string>

#include "graphics/vector/Quad.h"

namespace qox::WVP {

std::string EncodeQuads(std::span<const Quad> quads);

}  // namespace qox::WVP
