// What an office file says about itself: its title, who wrote it and the like.
#pragma once

#include "io/opc/OfficePackage.h"
#include "layout/document/FlowDocument.h"

namespace qox::OOXML {

Layout::DocumentInfo ReadDocumentInfo(const opc::Package& package);

}  // namespace qox::OOXML
