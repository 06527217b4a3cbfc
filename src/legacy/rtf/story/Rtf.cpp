/*
 * Builds a package from an RTF file: RtfStory reads the main text into the tree of the document
 * part and fills the header on the way. The styles, settings, fonts and numbering are made from
 * that header, so they have to wait until the story has been read.
 */
#include "legacy/rtf/story/Rtf.h"

#include "base/core/Exception.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/format/RtfParts.h"
#include "legacy/rtf/story/RtfStory.h"

namespace qox::Legacy {

namespace el = XML::w::el;

std::unique_ptr<opc::Package> ConvertRtf(const ByteSpan& file, RunInfo& info, const BodyStart& begin) {
  auto package = std::make_unique<opc::Package>();
  opc::Part& part = AddPart(*package, PartKind::document);
  RtfDocument document(file.bytes, part, info);
  while (!document.reader.IsAtEnd() && document.reader.Next().kind != RtfToken::open) {
  }
  // A file that has no opening brace, or nothing behind its first one, counts as empty.
  QOX_REQUIRE(!document.reader.IsAtEnd(), "The RTF document is empty.");

  XML::Tree tree;
  const XML::Node& body = tree.Insert(tree.Insert(tree.Root(), el::document), el::body);
  if (begin) begin(tree, body);
  RtfStory(document, part, tree, body, RtfStory::Kind::body).Read();
  if (document.is_cut) info.Warn("The RTF document ends too early.");

  AddPart(part, PartKind::styles).SetTree(MakeRtfStyles(document.header));
  AddPart(part, PartKind::settings).SetTree(MakeRtfSettings(document.header));
  AddPart(part, PartKind::font_table).SetTree(MakeRtfFonts(document.header));
  if (!document.header.overrides.empty()) AddPart(part, PartKind::numbering).SetTree(MakeRtfNumbering(document.header));
  document.footnotes.Finish();
  document.endnotes.Finish();
  part.SetTree(std::move(tree));
  return package;
}

}  // namespace qox::Legacy
