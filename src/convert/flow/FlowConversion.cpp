#include "convert/flow/FlowConversion.h"

namespace qox::PDF {

FlowConversion::FlowConversion(const PDFDoc& target, OptionsBase& options, Read read)
    : DocumentConversion(target), m_read(std::move(read)) {
  const OptionValue level = options.Get("structure_tag_level");
  m_adds_structure = level.m_val_type != kJsonNumber || level.GetDouble() != 1;
}

DocumentConversion::Step FlowConversion::MakePage(PDFDoc& doc, RunInfo& info) {
  if (!m_run) m_run = std::make_unique<Run>(m_read(info), doc, info, m_adds_structure);
  m_run->pages.PaginateNextPage();
  return m_run->pages.IsDone() ? Step::made_last_page : Step::made_page;
}

void FlowConversion::Close() noexcept {
  m_run = nullptr;
  m_read = nullptr;
}

}  // namespace qox::PDF
