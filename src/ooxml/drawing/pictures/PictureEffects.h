// Effects that change the colours of a picture, pixel by pixel.
#pragma once

#include "layout/drawing/Picture.h"
#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::OOXML {

// The same picture with its effects. It is made when somebody opens it, and all that want the same one have one key. If
// that fails, the original comes. Metafiles keep their colours.
std::shared_ptr<const Layout::ImageSource> RecolorPicture(std::shared_ptr<const Layout::ImageSource> original,
                                                          const FlowPictureEffects& effects,
                                                          const ColorContext& colors);

}  // namespace qox::OOXML
