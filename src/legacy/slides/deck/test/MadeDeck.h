// Small presentations of PowerPoint 97 to 2003, for tests.
#pragma once

#include "legacy/cfb/test/MadeCompoundFile.h"
#include "legacy/drawing/OfficeRecord.h"
#include "legacy/slides/file/OldSlideRecords.h"

namespace qox::Legacy {

using Data = std::vector<unsigned char>;

// The width of each field follows from the type of its argument: 0u adds four bytes, uint16_t{0}
// adds two. So the suffixes and braces in calls are part of the layout of a record. Bytes are
// copied as they lie in memory, which fits the file on little-endian machines.
template <class... Numbers>
Data Join(Numbers... numbers) {
  Data data;
  const auto add = [&data](auto number) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(&number);
    data.insert(data.end(), bytes, bytes + sizeof number);
  };
  (add(numbers), ...);
  return data;
}

inline Data Concat(const std::vector<Data>& parts) {
  Data all;
  for (const Data& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}

// The zero at the end of the literal isn't copied.
inline Data MakeText(const char* text) { return Data(text, text + std::char_traits<char>::length(text)); }

// A header of eight bytes comes first: version in the low four bits and instance in the twelve
// above, then the type, then the length of the body without the header. Instance 3 with version 15
// gives 0x3F.
inline Data MakeAtom(uint16_t type, const Data& body, uint16_t instance = 0, uint16_t version = 0) {
  return Concat({Join(static_cast<uint16_t>(instance << 4 | version), type, static_cast<uint32_t>(body.size())), body});
}

// Version 15 is what marks a record as a container of others.
inline Data MakeContainer(uint16_t type, const std::vector<Data>& children, uint16_t instance = 0) {
  return MakeAtom(type, Concat(children), instance, 15);
}

// What is left at its default makes a plain rectangle without text. Options are pairs of a
// property's number and its value; a placeholder of 0 means that the shape is none.
struct MadeShape {
  uint16_t code = 1;
  uint32_t flags = 0;
  std::vector<std::pair<uint16_t, uint32_t>> options = {};
  std::vector<Data> text = {};  // records
  uint8_t placeholder = 0;
};

// The instance carries facts here: for the shape it is the code of its outline, for the options
// their count. Each shape gets the same anchor, 576 by 288 units or an inch by half an inch, which
// the tests reckon with.
inline Data MakeShape(const MadeShape& shape) {
  std::vector<Data> options;
  for (const auto& [id, value] : shape.options) options.push_back(Join(id, value));
  std::vector<Data> parts{
      MakeAtom(RecordType::shape, Join(uint32_t{1025}, shape.flags), shape.code, 2),
      MakeAtom(RecordType::options, Concat(options), static_cast<uint16_t>(options.size()), 3),
      MakeAtom(RecordType::client_anchor, Join(int16_t{0}, int16_t{0}, int16_t{576}, int16_t{288}))};
  if (shape.placeholder)
    parts.push_back(MakeContainer(
        RecordType::client_data,
        {MakeAtom(SlideRecord::placeholder, Join(int32_t{0}, uint16_t{shape.placeholder}, uint16_t{0}))}));
  if (!shape.text.empty()) parts.push_back(MakeContainer(RecordType::client_textbox, shape.text));
  return MakeContainer(RecordType::shape_container, parts);
}

struct MadeSlide {
  std::vector<MadeShape> shapes = {};
  std::vector<Data> outline = {};  // records of the slide list
  std::vector<Data> more = {};     // records of the slide
  std::vector<Data> groups = {};   // behind the shapes
};

// One master, number 1, for all slides. `document` holds more of its records.
struct MadeDeck {
  MadeSlide master = {};
  std::vector<MadeSlide> slides = {};
  std::vector<Data> document = {};
  size_t damaged = SIZE_MAX;  // of master and slides, the one whose record can't be read

  // Writes the sheets, then the document, and notes where each starts. A directory of these places
  // follows, then the edit record that points to the directory. The stream "Current User" points
  // to the edit record, so a reader goes the opposite way, from the end to the sheets.
  Data Make() const {
    constexpr uint32_t kMaster = 0x80000001;
    Data stream;
    std::vector<uint32_t> places;
    const auto add = [&](const Data& record) {
      // The place is the size before the record is appended. The position in this list, counted
      // from 1, is the number by which other records refer to the object.
      places.push_back(static_cast<uint32_t>(stream.size()));
      stream.insert(stream.end(), record.begin(), record.end());
    };
    const auto make_entry = [](uint32_t object, uint32_t id) {
      return MakeAtom(SlideRecord::list_entry, Join(object, 0u, 0u, id, 0u));
    };
    std::vector<Data> list;
    for (size_t i = 0; i <= slides.size(); ++i) {
      const MadeSlide& sheet = i == 0 ? master : slides[i - 1];
      // The first shape in a group stands for the group itself, so an empty one is put in front of
      // the real ones.
      std::vector<Data> shapes{MakeContainer(RecordType::shape_container, {})};
      for (const MadeShape& shape : sheet.shapes) shapes.push_back(MakeShape(shape));
      shapes.insert(shapes.end(), sheet.groups.begin(), sheet.groups.end());
      std::vector<Data> parts{
          MakeAtom(SlideRecord::slide_data, Join(1u, 0u, 0u, i == 0 ? 0u : kMaster, 0u, uint16_t{7}, uint16_t{0})),
          MakeContainer(SlideRecord::drawing,
                        {MakeContainer(RecordType::drawing, {MakeContainer(RecordType::group_container, shapes)})})};
      parts.insert(parts.end(), sheet.more.begin(), sheet.more.end());
      // A damaged sheet keeps its place and length and gets a type that is neither master nor
      // slide. The records behind it are still found.
      add(MakeContainer(i == damaged ? 0x999 : i == 0 ? SlideRecord::main_master : SlideRecord::slide, parts));
      if (i == 0) continue;
      // Object 1 is the master, so the first slide is object 2 with the identifier 257.
      list.push_back(make_entry(static_cast<uint32_t>(i + 1), static_cast<uint32_t>(256 + i)));
      // Outline texts must follow the entry of their slide, as that position is what ties them to
      // it.
      list.insert(list.end(), sheet.outline.begin(), sheet.outline.end());
    }
    std::vector<Data> records{
        MakeAtom(SlideRecord::document_data, Join(5760, 4320, 4320, 5760, 5, 10, 0u, 0u, uint16_t{1}, uint16_t{0}, 0u)),
        MakeContainer(SlideRecord::slide_list, {make_entry(1, kMaster)}, 1),
        MakeContainer(SlideRecord::slide_list, list, 0)};
    records.insert(records.end(), document.begin(), document.end());
    add(MakeContainer(SlideRecord::document, records));

    const auto objects = static_cast<uint32_t>(stream.size()), count = static_cast<uint32_t>(places.size());
    // The low twenty bits hold the first object number, 1, and the twelve above them the count.
    // Two slides, the master and the document make four objects, so the value is 0x400001.
    Data entries = Join(1u | count << 20);
    for (const uint32_t place : places) entries = Concat({entries, Join(place)});
    const Data directory = MakeAtom(SlideRecord::object_list, entries);
    stream.insert(stream.end(), directory.begin(), directory.end());
    const auto edit = static_cast<uint32_t>(stream.size());
    // The document was added last, so its number equals the count. The one after it is the next
    // that is free.
    const Data last = MakeAtom(SlideRecord::edit, Join(0u, 0u, 0u, objects, count, count + 1, 0u));
    stream.insert(stream.end(), last.begin(), last.end());
    return MakeCompoundFile(
        {{u"Current User", MakeAtom(SlideRecord::current_user, Join(20u, 0xE391C05Fu, edit, 0u, 0u))},
         {u"PowerPoint Document", stream}});
  }
};

}  // namespace qox::Legacy
