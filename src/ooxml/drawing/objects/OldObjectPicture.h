// What shows an object of another program on a slide, in files up to 2007: a picture in a drawing of the older
// language.
#pragma once

#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::OOXML {

// A part in the older language; empty when it is damaged.
const XML::Node& ReadOldDrawing(opc::Part& drawing);

// Of p:oleObj in this part; nothing when there is none, or the drawing is damaged.
std::optional<FlowBlipFillProperties> FindOldObjectPicture(const XML::Node& object, const opc::Part& part);

}  // namespace qox::OOXML
