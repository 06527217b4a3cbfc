// A conversion whose pages a viewer shows as they are made.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "viewer/changes/PageProducer.h"

namespace qox::PDF {

// Lets a viewer drive a conversion: it asks for one page at a time and reads the count of pages
// made so far.
class ShownConversion final : public View::iPageProducer {
public:
  explicit ShownConversion(RefPtr<DocumentConversion> conversion) : m_conversion(std::move(conversion)) {}
  RefPtr<SDF::Document> GetDocument() override { return m_conversion->GetDoc().GetHandle(); }
  uint32_t MakePage() override {
    m_conversion->ConvertNextPage();
    return m_conversion->GetPageCount();
  }
  bool IsFinished() override {
    // A cancelled conversion keeps the status "incomplete", so the status alone would have the
    // viewer ask on forever.
    return m_conversion->GetStatus() != ConversionStatus::incomplete || m_conversion->IsCancelled();
  }
  void Cancel() override { m_conversion->Cancel(); }

private:
  const RefPtr<DocumentConversion> m_conversion;
};

}  // namespace qox::PDF
