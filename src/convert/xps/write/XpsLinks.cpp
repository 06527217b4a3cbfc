/*
 * Finds where links and bookmarks lead and writes them as markup. GetTarget() turns an action into
 * the mark of a page or an address outside the package; GetLinks() uses it for annotations and
 * GetOutline() for bookmarks. GetWrittenLinks() instead starts from addresses found in the page's
 * text. Both kinds of link end in AddLink(), which writes an invisible path, or nothing when the
 * target is empty. Addresses pass PDF::IsSafeLink() before they are written.
 */
#include "convert/xps/write/XpsLinks.h"

#include <charconv>
#include <optional>
#include <set>

#include "annots/marks/Link.h"
#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "convert/pages/LinkAddress.h"
#include "convert/pages/ViewerNamespace.h"
#include "convert/xps/write/XpsMarkup.h"
#include "convert/xps/write/XpsPage.h"
#include "convert/xps/write/XpsParts.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "sdf/objects/Lookup.h"
#include "text/search/WebLinks.h"

namespace qox::XPS {
namespace {

using PDF::Action;
using PDF::ActionType;

std::string_view SkipBlanks(std::string_view text) {
  const size_t begin = text.find_first_not_of(" \t\r\n\f\v");
  return begin == text.npos ? std::string_view() : text.substr(begin);
}

// Scripts aren't run, but this one only turns to a page: "this.pageNum = 4;"
uint32_t GetPageOfScript(std::string_view script) {
  // The words must come in this order, with blanks allowed before each. 0 means that the script is
  // something else, which is free to use since page numbers start at 1.
  for (const std::string_view word : {"this.pageNum", "="}) {
    script = SkipBlanks(script);
    if (!script.starts_with(word)) return 0;
    script.remove_prefix(word.size());
  }
  script = SkipBlanks(script);
  uint32_t index = 0;
  const auto number = std::from_chars(script.data(), script.data() + script.size(), index);
  // The largest index is refused because adding 1 would wrap round to 0.
  if (number.ec != std::errc() || index == UINT32_MAX) return 0;
  const std::string_view rest = SkipBlanks(script.substr(static_cast<size_t>(number.ptr - script.data())));
  // Script pages count from 0, so "this.pageNum = 4;" gives 5. What follows the number must be
  // nothing or a semicolon: "4 + 1" or "4.5" gives 0, as the script would have to be run to know
  // its page.
  return rest.empty() || rest[0] == ';' ? index + 1 : 0;
}

std::string GetPageTarget(uint32_t number, const PageMarks& marks) { return marks.prefix + std::to_string(number); }

// Empty when it leads nowhere.
std::string GetTarget(const Action& action, const PageMarks& marks) {
  // An action that can't be read loses only its own target; the other links and bookmarks are
  // still written.
  try {
    if (!action.IsValid()) return {};
    const ActionType type = action.GetType();
    if (type == ActionType::GoTo) {
      const int32_t number = action.FindPageNumber();
      return number > 0 ? GetPageTarget(static_cast<uint32_t>(number), marks) : "";
    }
    if (type == ActionType::URI) {
      const SDF::Obj* const address = SDF::FindLive(action.GetSDFObj(), SDF::N::URI);
      const std::string text = address && address->IsString() ? address->GetAsPDFText().ConvertToUtf8() : "";
      return PDF::IsSafeLink(text) ? text : "";
    }
    // Any other kind of action counts only if it has a script as a string, and that script must be
    // the one that GetPageOfScript() knows.
    const SDF::Obj* const script = SDF::FindLive(action.GetSDFObj(), "JS");
    const uint32_t number = script && script->IsString() ? GetPageOfScript(script->GetAsPDFText().ConvertToUtf8()) : 0;
    return number > 0 ? GetPageTarget(number, marks) : "";
  } catch (const Common::Exception&) {
    return {};
  }
}

// How far the place is from the page's left and upper edges; 0 where the destination doesn't say.
void AppendPlace(std::string& out, const Action& action) {
  using PDF::Destination;
  if (!action.IsValid() || action.GetType() != ActionType::GoTo) return;
  const Destination place = action.GetDest();
  // The explicit destination is an array of the page, the kind of fit and then its numbers, so the
  // first number is at index 2. For FitR these are left, bottom, right and top, which puts the top
  // at 5.
  const SDF::Obj* const fit = place.IsValid() ? place.GetExplicitDestObj() : nullptr;
  const PDF::Page page(fit ? place.GetPage() : nullptr);
  if (!page.IsValid()) return;
  const auto get = [&](size_t index) {
    const SDF::Obj* const number = index < fit->Size() ? fit->GetAt(index) : nullptr;
    // An entry that is missing or isn't a number, such as a null, means that the destination
    // doesn't say.
    return number && number->IsNumber() ? std::optional(number->GetNumber()) : std::nullopt;
  };
  std::optional<double> left, top;
  const Destination::FitType type = place.GetFitType();
  if (type == Destination::e_XYZ) left = get(2), top = get(3);
  if (type == Destination::e_FitR) left = get(2), top = get(5);
  if (type == Destination::e_FitH || type == Destination::e_FitBH) top = get(2);
  if (type == Destination::e_FitV || type == Destination::e_FitBV) left = get(2);
  // Both coordinates must go through the matrix together, so an unknown one stands in as 0, and
  // below only those that were given are written. On an unrotated page 792 points high, with its
  // corner at the origin and the usual unit, a top of 720 becomes (792 - 720) * 96 / 72 = 96.
  double x = left.value_or(0), y = top.value_or(0);
  GetPageMatrix(page).Mult(&x, &y);
  if (top && y != 0) AppendAttribute(out, "qox:Vpos", y);
  if (left && x != 0) AppendAttribute(out, "qox:Hpos", x);
}

// Damaged outlines may go in circles.
void AddEntries(PDF::Bookmark item, int level, const PageMarks& marks, std::set<const SDF::Obj*>& seen,
                std::string& out) {
  constexpr int kMostLevels = 100;
  // `seen` is shared by all levels, so an item met again ends its list, wherever it was met first.
  // Siblings are taken in the loop and only children by recursion, so the limit on levels also
  // bounds the depth of the stack.
  for (; item.IsValid() && level <= kMostLevels && seen.insert(item.GetSDFObj()->GetDirect()).second;
       item = item.GetNext()) {
    const Action action(item.GetAction());
    const std::string target = GetTarget(action, marks);
    const SDF::Obj* const title = item.GetTitleObj();
    out += "<OutlineEntry";
    AppendAttribute(out, "OutlineLevel", level);
    AppendAttribute(out, "OutlineTarget", XMLEscapeAttribute(target.empty() ? GetPageTarget(1, marks) : target));
    const std::string text = title && title->IsString() ? ToXMLSafeUtf8(title->GetAsPDFText().View()) : "";
    AppendAttribute(out, "Description", XMLEscapeAttribute(text));
    // An entry without a target of its own was sent to the first page, where a place from its
    // action would mean nothing.
    if (marks.have_places && !target.empty()) AppendPlace(out, action);
    out += "/>\n";
    // The entries form a flat list; children follow directly after their parent, and only
    // OutlineLevel tells the nesting.
    if (item.HasChildren()) AddEntries(item.GetFirstChild(), level + 1, marks, seen, out);
  }
}

void AddLink(const Rect& on_page, const std::string& target, const Matrix2D& to_page, std::string& markup) {
  if (target.empty()) return;
  Rect area = on_page.Transform(to_page);
  // The matrix may turn or flip the area, which swaps its corners, while the geometry is to have
  // them in order.
  area.Normalize();
  markup += "<Path";
  AppendAttribute(markup, "Fill", kNoColor);
  AppendAttribute(markup, "Data", GetGeometry(area));
  AppendAttribute(markup, "FixedPage.NavigateUri", XMLEscapeAttribute(target));
  markup += "/>\n";
}

}  // namespace

std::string GetLinks(const PDF::Page& page, const Matrix2D& to_page, const PageMarks& marks) {
  std::string markup;
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    const PDF::Annot annot(page.GetAnnot(i));
    if (!annot.Is(PDF::Annot::e_link) || !annot.IsShown(false)) continue;
    AddLink(annot.GetRect(), GetTarget(PDF::Link(annot.GetSDFObj()).GetAction(), marks), to_page, markup);
  }
  return markup;
}

std::string GetWrittenLinks(const PDF::PDFDoc& doc, uint32_t number, const Matrix2D& to_page) {
  std::string markup;
  for (const PDF::Text::WebLink& link : PDF::Text::FindWebLinks(doc, number, false)) {
    // An address with "@" but no colon has no scheme and is taken as mail. One with both, such as
    // a web address that has a user name, goes the other way and is normalized.
    const bool is_mail = link.address.find('@') != std::string::npos && link.address.find(':') == std::string::npos;
    const std::string target =
        is_mail ? "mailto:" + link.address : PDF::GetNormalizedUrl(UString(StringRef(link.address))).ConvertToUtf8();
    if (PDF::IsSafeLink(target)) AddLink(link.area, target, to_page, markup);
  }
  return markup;
}

std::string GetOutline(const PDF::PDFDoc& doc, const PageMarks& marks) {
  std::string entries;
  std::set<const SDF::Obj*> seen;
  // The entries are made first, so that a document without bookmarks gives an empty string and not
  // an empty structure.
  AddEntries(PDF::Bookmark(doc.GetFirstBookmark()), 1, marks, seen, entries);
  if (entries.empty()) return {};
  return "<DocumentStructure xmlns=\"http://schemas.microsoft.com/xps/2005/06/documentstructure\"" +
         (marks.have_places ? GetViewerNamespaces(PDF::kViewerNamespace) : std::string()) +
         ">\n<DocumentStructure.Outline>\n<DocumentOutline xml:lang=\"und\">\n" + entries +
         "</DocumentOutline>\n</DocumentStructure.Outline>\n</DocumentStructure>\n";
}

}  // namespace qox::XPS
