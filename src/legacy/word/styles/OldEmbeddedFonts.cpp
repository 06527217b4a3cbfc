/*
 * Unpacks the Embedded OpenType fonts of an old file and adds them to the package as parts.
 * PutEmbeddedFonts walks the table, finds the w:fonts entry of the same name, cuts the data out of
 * the main stream and has DecodeFont unpack them. The tree must already hold w:fonts with its
 * entries, as they are looked up here and not made.
 */
#include "legacy/word/styles/OldEmbeddedFonts.h"

#include "base/core/Exception.h"
#include "io/packages/EmbeddedOpenTypeDecode.h"
#include "io/streams/ExtBufInputFilter.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;

// Empty data stand for a failure, so a font that can't be decoded is skipped and the others still
// go in.
std::vector<unsigned char> DecodeFont(Bytes data) {
  Filters::EmbeddedOpenTypeDecode font(Filters::ExtSharedBufInputFilter::CreateFromCopy(data.data(), data.size()));
  try {
    font.Process();
  } catch (const Common::Exception&) {
    return {};
  }
  return font.IsGood() ? font.GetFont() : std::vector<unsigned char>();
}

const XML::Node* FindFont(const XML::Node& fonts, StringRef name) {
  for (const XML::Node* font = fonts.First(); font; font = font->Next())
    if (font->Get(w::Font::name) == name) return font;
  return nullptr;
}

}  // namespace

void PutEmbeddedFonts(XML::Tree& tree, opc::Part& part, const FormatSource& source) {
  constexpr size_t kHead = 10, kEntry = 12;
  constexpr XML::Name kFaces[] = {el::embedRegular, el::embedBold, el::embedItalic, el::embedBold};
  const Bytes table = source.file.GetTable(OldWordTable::embedded_fonts);
  const Bytes stream = source.file.GetMainStream().bytes;
  const XML::Node& fonts = *tree.Root().Child(el::fonts);
  ByteReader reader(table, kHead);
  size_t bytes_left = stream.size();  // fonts don't share any
  // Ends at the stated count or when no whole entry is left: a table of 34 bytes has 2 entries
  // behind its head, even if the count says 5.
  for (size_t left = ByteFields(table).Get<uint16_t>(2); left > 0 && reader.GetLeft() >= kEntry; --left) {
    const ByteFields entry(reader.ReadBytes(kEntry));
    const auto place = entry.Get<uint32_t>(0);
    const size_t number = entry.Get<uint16_t>(4);
    const XML::Node* font = number < source.fonts.size() ? FindFont(fonts, source.fonts[number].name) : nullptr;
    const XML::Name face = kFaces[entry.Get<uint16_t>(6) & 3];
    if (!font || font->Child(face)) continue;
    const Bytes stored = ByteFields(stream).GetPart(place, ByteFields(stream).Get<uint32_t>(place));
    // With a stream of 1000 bytes and two fonts of 600, the first leaves 400 and the second ends
    // the loop.
    if (stored.size() > bytes_left) break;
    bytes_left -= stored.size();
    std::vector<unsigned char> data = DecodeFont(stored);
    if (data.empty()) continue;
    std::string id;
    part.GetPackage()
        .AddRelatedPart(part.GetRelationships(),
                        "http://schemas.openxmlformats.org/officeDocument/2006/relationships/font", "fonts/font1.ttf",
                        "application/x-font-ttf", opc::PartConflict::number_new, &id)
        .SetData(ByteSpan(std::move(data)));
    SetText(tree, tree.Insert(*font, face), w::FontRel::r_id.name, id);
  }
}

}  // namespace qox::Legacy
