/*
 * Writes what a viewer needs at the start as one JSON text: runs of equal pages and the tree of
 * bookmarks. ListPages walks the pages once and folds neighbours of the same shape into a PageRun.
 * Outline goes down the bookmarks recursively and turns each target into a page number and an
 * offset in the page as it is seen. Both read the context's own document, and only when the output
 * file isn't there yet.
 */
#include "convert/context/data/PageList.h"

#include <array>
#include <set>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "convert/context/base/OutputFiles.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

namespace {

// The matrix and the size of pages, in parts of a point that nobody sees
using Shape = std::array<int64_t, 8>;

struct PageRun {
  uint32_t first = 0, count = 0;
  Matrix2D matrix{};
  double width = 0, height = 0;
  Shape shape{};

  explicit PageRun(const Page& page, uint32_t number)
      : first(number),
        count(1),
        matrix(page.GetDefaultMatrix(true)),
        width(page.GetPageWidth()),
        height(page.GetPageHeight()) {
    // Rounding to 1/432 of a point lets pages match despite tiny differences: widths of 612 and
    // 612.001 both give 264384. The run still reports the exact numbers of its first page.
    constexpr double kParts = 432;
    const double numbers[] = {matrix.m_a, matrix.m_b, matrix.m_c, matrix.m_d, matrix.m_h, matrix.m_v, width, height};
    for (size_t i = 0; i < shape.size(); ++i) shape[i] = std::llround(numbers[i] * kParts);
  }
};

JSONValue Describe(const PageRun& run) {
  JSONValue entry = JSONValue::NewDict(), matrix = JSONValue::NewArray();
  for (const double number :
       {run.matrix.m_a, run.matrix.m_b, run.matrix.m_c, run.matrix.m_d, run.matrix.m_h, run.matrix.m_v})
    matrix.SetAt(matrix.ArraySize(), number);
  entry.Put("i", run.first);
  entry.Put("n", run.count);
  entry.Put("w", run.width);
  entry.Put("h", run.height);
  entry.Put("mtx", matrix);
  return entry;
}

JSONValue ListPages(const PDFDoc& doc) {
  JSONValue list = JSONValue::NewArray();
  std::optional<PageRun> open;
  const auto close = [&] {
    if (open) list.SetAt(list.ArraySize(), Describe(*open));
  };
  uint32_t number = 0;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    const PageRun run(page.Current(), ++number);
    // Only neighbours are joined, as a run is just a start and a count: shapes A A B A give three
    // entries. Each page is compared with the first of its run, so small differences can't add up.
    if (open && open->shape == run.shape) {
      ++open->count;
      continue;
    }
    close();
    open = run;
  }
  // The last run is still open after the loop. A document without pages has none, and the list
  // stays empty.
  close();
  return list;
}

class Outline {
public:
  JSONValue List(Bookmark item, int depth = 0) {
    constexpr int kDeepest = 200;
    JSONValue list = JSONValue::NewArray();
    // The insertion must come last, since it marks the item as seen. An item met again ends its
    // list, and the depth limit keeps a long chain of children from using up the stack.
    for (; item.IsValid() && depth < kDeepest && m_seen.insert(item.GetSDFObj()->GetDirect()).second;
         item = item.GetNext()) {
      try {
        list.SetAt(list.ArraySize(), Describe(item, depth));
      } catch (const Common::Exception&) {  // a damaged one is left out
      }
    }
    return list;
  }

private:
  JSONValue Describe(const Bookmark& item, int depth) {
    JSONValue entry = JSONValue::NewDict();
    const SDF::Obj* const title = item.GetTitleObj();
    // A missing or odd title becomes an empty name, so that the children stay reachable.
    entry.Put("name", StringRef(title && title->IsString() ? title->GetAsPDFText().ConvertToUtf8() : std::string()));
    entry.Put("children", List(item.GetFirstChild(), depth + 1));
    const Action action(item.GetAction());
    if (!action.IsValid()) return entry;
    if (action.GetType() == ActionType::URI) {
      if (const UString address = SDF::FindText(action.GetSDFObj(), "URI"); !address.Empty())
        entry.Put("url", StringRef(address.ConvertToUtf8()));
    } else if (action.GetType() == ActionType::GoTo) {
      PutPlace(action.GetDest(), entry);
    }
    return entry;
  }

  static void PutPlace(const Destination& place, JSONValue& entry) {
    const int32_t number = place.FindPageNumber();
    // Without a page in this document the bookmark keeps its name and children but gets no place.
    if (number < 1) return;
    const Page page(place.GetPage());
    const SDF::Obj& wanted = *place.GetExplicitDestObj();
    // In the destination array, 0 is the page and 1 the kind of fit, so numbers start at 2. An
    // entry that is missing or null keeps the usual value, the upper left corner of the crop box.
    const auto get = [&](size_t i, double usual) {
      return wanted.Size() > i && wanted.GetAt(i)->IsNumber() ? wanted.GetAt(i)->GetNumber() : usual;
    };
    const Rect shown = page.GetCropBox();
    double x = shown.x1, y = shown.y2;
    switch (place.GetFitType()) {
      case Destination::e_XYZ:
        x = get(2, x), y = get(3, y);
        break;
      case Destination::e_FitR:
        // This kind lists left, bottom, right and top, so the top is at 5.
        x = get(2, x), y = get(5, y);
        break;
      case Destination::e_FitH:
      case Destination::e_FitBH:
        y = get(2, y);
        break;
      case Destination::e_FitV:
      case Destination::e_FitBV:
        x = get(2, x);
        break;
      default:
        break;
    }
    // Turns page coordinates into those of the view. With the matrix [1 0 0 -1 0 792], a top of
    // 700 becomes an offset of 92.
    page.GetDefaultMatrix(true).Mult(&x, &y);
    entry.Put("pageNumber", number);
    entry.Put("horizontalOffset", x);
    entry.Put("verticalOffset", y);
  }

  std::set<const SDF::Obj*> m_seen;  // a damaged outline may run in circles
};

}  // namespace

JSONValue WritePageList(const OperationInput& input) {
  MakeTextOnce(input.GetText("dest"), [&] {
    constexpr uint64_t kLarge = uint64_t{1} << 31;
    JSONValue all = JSONValue::NewDict();
    // True above 2,147,483,648 bytes, not at that size itself.
    all.Put("tooLarge", input.doc.GetDocument().GetSourceSize() > kLarge);
    all.Put("pages", ListPages(input.doc));
    all.Put("bookmarks", Outline().List(input.doc.GetFirstBookmark()));
    StdStringStream text;
    return all.ToJSON(text).ToStdString();
  });
  return JSONValue::Null();
}

}  // namespace qox::PDF
