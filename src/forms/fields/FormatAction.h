// The one format action that works without scripts: numbers with separators, decimals and a currency.
//
//   AFNumber_Format(decimals, separators, negative style, currency style, "currency", currency goes first)
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

// The text as the field's action wants it; the same text when the action does anything else, or the text is no number.
UString ApplyFormatAction(const Field& field, const UString& text);

}  // namespace qox::PDF
