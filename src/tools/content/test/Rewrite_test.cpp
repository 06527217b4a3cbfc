// Judges that add to pages.
#include "tools/content/Rewrite.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/objects/Lookup.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// Marks each content with a square in front of its first element and one behind its last: places on the page.
class MarkingJudge final : public ContentJudge {
public:
  explicit MarkingJudge(bool marks_form_only) : m_marks_form_only(marks_form_only) {}
  bool IsTouched(const Element& element) override {
    // EndContent needs the matrix of the last element, so each element has to pass through here,
    // and none may be reported as untouched.
    m_open.back().place = element.GetCTM();
    return true;
  }
  Fate Decide(Element& element, ElementWriter& out) override {
    // Only the first element of a content gets a square in front; the others are kept as they are.
    if (m_open.back().is_marked || !Marks()) return Fate::keep;
    m_open.back().is_marked = true;
    // Taking the element's own transform off its CTM leaves the matrix in force before it. The
    // factor is the depth: 10 on the page, 20 in a form.
    AddSquare(10.0 * m_open.size(), element.GetCTM() * element.GetGState().GetTransform().Inverse(), out);
    return Fate::insert;
  }
  void BeginContent(const SDF::Obj& content, const Matrix2D& place) override {
    // Starts with the place of the content itself, so that EndContent has a matrix even if no
    // element comes.
    m_open.push_back({place});
    places += std::string(SDF::HasName(&content, SDF::N::Subtype, SDF::N::Form) ? "form" : "page") + " at " +
              std::to_string(static_cast<int>(place.m_h)) + " ";
  }
  bool EndContent(ElementWriter& out) override {
    const bool marks = Marks();
    // Comes before the pop, as it needs both the depth and the last place: 110 for the page, 120
    // for the form.
    if (marks) AddSquare(100 + 10.0 * m_open.size(), m_open.back().place, out);
    m_open.pop_back();
    return marks;
  }
  void OnCopy(SDF::Obj&) override { ++copies; }

  std::string places;
  int copies = 0;

private:
  struct Open {
    Matrix2D place;  // that the last element has left
    bool is_marked = false;
  };
  // The page is the first content to be opened, so more than one open content means a form.
  bool Marks() const { return !m_marks_form_only || m_open.size() > 1; }
  static void AddSquare(double x, const Matrix2D& place, ElementWriter& out) {
    ElementBuilder builder;
    Element& square = builder.CreateRect(x, 0, 5, 5);
    square.SetPathFill(true);
    // The inverse cancels the matrix that already applies at this point, so x counts from the
    // origin of the page, whatever cm came before.
    square.GetGState().SetTransform(place.Inverse());
    out.WritePlacedElement(square);
  }

  std::vector<Open> m_open;
  const bool m_marks_form_only;
};

// Appends the left edges of paths in the order of drawing and goes into a form where it is drawn,
// so the list shows nesting as well as order.
void ListPaths(ElementReaderImpl& reader, std::string& lefts) {
  while (const Element* element = reader.Next()) {
    Rect box;
    if (element->GetType() == Element::e_path && element->GetBBox(box))
      lefts += std::to_string(static_cast<int>(box.x1)) + " ";
    if (element->GetType() != Element::e_form) continue;
    const IPDFElementReader::Scope form = reader.ScopedFormBegin();
    ListPaths(reader, lefts);
  }
}

struct RewriteTest : testing::Test, TextObjects {
  // The handle can only be set in the body, because the base TextObjects is constructed before the
  // member pdf.
  RewriteTest() { doc = pdf.GetHandle(); }
  PDFDoc pdf;
};

TEST_F(RewriteTest, PutsWhatJudgesAddInItsPlace) {
  for (const bool marks_form_only : {false, true}) {
    SDF::Obj* const form = MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 900 900]", "0 0 7 7 re f");
    SDF::Obj* const dictionary = Make("<</Type /Page /MediaBox [0 0 900 900] /Resources <</XObject <<>> >> >>");
    dictionary->FindObjWithPath("Resources/XObject")->Put("A", form);
    // The shift by 200 applies to the path and to the form, while the squares must land where they
    // would without it.
    dictionary->Put("Contents", MakeStream("", "1 0 0 1 200 0 cm 0 0 7 7 re f /A Do"));
    pdf.PagePushBack(Page(dictionary));
    const Page page = pdf.GetPage(pdf.GetPageCount());
    MarkingJudge judge(marks_form_only);
    EXPECT_TRUE(RewritePage(page, judge));
    std::string lefts;
    ElementReaderImpl reader;
    reader.Begin(page);
    ListPaths(reader, lefts);
    // For the page and the form: 10 before the path at 200, then 20, 200 and 120 from within the
    // form, and 110 at the end. With the form alone, 10 and 110 are missing.
    EXPECT_EQ(lefts, marks_form_only ? "200 20 200 120 " : "10 200 20 200 120 110 ");
    EXPECT_EQ(judge.places, "page at 0 form at 200 ");
    EXPECT_EQ(judge.copies, 1);
  }
}

}  // namespace
}  // namespace qox::PDF
