// Inks of a page for the C interface
#pragma once

#include "lumosa/QOX_PDFDraw.h"
#include "render/pixel/Separations.h"

namespace qox::api {

QOX_Vector NewVector(const std::vector<PDF::Separation>& separations);

}  // namespace qox::api
