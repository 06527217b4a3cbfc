/*
 * Makes one change to a document at a time, picked by numbers from the caller's generator, and
 * reports its label. Apply draws an entry of a table and runs that method inside View::Edit; the
 * method then draws its own page, place and content from the same generator. So the number and
 * order of draws decide what follows: one draw more or less sends the later edits of a seed
 * another way. A method that finds no page, annotation or field to work on returns without a
 * change, and Apply still gives its label.
 */
#include "convert/context/exercise/RandomEdits.h"

#include "addons/run/WorkFolder.h"
#include "annots/marks/Ink.h"
#include "annots/notes/FileAttachment.h"
#include "annots/shapes/Line.h"
#include "annots/text/FreeText.h"
#include "forms/script/SetValue.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

constexpr Rect kPaper = {0, 0, 612, 792};

// Without a name, which would differ from run to run
void Insert(const Page& page, uint32_t position, Annot annot) {
  annot.GetSDFObj()->Erase("NM");
  Page(page).AnnotInsert(position, annot.GetSDFObj());
  RefreshAppearance(annot);
}

// Leaves out a quarter of the page on each side: the box 0, 0, 612, 792 gives 153, 198, 459, 594.
Rect GetMiddle(const Page& page) {
  const Rect box = page.GetMediaBox();
  const double x = (box.x2 - box.x1) / 4, y = (box.y2 - box.y1) / 4;
  return {box.x1 + x, box.y1 + y, box.x2 - x, box.y2 - y};
}

}  // namespace

std::string RandomEdits::Apply() {
  struct Edit {
    const char* name;
    void (RandomEdits::*apply)();
  };
  // Entries that stand twice are drawn twice as often: "Add Line" has 2 chances in 10, "Add Ink"
  // has 1.
  constexpr Edit kEdits[] = {
      {"Add Page", &RandomEdits::AddPage},           {"Add Line", &RandomEdits::AddLine},
      {"Add Line", &RandomEdits::AddLine},           {"Add Ink", &RandomEdits::AddInk},
      {"Add FileAttachment", &RandomEdits::AddFile}, {"Mod Annot", &RandomEdits::ChangeAnnot},
      {"Mod Annot", &RandomEdits::ChangeAnnot},      {"Mod Field", &RandomEdits::ChangeField},
      {"Remove Annot", &RandomEdits::RemoveAnnot},   {"Remove Page", &RandomEdits::RemovePage},
  };
  const Edit& edit = kEdits[Below(std::size(kEdits))];
  m_view.Edit([&] { (this->*edit.apply)(); });
  return edit.name;
}

std::string RandomEdits::MakeText() {
  // 0 to 127 characters, so the text may be empty; each is one of the 95 from space to tilde.
  std::string text(Below(128), ' ');
  for (char& c : text) c = static_cast<char>(' ' + Below('~' - ' ' + 1));
  return text;
}

// Pages count from 1. Without pages, Below gives 0 and this still looks for page 1, which is why
// callers must ask IsValid.
Page RandomEdits::ChoosePage() { return m_doc.FindPage(1 + Below(m_doc.GetPageCount())); }

void RandomEdits::AddPage() {
  const uint32_t count = m_doc.GetPageCount();
  // With 5 pages the place is 3; with none or one it is just past the last page.
  PageIterator middle = m_doc.GetPageIterator(count < 2 ? count + 1 : count / 2 + 1);
  m_doc.PageInsert(middle, m_doc.PageCreate(kPaper));
  FreeText text = FreeText::Create(m_doc.GetDocument(), {0, 0, 250, 50});
  text.SetDefaultAppearance(" 1 0 0 RG 0 0 1 rg /Helv 12 Tf ");
  // The characters in front keep the text from being empty or plain ASCII, whatever MakeText
  // gives.
  text.SetContents(UString(StringRef("汉语水平考试 " + MakeText())));
  Insert(m_doc.GetPage(1), 0, text);
}

void RandomEdits::AddLine() {
  if (const Page page = ChoosePage(); page.IsValid()) {
    Line line = Line::Create(m_doc.GetDocument(), {0, 0, 144, 144});
    line.SetColor(ColorPt(1, 0, 0));
    line.SetContents(UString(StringRef(MakeText())));
    Insert(page, page.GetNumAnnots(), line);
  }
}

void RandomEdits::AddInk() {
  const Page page = ChoosePage();
  if (!page.IsValid()) return;
  const Rect box = GetMiddle(page);
  Ink ink = Ink::Create(m_doc.GetDocument(), box);
  const uint32_t count = 2 + Below(800);
  // x moves evenly to the right while y jumps about. The height is multiplied before the division
  // to stay in doubles: Below(1000) / 1000 alone would be 0.
  for (uint32_t i = 0; i < count; ++i)
    ink.SetPoint(0, i, {box.x1 + (box.x2 - box.x1) * i / count, box.y1 + (box.y2 - box.y1) * Below(1000) / 1000});
  Insert(page, page.GetNumAnnots() / 2, ink);
}

void RandomEdits::AddFile() {
  const Page page = ChoosePage();
  if (!page.IsValid()) return;
  std::string bytes(12345, '\0');
  for (char& byte : bytes) byte = static_cast<char>(m_numbers());
  WorkFolder folder;
  const UString path{StringRef(folder.Write(".bin", bytes))};
  Insert(page, page.GetNumAnnots() / 2,
         FileAttachment::Create(m_doc.GetDocument(), GetMiddle(page), path, "Paperclip"));
}

void RandomEdits::ChangeAnnot() {
  const Page page = ChoosePage();
  if (!page.IsValid() || !page.GetNumAnnots()) return;
  Annot annot(page.GetAnnot(Below(page.GetNumAnnots())));
  if (!annot.IsValid()) return;
  annot.SetContents(UString(StringRef(MakeText())));
  Date now;
  now.SetCurrentTime();
  annot.SetDate(now);
}

void RandomEdits::RemoveAnnot() {
  Page page = ChoosePage();
  if (page.IsValid() && page.GetNumAnnots()) page.AnnotRemove(Below(page.GetNumAnnots()));
}

void RandomEdits::RemovePage() {
  if (m_doc.GetPageCount()) m_doc.PageRemove(m_doc.GetPageIterator(1 + Below(m_doc.GetPageCount())));
}

void RandomEdits::ChangeField() {
  std::vector<Field> fields;
  // The number of fields must be known before one can be drawn, so they are gathered first.
  for (FieldIterator at(m_doc.GetAcroForm()); !at.AtEnd(); at.Next()) fields.push_back(at.GetNamedField());
  if (fields.empty()) return;
  const Field field = fields[Below(static_cast<uint32_t>(fields.size()))];
  const Field::Type type = field.GetType();
  // Fields of other types than these three stay as they are.
  if (type == Field::e_text) m_view.Refresh(js::SetValue(field, UString(StringRef(MakeText()))), true);
  if (type == Field::e_check || type == Field::e_radio) m_view.Refresh(js::SetValue(field, Below(2) == 0), true);
}

}  // namespace qox::PDF
