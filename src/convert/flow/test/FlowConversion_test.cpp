/*
 * Tests flow conversions whose content comes in many parts, each a document made by a function on
 * request. They check that memory and fonts don't grow with the number of parts, that an empty
 * part ends the run, and that saving in between does no harm to the outline.
 */
#include "convert/flow/FlowConversion.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::PDF {
namespace {

uint32_t CountFonts(const PDFDoc& doc) {
  uint32_t count = 0;
  // Object 0 is the head of the list of free objects and never a font.
  for (uint32_t i = 1; i < doc.GetDocument().xref.GetSize(); ++i)
    count += SDF::HasName(doc.GetDocument().GetObj(i), SDF::N::Subtype, SDF::N::Type0);
  return count;
}

TEST(FlowConversion, NeedsNoMoreForManyDocumentsThanForOne) {
  constexpr int kCount = 2000;
  // Weak, so that the list watches the documents without keeping them alive.
  std::vector<std::weak_ptr<const Layout::FlowDocument>> documents;
  ptrdiff_t most_alive = 0;
  const PDFDoc target;
  const auto conversion = MakeRef<FlowConversion>(target, *SDF::SDFOptionsBase::CreateCopy(nullptr), [&](RunInfo&) {
    auto document = std::make_shared<Layout::FlowDocument>();
    document->GetBody().Add<Layout::Paragraph>(document->style).Add<Layout::TextRun>("Sheet", document->style);
    documents.push_back(document);
    const auto is_alive = [](const auto& one) { return !one.expired(); };
    // Counted while the new document is alive, so a maximum of 1 means that each earlier one was
    // gone before the next was asked for.
    most_alive = std::max(most_alive, std::ranges::count_if(documents, is_alive));
    // Runs from 1/2000 up to 1, and the share of the last part ends the conversion.
    return FlowPart{document, static_cast<double>(documents.size()) / kCount};
  });
  double progress = 0;
  while (conversion->GetStatus() == ConversionStatus::incomplete) {
    conversion->ConvertNextPage();
    EXPECT_GE(conversion->GetProgress(), progress);
    progress = conversion->GetProgress();
  }
  EXPECT_EQ(conversion->GetError(), "");
  EXPECT_EQ(target.GetPageCount(), kCount);
  EXPECT_EQ(most_alive, 1);
  // All parts must share one font in the target instead of embedding it again for each.
  EXPECT_LE(CountFonts(target), 1u);  // none, where no fonts are installed
}

TEST(FlowConversion, EndsWhenThereIsNoMore) {
  const PDFDoc target;
  int asked = 0;
  const auto conversion = MakeRef<FlowConversion>(target, *SDF::SDFOptionsBase::CreateCopy(nullptr), [&](RunInfo&) {
    // Three parts of two pages each make the 6 pages below. The fourth call returns a part without
    // a document, which is the end although the progress never got beyond 0.9.
    if (++asked > 3) return FlowPart{};
    auto document = std::make_shared<Layout::FlowDocument>();
    document->GetBody().Add<Layout::Paragraph>(document->style).Add<Layout::TextRun>("a\fb", document->style);
    return FlowPart{document, 0.9, Layout::PageTotals()};
  });
  conversion->Convert();
  EXPECT_EQ(conversion->GetStatus(), ConversionStatus::finished);
  EXPECT_EQ(conversion->GetPageCount(), 6u);
  EXPECT_EQ(target.GetPageCount(), 6u);
}

// A save for the web gives objects other numbers.
TEST(FlowConversion, GoesOnAfterASave) {
  const PDFDoc target;
  int level = 0;
  const auto conversion = MakeRef<FlowConversion>(target, *SDF::SDFOptionsBase::CreateCopy(nullptr), [&](RunInfo&) {
    if (level > 3) return FlowPart{};
    auto document = std::make_shared<Layout::FlowDocument>();
    const auto heading = std::make_shared<Layout::Style>();
    // The heading starts from the document's style and changes only its outline level.
    heading->AddBase(document->style);
    heading->Set<&Layout::ResolvedParagraph::outline_level>(level);
    const std::string text = "Level " + std::to_string(level++);
    document->GetBody().Add<Layout::Paragraph>(heading).Add<Layout::TextRun>(text, heading);
    return FlowPart{document, 0.9};
  });
  while (conversion->GetStatus() == ConversionStatus::incomplete) {
    conversion->ConvertNextPage();
    // The saved bytes are dropped: what matters is that the objects are renumbered between two
    // pages.
    if (target.GetPageCount()) SDF::SaveToBuffer(target.GetDocument(), SDF::e_linear_layout, "%PDF-1.7");
  }
  const SDF::Obj* item = target.GetFirstBookmark();
  for (const char16_t* title : {u"Level 0", u"Level 1", u"Level 2", u"Level 3"}) {
    ASSERT_TRUE(item);
    EXPECT_EQ(SDF::FindText(item, SDF::N::Title), UString(title));
    // Each heading is one level deeper than the last, so each bookmark must be the first child of
    // the one before. A lost parent would end the chain early.
    item = SDF::FindDict(item, SDF::N::First);
  }
}

}  // namespace
}  // namespace qox::PDF
