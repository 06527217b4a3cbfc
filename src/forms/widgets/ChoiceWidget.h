// The options of combo boxes and list boxes, and which of them are chosen. Both belong to the field, so that all of its
// widgets offer the same. An option that stores another text than it shows goes by the text that it shows.
#pragma once

#include <vector>

#include "pdf/annot/Widget.h"

namespace qox::PDF {

std::vector<UString> GetOptions(const Widget& widget);
void AddOptions(Widget widget, std::span<const UString> options);
// What was chosen stays so, if it is still there.
void ReplaceOptions(Widget widget, std::span<const UString> options);
void RemoveOption(Widget widget, const UString& option);  // the first that is equal

std::vector<UString> GetSelectedOptions(const Widget& widget);
// In the order of the options; what is none of them is left out. Without any, nothing changes.
void SetSelectedOptions(Widget widget, std::span<const UString> options);

UString GetSelectedOption(const Widget& widget);
void SetSelectedOption(Widget widget, const UString& option);  // may be none of them

}  // namespace qox::PDF
