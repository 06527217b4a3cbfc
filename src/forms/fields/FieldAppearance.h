// The appearances of form fields: their widgets show the value that the field has.
//
//   (background, border, clip)  /Tx BMC  BT (text) ET  EMC
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Widget.h"

namespace qox::PDF {

// All widgets of a text, choice or signature field. Those of buttons have their appearances already: a new value only
// chooses another of them.
void RefreshFieldAppearance(const Field& field);

// Viewers may keep a text with a widget that it shows in the place of the value. A new value makes it wrong.
void ForgetShownText(const Field& field);

// Whether the appearance of a text or choice field has the text that a new one would have. False for lists.
bool ShowsValue(const Widget& widget);

// One widget of a text or choice field.
void RefreshTextWidget(Widget widget, const RefreshOptions& options);

}  // namespace qox::PDF
