/*
 * Collects the objects, texts and charts of a drawing from its records and finds those that belong
 * to a shape. Read joins the pieces of the drawing and lists objects and texts in the order of the
 * file; only then can the tree be built from the joined bytes. Assign walks the tree and numbers
 * the places for objects and texts, so that the n-th place gets the n-th entry. FindObject and
 * FindText look up these numbers.
 */
#include "legacy/excel/drawing/OldObjects.h"

namespace qox::Legacy {

namespace {

OldObject ReadObject(Bytes record) {
  constexpr uint16_t kAbout = 21, kCheckBox = 18, kPrinted = 1 << 4;
  OldObject object;
  ByteReader reader(record);
  if (reader.Peek<uint16_t>() != kAbout) object.older = record;
  while (reader.GetLeft() >= 4) {
    const auto kind = reader.Read<uint16_t>();
    const size_t size = reader.Read<uint16_t>();
    // Each part has a reader of its own, so the next part is found by its size, however little of
    // this one is read.
    ByteReader part(reader.ReadBytes(size));
    if (kind == kAbout) {
      object.kind = part.Read<uint16_t>();
      object.number = part.Read<uint16_t>();
      object.is_printed = part.Read<uint16_t>() & kPrinted;
    } else if (kind == kCheckBox) {
      object.is_checked = part.Read<uint16_t>() == 1;
    }
  }
  return object;
}

// Reads the characters, then the formats, out of the records behind it.
class TextReader {
public:
  TextReader() = default;
  explicit TextReader(Bytes record) : m_units_left(ByteFields(record).Get<uint16_t>(10)) {
    // Without characters no formats are awaited, and the reader is done at once.
    if (m_units_left) m_format_bytes_left = ByteFields(record).Get<uint16_t>(12);
  }

  bool IsDone() const { return !m_units_left && !m_format_bytes_left; }

  void Take(Bytes more, FormattedText& text) {
    ByteReader reader(more);
    if (m_units_left) {
      const std::u16string units = ReadUnits(reader, m_units_left);
      // If nothing can be read, the rest is given up; otherwise the reader would wait for
      // characters forever and take records meant for the drawing.
      m_units_left -= units.empty() ? m_units_left : units.size();
      text.units += units;
      return;
    }
    constexpr size_t kFormat = 8;
    m_format_bytes_left -= std::min(m_format_bytes_left, more.empty() ? m_format_bytes_left : more.size());
    while (reader.GetLeft() >= kFormat) {
      const auto begin = reader.Read<uint16_t>();
      const auto font = reader.Read<uint16_t>();
      reader.Skip(4);
      // A format that begins at or behind the end is dropped: with 5 characters, one at 0 stays
      // and one at 5 goes.
      if (begin < text.units.size()) text.runs.push_back({begin, font});
    }
  }

private:
  size_t m_units_left = 0, m_format_bytes_left = 0;
};

}  // namespace

OldObjects::OldObjects(Bytes records) {
  Read(records);
  m_tree = std::make_unique<RecordTree>(m_drawing);
  const OfficeRecord* drawing = m_tree->GetRoot().Child(RecordType::drawing);
  m_root = drawing ? drawing : &m_tree->GetRoot();
  Assign();
}

void OldObjects::Read(Bytes records) {
  TextReader text;
  Biff record;
  for (BiffReader reader(records); reader.Next(record);) {
    // A record of this kind continues the text as long as characters or formats are awaited,
    // otherwise the drawing. An unfinished text has its entry in m_texts, so back() below is
    // there.
    if (record.id == BiffId::drawing || (record.id == BiffId::more && text.IsDone())) {
      m_drawing.insert(m_drawing.end(), record.body.begin(), record.body.end());
    } else if (record.id == BiffId::more) {
      text.Take(record.body, m_texts.back().text);
    } else if (record.id == BiffId::object) {
      m_objects.push_back(ReadObject(record.body));
      text = {};
    } else if (record.id == BiffId::text_object) {
      const auto flags = ByteFields(record.body).Get<uint16_t>(0);
      m_texts.push_back({{},
                         static_cast<uint8_t>(flags >> 1 & 7),
                         static_cast<uint8_t>(flags >> 4 & 7),
                         ByteFields(record.body).Get<uint16_t>(2)});
      text = TextReader(record.body);
    } else if (record.id == BiffId::begin) {
      // Goes back over the body and the 4 bytes in front of it, so that the chart includes its
      // first record. It is skipped even without an object, which keeps its inner records out of
      // this loop.
      const size_t begin = reader.Tell() - record.body.size() - 4;
      reader.SkipPart();
      if (!m_objects.empty()) m_objects.back().chart = records.subspan(begin, reader.Tell() - begin);
    }
  }
}

void OldObjects::Assign() {
  size_t objects = 0, texts = 0;
  for (const OfficeRecord* record = &m_tree->GetRoot(); record; record = record->NextInTree()) {
    if (record->type == RecordType::client_data && !record->IsContainer()) m_numbers[record] = objects++;
    if (record->type == RecordType::client_textbox) m_numbers[record] = texts++;
  }
}

const OldObject* OldObjects::FindObject(const OfficeRecord& shape) const {
  // Without such a child this looks for null, which is never a key. A number beyond the list,
  // where the file has fewer objects than places, gives null too.
  const auto number = m_numbers.find(shape.Child(RecordType::client_data));
  return number != m_numbers.end() && number->second < m_objects.size() ? &m_objects[number->second] : nullptr;
}

const OldObjectText* OldObjects::FindText(const OfficeRecord& shape) const {
  const auto number = m_numbers.find(shape.Child(RecordType::client_textbox));
  return number != m_numbers.end() && number->second < m_texts.size() ? &m_texts[number->second] : nullptr;
}

}  // namespace qox::Legacy
