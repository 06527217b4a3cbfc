// Makes old Excel files for tests, out of their records.
#pragma once

#include "legacy/cfb/test/MadeCompoundFile.h"
#include "legacy/excel/file/Biff.h"

namespace qox::Legacy {

using MadeBytes = std::vector<unsigned char>;

inline MadeBytes operator+(MadeBytes a, const MadeBytes& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}

// Low byte first, and higher bits are cut off: 0x12345 gives 45 23. Larger numbers need a second
// word with `number >> 16`.
template <class... Numbers>  // 16 bits each
MadeBytes Words(Numbers... numbers) {
  MadeBytes bytes;
  for (const int number : {static_cast<int>(numbers)...}) {
    bytes.push_back(static_cast<unsigned char>(number));
    bytes.push_back(static_cast<unsigned char>(number >> 8));
  }
  return bytes;
}

inline MadeBytes MadeDouble(double number) {
  MadeBytes bytes(8);
  std::memcpy(bytes.data(), &number, 8);
  return bytes;
}

inline MadeBytes MadeText(StringRef text) { return MadeBytes(text.begin(), text.end()); }

// The head takes 4 bytes, which MakeWorkbook counts on.
inline MadeBytes MadeRecord(uint16_t id, const MadeBytes& body) { return Words(id, body.size()) + body; }

// 20 bytes for the begin and 4 for the end, so a part without records has 24.
inline MadeBytes MadePart(const MadeBytes& records) {
  return MadeRecord(BiffId::begin, Words(0x0600, 0x0010, 0, 0, 0, 0, 0, 0)) + records + MadeRecord(BiffId::end, {});
}

struct MadeSheet {
  StringRef name;
  MadeBytes records;
};

// The globals name the place of each sheet but lie in front of them, so their full size is added
// up first. A sheet record takes 4 bytes of head, 8 fixed ones and its name: with empty globals
// and one sheet "A" that sheet begins at 24 + 13 = 37.
inline MadeBytes MakeWorkbook(const MadeBytes& globals, const std::vector<MadeSheet>& sheets) {
  size_t place = MadePart(globals).size();
  for (const MadeSheet& sheet : sheets) place += 4 + 8 + sheet.name.size();
  MadeBytes places, parts;
  for (const MadeSheet& sheet : sheets) {
    const size_t here = place + parts.size();
    const MadeBytes head = Words(here, here >> 16, 0) + MadeBytes{static_cast<unsigned char>(sheet.name.size()), 0};
    places = places + MadeRecord(BiffId::sheet, head + MadeText(sheet.name));
    parts = parts + MadePart(sheet.records);
  }
  return MakeCompoundFile({{u"Workbook", MadePart(globals + places) + parts}});
}

}  // namespace qox::Legacy
