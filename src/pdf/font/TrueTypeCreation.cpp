// New fonts from TrueType and OpenType files, simple ones and composite ones.
//
// Programs with PostScript outlines can't use a map from CIDs to glyphs: their composite fonts have an encoding that
// leads from the codes to the CIDs of the program.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_CID_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H

#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <mutex>

#include "base/core/Exception.h"
#include "base/text/PresentationForms.h"
#include "base/text/Unicode.h"
#include "graphics/font/TrueTypeCollection.h"
#include "io/codecs/Codecs.h"
#include "pdf/font/CMapText.h"
#include "pdf/font/FontCreation.h"
#include "pdf/font/FontEmbedding.h"
#include "pdf/font/FontFromMemory.h"
#include "pdf/font/UnfinishedFonts.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"
#include "sdf/objects/StreamData.h"

namespace qox::PDF {
namespace {

using Fnt::FontProgram;
using SDF::N;

// Builds PDF fonts from TrueType, OpenType, collection and web font files. TakeFont reduces a file
// to one plain font, and a Maker, bound to one open face, writes the dictionaries for a simple,
// composite or growing font. Its public functions look for a finished font under a key first and
// register a new one at the end, so equal requests in a document share one font. A growing font
// starts without widths and text, which AddGlyph brings in glyph by glyph; its file comes from
// TakenFonts, shared between documents.
constexpr uint32_t kCodes = 65536;

// Maps each two-byte code to the same UTF-16 unit, so code 0041 means U+0041. It serves composite
// fonts whose codes are Unicode values.
constexpr const char* kUnicodeCodes =
    "/CIDInit /ProcSet findresource\nbegin\n12 dict\nbegin\nbegincmap\n/CIDSystemInfo 3 dict dup\nbegin\n"
    "/Registry (Adobe) def\n/Ordering (Identity) def\n/Supplement 0 def\nend def\n/CMapName /Adobe-Identity-UCS def\n"
    "/CMapVersion 1.000 def\n/CMapType 2 def\n/WMode 0 def\n1 begincodespacerange\n<0000> <FFFF>\n"
    "endcodespacerange\n1 beginbfrange\n<0000> <FFFF> <0000>\nendbfrange\nendcmap\n"
    "CMapName currentdict /CMap defineresource pop\nend\nend\n";

constexpr FT_ULong kWholeFont = 0;  // in place of the name of a table

FontProgram::Bytes ReadTable(FT_Face face, FT_ULong table) {
  FontProgram::Bytes bytes;
  FT_ULong size = 0;
  // The first call passes no buffer and only asks for the size; the second fills the bytes. A
  // table that is absent or empty leaves the size at 0 and ends in the exception.
  if (!FT_Load_Sfnt_Table(face, table, 0, nullptr, &size)) bytes.Resize(static_cast<uint32_t>(size));
  QOX_REQUIRE(size && !FT_Load_Sfnt_Table(face, table, 0, bytes.data(), &size),
              "The font file could not be opened or read");
  return bytes;
}

FontProgram::Bytes Copy(std::span<const unsigned char> file) {
  FontProgram::Bytes bytes;
  bytes.Resize(static_cast<uint32_t>(file.size()));
  std::memcpy(bytes.data(), file.data(), file.size());
  return bytes;
}

bool IsCollection(std::span<const unsigned char> file) {
  return StringRef(file.data(), file.size()).StartsWith("ttcf");
}
bool IsForWeb(std::span<const unsigned char> file) { return StringRef(file.data(), file.size()).StartsWith("wOF"); }

// One font of a collection, or what is packed in a font for the web. Those of East Asia are large: as few copies as
// possible are there at a time.
FontProgram::Bytes TakeFont(FontProgram::Bytes file, uint32_t index) {
  // FreeType unpacks a web font when it opens the face, so reading the whole face back gives the
  // plain font.
  if (IsForWeb({file.data(), file.size()}))
    return Fnt::OpenFontFile(std::move(file)).WithFace([](FT_Face face) { return ReadTable(face, kWholeFont); });
  if (!IsCollection({file.data(), file.size()})) return file;
  const auto font = FontSupport::ExtractTtfFromTtc({file.data(), file.size()}, {}, index);
  // Gives up the collection before the last copy is made, so that the two don't take memory
  // together. The extracted font is still read after this and has to own its bytes.
  FontProgram::Bytes().swap(file);
  return Copy(font);
}
FontProgram::Bytes TakeFont(std::span<const unsigned char> file, uint32_t index) {
  // Extracts straight from the caller's bytes, which saves a copy of the whole collection. For
  // files that aren't collections the index has no effect.
  return IsCollection(file) ? Copy(FontSupport::ExtractTtfFromTtc(file, {}, index)) : TakeFont(Copy(file), index);
}

// The fonts that were taken out of files, each once, for all documents. They stay as long as somebody uses the file.
class TakenFonts {
public:
  static TakenFonts& Get() {
    static TakenFonts fonts;
    return fonts;
  }

  RefPtr<RefCountedLargeBuffer> Take(const std::shared_ptr<const FT::FontData>& file, uint32_t index) {
    // The shared pointer keeps the entry alive even when Forget clears the map in the meantime.
    // The lock is held only for the lookup, not for the slow extraction. If that throws, the flag
    // stays unset and the next caller tries again.
    const std::shared_ptr<Taken> font = Find(file, index);
    std::call_once(font->is_taken, [&] {  // who wants other fonts doesn't wait
      std::span<const unsigned char> bytes = file->Bytes();
      // Declared outside the branch because bytes may point into it until the copy below is done.
      // A plain font is copied directly from the file.
      FontProgram::Bytes taken;
      if (IsCollection(bytes) || IsForWeb(bytes)) {
        taken = TakeFont(bytes, index);
        bytes = {taken.data(), taken.size()};
      }
      font->bytes = RefCountedLargeBuffer::Create(bytes.size());
      std::memcpy(font->bytes->data(), bytes.data(), bytes.size());
    });
    return font->bytes;
  }

  // Drops only the references of the map; buffers in use live on through their own. A later
  // request takes the font into a new buffer, and since the key in MakeGrowing contains the
  // buffer's address, a document then gets another font.
  void Forget() noexcept {
    std::lock_guard lock(m_lock);
    m_fonts.clear();
  }

private:
  using Place = std::pair<std::weak_ptr<const FT::FontData>, uint32_t>;
  struct Order {
    // Compares owners, not pointers, because the order of a key must not change when its file
    // expires; the map would otherwise lose its way. Two pointers with one owner count as the same
    // file.
    bool operator()(const Place& a, const Place& b) const noexcept {
      return a.second != b.second ? a.second < b.second : a.first.owner_before(b.first);
    }
  };
  struct Taken {
    std::once_flag is_taken;
    RefPtr<RefCountedLargeBuffer> bytes;
  };

  std::shared_ptr<Taken> Find(const std::shared_ptr<const FT::FontData>& file, uint32_t index) {
    std::lock_guard lock(m_lock);
    // Keys hold their files weakly, so the map doesn't keep a file alive. Fonts of files that are
    // gone are cleared out with each lookup.
    std::erase_if(m_fonts, [](const auto& font) { return font.first.first.expired(); });
    std::shared_ptr<Taken>& font = m_fonts[{file, index}];
    if (!font) font = std::make_shared<Taken>();
    return font;
  }

  std::mutex m_lock;
  std::map<Place, std::shared_ptr<Taken>, Order> m_fonts;
};

// Goes by the version tag at the start of an sfnt file. A bare CFF or Type 1 program has no such
// tag and gives false.
bool HasCFFOutlines(const FontProgram& program) {
  return StringRef(program.GetBytes().data(), program.GetBytes().size()).StartsWith("OTTO");
}

// Makes one font of one program.
class Maker {
public:
  Maker(SDF::Document& doc, const FontProgram& program, FT_Face face, bool embed, bool subset)
      : m_doc(doc), m_program(program), m_face(face), m_embed(embed), m_subset(embed && subset) {
    if (!FT_IS_SFNT(face)) m_subset = embed;  // these kinds of fonts take no Type 1 program as it is
    m_name = Fnt::GetFontName(face);
    m_scale = 1000.0 / program.GetUnitsPerEm();
    m_has_cff = HasCFFOutlines(program);
    FT_UInt cid;
    // FreeType answers this question only for CID-keyed programs, so asking for glyph 0 tells
    // whether the program has CIDs or names.
    m_has_cids = m_has_cff && !FT_Get_CID_From_Glyph_Index(face, 0, &cid);
  }

  Font MakeSimple();
  Font MakeComposite(Font::CIDCodes codes);
  Font MakeGrowing(const RefPtr<RefCountedLargeBuffer>& file);

private:
  // The document keeps a font for each program and each way to use it. It is registered when it is complete.
  std::string MakeKey(const char* kind) const {
    // The hash keeps apart different files with the same font name. m_subset is part of the key,
    // so a function that changes it has to do so before it asks for the key; otherwise a whole
    // font and a subset could be mixed up.
    const auto& bytes = m_program.GetBytes();
    return m_name + '_' + kind + '_' + std::to_string(XXH64(bytes.data(), bytes.size(), 0)) +
           (m_embed ? m_subset ? "_subset" : "_whole" : "");
  }
  SDF::Obj* FindMade(const std::string& key) const {
    SDF::Obj* font = m_doc.Part<UnfinishedFonts>().Find(key);
    // A registered font may have been removed from the document since. Its free object is no use,
    // so the caller makes the font anew.
    return font && !font->IsFree() ? font : nullptr;
  }
  Font Finish(const std::string& key, SDF::Obj& font) const {
    if (m_subset) Fnt::MarkForSubset(font);
    m_doc.Part<UnfinishedFonts>().Put(key, font);
    return Font(&font);
  }

  // The next save replaces a font that becomes a subset, so its streams aren't worth packing.
  SDF::Obj& AddStream(StringRef data) const {
    return *m_doc.CreateIndirectStream(data.data(), data.size(),
                                       m_subset ? nullptr : std::make_unique<Filters::FlateEncode>(nullptr));
  }
  SDF::Obj& MakeDescendant() const;
  SDF::Obj& MakeComposite(SDF::Obj& descendant) const;
  SDF::Obj& MakeDescriptor() const;
  void EmbedProgram(SDF::Obj& descriptor) const;
  uint32_t GetGlyph(uint32_t code) const {
    // Asks the charmap that is selected on the face, so callers must select one first. A map can
    // name glyphs that the program doesn't have; these become 0, the missing glyph.
    const FT_UInt glyph = FT_Get_Char_Index(m_face, code);
    return glyph < m_program.GetGlyphCount() ? glyph : 0;
  }
  uint32_t GetSymbolGlyph(uint32_t code) const {
    uint32_t glyph = GetGlyph(code);
    // Symbol fonts often keep their codes in the private area. Code 0x41 is tried as 0x41, 0xF041,
    // 0xF141 and 0xF241, and the first glyph other than 0 wins.
    for (uint32_t page = 0xF000; !glyph && page <= 0xF200; page += 0x100) glyph = GetGlyph(page + code);
    return glyph;
  }
  std::array<uint32_t, 256> ChooseEncoding(SDF::Obj& font) const;

  uint32_t GetCID(uint32_t glyph) const {
    FT_UInt cid = glyph;
    // FreeType returns an error for programs with glyph names. Their glyph numbers then serve as
    // CIDs.
    if (!m_has_cff || FT_Get_CID_From_Glyph_Index(m_face, glyph, &cid)) return glyph;
    return cid;
  }
  bool HasOtherCIDs() const {  // than the numbers of the glyphs
    const uint32_t last = m_program.GetGlyphCount() - 1;
    // The last glyph is enough where CIDs rise from 0 with the glyphs, because any gap pushes the
    // last one up. With CIDs 0, 1 and 5, glyph 2 has CID 5, so the numbers differ.
    return m_has_cids && GetCID(last) != last;
  }
  double GetWidth(uint32_t glyph) const {
    FT_Fixed advance = 0;
    // PDF widths are in thousandths of an em. With 2048 units per em, an advance of 1229 becomes
    // 600. A glyph whose advance can't be read gets 0.
    return FT_Get_Advance(m_face, glyph, FT_LOAD_NO_SCALE, &advance)
               ? 0
               : std::nearbyint(static_cast<double>(advance) * m_scale);
  }
  std::vector<uint32_t> MapCodes(Font::CIDCodes codes) const;
  double WriteWidths(const std::vector<uint32_t>& glyphs, SDF::Obj& descendant) const;
  SDF::Obj& MakeEncoding(const std::vector<uint32_t>& glyphs) const;
  std::string DescribeGlyphs() const;

  SDF::Document& m_doc;
  const FontProgram& m_program;
  FT_Face m_face;
  bool m_embed, m_subset, m_has_cff;
  bool m_has_cids;  // in place of names
  std::string m_name;
  double m_scale;
};

SDF::Obj& Maker::MakeDescriptor() const {
  SDF::Obj& descriptor = *m_doc.CreateIndirectDict();
  Fnt::FillFontDescriptor(m_face, descriptor);
  if (m_face->family_name && *m_face->family_name) descriptor.PutString(N::FontFamily, m_face->family_name);
  // The table holds the angle as a 16.16 fixed-point number: -786432 means -12 degrees. Without
  // the table, the entry stays as FillFontDescriptor left it.
  if (const auto* post = static_cast<const TT_Postscript*>(FT_Get_Sfnt_Table(m_face, FT_SFNT_POST)))
    descriptor.PutNumber(N::ItalicAngle, static_cast<double>(post->italicAngle) / 65536);
  return descriptor;
}

// Some viewers take the CIDs in an OpenType file for the numbers of its glyphs. Where they are not, the file is opened
// for them.
void Maker::EmbedProgram(SDF::Obj& descriptor) const {
  if (!m_embed) return;
  // An opened program is the bare CFF table, which has to be labelled CIDFontType0C in place of
  // OpenType. A font that will become a subset keeps its file as it is.
  const bool is_opened = !m_subset && HasOtherCIDs();
  // Holds the table that the span below points to, so it must stay until the stream is made.
  const FontProgram::Bytes cff = is_opened ? ReadTable(m_face, TTAG_CFF) : FontProgram::Bytes();
  const std::span<const unsigned char> bytes = is_opened ? std::span(cff) : m_program.GetBytes();
  SDF::Obj& stream = AddStream(StringRef(bytes.data(), bytes.size()));
  if (m_has_cff)
    stream.PutName(N::Subtype, is_opened ? "CIDFontType0C" : "OpenType");
  else
    stream.PutNumber(N::Length1, bytes.size());
  descriptor.Put(m_has_cff ? N::FontFile3 : N::FontFile2, &stream);
}

// The glyphs of the 256 codes, by the map of characters that tells most.
std::array<uint32_t, 256> Maker::ChooseEncoding(SDF::Obj& font) const {
  const std::span maps(m_face->charmaps, static_cast<size_t>(m_face->num_charmaps));
  const auto find = [&](int platform, int encoding) -> FT_CharMap {
    // Searches from the back, so of several maps with the same platform and encoding the last one
    // wins.
    const auto found = std::find_if(maps.rbegin(), maps.rend(), [&](FT_CharMap map) {
      return map->platform_id == platform && map->encoding_id == encoding;
    });
    return found != maps.rend() ? *found : nullptr;
  };
  const FT_CharMap unicode = find(3, 1), roman = find(1, 0), symbol = find(3, 0);
  const FT_CharMap chosen = unicode ? unicode : roman ? roman : symbol ? symbol : maps.empty() ? nullptr : maps[0];
  // A face without any charmap ends here with an exception. The selection also matters to the
  // lookups below, which use the selected map.
  QOX_REQUIRE(chosen && !FT_Set_Charmap(m_face, chosen), "Failed to select the charmap.");
  // Only these two maps correspond to an encoding that PDF has a name for. With a symbol map or
  // any other, the entry is left out and the font's built-in encoding applies.
  if (unicode || roman) font.PutName(N::Encoding, unicode ? N::WinAnsiEncoding : N::MacRomanEncoding);
  std::array<uint32_t, 256> glyphs;
  // With the Unicode map, codes pass through Windows-1252 first: 0x80 asks for the glyph of
  // U+20AC. The other maps are asked for the code itself, then for its places in the private area.
  for (uint32_t code = 0; code < glyphs.size(); ++code)
    glyphs[code] = unicode ? GetGlyph(Uni::CP1252ToUnicode[code]) : GetSymbolGlyph(code);
  return glyphs;
}

// Simple fonts find glyphs by their names. Without these, only a subset can be embedded, which becomes a composite
// font.
Font Maker::MakeSimple() {
  m_subset |= m_embed && m_has_cids;
  const std::string key = MakeKey("simple");
  if (SDF::Obj* made = FindMade(key)) return Font(made);
  SDF::Obj& font = *m_doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, m_has_cff ? N::Type1 : N::TrueType);
  font.PutName(N::BaseFont, m_name);
  const auto glyphs = ChooseEncoding(font);
  SDF::Obj& descriptor = MakeDescriptor();
  EmbedProgram(descriptor);
  font.Put(N::FontDescriptor, &descriptor);
  Fnt::FillWidths(m_face, glyphs, font, descriptor);
  return Finish(key, font);
}

std::vector<uint32_t> Maker::MapCodes(Font::CIDCodes codes) const {
  // Codes have two bytes, so glyphs from 65536 on can't be reached by glyph codes. With Unicode
  // codes the list covers all 65536 values, and 0 marks those without a glyph.
  std::vector<uint32_t> glyphs(codes == Font::e_glyph_codes ? std::min(m_program.GetGlyphCount(), kCodes) : kCodes);
  const bool is_symbol = FontSupport::ChooseCharmap(*m_face).kind == FontSupport::CharmapKind::kSymbol;
  for (uint32_t code = 0; code < glyphs.size(); ++code)
    glyphs[code] = codes == Font::e_glyph_codes ? code : is_symbol ? GetSymbolGlyph(code) : GetGlyph(code);
  return glyphs;
}

// By CID, those in a row in one array. The result is the largest.
double Maker::WriteWidths(const std::vector<uint32_t>& glyphs, SDF::Obj& descendant) const {
  // Sorts by CID and drops repeats, as several characters may share a glyph. In TrueType fonts the
  // CID is the code itself and a separate map leads to the glyph; with PostScript outlines it
  // comes from the program. Codes without a glyph are left out and fall back to the default width.
  std::map<uint32_t, double> widths;
  for (uint32_t code = 1; code < glyphs.size(); ++code) {
    if (glyphs[code]) widths.emplace(m_has_cff ? GetCID(glyphs[code]) : code, GetWidth(glyphs[code]));
  }
  SDF::Obj& array = *descendant.PutArray(N::W);
  SDF::Obj* run = nullptr;
  double widest = 0;
  uint32_t next = 0;
  for (const auto& [cid, width] : widths) {
    // A gap starts a new array. Widths 500, 600 and 250 for CIDs 3, 4 and 7 are written as 3 [500
    // 600] 7 [250].
    if (!run || cid != next) {
      array.PushBackNumber(cid);
      run = array.PushBackArray();
    }
    run->PushBackNumber(width);
    next = cid + 1;
    widest = std::max(widest, width);
  }
  return widest;
}

// Makes a CMap from codes to the CIDs of a program with PostScript outlines.
SDF::Obj& Maker::MakeEncoding(const std::vector<uint32_t>& glyphs) const {
  std::vector<std::string> lines;
  for (uint32_t first = 0; first < glyphs.size();) {
    const uint32_t cid = GetCID(glyphs[first]);
    // A range may vary only in the last byte of its codes, so it ends at each multiple of 256.
    // Codes 00F0 to 010F with CIDs from 10 on become two ranges, one from CID 10 and one from CID
    // 26. Codes with CID 0 are passed over one by one.
    uint32_t end = first + 1;
    while (end < glyphs.size() && end % 256 && cid && GetCID(glyphs[end]) == cid + end - first) ++end;
    if (cid)
      lines.push_back('<' + Fnt::Hex(first, 4) + "> <" + Fnt::Hex(end - 1, 4) + "> " + std::to_string(cid) + '\n');
    first = end;
  }
  std::string program =
      "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CIDSystemInfo 3 dict dup begin\n"
      "/Registry (Adobe) def\n/Ordering (Identity) def\n/Supplement 0 def\nend def\n/CMapName /Codes def\n"
      "/CMapType 1 def\n1 begincodespacerange\n<0000> <FFFF>\nendcodespacerange\n";
  Fnt::AppendTable(program, lines, "cidrange");
  program += "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
  SDF::Obj& stream = AddStream(program);
  stream.PutName(N::Type, "CMap");
  // Has to match the /CMapName inside the program above.
  stream.PutName(N::CMapName, "Codes");
  return stream;
}

// The text of each glyph that some character has; the first of these.
std::string Maker::DescribeGlyphs() const {
  std::vector<uint32_t> characters(m_program.GetGlyphCount());
  FT_UInt glyph;
  // The selected charmap is walked in ascending order, so the character kept for a glyph is the
  // lowest one. FreeType sets the glyph to 0 at the end, which stops the loop. In the list, 0
  // stands for no character.
  for (FT_ULong code = FT_Get_First_Char(m_face, &glyph); glyph; code = FT_Get_Next_Char(m_face, code, &glyph)) {
    if (glyph < characters.size() && !characters[glyph]) characters[glyph] = static_cast<uint32_t>(code);
  }
  std::vector<std::string> lines;
  for (uint32_t i = 0; i < std::min<size_t>(characters.size(), kCodes); ++i) {
    if (!characters[i]) continue;
    char16_t units[2];
    size_t size = 0;
    Uni::CodePoint_to_UTF16Nat(characters[i], units, 2, &size);
    // Characters beyond U+FFFF take two units and are written as they are. Others may be broken
    // up: if U+FB01 gives f and i, the line for glyph 5 reads <0005> <00660069>, and the text can
    // be searched by its letters.
    const UStringRef text = size == 1 ? Uni::GetDecomposition(units[0], Uni::e_ligatures | Uni::e_single_forms)
                                      : UStringRef(units, static_cast<uint32_t>(size));
    std::string& line = lines.emplace_back('<' + Fnt::Hex(i, 4) + "> <");
    for (const char16_t unit : text) line += Fnt::Hex(unit, 4);
    line += ">\n";
  }
  std::string program =
      "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CIDSystemInfo 3 dict dup begin\n"
      "/Registry (Kavello) def\n/Ordering (Identity) def\n/Supplement 0 def\nend def\n/CMapName /" +
      m_name + " def\n/CMapType 2 def\n1 begincodespacerange\n<0000> <FFFF>\nendcodespacerange\n";
  Fnt::AppendTable(program, lines, "bfchar");
  return program + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n%%EndResource\n%%EOF\n";
}

// Without a program and widths
SDF::Obj& Maker::MakeDescendant() const {
  SDF::Obj& descendant = *m_doc.CreateIndirectDict();
  descendant.PutName(N::Type, N::Font);
  descendant.PutName(N::Subtype, m_has_cff ? N::CIDFontType0 : N::CIDFontType2);
  descendant.PutName(N::BaseFont, m_name);
  SDF::Obj& collection = *m_doc.CreateIndirectDict();
  collection.PutString(N::Registry, "Adobe");
  collection.PutString(N::Ordering, "Identity");
  collection.PutNumber(N::Supplement, 0);
  descendant.Put(N::CIDSystemInfo, &collection);
  // The width of glyph 0 applies to every CID that the W array doesn't list, among them the codes
  // that WriteWidths leaves out.
  descendant.PutNumber(N::DW, m_program.GetGlyphCount() ? GetWidth(0) : 1000);
  return descendant;
}

SDF::Obj& Maker::MakeComposite(SDF::Obj& descendant) const {
  SDF::Obj& font = *m_doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, N::Type0);
  font.PutName(N::BaseFont, m_name);
  font.PutArray(N::DescendantFonts)->PushBack(&descendant);
  // Makes the codes themselves the CIDs. For programs with PostScript outlines, the callers may
  // replace this with the result of MakeEncoding.
  font.PutName(N::Encoding, "Identity-H");
  return font;
}

Font Maker::MakeComposite(Font::CIDCodes codes) {
  // An opened program has lost the map of characters, which text needs to be shaped.
  if (codes == Font::e_glyph_codes && HasOtherCIDs()) m_subset = m_embed;
  const std::string key = MakeKey(codes == Font::e_glyph_codes ? "glyphs" : "unicode");
  if (SDF::Obj* made = FindMade(key)) return Font(made);
  // Has to come before MapCodes and DescribeGlyphs, which both look characters up through the
  // selected charmap.
  if (m_face->num_charmaps > 0) FT_Set_Charmap(m_face, m_face->charmaps[FontSupport::ChooseCharmap(*m_face).index]);

  SDF::Obj& descendant = MakeDescendant();
  SDF::Obj& descriptor = MakeDescriptor();
  EmbedProgram(descriptor);
  descendant.Put(N::FontDescriptor, &descriptor);
  const std::vector<uint32_t> glyphs = MapCodes(codes);
  descriptor.PutNumber(N::MaxWidth, WriteWidths(glyphs, descendant));
  SDF::Obj& font = MakeComposite(descendant);
  // Three ways lead from codes to glyphs: a CMap to the CIDs of a PostScript program, the identity
  // when codes are already glyph numbers, or a table of glyph numbers for Unicode codes.
  if (m_has_cff) {
    font.Put(N::Encoding, &MakeEncoding(glyphs));
  } else if (codes == Font::e_glyph_codes) {
    descendant.PutName(N::CIDToGIDMap, N::Identity);
  } else {
    // Two bytes for each code, the high one first. Glyph 0x0123 for code 0x0041 stands at bytes
    // 130 and 131 as 01 23.
    std::string map;
    for (const uint32_t glyph : glyphs) map.append({static_cast<char>(glyph >> 8), static_cast<char>(glyph)});
    descendant.Put(N::CIDToGIDMap, &AddStream(map));
  }
  font.Put(N::ToUnicode, &AddStream(codes == Font::e_glyph_codes ? DescribeGlyphs() : kUnicodeCodes));
  return Finish(key, font);
}

// The key is good as long as the document has the file, whose place in memory nothing else can have.
Font Maker::MakeGrowing(const RefPtr<RefCountedLargeBuffer>& file) {
  const std::string key = m_name + "_growing_" + std::to_string(reinterpret_cast<uintptr_t>(file.get()));
  if (SDF::Obj* made = FindMade(key)) return Font(made);
  SDF::Obj& descendant = MakeDescendant();
  SDF::Obj& descriptor = MakeDescriptor();
  descendant.Put(N::FontDescriptor, &descriptor);
  // The widths in use aren't known yet, so the largest advance that the face declares has to do.
  descriptor.PutNumber(N::MaxWidth, std::nearbyint(m_face->max_advance_width * m_scale));
  SDF::Obj& program = *SDF::CreateSharedStream(m_doc, file);
  if (m_has_cff)
    program.PutName(N::Subtype, "OpenType");
  else
    program.PutNumber(N::Length1, static_cast<double>(file->size()));
  descriptor.Put(m_has_cff ? N::FontFile3 : N::FontFile2, &program);
  // Starts empty, but must be there: AddGlyph looks it up and appends to it without a check.
  descendant.PutArray(N::W);
  SDF::Obj& font = MakeComposite(descendant);
  // Codes are glyph numbers here. Where these are also the CIDs, Identity-H from MakeComposite
  // already fits and no CMap is needed.
  if (!m_has_cff)
    descendant.PutName(N::CIDToGIDMap, N::Identity);
  else if (HasOtherCIDs())
    font.Put(N::Encoding, &MakeEncoding(MapCodes(Font::e_glyph_codes)));
  return Finish(key, font);
}

Font MakeComposite(SDF::Document& doc, FontProgram::Bytes font, bool embed, bool subset, Font::CIDCodes codes) {
  const FontProgram program = Fnt::OpenFontFile(std::move(font));
  // The Maker keeps references to the program and the face, so it is made and used up inside the
  // call that lends the face.
  return program.WithFace([&](FT_Face face) { return Maker(doc, program, face, embed, subset).MakeComposite(codes); });
}

}  // namespace

Font Font::CreateTrueTypeFont(SDF::Document& doc, const UString& path, bool embed, bool subset) {
  // Index 0: of a collection, a simple font takes the first font.
  const FontProgram program = Fnt::OpenFontFile(TakeFont(Fnt::ReadFontFile(path), 0));
  return program.WithFace([&](FT_Face face) { return Maker(doc, program, face, embed, subset).MakeSimple(); });
}

Font Font::CreateCIDTrueTypeFont(SDF::Document& doc, const UString& path, bool embed, bool subset, CIDCodes codes,
                                 uint32_t index) {
  return MakeComposite(doc, TakeFont(Fnt::ReadFontFile(path), index), embed, subset, codes);
}

Font CreateTrueTypeFont(SDF::Document& doc, std::span<const unsigned char> file, bool embed, bool subset) {
  const FontProgram program = Fnt::OpenFontFile(TakeFont(file, 0));
  return program.WithFace([&](FT_Face face) { return Maker(doc, program, face, embed, subset).MakeSimple(); });
}

Font Font::CreateCIDTrueTypeFont(SDF::Document& doc, std::span<const unsigned char> file, bool embed, bool subset,
                                 CIDCodes codes, uint32_t index) {
  return MakeComposite(doc, TakeFont(file, index), embed, subset, codes);
}

Font CreateGrowingFont(SDF::Document& doc, const std::shared_ptr<const FT::FontData>& file, uint32_t index) {
  const RefPtr<RefCountedLargeBuffer> font = TakenFonts::Get().Take(file, index);
  const FontProgram program(font);
  // Embedding and subsetting are both on, so Finish marks the font for a subset. That later keeps
  // only what AddGlyph has recorded as used.
  return program.WithFace([&](FT_Face face) { return Maker(doc, program, face, true, true).MakeGrowing(font); });
}

void ForgetFontFiles() noexcept { TakenFonts::Get().Forget(); }

bool AddGlyph(const Font& font, uint32_t glyph, std::u16string_view text) {
  SDF::Obj& dictionary = *font.GetSDFObj();
  // Comes first, so that on false neither the widths nor the text are touched.
  if (!Fnt::AddUsedCode(dictionary, glyph, 2)) return false;
  SDF::Obj& widths = *font.GetDescendant().GetSDFObj()->FindObj(N::W);
  // Glyphs arrive in any order, so each gets its own pair of CID and one-element array, without
  // the runs of WriteWidths: CID 40 and then 7 give 40 [500] 7 [610].
  widths.PushBackNumber(font.MapToCID(glyph));
  widths.PushBackArray()->PushBackNumber(std::nearbyint(font.GetGIDHorzAdvance(glyph)));
  // The key is the code in four hexadecimal digits, so glyph 65 is found under 0041. Without text,
  // the glyph has a width but no entry here.
  if (!text.empty())
    SDF::GetOrCreateDict(dictionary, SDF::kMoreText).PutString(Fnt::Hex(glyph, 4), Uni::FromUTF16Native(text));
  return true;
}

}  // namespace qox::PDF
