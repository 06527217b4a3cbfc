/*
 * Gives out ids that are free within their kind. The first call of Get reads the ids of the text
 * parts, and each new one joins them in m_used, so no number is given twice for different copies.
 */
#include "ooxml/word/write/FreshIds.h"

#include <algorithm>

#include "io/schema/office/a.h"
#include "io/schema/office/w.h"
#include "io/schema/office/wp.h"
#include "ooxml/word/write/TreeWalk.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

constexpr uint32_t kLast = 0x7FFFFFFE;  // Word takes no larger ones

}  // namespace

// The attribute comes along with the value, so that a caller can write a new id to the same place,
// as NodeCopies does.
std::optional<FreshIds::Id> FreshIds::Find(const Node& node) {
  constexpr XML::Attribute<uint32_t> kId{w::Markup::id.name, XML::Form::plain};
  constexpr XML::Attribute<uint32_t> kValue{w::DecimalNumber::val.name, XML::Form::plain};
  const auto get = [&node](Kind kind, XML::Attribute<uint32_t> attribute) -> std::optional<Id> {
    const auto value = node.Get(attribute);
    return value ? std::optional<Id>({kind, attribute, *value}) : std::nullopt;
  };
  const XML::Name name = node.GetName();
  if (name == w::el::p || name == w::el::tr) return get(Kind::paragraph, w::P::w14_paraId);
  if (name == XML::wp::el::docPr) return get(Kind::drawing, XML::a::NonVisualDrawingProps::id);
  if (name == w::el::id) return get(Kind::control, kValue);
  if (name == w::el::footnote || name == w::el::endnote) return get(Kind::note, kId);
  return std::nullopt;
}

uint32_t FreshIds::Get(Kind kind, uint32_t old, uint32_t copy) {
  if (!std::exchange(m_is_read, true)) ReadAll();
  // A new entry is 0, which is never given out, so 0 means that there is no answer yet. The same
  // question gets the same id again.
  uint32_t& given = m_given[{kind, old, copy}];
  if (given) return given;
  std::set<uint32_t>& used = m_used[kind];
  // One more than the largest in use: 3 and 7 lead to 8, and an empty set to 1. If kLast itself is
  // taken, the smallest free number from 1 is used.
  const auto above = used.upper_bound(kLast);  // others are negative numbers
  given = above == used.begin() ? 1 : *std::prev(above) + 1;
  if (given > kLast)
    for (given = 1; used.contains(given);) ++given;
  used.insert(given);
  return given;
}

void FreshIds::ReadAll() {
  const auto read = [this](opc::Part& part) {
    VisitNodes(part.Content().Root(), [this](const Node& node) {
      if (const auto id = Find(node)) m_used[id->kind].insert(id->value);
    });
  };
  for (opc::Part* part : m_main.GetPackage().GetParts()) {
    // Only the ends are compared, since the front differs between documents and templates.
    constexpr StringRef kTypes[] = {".main+xml",      ".header+xml",   ".footer+xml",
                                    ".footnotes+xml", ".endnotes+xml", ".comments+xml"};
    const StringRef type = part->ContentType();
    if (std::ranges::any_of(kTypes, [&](StringRef end) { return type.EndsWith(end); })) read(*part);
  }
}

}  // namespace qox::OOXML
