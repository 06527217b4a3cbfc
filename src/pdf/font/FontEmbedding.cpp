/*
 * Replaces a font by a composite one whose program holds only the glyphs of the codes in use.
 * MarkForSubset starts the list of codes in the dictionary, AddUsedCode extends it, and
 * EmbedUsedCodes unpacks it for CreateCIDFontProgram. There an Embedder builds the dictionaries,
 * while its widths, its charset and the CFF builder grow glyph by glyph in the same order. The
 * finished font then trades places with the old one, whose cached data is forgotten.
 */
#include "pdf/font/FontEmbedding.h"

#include <xxhash.h>

#include <algorithm>
#include <set>
#include <vector>

#include "base/text/PresentationForms.h"
#include "graphics/font/CFFFontBuilder.h"
#include "io/codecs/Codecs.h"
#include "pdf/font/CMapText.h"
#include "pdf/font/FontImpl.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF::Fnt {
namespace {

using SDF::N;

// The same codes give the same tag only as long as this stays the same.
constexpr uint32_t kTagSeed = 0x0B3F21C0;
constexpr size_t kTagSize = 7;
constexpr double kMissingWidth = 800;  // of the glyph for what a font lacks

constexpr const char* kHead =
    "/CIDInit /ProcSet findresource begin\n\n12 dict begin\n\nbegincmap\n\n/CIDSystemInfo 3 dict dup begin\n"
    "  /Registry (Kavello) def\n  /Ordering (Identity) def\n  /Supplement 0 def\nend def\n\n/CMapName /Generic def\n"
    "/CMapType 2 def\n";
constexpr const char* kTail =
    "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n\n%%EndResource\n%%EOF\n";

// Codes of one byte are CIDs.
constexpr const char* kOneByteCodes =
    "%!PS-Adobe-3.0 Resource-CMap\r\n%%DocumentNeededResources: ProcSet (CIDInit)\r\n"
    "%%IncludeResource: ProcSet (CIDInit)\r\n%%BeginResource: CMap (Identity)\r\n"
    "%%Title: (Identity-H Kavello Identity 0)\r\n%%Version: 1.0\r\n%%EndComments\r\n\r\n"
    "/CIDInit /ProcSet findresource begin\r\n\r\n12 dict begin\r\n\r\nbegincmap\r\n\r\n"
    "/CIDSystemInfo 3 dict dup begin\r\n  /Registry (Kavello) def\r\n  /Ordering (Identity) def\r\n"
    "  /Supplement 0 def\r\nend def\r\n\r\n/CMapName /Identity def\r\n/CMapVersion 1.0 def\r\n/CMapType 1 def\r\n\r\n"
    "/XUID [1 10 25404 9999] def\r\n\r\n/WMode 0 def\r\n\r\n1 begincodespacerange\r\n  <00> <FF>\r\n"
    "endcodespacerange\r\n\r\n1 begincidrange\r\n<00> <ff> 0\r\nendcidrange\r\n\r\nendcmap\r\n"
    "CMapName currentdict /CMap defineresource pop\r\nend\r\nend\r\n\r\n%%EndResource\r\n%%EOF\r\n";

std::string WriteCMapCode(uint32_t code, uint8_t length) { return '<' + Hex(code, 2 * length) + '>'; }

// Needs a character from 0x10000 to 0x10FFFF. 0x1F600 leaves 0xF600: the upper ten bits, 0x3D,
// give D83D and the lower ten, 0x200, give DE00.
std::string WriteSurrogates(uint32_t character) {
  character -= 0x10000;
  return '<' + Hex(0xD800 | character >> 10, 4) + Hex(0xDC00 | (character & 0x3FF), 4) + '>';
}

constexpr const char* kUTF16CodeSpaces =
    "3 begincodespacerange\n<0000> <D7FF>\n<D800DC00> <DBFFDFFF>\n<E000> <FFFF>\nendcodespacerange\n\n";

// Whether codes of four bytes are pairs of surrogates, which stand for their character here. Others may have the same
// number, as UTF-32 does: then the font takes its four bytes for one code.
bool HasSurrogates(const Font& font, const UsedCodes& used) {
  const auto code = used.lower_bound(0x10000);
  if (code == used.end() || code->second != 4 || code->first > 0x10FFFF || font.GetType() != Font::e_Type0)
    return false;
  // Offers the font the number as four big-endian bytes, 00 01 F6 00 for 0x1F600. An encoding that
  // takes all four for one code uses the number itself; one for UTF-16 takes 00 01 for a code of
  // two bytes.
  const char bytes[] = {0, static_cast<char>(code->first >> 16), static_cast<char>(code->first >> 8),
                        static_cast<char>(code->first)};
  uint32_t read, cid;
  return font.MapToCID(StringRef(bytes, sizeof bytes), read, cid) != 4;
}

SDF::Obj& AddStream(SDF::Document& doc, StringRef data) {
  return *doc.CreateIndirectStream(data.data(), data.size(), std::make_unique<Filters::FlateEncode>(nullptr));
}

// `old_codes` leads from the codes of the new font to those that the old font's methods
// understand; it must have an entry for each used code.
uint32_t GetOldCode(const EmbedOptions& options, uint32_t code) {
  return options.old_codes ? options.old_codes->at(code) : code;
}

// Their limits hold for each byte of a code by itself.
std::string WriteCodeSpaces(const UsedCodes& used) {
  std::string spaces;
  int count = 0;
  for (auto run = used.begin(); run != used.end(); ++count) {
    const auto end = std::find_if(run, used.end(), [&](const auto& code) { return code.second != run->second; });
    // Covers all bytes but the first. Two-byte codes from 0x0123 to 0x0456 give the range 0100 to
    // 04FF, because the later bytes may then take any value; for codes of one byte the mask is 0.
    const uint32_t later_bytes = (1U << 8 * (run->second - 1)) - 1;
    spaces += WriteCMapCode(run->first & ~later_bytes, run->second) + ' ' +
              WriteCMapCode(std::prev(end)->first | later_bytes, run->second) + '\n';
    run = end;
  }
  return std::to_string(count) + " begincodespacerange\n" + spaces + "endcodespacerange\n\n";
}

constexpr char16_t kNoCharacter = 0xFFFD;

SDF::Obj& CreateToUnicodeCMap(SDF::Document& doc, const UsedCodes& used, const Font& font,
                              const EmbedOptions& options) {
  if (used.empty())
    return AddStream(doc, kHead +
                              std::string("1 begincodespacerange\n<00> <00>\nendcodespacerange\n\n1 beginbfchar\n"
                                          "<00> <0000>\nendbfchar\n\n") +
                              kTail);
  const bool has_own_text = SDF::FindLive(font.GetSDFObj(), N::ToUnicode);
  const bool has_surrogates = HasSurrogates(font, used);
  std::vector<std::string> texts;
  for (const auto& [code, length] : used) {
    char16_t units[10];
    int32_t size = 0;
    const uint32_t old_code = GetOldCode(options, code);
    const bool is_known = font.MapToUnicode(old_code, units, size);
    // A guess is dropped unless it is the private character made from the code itself, such as
    // U+E041 for 0x41, which tells codes apart though it names no letter.
    if (!is_known && !(size == 1 && units[0] == 0xE000 + old_code)) continue;
    if (size == 1 && units[0] == kNoCharacter) continue;  // readers would show it where they show nothing now
    // Here the number is the character, but the text holds its pair of surrogates, so the table
    // has to name the pair.
    const bool is_pair = has_surrogates && length == 4;
    std::string& line = texts.emplace_back((is_pair ? WriteSurrogates(code) : WriteCMapCode(code, length)) + " <");
    for (int32_t i = 0; i < size; ++i) {
      // The names of such glyphs tell readers of their letters; only the font's own text may want the ligature.
      for (const char16_t unit : Uni::GetDecomposition(units[i], has_own_text ? 0u : unsigned{Uni::e_ligatures}))
        line += Hex(unit, 4);
    }
    line += ">\n";
  }
  std::string program = kHead + (has_surrogates ? kUTF16CodeSpaces : WriteCodeSpaces(used));
  AppendTable(program, texts, "bfchar");
  return AddStream(doc, program + kTail);
}

// UTF-16 by its CIDs: CID 1 is the first. Codes beyond the first plane have four bytes and come last.
SDF::Obj& CreateCodeToCIDCMap(SDF::Document& doc, const std::vector<uint32_t>& codes) {
  std::string program = kHead + std::string("\n") + kUTF16CodeSpaces;
  std::vector<std::string> two_bytes, four_bytes;
  // Entry 0 is a placeholder. Entries 0, 0x41 and 0x1F600 give 0041 with CID 1 and D83DDE00 with
  // CID 2, in separate tables.
  for (size_t cid = 1; cid < codes.size(); ++cid) {
    const bool is_long = codes[cid] > 0xFFFF;
    (is_long ? four_bytes : two_bytes)
        .push_back((is_long ? WriteSurrogates(codes[cid]) : WriteCMapCode(codes[cid], 2)) + ' ' + std::to_string(cid) +
                   '\n');
  }
  AppendTable(program, two_bytes, "cidchar");
  AppendTable(program, four_bytes, "cidchar");
  return AddStream(doc, program + kTail);
}

// Builds one new font and serves for a single call of Make, because the builder, the charset and
// the width run keep what was added. It holds references to its arguments, which must outlive it.
class Embedder {
public:
  Embedder(SDF::Document& doc, SDF::Obj& old_font, const UsedCodes& used, CFFFontBuilder& builder,
           const EmbedOptions& options)
      : m_doc(doc), m_old(old_font), m_font(&old_font), m_used(used), m_builder(builder), m_options(options) {
    // The codes of a font for substitutes are UTF-16, which Identity-H doesn't tell others. All else keeps its
    // encoding.
    const bool needs_encoding = !used.empty() && std::prev(used.end())->second > 2;
    // An empty m_codes tells Make and GetCID that no CIDs are numbered anew. Otherwise the list is
    // ascending because `used` is, and code 0 is skipped since entry 0 already stands for it.
    if (!needs_encoding || !SDF::HasName(&old_font, N::Encoding, "Identity-H")) return;
    m_codes.push_back(0);
    for (const auto& [code, length] : used) {
      if (code) m_codes.push_back(code);
    }
  }

  // Null when the old font doesn't tell enough.
  SDF::Obj* Make();
  // Has a value only after Make, and only if code 0 is used and keeps_code_0_visible is set.
  std::optional<uint16_t> GetCIDOfCode0() const noexcept { return m_cid_of_code_0; }

private:
  SDF::Obj& MakeDescriptor() const;
  void AddGlyphs(SDF::Obj& descendant);
  void AddGlyph(uint32_t code, uint32_t cid);
  void AddWidth(uint32_t cid, double width);
  uint32_t GetCID(uint32_t code) const;

  SDF::Document& m_doc;
  SDF::Obj& m_old;
  Font m_font;
  const UsedCodes& m_used;
  CFFFontBuilder& m_builder;
  const EmbedOptions& m_options;
  std::vector<uint32_t> m_codes;  // by CID, when the font needs an encoding of its own
  std::string m_name;             // with the tag of a subset
  std::vector<uint16_t> m_charset;
  std::optional<uint16_t> m_cid_of_code_0;
  SDF::Obj* m_widths = nullptr;
  SDF::Obj* m_width_run = nullptr;
  uint32_t m_next_cid = 0;
};

SDF::Obj* Embedder::Make() {
  const bool is_simple = m_font.IsSimple() && m_font.GetType() != Font::e_Type0;
  const SDF::Obj* encoding = SDF::FindLive(&m_old, N::Encoding);
  const SDF::Obj* old_descendant = is_simple ? nullptr : m_font.GetDescendant().GetSDFObj();
  // Leaves before Make creates any object. Without its encoding, a composite font's codes can't be
  // led to CIDs.
  if (!is_simple && !encoding) return nullptr;

  m_name = m_font.GetName().ToStdString();
  // With renews_tag, ABCDEF+Name loses its seven characters and gets a tag made from the codes.
  // Without it such a name keeps its tag, and only an untagged one gets a new tag.
  if (m_options.renews_tag && m_font.IsSubsetted()) m_name.erase(0, kTagSize);
  if (m_options.renews_tag || !m_font.IsSubsetted()) m_name.insert(0, MakeSubsetTag(m_used));
  SDF::Obj& font = *m_doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, N::Type0);
  font.PutName(N::BaseFont, m_name);
  font.Put(N::ToUnicode, &CreateToUnicodeCMap(m_doc, m_used, m_font, m_options));
  SDF::Obj& descendant = *m_doc.CreateIndirectDict();
  font.PutArray(N::DescendantFonts)->PushBack(&descendant);
  descendant.PutName(N::Type, N::Font);
  descendant.PutName(N::Subtype, N::CIDFontType0);
  descendant.PutName(N::BaseFont, m_name);

  if (const SDF::Obj* collection = SDF::FindDict(old_descendant, N::CIDSystemInfo)) {
    SDF::Obj& copy = *descendant.PutDict(N::CIDSystemInfo);
    for (const SDF::DictEntry entry : collection->Entries()) copy.PutCopy(*entry.key, *entry.value);
  } else {
    SDF::Obj& made = *m_doc.CreateIndirectDict();
    made.PutString(N::Registry, "Kavello");
    made.PutString(N::Ordering, "Identity");
    made.PutNumber(N::Supplement, 0);
    descendant.Put(N::CIDSystemInfo, &made);
  }
  // Copies CIDSystemInfo from the descendant, which must therefore have it by now.
  const auto put_encoding = [&](SDF::Obj& cmap, const char* name) {
    cmap.PutName(N::Type, "CMap");
    cmap.PutName(N::CMapName, name);
    cmap.PutCopy(N::CIDSystemInfo, *descendant.FindObj(N::CIDSystemInfo));
    font.Put(N::Encoding, &cmap);
  };
  if (is_simple) {
    put_encoding(AddStream(m_doc, kOneByteCodes), "Identity");
    font.FindObj(N::Encoding)->PutNumber(N::WMode, 0);
  } else if (!m_codes.empty()) {
    put_encoding(CreateCodeToCIDCMap(m_doc, m_codes), "Generic");
  } else {
    // The old encoding goes on turning codes into CIDs, which is why GetCID asks the old font for
    // them.
    font.PutCopy(N::Encoding, *encoding);
  }
  for (const SDF::Key key : {SDF::Key(N::DW), SDF::Key("W2"), SDF::Key("DW2")}) {
    if (const SDF::Obj* value = SDF::FindLive(old_descendant, key)) descendant.PutCopy(key, *value);
  }

  SDF::Obj& descriptor = MakeDescriptor();
  descendant.Put(N::FontDescriptor, &descriptor);
  // Has to run before Finish: it fills the builder and m_charset, and also W in the descendant.
  AddGlyphs(descendant);
  const SDF::Obj* keeps_height = SDF::FindLive(&m_old, SDF::kKeepsHeight);
  // The height is set only if both numbers are non-zero. Dividing by the scale turns thousandths
  // back into units of the program.
  if (keeps_height && keeps_height->IsBool() && keeps_height->GetBool() && m_font.GetAscent() && m_font.GetDescent())
    m_builder.SetHeight(m_font.GetDescent() / m_builder.scale, m_font.GetAscent() / m_builder.scale);
  const std::string program = m_builder.Finish(m_name, m_charset);
  SDF::Obj& stream = AddStream(m_doc, program);
  stream.PutName(N::Subtype, N::CIDFontType0C);
  descriptor.Put(N::FontFile3, &stream);
  return &font;
}

SDF::Obj& Embedder::MakeDescriptor() const {
  SDF::Obj& descriptor = *m_doc.CreateIndirectDict();
  if (const SDF::Obj* old = m_font.GetDescriptor()) {
    for (const SDF::DictEntry entry : old->Entries()) descriptor.PutCopy(*entry.key, *entry.value);
  }
  // The copied entries would otherwise keep the old program referenced next to the new one.
  for (const N key : {N::FontFile, N::FontFile2, N::FontFile3}) descriptor.Erase(key);
  descriptor.PutName(N::Type, N::FontDescriptor);
  descriptor.PutName(N::FontName, m_name);
  const std::pair<N, double> defaults[] = {{N::Flags, 4},      {N::ItalicAngle, 0}, {N::Ascent, 950},
                                           {N::Descent, -350}, {N::CapHeight, 950}, {N::StemV, 0}};
  for (const auto& [key, value] : defaults) {
    if (!SDF::FindNumber(&descriptor, key)) descriptor.PutNumber(key, value);
  }
  descriptor.PutRect(N::FontBBox, m_font.GetBBox());
  return descriptor;
}

uint32_t Embedder::GetCID(uint32_t code) const {
  // m_codes must be sorted and contain the code: with 0, 0x41 and 0x1F600 in it, 0x1F600 gets CID
  // 2. For a simple font the code is its own CID.
  if (!m_codes.empty()) return static_cast<uint32_t>(std::ranges::lower_bound(m_codes, code) - m_codes.begin());
  return m_font.GetType() == Font::e_Type0 ? m_font.MapToCID(code) : code;
}

void Embedder::AddGlyphs(SDF::Obj& descendant) {
  const bool keeps_code_0_visible = m_options.keeps_code_0_visible;
  m_widths = descendant.PutArray(N::W);
  const bool uses_code_0 = m_used.contains(0);
  // The builder's first glyph is that of CID 0. A blank one takes the place unless code 0 is in
  // use and may become CID 0 itself; being the smallest, it then comes first in the loop.
  if (!uses_code_0 || keeps_code_0_visible) {
    m_builder.AddGlyph(kMissingWidth / m_builder.scale, {}, {});
    if (uses_code_0) AddWidth(0, kMissingWidth);
  }
  std::set<uint32_t> done;  // several codes may lead to one CID
  uint32_t last = 0;
  for (const auto& [code, length] : m_used) {
    if (!code && keeps_code_0_visible) continue;
    const uint32_t cid = code ? GetCID(code) : 0;
    // Leaves out CIDs beyond 16 bits, other codes that lead to CID 0, and CIDs that already have a
    // glyph, since a second one would put another entry into W and the charset.
    if (cid > 0xFFFF || (code && !cid) || !done.insert(cid).second) continue;
    AddGlyph(code, cid);
    last = std::max(last, cid);
  }
  if (!uses_code_0 || !keeps_code_0_visible) return;
  // With codes 0, 5 and 9 of a simple font, code 0 moves to CID 10, behind the rest. The caller
  // learns of it through GetCIDOfCode0.
  m_cid_of_code_0 = static_cast<uint16_t>(last + 1);
  AddGlyph(0, last + 1);
}

// Width, charset entry and glyph must be added together, as the position in the charset is what
// ties a CID to its glyph. CID 0 has no entry because a CFF charset implies it.
void Embedder::AddGlyph(uint32_t code, uint32_t cid) {
  const uint32_t old_code = GetOldCode(m_options, code);
  GlyphOutline outline;
  try {
    m_font.GetGlyphPath(old_code, outline);
  } catch (const Common::Exception&) {
    outline.Clear();  // a damaged glyph must not cost the others
  }
  const double width = m_font.GetWidth(old_code);
  AddWidth(cid, width);
  if (cid) m_charset.push_back(static_cast<uint16_t>(cid));
  // Widths arrive in thousandths: 500 becomes 1024 at 2048 units per em. The outline is in the
  // program's units already.
  m_builder.AddGlyph(width / m_builder.scale, outline.points, outline.codes);
}

void Embedder::AddWidth(uint32_t cid, double width) {
  // Neighbouring CIDs share an array: 3, 4 and 7 give 3 with two widths, then 7 with one.
  if (!m_width_run || cid != m_next_cid) {
    m_widths->PushBackNumber(cid);
    m_width_run = m_widths->PushBackArray();
  }
  m_width_run->PushBackNumber(width);
  m_next_cid = cid + 1;
}

// Sums up what the streams of a font take in a file.
class StoredSize final : public SDF::ReferenceFollower {
public:
  static uint64_t Of(const SDF::Obj& font) {
    StoredSize size;
    size.VisitIndirect(*font.GetIndirect());
    return size.m_size;
  }

protected:
  bool Enter(SDF::Indirect& object) override {
    // Only a first visit answers true, so a stream that is reached twice counts once.
    const bool is_new = m_seen.insert(&object).second;
    if (is_new && object.IsStream()) m_size += object.GetRawStreamLength();
    return is_new;
  }

private:
  std::set<const SDF::Obj*> m_seen;
  uint64_t m_size = 0;
};

}  // namespace

void EmbedUsedCodes(SDF::Document& doc, SDF::Obj& font, uint32_t rounding, std::vector<SDF::Indirect*>& old_fonts) {
  const SDF::Obj* keys = SDF::FindArray(&font, SDF::kUsedCodes);
  if (!keys) return;
  UsedCodes used;
  for (size_t i = 0; i < keys->Size(); ++i) {
    // Bits 32 to 39 hold the length, the lower 32 the code, pushed to their upper end. Key
    // 0x200410000 is code 0x41 with two bytes.
    const auto key = static_cast<uint64_t>(keys->GetAt(i)->GetNumber());
    // The limits keep the shift below within 0 to 24 bits, whatever number a damaged file holds.
    const auto length = static_cast<uint8_t>(std::clamp<uint64_t>(key >> 32 & 0xFF, 1, 4));
    used.emplace(static_cast<uint32_t>(key) >> 8 * (4 - length), length);
  }
  if (used.empty()) return;  // its text may have been written by other means: then all glyphs are needed
  CFFFontBuilder builder;
  builder.rounding = rounding;
  CreateCIDFontProgram(doc, font, used, builder, {.old_fonts = &old_fonts});
}

// An empty answer has two meanings: nothing was replaced, or code 0 needed no CID of its own.
std::optional<uint16_t> CreateCIDFontProgram(SDF::Document& doc, SDF::Obj& font, const UsedCodes& used,
                                             CFFFontBuilder& builder, const EmbedOptions& options) {
  SDF::Indirect* place = font.GetIndirect();
  // The replacement works by object number, so the dictionary must itself be an indirect object,
  // not part of another.
  if (!place || place->GetDirect() != font.GetDirect()) return {};
  // Make divides by the scale, so it has to be set first.
  builder.scale = 1000.0 / Font(&font).GetUnitsPerEm();
  Embedder embedder(doc, font, used, builder, options);
  const SDF::Obj* made = embedder.Make();
  if (!made) return {};
  if (options.only_if_smaller && StoredSize::Of(*made) >= StoredSize::Of(font)) {
    SDF::DeletingDirtCleaner(doc).Free(*made->GetIndirect());
    return {};
  }
  // Nobody may go on with what was read from the old font. Another font may have the same descendant, and keeps it.
  SDF::Document& impl = doc;
  const SDF::Obj* old_descendant = font.FindObjWithPath("DescendantFonts/0");
  impl.resources.Forget(font.GetDirect());
  if (old_descendant && old_descendant->GetIndirect()) impl.resources.NotifyChange(*old_descendant->GetIndirect());
  // References to the font go by number, so after this they reach the new one without being
  // changed.
  impl.Swap(place->GetObjNum(), made->GetObjNum());
  SDF::Indirect& old_font = *impl.GetObj(made->GetObjNum());
  // With a list, freeing the old font is left to the caller.
  if (options.old_fonts)
    options.old_fonts->push_back(&old_font);
  else
    SDF::DeletingDirtCleaner(impl).Free(old_font);
  return embedder.GetCIDOfCode0();
}

// The array's presence is the mark, even while it is empty; AddUsedCode does nothing without it.
void MarkForSubset(SDF::Obj& font) { font.PutArray(SDF::kUsedCodes); }

bool CollectsUsedCodes(const SDF::Obj& font) { return SDF::FindArray(&font, SDF::kUsedCodes); }

bool AddUsedCode(SDF::Obj& font, uint32_t code, uint32_t length) {
  SDF::Obj* keys = SDF::FindArray(&font, SDF::kUsedCodes);
  if (!keys) return false;
  // `length` must be 1 to 4. Keys sort by length first and then by the code's bytes, and with at
  // most 35 bits a double holds them exactly.
  const double key = static_cast<double>(uint64_t{length} << 32 | uint64_t{code} << 8 * (4 - length));
  size_t low = 0, high = keys->Size();
  while (low < high) {
    const size_t middle = (low + high) / 2;
    const double there = keys->GetAt(middle)->GetNumber();
    if (there == key) return false;
    (there < key ? low : high) = there < key ? middle + 1 : middle;
  }
  // The search ends at the first larger key, so inserting there keeps the array sorted for the
  // next search.
  keys->InsertNumber(low, key);
  return true;
}

std::string MakeSubsetTag(const UsedCodes& used) {
  uint32_t hash = 0;
  if (!used.empty()) {
    std::vector<uint32_t> codes;  // in the order of their bytes in memory: little-endian
    for (const auto& [code, length] : used) codes.push_back(code);
    hash = XXH32(codes.data(), codes.size() * sizeof codes[0], kTagSeed);
  }
  std::string tag;
  // Base 26 with the lowest digit first: a hash of 27 becomes BBAAAA, and no codes give AAAAAA.
  // Six letters can't hold all of 32 bits; the rest is dropped.
  for (int i = 0; i < 6; ++i, hash /= 26) tag += static_cast<char>('A' + hash % 26);
  return tag + '+';
}

}  // namespace qox::PDF::Fnt
