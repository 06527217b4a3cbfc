/*
 * Checks how the codes of a font lead to glyphs and to Unicode text, for simple and composite
 * fonts. Small faults of a dictionary, such as a wrong writing mode or an unwanted CharSet, are
 * mended in place when Report agrees or the run converts. What only a new font program can mend
 * goes back to the caller as true. CheckComposite returns nothing, since it mends all it can by
 * itself, embedding or flattening CMaps on the way.
 */
#include "tools/conformance/fonts/EncodingChecks.h"

#include <algorithm>
#include <set>

#include "io/codecs/Codecs.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/CMapStm.h"
#include "pdf/font/GlyphNames.h"
#include "pdf/font/LumosaResources.h"
#include "pdf/font/ProgramNames.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

bool IsStandardName(StringRef glyph) {
  for (const Fnt::BaseEncoding which : {Fnt::BaseEncoding::Standard, Fnt::BaseEncoding::MacRoman,
                                        Fnt::BaseEncoding::WinAnsi, Fnt::BaseEncoding::Symbol}) {
    // The tables have empty slots, which must be skipped before the comparison.
    for (const char* const name : Fnt::GetEncodingTable(which))
      if (name && glyph == name) return true;
  }
  return glyph == "minus";
}

bool IsUsualEncoding(const Obj* name) {
  return name && (name->IsName(N::WinAnsiEncoding) || name->IsName("MacRomanEncoding"));
}

// Registry and Ordering joined, as in "Adobe-Japan1". The supplement is left out because it is
// compared by size, not for equality.
std::string GetCollection(const Obj* system_info) {
  return SDF::FindText(system_info, N::Registry).ConvertToUtf8() + '-' +
         SDF::FindText(system_info, N::Ordering).ConvertToUtf8();
}
double GetSupplement(const Obj* system_info) {
  const Obj* const number = SDF::FindNumber(system_info, N::Supplement);
  return number ? number->GetNumber() : 0;
}

std::string ReadProgramText(const Obj& stream) {
  // 64 MiB, a bound on what a small packed stream may grow to in memory.
  constexpr size_t kLargest = 1 << 26;
  const std::vector<unsigned char> bytes = Filters::ReadAll(*stream.GetDecodedStream(), kLargest);
  return std::string(bytes.begin(), bytes.end());
}

// The word before a keyword of a CMap program, as in "/Adobe-Japan1-2 usecmap"
std::string FindOperand(const std::string& program, const char* keyword) {
  const size_t end = program.find(keyword);
  if (end == std::string::npos || end == 0) return {};
  const size_t last = program.find_last_not_of(" \t\r\n", end - 1);
  if (last == std::string::npos) return {};
  // In "/Adobe-Japan1-2 usecmap" the keyword is at 16, the last character of the word at 14 and
  // the slash at 0, so 14 characters from 1 on are taken. If nothing precedes the word, npos + 1
  // wraps to 0 and it starts with the program.
  const size_t first = program.find_last_of(" \t\r\n/", last) + 1;
  return program.substr(first, last - first + 1);
}

int FindWritingMode(const std::string& program) {
  const size_t at = program.find("/WMode");
  if (at == std::string::npos) return 0;
  // 6 is the length of "/WMode". "/WMode 1 def" gives 1; another value, or no entry at all, gives
  // 0.
  const size_t digit = program.find_first_not_of(" \t\r\n", at + 6);
  return digit != std::string::npos && program[digit] == '1';
}

bool IsAllowedCMap(const ConformanceRun& run, StringRef name) {
  if (name == "Identity-H" || name == "Identity-V") return true;
  // Part 1 accepts the two identity CMaps only; elsewhere the other predefined names will do as
  // well.
  return !run.IsPart1() && Fnt::CMap::IsPredefinedName(name);
}

void CheckEmbeddedCMap(ConformanceRun& run, Obj& cmap, Obj& descendant, bool is_visible) {
  const Obj* const own = SDF::FindDict(&cmap, N::CIDSystemInfo);
  const Obj* const of_font = SDF::FindDict(&descendant, N::CIDSystemInfo);
  const double supplement = GetSupplement(own), needed = GetSupplement(of_font);
  // Registry and ordering must be equal, the supplements only ordered. A font with supplement 4
  // and a CMap with 2 fit before part 4 but not in part 4, where the CMap may not be behind the
  // font. PDF/UA ignores the supplements.
  const bool fits = own && GetCollection(own) == GetCollection(of_font) &&
                    (run.IsPDFUA() || (run.IsPart4() ? needed <= supplement : needed >= supplement));
  if (is_visible && !fits && run.Report(Finding::collections_differ) && of_font)
    cmap.PutCopy(N::CIDSystemInfo, *of_font);
  const std::string program = ReadProgramText(cmap);
  const Obj* const mode = SDF::FindNumber(&cmap, N::WMode);
  const int own_mode = FindWritingMode(program);
  // The program decides and the dictionary follows. Without a WMode in the dictionary but "/WMode
  // 1" in the program, the two differ and 1 is written.
  if ((mode && mode->GetNumber() == 1) != (own_mode == 1) && run.Report(Finding::writing_modes_differ))
    cmap.PutNumber(N::WMode, own_mode);
  const Obj* named = SDF::FindLive(&cmap, "UseCMap");
  // The CMap in use may be given by name or as a stream, which is then known by its CMapName.
  // Without either, the operand of "usecmap" in the program counts.
  if (named && named->IsStream()) named = SDF::FindName(named, N::CMapName);
  const std::string used = named && named->IsName() ? named->GetName() : FindOperand(program, "usecmap");
  if (run.IsPart1() || used.empty() || IsAllowedCMap(run, used)) return;
  if (!run.Report(run.IsPDFA() ? Finding::foreign_cmap : Finding::foreign_cmap_ua, &cmap)) return;
  Fnt::CMapStm whole(cmap);
  std::string header;
  // Flattening fills in the header that WriteStream needs, so the two calls can't change places.
  whole.FlattenUseCMap(&header);
  whole.WriteStream(true, header);
}

// Of a name that every reader has outside of archives
void EmbedCMap(ConformanceRun& run, Obj& font, const Obj& descendant, const std::string& name) {
  const auto program = Resource::GetCMapStream(name);
  // Without a program for this name the font keeps its encoding as it was, though the finding has
  // been reported.
  if (!program) return;
  Filters::FilterReader reader(*program);
  Obj& cmap = *run.doc.GetDocument().CreateIndirectStream(reader, std::make_unique<Filters::FlateEncode>(nullptr));
  cmap.PutName(N::Type, N::CMap);
  cmap.PutName(N::CMapName, name);
  // Taken from the descendant so that the two collections agree, as CheckEmbeddedCMap demands of a
  // CMap in a stream.
  if (const Obj* const collection = SDF::FindDict(&descendant, N::CIDSystemInfo))
    cmap.PutCopy(N::CIDSystemInfo, *collection);
  cmap.PutNumber(N::WMode, name.ends_with("-V"));
  font.Put(N::Encoding, &cmap);
}

std::set<std::string> ParseCharSet(const Obj& text) {
  std::set<std::string> names;
  std::string all = text.GetUTF8String();
  for (size_t at = all.find('/'); at != std::string::npos;) {
    const size_t end = std::min(all.find_first_of("/ \t\r\n()<>[]{}%", at + 1), all.size());
    std::string name = all.substr(at + 1, end - at - 1);
    // "B#20C" becomes "B C". The search goes on behind the new byte, so a decoded '#' doesn't
    // start another escape: "#2341" ends as "#41". A '#' without two hex digits after it stays.
    for (size_t i = name.find('#'); i != std::string::npos; i = name.find('#', i + 1)) {
      uint32_t byte;
      if (i + 2 < name.size() && StringRef(name.data() + i + 1, 2).ParseHexUInt32(&byte))
        name.replace(i, 3, 1, static_cast<char>(byte));
    }
    names.insert(name);
    at = end < all.size() && all[end] == '/' ? end : all.find('/', end);
  }
  return names;
}

// Asked in both directions by CheckCharSet: for listed names without a glyph and for glyphs that
// aren't listed. ".notdef" counts in neither.
bool HasOther(const std::set<std::string>& of, const std::set<std::string>& than) {
  return std::ranges::any_of(of, [&](const std::string& name) { return name != ".notdef" && !than.contains(name); });
}

}  // namespace

bool CheckToUnicode(ConformanceRun& run, const Font& font, const Fnt::UsedCodes& codes) {
  const Obj& dictionary = *font.GetSDFObj();
  if (!run.NeedsUnicode() && !run.IsPDFUA()) return false;
  const Obj* const to_unicode = SDF::FindLive(&dictionary, N::ToUnicode);
  // Only a stream counts as a map. A ToUnicode that is a name goes through the checks below as if
  // it were absent.
  if (to_unicode && to_unicode->IsStream()) return false;
  const Obj* const encoding = SDF::FindLive(&dictionary, N::Encoding);
  // Reports in any case, but asks for a new embedding only where that would bring the text back.
  const auto fail = [&](bool can_be_mended) {
    return run.Report(Finding::no_to_unicode, &dictionary) && can_be_mended;
  };
  if (font.GetType() == Font::e_Type0) {
    const bool is_identity = encoding && (encoding->IsName("Identity-H") || encoding->IsName("Identity-V"));
    if (run.GetLevel() == e_1a && is_identity) return false;
    const Font descendant = font.GetDescendant();
    // In a known collection the CIDs themselves tell the characters, so no map is needed.
    if (Fnt::CMap::IsCollection(GetCollection(SDF::FindDict(descendant.GetSDFObj(), N::CIDSystemInfo)))) return false;
    if (!run.IsPDFUA() && descendant.GetType() == Font::e_CIDType2 && !descendant.IsSymbolic()) return false;
    return fail(descendant.GetType() == Font::e_CIDType2);
  }
  if (IsUsualEncoding(encoding) || (encoding && encoding->IsName("MacExpertEncoding"))) return false;
  if (font.GetType() == Font::e_TrueType) return font.IsSymbolic() && fail(true);
  if (font.GetType() != Font::e_Type1) return fail(false);
  // Looks only at codes that the text uses. A code beyond the table or without a name doesn't
  // count against the font.
  const bool are_known = std::ranges::all_of(codes, [names = font.GetEncoding()](const auto& code) {
    const char* const name = code.first < names.size() ? names[code.first] : nullptr;
    return !name || IsStandardName(name);
  });
  return !are_known && fail(false);
}

bool CheckTrueTypeEncoding(ConformanceRun& run, const Font& font, bool is_visible) {
  const Obj& dictionary = *font.GetSDFObj();
  const Obj* const encoding = SDF::FindLive(&dictionary, N::Encoding);
  const CharmapInfo maps = font.GetCmapInfo();
  bool needs_embedding = false;
  if (font.IsSymbolic()) {
    if (encoding) needs_embedding = run.Report(Finding::encoding_of_symbols, encoding);
    if (!is_visible || !font.IsEmbedded()) return needs_embedding;
    // Before part 4 a single charmap will do, whatever its kind. With two, one of them for
    // symbols, the font passes from part 2 on but not in part 1.
    const bool is_sound =
        run.IsPart4() ? maps.has_symbol || maps.has_macintosh : maps.count == 1 || (run.IsFrom2On() && maps.has_symbol);
    if (!is_sound)
      needs_embedding |= run.IsPart4() ? run.Report(Finding::charmaps_of_symbols_4, &dictionary)
                                       : run.Report(Finding::charmaps_of_symbols, encoding);
    return needs_embedding;
  }
  bool is_sound = IsUsualEncoding(encoding);
  if (encoding && encoding->IsDict()) {
    is_sound = IsUsualEncoding(SDF::FindLive(encoding, N::BaseEncoding));
    // Differences ask for more than a usual base: not part 1, a Unicode charmap, and names that
    // each lead to a character. Empty slots and ".notdef" are passed over.
    if (SDF::FindLive(encoding, N::Differences))
      is_sound = is_sound && !run.IsPart1() && maps.has_unicode &&
                 std::ranges::all_of(font.GetEncoding(), [](const char* name) {
                   return !name || name == StringRef(".notdef") || Fnt::FindUnicode(name);
                 });
  }
  if (!is_sound) needs_embedding = run.Report(Finding::encoding_of_truetype, encoding);
  if (run.IsPart4() && is_visible && font.IsEmbedded() && !maps.has_unicode && !maps.has_macintosh)
    needs_embedding |= run.Report(Finding::charmaps_of_truetype_4, &dictionary);
  // `|=` doesn't skip its right side, so this finding is reported even if an earlier one already
  // asks for embedding.
  if (run.IsPDFUA() && font.IsEmbedded() && !maps.has_others_than_symbol)
    needs_embedding |= run.Report(Finding::no_charmap_ua, &dictionary);
  return needs_embedding;
}

bool CheckCharSet(ConformanceRun& run, const Font& font) {
  if (font.GetType() != Font::e_Type1 || !font.IsSubsetted()) return false;
  const Obj& dictionary = *font.GetSDFObj();
  Obj* const descriptor = font.GetDescriptor();
  if (!descriptor) return run.IsPDFA() && run.Report(Finding::no_char_set);
  const Obj* const list = SDF::FindLive(descriptor, N::CharSet);
  if (list && !list->IsString()) run.Report(Finding::corrupt_document, list);
  // A CharSet of the wrong type was reported above and is now treated like none.
  if (!list || !list->IsString()) {
    // Drops the subset tag instead of writing a list, as only a font called a subset needs one.
    if (run.IsPart1() && run.Report(Finding::no_char_set, descriptor)) RemoveSubsetTag(font, *descriptor, nullptr);
    return false;
  }
  std::set<std::string> names;
  try {
    names = Fnt::ReadGlyphNames(font);
  } catch (const Common::Exception&) {
    // Glyph names that can't be read leave nothing to compare, so a new program is the way out.
    return run.Report(Finding::damaged_font, &dictionary);
  }
  const std::set<std::string> listed = ParseCharSet(*list);
  const bool lacks = HasOther(listed, names);
  if (lacks && run.IsPDFUA()) run.Report(Finding::incomplete_char_set, list);
  if (HasOther(names, listed)) {
    if (lacks) run.Report(Finding::type1_lacks_glyphs, &dictionary);
    // Glyphs that are merely unlisted pass in parts 1 and 4.
    if (!run.IsPart1() && !run.IsPart4()) run.Report(Finding::incomplete_char_set, list);
  }
  // Done whatever the comparison said: in part 1 the list stays and the font loses its tag,
  // elsewhere the list itself goes. Either way the result doesn't depend on a complete list.
  if (run.Converts() && run.IsPart1()) RemoveSubsetTag(font, *descriptor, nullptr);
  if (run.Converts() && !run.IsPart1()) descriptor->Erase(N::CharSet);
  return false;
}

void CheckComposite(ConformanceRun& run, const Font& font, bool is_visible) {
  Obj& dictionary = *font.GetSDFObj();
  const Font descendant = font.GetDescendant();
  Obj& own = *descendant.GetSDFObj();
  Obj* const encoding = SDF::FindLive(&dictionary, N::Encoding);
  // All below uses the encoding without asking again, so a font without one must not get past this
  // line.
  QOX_REQUIRE(encoding, "A composite font has no encoding");
  if (encoding->IsStream())
    CheckEmbeddedCMap(run, *encoding, own, is_visible);
  else if (!encoding->IsName() || !IsAllowedCMap(run, encoding->GetName())) {
    // An encoding that is neither stream nor name is reported too, but gives no name to embed by.
    if (run.Report(Finding::cmap_not_embedded) && encoding->IsName())
      EmbedCMap(run, dictionary, own, encoding->GetName());
  }
  if (descendant.GetType() != Font::e_CIDType2 || !is_visible) return;
  const Obj* const map = SDF::FindLive(&own, N::CIDToGIDMap);
  const bool is_sound = map && (map->IsStream() || map->IsName("Identity"));
  // Identity makes CID n show glyph n.
  if (!is_sound && run.Report(Finding::no_glyph_map, &own)) own.PutName(N::CIDToGIDMap, "Identity");
}

void RemoveSubsetTag(const Font& font, Obj& descriptor, Obj* descendant) {
  const auto without_tag = [](StringRef name) {
    // Cuts at the first plus: "ABCDEF+Sample" gives "Sample". A name without a plus gives an empty
    // string, and then nothing is changed.
    const uint32_t plus = name.FindChar('+');
    return plus == StringRef::kNotFound ? std::string() : name.SubView(static_cast<int32_t>(plus) + 1).ToStdString();
  };
  const std::string name = without_tag(font.GetName());
  if (name.empty()) return;
  font.GetSDFObj()->PutName(N::BaseFont, name);
  // The names in font, descendant and descriptor have to change together, or they would contradict
  // each other.
  if (descendant) descendant->PutName(N::BaseFont, name);
  descriptor.PutName(N::FontName, name);
}

}  // namespace qox::PDF::PDFA
