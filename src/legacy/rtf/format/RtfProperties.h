// The formats of RTF as properties of newer documents.
#pragma once

#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

// In lists only what is said is written; elsewhere what RTF takes for usual is, too, as newer documents differ there.
enum class RtfUse : uint8_t { text, defaults, list };

void PutRtfText(XML::Tree& tree, const XML::Node& parent, const RtfHeader& header, const RtfTextFormat& format,
                RtfUse use);
// Returns them, as sections end in those of paragraphs.
const XML::Node& PutRtfParagraph(XML::Tree& tree, const XML::Node& parent, const RtfHeader& header,
                                 const RtfParagraphFormat& format, RtfUse use);

struct RtfSection {
  RtfSectionFormat format;
  std::vector<RtfColumn> columns;  // those with sizes of their own
};
void PutRtfSection(XML::Tree& tree, const XML::Node& properties, const RtfHeader& header, const RtfSection& section);
// How notes are numbered and where they stand, which documents say, too.
template <class Field>
void PutRtfNotes(XML::Tree& tree, const XML::Node& parent, const RtfFormat<Field>& format);

// What all borders and shadings have in common
template <class Field>
void PutRtfBorder(XML::Tree& tree, const XML::Node& parent, XML::Name element, const RtfHeader& header,
                  const RtfFormat<Field>& format, Field border);
struct RtfShading {
  int32_t pattern = 0;           // a name; 0: by the share
  int32_t share = 0;             // of the pattern's colour, in 1/100 percent
  int32_t colour = 0, fill = 0;  // numbers of colours
};
void PutRtfShading(XML::Tree& tree, const XML::Node& parent, const RtfHeader& header, const RtfShading& shading);

}  // namespace qox::Legacy
