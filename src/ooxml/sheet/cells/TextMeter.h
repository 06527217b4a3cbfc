// Measures text before there are pages: columns and rows depend on it.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/elements/LayoutGroup.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Sheets {

class TextMeter {
public:
  explicit TextMeter(RunInfo& info);

  // Content is added here to be measured, and goes afterwards.
  Layout::ContentNode& GetDesk() { return m_document.GetBody(); }
  Layout::Unit TakeWidth();                     // of the longest line
  Layout::Unit TakeHeight(Layout::Unit width);  // in lines of that width

  Layout::Unit MeasureWidth(StringRef text, const std::shared_ptr<Layout::Style>& style);
  Layout::Unit GetLineHeight(const std::shared_ptr<Layout::Style>& style);

private:
  void Clear();

  Layout::FlowDocument m_document;
  Layout::PageTotals m_totals;
  Layout::PaginationRun m_run;
};

}  // namespace qox::Sheets
