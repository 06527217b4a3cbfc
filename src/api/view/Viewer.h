// From the handle of a viewer to the viewer.
#pragma once

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_PDFView.h"
#include "sdf/doc/Document.h"
#include "viewer/view/View.h"

namespace qox::api {

inline View::View& Viewer(QOX_PDFView handle) {
  auto& view = Unwrap<View::View>(handle);
  view.TakeNews();
  return view;
}

}  // namespace qox::api
