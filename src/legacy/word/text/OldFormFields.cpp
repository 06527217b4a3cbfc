/*
 * Turns the data behind a form field into its description in the document's XML. FindData goes
 * from the field's beginning to a mark in its instruction, from there to the modifiers of the
 * mark's run, and by them to a place in the data stream. PutFormField then reads that block
 * strictly in order, since the texts in it vary in length and the place of a value depends on
 * those before it.
 */
#include "legacy/word/text/OldFormFields.h"

#include "legacy/cfb/TextDecode.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/word/file/StringTable.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Node;

constexpr char16_t kData = 1, kFieldEnd = 21;
// Stands for no result, so that the usual value holds.
constexpr int kNoResult = 25;
// The numbers are those of bits 0 and 1 of the flags.
enum Type : uint8_t { text, check_box, list };

// The data hang on a character of the instruction.
Bytes FindData(const OldWordFile& file, uint32_t position) {
  const std::u16string& text = file.GetText();
  // Skips the mark at `position` itself. The space belongs to the test, so that " FORMTEXT" and "
  // FORMCHECKBOX" both pass.
  if (text.compare(position + 1, 5, u" FORM") != 0) return {};
  constexpr size_t kLongest = 1000;  // instruction
  const char16_t marks[] = {kData, kFieldEnd};
  const size_t length = std::u16string_view(text).substr(position, kLongest).find_first_of({marks, 2});
  const size_t mark = position + length;
  // If the field's end comes first, or neither mark within 1000 letters, there are no data.
  if (length == text.npos || text[mark] != kData) return {};
  const auto& runs = file.GetRuns();
  const ModifierLists& modifiers = runs[OldWordFile::FindAt(runs, static_cast<uint32_t>(mark))].modifiers;
  Modifier modifier;
  for (Modifiers list(modifiers.own, file.GetForm()); list.Next(modifier);) {
    if (modifier.code != 0x6A03) continue;
    ByteReader reader(file.GetDataStream().bytes, modifier.Get<uint32_t>());
    // The size includes the header: with 200 and 68, 132 bytes are returned.
    const size_t size = reader.Peek<uint32_t>(), header = reader.Peek<uint16_t>(4);
    reader.Skip(header);
    return size > header ? reader.ReadBytes(size - header) : Bytes();
  }
  return {};
}

std::string ReadText(ByteReader& reader) {
  const Bytes units = reader.ReadBytes(size_t{reader.Read<uint16_t>()} * 2);
  // Passes the 0 behind the text, which the length doesn't count.
  reader.Skip(2);
  return CleanText(DecodeText(units, e_page_utf16));
}

void PutText(XML::Tree& tree, const Node& parent, XML::Name element, const std::string& value) {
  if (!value.empty()) PutValue(tree, parent, element, value);
}

}  // namespace

void PutFormField(XML::Tree& tree, const Node& mark, const OldWordFile& file, uint32_t position) {
  ByteReader reader(FindData(file, position));
  if (reader.Read<uint32_t>() != UINT32_MAX) return;
  // These are read from left to right, which is their order in the file.
  const auto flags = reader.Read<uint16_t>(), longest = reader.Read<uint16_t>(), size = reader.Read<uint16_t>();
  // For flags of 0x65 the type is 1, a check box, and the result 25, which is none.
  const int type = flags & 3, result = flags >> 2 & 31, kind = flags >> 11 & 7;
  const Node& data = tree.Insert(mark, el::ffData);
  PutValue(tree, data, el::name, ReadText(reader));
  PutNumber(tree, data, el::calcOnExit, flags >> 14 & 1);
  // Either a text or a number stands here, by the type; reading the wrong one would shift what
  // follows.
  const std::string usual_text = type == text ? ReadText(reader) : std::string();
  const int usual = type == text ? 0 : reader.Read<uint16_t>();
  const std::string format = ReadText(reader);
  // They must be read though they are dropped, as the entries of a list start behind them.
  for (int i = 0; i < 4; ++i) ReadText(reader);  // help and macros, which pages don't show
  if (type == check_box) {
    const Node& box = tree.Insert(data, el::checkBox);
    // Sizes outside of this range leave the choice to the program.
    if (size >= 2 && size <= 3168)
      PutNumber(tree, box, el::size, size);
    else
      tree.Insert(box, el::sizeAuto);
    PutNumber(tree, box, el::default_, usual != 0);
    if (result != kNoResult) PutNumber(tree, box, el::checked, result != 0);
  } else if (type == list) {
    const Node& entries = tree.Insert(data, el::ddList);
    if (result != kNoResult) PutNumber(tree, entries, el::result, result);
    const StringTable table(reader.ReadRest(), StringTable::Kind::word_97);
    for (size_t i = 0; i < table.entries.size(); ++i)
      SetText(tree, tree.Insert(entries, el::listEntry), kVal, table.GetText(i));
  } else {
    constexpr StringRef kKinds[] = {"regular", "number", "date", "currentDate", "currentTime", "calculated"};
    const Node& input = tree.Insert(data, el::textInput);
    // Kind 0 is the usual one and needs no element; numbers past the table are left out too.
    if (kind > 0 && static_cast<size_t>(kind) < std::size(kKinds)) PutValue(tree, input, el::type, kKinds[kind]);
    PutText(tree, input, el::default_, usual_text);
    if (longest > 0) PutNumber(tree, input, el::maxLength, longest);
    PutText(tree, input, el::format, format);
  }
}

}  // namespace qox::Legacy
