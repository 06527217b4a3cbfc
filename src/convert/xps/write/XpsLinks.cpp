#include "convert/xps/write/XpsLinks.h"

#include <charconv>
#include <set>

#include "annots/marks/Link.h"
#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "convert/pages/LinkAddress.h"
#include "convert/xps/write/XpsMarkup.h"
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
  for (const std::string_view word : {"this.pageNum", "="}) {
    script = SkipBlanks(script);
    if (!script.starts_with(word)) return 0;
    script.remove_prefix(word.size());
  }
  script = SkipBlanks(script);
  uint32_t index = 0;
  const auto number = std::from_chars(script.data(), script.data() + script.size(), index);
  if (number.ec != std::errc() || index == UINT32_MAX) return 0;
  const std::string_view rest = SkipBlanks(script.substr(static_cast<size_t>(number.ptr - script.data())));
  return rest.empty() || rest[0] == ';' ? index + 1 : 0;
}

// Empty when it leads nowhere.
std::string GetTarget(const Action& action) {
  try {
    if (!action.IsValid()) return {};
    const ActionType type = action.GetType();
    if (type == ActionType::GoTo) {
      const PDF::Destination place = action.GetDest();
      const int32_t number = place.IsValid() ? place.GetTargetPageNumber() : 0;
      return number > 0 ? GetPageTarget(static_cast<uint32_t>(number)) : "";
    }
    if (type == ActionType::URI) {
      const SDF::Obj* const address = SDF::FindLive(action.GetSDFObj(), SDF::N::URI);
      const std::string text = address && address->IsString() ? address->GetAsPDFText().ConvertToUtf8() : "";
      return PDF::IsSafeLink(text) ? text : "";
    }
    const SDF::Obj* const script = SDF::FindLive(action.GetSDFObj(), "JS");
    const uint32_t number = script && script->IsString() ? GetPageOfScript(script->GetAsPDFText().ConvertToUtf8()) : 0;
    return number > 0 ? GetPageTarget(number) : "";
  } catch (const Common::Exception&) {
    return {};
  }
}

// Damaged outlines may go in circles.
void AddEntries(PDF::Bookmark item, int level, std::set<const SDF::Obj*>& seen, std::string& out) {
  constexpr int kMostLevels = 100;
  for (; item.IsValid() && level <= kMostLevels && seen.insert(item.GetSDFObj()->GetDirect()).second;
       item = item.GetNext()) {
    const std::string target = GetTarget(Action(item.GetAction()));
    const SDF::Obj* const title = item.GetTitleObj();
    out += "<OutlineEntry";
    AppendAttribute(out, "OutlineLevel", level);
    AppendAttribute(out, "OutlineTarget", XMLEscapeAttribute(target.empty() ? GetPageTarget(1) : target));
    const std::string text = title && title->IsString() ? ToXMLSafeUtf8(title->GetAsPDFText().View()) : "";
    AppendAttribute(out, "Description", XMLEscapeAttribute(text));
    out += "/>\n";
    if (item.HasChildren()) AddEntries(item.GetFirstChild(), level + 1, seen, out);
  }
}

void AddLink(const Rect& on_page, const std::string& target, const Matrix2D& to_page, std::string& markup) {
  if (target.empty()) return;
  Rect area = on_page.Transform(to_page);
  area.Normalize();
  markup += "<Path";
  AppendAttribute(markup, "Fill", "#00000000");
  AppendAttribute(markup, "Data", GetGeometry(area));
  AppendAttribute(markup, "FixedPage.NavigateUri", XMLEscapeAttribute(target));
  markup += "/>\n";
}

}  // namespace

std::string GetPageTarget(uint32_t number) { return "../FixedDocument_1.fdoc#P" + std::to_string(number); }

std::string GetLinks(const PDF::Page& page, const Matrix2D& to_page) {
  std::string markup;
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    const PDF::Annot annot(page.GetAnnot(i));
    if (!annot.Is(PDF::Annot::e_link) || !annot.IsShown(false)) continue;
    AddLink(annot.GetRect(), GetTarget(PDF::Link(annot.GetSDFObj()).GetAction()), to_page, markup);
  }
  return markup;
}

std::string GetWrittenLinks(const PDF::PDFDoc& doc, uint32_t number, const Matrix2D& to_page) {
  std::string markup;
  for (const PDF::Text::WebLink& link : PDF::Text::FindWebLinks(doc, number, false)) {
    const bool is_mail = link.address.find('@') != std::string::npos && link.address.find(':') == std::string::npos;
    const std::string target =
        is_mail ? "mailto:" + link.address : PDF::GetNormalizedUrl(UString(StringRef(link.address))).ConvertToUtf8();
    if (PDF::IsSafeLink(target)) AddLink(link.area, target, to_page, markup);
  }
  return markup;
}

std::string GetOutline(const PDF::PDFDoc& doc) {
  std::string entries;
  std::set<const SDF::Obj*> seen;
  AddEntries(PDF::Bookmark(doc.GetFirstBookmark()), 1, seen, entries);
  if (entries.empty()) return {};
  return "<DocumentStructure xmlns=\"http://schemas.microsoft.com/xps/2005/06/documentstructure\">\n"
         "<DocumentStructure.Outline>\n<DocumentOutline xml:lang=\"und\">\n" +
         entries + "</DocumentOutline>\n</DocumentStructure.Outline>\n</DocumentStructure>\n";
}

}  // namespace qox::XPS
