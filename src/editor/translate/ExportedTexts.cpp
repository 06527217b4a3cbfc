/*
 * Remembers a hash for each exported paragraph, by page, and tells whether a text that comes back
 * is that of a given paragraph or of some paragraph on the page. Callers pass keys, not texts:
 * what is noted and what is asked must both come from GetParagraphKey, or equal texts won't match.
 * The constructor reads the stored numbers, and Save writes them back after a change.
 */
#include "editor/translate/ExportedTexts.h"

#include <algorithm>

#include "editor/formats/CharacterMap.h"
#include "editor/formats/EditorData.h"
#include "editor/translate/ParagraphId.h"
#include "editor/translate/StyledParagraph.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kTexts[] = "ExportedTexts";  // in what the document keeps for edits
constexpr size_t kBytes = 4;                // of a text

// Stored files have it. Never 0
uint32_t Hash(const std::u32string& key) {
  constexpr uint32_t kFirst = 2166136261, kFactor = 16777619;  // of FNV-1a
  uint32_t hash = kFirst;
  // A plain char may be signed, and a byte above 127 would then flip the upper bits as well.
  for (const char byte : ToUtf8(key)) hash = (hash ^ static_cast<unsigned char>(byte)) * kFactor;
  // 0 marks a gap in the list, so a text must not hash to it.
  return std::max(hash, 1u);
}

std::vector<uint32_t> ReadNumbers(StringRef bytes) {
  // Bytes that don't fill a number are dropped: 10 bytes give 2 numbers. The limit bounds what a
  // damaged file can make this allocate.
  std::vector<uint32_t> numbers(std::min<size_t>(bytes.size() / kBytes, kMostParagraphs));
  // The highest byte comes first, as WriteNumbers puts it: 0, 0, 1, 2 is 258.
  for (size_t i = 0; i < numbers.size() * kBytes; ++i)
    numbers[i / kBytes] = numbers[i / kBytes] << 8 | static_cast<unsigned char>(bytes[i]);
  return numbers;
}

std::string WriteNumbers(const std::vector<uint32_t>& numbers) {
  std::string bytes;
  for (const uint32_t number : numbers)
    for (const int shift : {24, 16, 8, 0}) bytes += static_cast<char>(number >> shift);
  return bytes;
}

}  // namespace

std::u32string GetParagraphKey(const std::u32string& text) {
  std::u32string key;
  // Control characters go as well, being below the blank. Those of no width, such as U+200B, stay
  // and make a different key.
  for (const char32_t unit : TakeLigaturesApart(text))
    if (unit > U' ' && unit != 0xA0 && !(unit >= 0x2000 && unit <= 0x200A) && unit != 0x202F) key += unit;
  return key;
}

ExportedTexts::ExportedTexts(SDF::Document& doc) : m_doc(doc) {
  const SDF::Obj* const pages = SDF::FindDict(SDF::FindDict(doc.GetRoot(), kEditorData), kTexts);
  if (!pages) return;
  for (const SDF::DictEntry entry : pages->Entries()) {
    uint32_t page = 0;
    if (entry.value->IsString() && StringRef(entry.key->GetName()).ParseUInt32(&page))
      m_pages[page] = ReadNumbers({reinterpret_cast<const char*>(entry.value->GetBuffer()), entry.value->Size()});
  }
}

void ExportedTexts::Note(uint32_t page, uint32_t paragraph, const std::u32string& key) {
  // Paragraph 0 would wrap around in the index below. The upper limit is that of ReadNumbers, so
  // what is noted can be read back.
  if (paragraph == 0 || paragraph > kMostParagraphs) return;
  std::vector<uint32_t>& texts = m_pages[page];
  // Noting paragraph 3 first leaves 0 for 1 and 2, which matches no key.
  if (texts.size() < paragraph) texts.resize(paragraph);
  texts[paragraph - 1] = Hash(key);
  m_is_changed = true;
}

bool ExportedTexts::IsText(uint32_t page, uint32_t paragraph, const std::u32string& key) const {
  const auto texts = m_pages.find(page);
  return texts != m_pages.end() && paragraph > 0 && paragraph <= texts->second.size() &&
         texts->second[paragraph - 1] == Hash(key);
}

bool ExportedTexts::HasText(uint32_t page, const std::u32string& key) const {
  const auto texts = m_pages.find(page);
  return texts != m_pages.end() && std::ranges::count(texts->second, Hash(key)) > 0;
}

void ExportedTexts::Save() {
  // Clears the mark as it tests it, so a second call without a new Note writes nothing.
  if (!std::exchange(m_is_changed, false)) return;
  SDF::Obj& pages = SDF::GetOrCreateDict(SDF::GetOrCreateDict(*m_doc.GetRoot(), kEditorData), kTexts);
  for (const auto& [page, texts] : m_pages) pages.PutString(std::to_string(page), WriteNumbers(texts));
}

}  // namespace qox::PDF::Editor
