/*
 * Makes a conversion out of a function that adds pages. Each step calls it once and learns from
 * the document's page count what it did.
 */
#include "convert/flow/PageFunction.h"

#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {
namespace {

class PageFunction final : public DocumentConversion {
public:
  PageFunction(const PDFDoc& target, AddPages add) : DocumentConversion(target), m_add(std::move(add)) {}

  std::string GetProgressLabel() const override { return {}; }

private:
  std::string DescribeError(const std::string& reason) const override { return reason; }

  Step MakePage(PDFDoc& doc, RunInfo& info) override {
    const auto lock = LockFor(info, doc);
    const uint32_t count = doc.GetPageCount();
    const bool goes_on = m_add(doc);
    // A function may add nothing and still go on, which is no end but a wait.
    if (doc.GetPageCount() == count) return goes_on ? Step::waits : Step::found_no_page;
    // The step's result stands for one page, so only the others are counted here: 3 new pages give
    // 2.
    CountPages(doc.GetPageCount() - count - 1);
    return goes_on ? Step::made_page : Step::made_last_page;
  }

  void Close() noexcept override { m_add = nullptr; }

  AddPages m_add;
};

}  // namespace

RefPtr<DocumentConversion> CreateConversion(const PDFDoc& target, AddPages add) {
  return MakeRef<PageFunction>(target, std::move(add));
}

}  // namespace qox::PDF
