// Radio buttons of one field: its value names the one that is on.
//
//   RadioButtonGroup group = RadioButtonGroup::Create(doc, u"size");
//   group.Add({10, 10, 20, 20}, "small");
//   group.AddGroupButtonsToPage(page);
#pragma once

#include "pdf/annot/Widget.h"

namespace qox::PDF {

class RadioButtonGroup {
public:
  explicit RadioButtonGroup(const Field& field);  // or one of its buttons
  // The field of this name, or a new one. An empty name stands for one that nobody has.
  static RadioButtonGroup Create(SDF::Document& doc, const UString& name);

  // The first button is on. Without a name for its state, the button gets a number that no other one has.
  Widget Add(const Rect& rect, StringRef state);
  uint32_t GetNumButtons() const;
  Widget GetButton(uint32_t index) const;
  void AddGroupButtonsToPage(Page page) const;
  Field GetField() const noexcept { return m_field; }

private:
  Field m_field;
};

}  // namespace qox::PDF
