// The appearances of widgets, by the type of their fields: see forms/fields/FieldAppearance.h for text and choices.
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Widget.h"

namespace qox::PDF {

// Signatures keep theirs, as do widgets without a field.
void RefreshWidget(Annot annot, const RefreshOptions& options);

// A caption on a background with a border. One with an icon keeps the appearance that it has.
void RefreshPushButton(Widget widget, const RefreshOptions& options);

// Check boxes and radio buttons have two appearances, off and on. The caption is the sign for the mark that "on" shows.
void RefreshToggle(Widget widget, const RefreshOptions& options);

}  // namespace qox::PDF
