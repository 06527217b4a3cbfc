/*
 * Finds out whether a shape is a placeholder and which type it has in the new format. Read takes
 * the kind from one of two records, and both GetTextType and Write pass it through the same table,
 * so the type in p:ph and the expected text style agree.
 */
#include "legacy/slides/shapes/SlidePlaceholder.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/p.h"

namespace qox::Legacy {

namespace {

namespace tok = XML::tok;

// By their kinds. Those without a name may hold anything.
constexpr XML::Token kTypes[] = {tok::obj,   tok::title, tok::body,   tok::ctrTitle, tok::subTitle, tok::sldImg,
                                 tok::body,  tok::dt,    tok::sldNum, tok::ftr,      tok::hdr,      tok::sldImg,
                                 tok::body,  tok::title, tok::body,   tok::ctrTitle, tok::subTitle, tok::ctrTitle,
                                 tok::body,  tok::obj,   tok::chart,  tok::tbl,      tok::clipArt,  tok::dgm,
                                 tok::media, tok::obj,   tok::pic};

// The kind is the index. It comes from the file unchecked, so values past the last entry, from 27
// on, become obj like kind 0.
XML::Token GetType(uint8_t kind) { return kTypes[kind < std::size(kTypes) ? kind : 0]; }

}  // namespace

std::optional<SlidePlaceholder> SlidePlaceholder::Read(const OfficeRecord& shape_container) {
  const OfficeRecord* data = shape_container.Child(RecordType::client_data);
  if (!data) return {};
  // The full record comes first. Its kind follows 4 bytes of place, while the short mark begins
  // with the kind.
  if (const OfficeRecord* placeholder = data->Child(SlideRecord::placeholder))
    return SlidePlaceholder{ByteFields(placeholder->body).Get<uint8_t>(4)};
  const OfficeRecord* mark = data->Child(SlideRecord::footer_mark);
  return mark ? std::optional(SlidePlaceholder{ByteFields(mark->body).Get<uint8_t>(0)}) : std::nullopt;
}

SlideTextType SlidePlaceholder::GetTextType() const noexcept {
  const XML::Token type = GetType(kind);
  // Compares types instead of kinds, since several kinds share one: 1 and 13 are both titles.
  if (type == tok::title || type == tok::ctrTitle) return SlideTextType::title;
  const bool is_mark = type == tok::dt || type == tok::sldNum || type == tok::ftr || type == tok::hdr;
  // Whatever is neither a title nor a mark counts as body, pictures and charts included.
  return is_mark ? SlideTextType::other : SlideTextType::body;
}

void SlidePlaceholder::Write(XML::Tree& tree, const XML::Node& properties) const {
  tree.Set(tree.Insert(properties, XML::p::el::ph), XML::p::Placeholder::type, GetType(kind));
}

}  // namespace qox::Legacy
