// Pictures that mark the items of lists.
#pragma once

#include <map>
#include <memory>

#include "io/opc/OfficePackage.h"
#include "layout/drawing/Picture.h"

namespace qox::OOXML {

using PictureBullets = std::map<int32_t, std::shared_ptr<const Layout::Picture>>;  // by their numbers

PictureBullets ReadPictureBullets(const XML::Node& numbering, const opc::Part& part);

}  // namespace qox::OOXML
