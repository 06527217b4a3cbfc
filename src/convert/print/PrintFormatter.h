// Puts pages on sheets as they will be printed: several on a sheet, scaled, turned, with a summary of their comments.
#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "pdf/doc/PDFDoc.h"
#include "pdf/ocg/Context.h"

namespace qox::PDF {

struct PrintFormat {
  enum Order : uint32_t { rows, rows_from_right, columns, columns_from_right };
  enum Scale : int32_t { fit_all = -2, by_factor = -1, as_it_is = 0, fit = 1, fit_up_to_factor = 2 };
  enum Content : int32_t { pages, with_annots, with_summary, summary_only };

  uint32_t across = 1, down = 1;  // pages on a sheet
  Order order = rows;
  Rect paper{0, 0, 612, 792};
  bool is_landscape = false;
  std::optional<Rect> printable{};  // of the paper; before TurnPaper, as it stands upright
  Scale scale = as_it_is;
  double factor = 1;
  bool is_centred = false, turns_pages = false, has_frames = false;
  Content content = with_annots;
  bool from_right = false;               // the summary
  bool is_per_page = false;              // the same, see SummaryStyle
  bool keeps_pages = false;              // no sheets: pages as they are
  const OCG::Context* layers = nullptr;  // that show; null: what the document says
  const std::atomic<bool>* cancel = nullptr;

  void SetPaper(const Rect& size);
  std::vector<Rect> GetCells() const;  // of a sheet, in the order in which they are filled
  void TurnPaper();                    // as the grid and the orientation want it
};

// Sheets for the pages of these numbers go behind those that the target has.
void FormatForPrint(const PDFDoc& source, const std::vector<uint32_t>& numbers, PDFDoc& target, PrintFormat format);

// Reads "PORTRAIT", "PAPER_SIZE_WIDTH" and "PAPER_SIZE_HEIGHT" (thousandths of an inch), "PRINT_CONTENT", "IS_RTL",
// "IS_PAGE_SCALE_TYPE_FIT_PAGE", "PLATFORM" and "PRESERVE_LAYOUT". Null: the usual ones.
PrintFormat ReadPrintFormat(SDF::Obj* options);

}  // namespace qox::PDF
