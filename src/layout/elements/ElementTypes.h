// The classes of all elements that can stand in a document.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/elements/Section.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/charts/Chart.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Formula.h"
#include "layout/elements/insets/Insets.h"
#include "layout/elements/insets/Note.h"
#include "layout/elements/tables/Table.h"

namespace qox::Layout {

template <class... Types>
struct TypeList {};
using ElementTypes = TypeList<Section, Group, Paragraph, Table, TableRow, TableCell, Box, FloatingBox, Note, Canvas,
                              Figure, Chart, TextRun, Image, Anchor, Field, RunningText, Formula, Rule, LineBreak>;

// Calls `visit` with the element as what it is. False for a document, which stands in no other one.
template <class AnyElement, class Visit, class... Types>
bool VisitElement(AnyElement& element, Visit&& visit, TypeList<Types...>) {
  const auto visit_as = [&](auto* one) { return one && (visit(*one), true); };
  return (visit_as(As<Types>(&element)) || ...);
}
template <class AnyElement, class Visit>
bool VisitElement(AnyElement& element, Visit&& visit) {
  return VisitElement(element, std::forward<Visit>(visit), ElementTypes());
}

}  // namespace qox::Layout
