/*
 * Turns chosen pages of a source document into pages of a target that are ready to print.
 * FormatForPrint settles the paper's orientation before the formatter is made, as its constructor
 * works out the cells from it. The formatter copies the pages, lists them with those of a comment
 * summary, carries over layer states and then either appends the list as it is or draws each entry
 * as a form into the next free cell. Copies and forms are kept in maps, so repeated pages share
 * them.
 */
#include "convert/print/PrintFormatter.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/values/FindOption.h"
#include "convert/print/CommentSummary.h"
#include "pdf/annot/PageForm.h"
#include "pdf/doc/PageSet.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/import/ImportObjCloner.h"

namespace qox::PDF {
namespace {

double GetWidth(const Rect& r) { return std::abs(r.x2 - r.x1); }
double GetHeight(const Rect& r) { return std::abs(r.y2 - r.y1); }
bool IsWide(const Rect& r) { return GetWidth(r) > GetHeight(r); }

void RemoveUnprinted(Page page) {
  // Runs backwards, so that a removal shifts only entries that were already seen.
  for (uint32_t i = page.GetNumAnnots(); i-- > 0;) {
    try {
      const Annot annot(page.GetAnnot(i));
      // An entry "IRT" marks a reply in the PDF standard; replies go, even with the print flag
      // set.
      const bool prints = annot.IsValid() && annot.GetFlag(Annot::e_print) && !annot.GetFlag(Annot::e_hidden) &&
                          !annot.GetSDFObj()->FindObj("IRT");
      if (!prints) page.AnnotRemove(i);
    } catch (const Common::Exception&) {  // it is damaged, and shows nothing
    }
  }
}

// As few quarters as bring the page's longer side to that of its cell
void TurnPage(Page page, bool is_cell_wide) {
  using enum PageRotate;
  // The crop box takes no account of the rotation, so a page of the cell's shape needs none or
  // half, and one of the other shape a quarter or three. The index is the present rotation, which
  // ties the order of the tables to the values of PageRotate.
  static constexpr PageRotate kUpright[] = {none, none, half, half},
                              kTurned[] = {three_quarters, quarter, quarter, three_quarters};
  const bool is_same = IsWide(page.GetCropBox()) == is_cell_wide;
  page.SetRotation((is_same ? kUpright : kTurned)[static_cast<int>(page.GetRotation())]);
}

class Formatter {
public:
  Formatter(const PDFDoc& source, PDFDoc& target, const PrintFormat& format)
      : m_source(source),
        m_target(target),
        m_format(format),
        m_cells(format.GetCells()),
        m_cloner(target.GetDocument()) {}

  void Run(const std::vector<uint32_t>& numbers) {
    // Without copies, ListPages finds only summary pages to list.
    if (m_format.content != PrintFormat::summary_only) CopyPages(numbers);
    std::vector<Page> pages = ListPages(numbers);
    if (IsCancelled()) return;
    // The copies must exist by now, as a group has a clone only once it was imported.
    SetLayers();
    for (const Page& page : pages) {
      if (IsCancelled()) return;
      m_format.keeps_pages ? m_target.PagePushBack(page) : Place(page);
    }
    // Place has closed each sheet that became full; three pages on two cells leave the second one
    // open until here.
    if (m_next > 0) EndSheet();
  }

private:
  bool IsCancelled() const { return m_format.cancel && *m_format.cancel; }

  // Each page once, however often it is printed. What they share, annotations among it, they share in the copy, too.
  void CopyPages(const std::vector<uint32_t>& numbers) {
    for (const uint32_t number : numbers) {
      if (IsCancelled()) return;
      const auto [entry, is_new] = m_copies.try_emplace(number);
      if (is_new)
        entry->second = ImportPages(m_target, {m_source.GetPage(number)}, m_cloner, e_skip_structure, 1).front();
    }
    for (const auto& [number, copy] : m_copies) {
      if (m_format.content == PrintFormat::pages)
        copy.GetSDFObj()->Erase(SDF::N::Annots);
      else
        RemoveUnprinted(copy);
    }
  }

  std::vector<Page> ListPages(const std::vector<uint32_t>& numbers) {
    std::vector<Page> pages;
    const bool has_summary = m_format.content >= PrintFormat::with_summary;
    const SummaryStyle style = m_format.is_per_page ? SummaryStyle::after_pages : SummaryStyle::at_the_end;
    CommentSummary summary(m_source, m_target, style, m_format.from_right);
    const auto add_summary = [&](const std::vector<uint32_t>& of) {
      for (const Page& page : summary.Write(of)) pages.push_back(page);
    };
    // Going through the copies, not the numbers, stamps a page once even if it is printed twice,
    // and before Run draws it into a form.
    if (has_summary && !m_format.is_per_page)
      for (const auto& [number, copy] : m_copies) summary.StampNumbers(number, copy);
    for (const uint32_t number : numbers) {
      if (IsCancelled()) return {};
      if (const auto copy = m_copies.find(number); copy != m_copies.end()) pages.push_back(copy->second);
      if (has_summary && m_format.is_per_page) add_summary({number});
    }
    if (has_summary && !m_format.is_per_page) {
      PageSet all;
      for (const uint32_t number : numbers) all.AddPage(number);
      add_summary(all.Sorted().GetPages());
    }
    return pages;
  }

  // Layers may have the same name, so the copies are told by what they were made from.
  void SetLayers() {
    const SDF::Obj* const groups = m_source.GetOCGs();
    SDF::Obj* const config = m_target.GetOCGConfig();
    if (!m_format.layers || !groups || !config) return;
    for (uint32_t i = 0; i < groups->Size(); ++i) {
      const SDF::Obj* const group = groups->GetAt(i);
      SDF::Obj* const copy = m_cloner.FindClone(*group);
      if (copy) OCG::Group(copy).SetInitialState(OCG::Config(config), m_format.layers->GetState(group));
    }
  }

  struct PlacedPage {
    SDF::Obj* form;
    double width, height;
  };
  // Cached by page object, so a page that comes again reuses its form and size. Turning has to
  // come first, since both are taken from the page as it then stands. All cells have the same
  // size, so the first one tells the shape.
  const PlacedPage& GetForm(Page page) {
    const auto [entry, is_new] = m_forms.try_emplace(page.GetSDFObj());
    if (is_new) {
      if (m_format.turns_pages) TurnPage(page, IsWide(m_cells.front()));
      entry->second = {&CreatePageForm(page), page.GetPageWidth(), page.GetPageHeight()};
    }
    return entry->second;
  }

  double GetScale(const Rect& cell, const PlacedPage& page) const {
    // The tighter side decides: a page of 612 x 792 in a cell of 396 x 612 gets min(0.647, 0.773)
    // = 0.647 and so becomes 396 x 512.5.
    const double fitting = std::min(GetWidth(cell) / page.width, GetHeight(cell) / page.height);
    switch (m_format.scale) {
      case PrintFormat::fit_all:
      case PrintFormat::fit:
        return fitting;
      case PrintFormat::by_factor:
        return m_format.factor;
      case PrintFormat::fit_up_to_factor:
        return std::min(fitting, m_format.factor);
      default:
        return 1;
    }
  }

  void Place(const Page& page) {
    const PlacedPage& shown = GetForm(page);
    if (m_next == 0) {
      m_sheet = m_target.PageCreate(m_format.paper);
      m_out.Begin(m_sheet);
    }
    const Rect& cell = m_cells[m_next++];
    const double scale = GetScale(cell, shown), width = shown.width * scale, height = shown.height * scale;
    const double x = m_format.is_centred ? (cell.x1 + cell.x2 - width) / 2 : cell.x1;
    // The y axis points up, so without centring the page hangs from the cell's top: a height of
    // 512.5 in a cell from 0 to 612 gives y = 99.5, and 49.75 when centred.
    const double y = m_format.is_centred ? (cell.y1 + cell.y2 - height) / 2 : cell.y2 - height;
    Element& form = m_builder.CreateForm(*shown.form);
    form.GetGState().SetTransform({scale, 0, 0, scale, x, y});
    m_out.WritePlacedElement(form);
    if (m_format.has_frames) {
      // Half a point inwards on each side, a line one point wide stays within the page's edges.
      Element& frame = m_builder.CreateRect(x + 0.5, y + 0.5, width - 1, height - 1);
      frame.SetPathStroke(true);
      frame.SetPathFill(false);
      m_out.WritePlacedElement(frame);
    }
    // Closing a full sheet at once resets m_next, which keeps the index above within the cells.
    if (m_next == m_cells.size()) EndSheet();
  }

  void EndSheet() {
    m_out.End();
    m_target.PagePushBack(m_sheet);
    m_next = 0;
  }

  const PDFDoc& m_source;
  PDFDoc& m_target;
  const PrintFormat& m_format;
  const std::vector<Rect> m_cells;
  SDF::ImportObjClonerMap m_cloner;
  std::map<uint32_t, Page> m_copies;
  std::map<const SDF::Obj*, PlacedPage> m_forms;
  Page m_sheet;
  size_t m_next = 0;  // cell; 0: no sheet is open
  ElementWriter m_out;
  ElementBuilder m_builder;
};

}  // namespace

void PrintFormat::SetPaper(const Rect& size) {
  const bool has_size = GetWidth(size) > 0 || GetHeight(size) > 0;
  paper = has_size ? size : Rect(0, 0, 612, 792);
  is_landscape = IsWide(paper);
}

void PrintFormat::TurnPaper() {
  // A grid outranks the caller's wish: 2 x 1 makes the sheet wide, 2 x 2 and 1 x 2 make it tall.
  if (across != 1 || down != 1) is_landscape = across > down;
  const double width = GetWidth(paper), height = GetHeight(paper);
  if (is_landscape && height > width) paper = {0, 0, height, width};
  if (!is_landscape && width > height) paper = {0, 0, width, height};
  // The area is given for upright paper, so its axes are swapped whenever the final paper is wide,
  // even if it was wide from the start. A second call would swap them back.
  if (printable && IsWide(paper)) printable = Rect(printable->y1, printable->x1, printable->y2, printable->x2);
}

std::vector<Rect> PrintFormat::GetCells() const {
  const Rect& area = printable ? *printable : paper;
  const double width = GetWidth(area) / across, height = GetHeight(area) / down;
  const double left = printable ? area.x1 : 0, bottom = printable ? area.y1 : 0;
  std::vector<Rect> cells;
  for (uint32_t i = 0; i < across * down; ++i) {
    const bool is_by_column = order == columns || order == columns_from_right;
    uint32_t column = is_by_column ? i / down : i % across;
    const uint32_t row = is_by_column ? i % down : i / across;
    if (order == rows_from_right || order == columns_from_right) column = across - 1 - column;
    // Row 0 is the top one, though y counts from the bottom: with 2 x 2 on 600 x 800 in column
    // order, i = 1 gives column 0, row 1 and y = 0, the lower left cell.
    const double x = left + column * width, y = bottom + (down - 1 - row) * height;
    cells.emplace_back(x, y, x + width, y + height);
  }
  return cells;
}

void FormatForPrint(const PDFDoc& source, const std::vector<uint32_t>& numbers, PDFDoc& target, PrintFormat format) {
  constexpr uint32_t kMost = 100;  // pages a side
  // Unsigned wrap-around lets one test do for both ends: 0 - 1 is 4294967295 and fails, while 1 to
  // 100 pass. So there is at least one cell, which GetForm and Place rely on.
  QOX_REQUIRE(format.across - 1 < kMost && format.down - 1 < kMost, "A sheet can't have so many pages");
  format.TurnPaper();
  if (numbers.empty() || (format.cancel && *format.cancel)) return;
  Formatter(source, target, format).Run(numbers);
}

PrintFormat ReadPrintFormat(SDF::Obj* dictionary) {
  PrintFormat format;
  if (!dictionary || !dictionary->IsDict()) return format;
  SDF::SDFOptionsBase options(dictionary);
  const auto read = [&](const char* name) { return FindOption<double>(options, name); };
  const auto is_on = [&](const char* name, bool otherwise) {
    return FindOption<bool>(options, name).value_or(otherwise);
  };
  format.is_landscape = !is_on("PORTRAIT", true);
  const std::optional<double> height = read("PAPER_SIZE_HEIGHT"), width = read("PAPER_SIZE_WIDTH");
  // 8500 thousandths are 8.5 inches, or 612 points. SetPaper also sets is_landscape, so a complete
  // paper size outranks "PORTRAIT".
  if (height && width) format.SetPaper({0, 0, *width / 1000 * 72, *height / 1000 * 72});
  if (const auto content = read("PRINT_CONTENT"))
    format.content = static_cast<PrintFormat::Content>(ToInt32Saturated(*content));
  format.from_right = is_on("IS_RTL", false);
  // The factor stays 1 here, so fit_up_to_factor shrinks large pages but doesn't enlarge small
  // ones.
  format.scale = options.Get("IS_PAGE_SCALE_TYPE_FIT_PAGE").IsNone() ? PrintFormat::fit_up_to_factor : PrintFormat::fit;
  format.is_centred = true;
  format.is_per_page = read("PLATFORM").value_or(0) == 1;
  format.keeps_pages = is_on("PRESERVE_LAYOUT", false);
  return format;
}

}  // namespace qox::PDF
