/*
 * Opens a binary PowerPoint file and builds the tables through which its objects are found. The
 * constructor goes from the "Current User" record to the newest edit, follows the chain of edits
 * to fill m_places, and decrypts both streams if need be. After that it parses the document record
 * and gathers sheets, links, numberings, fonts and picture entries from it. This order is binding:
 * decryption needs m_places and replaces both streams, so views and trees meant to last must be
 * made after it. Sheets and picture entries point into the tree that m_document_records owns, and
 * the getters look things up in these tables.
 */
#include "legacy/slides/file/OldDeck.h"

#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "legacy/cfb/OldPassword.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/slides/file/OldSlideRecords.h"

namespace qox::Legacy {

namespace {

using Data = std::vector<unsigned char>;

constexpr size_t kHeader = 8;  // of records
constexpr uint32_t kPlainMark = 0xE391C05F, kEncryptedMark = 0xF3D1C4DF;
constexpr uint32_t kMostObjects = 1 << 20;  // their numbers have 20 bits
constexpr uint32_t kNowhere = UINT32_MAX;   // the place of objects that aren't there

// The record at a place with its header; empty unless it is of this type.
Bytes FindRecord(Bytes stream, size_t place, uint16_t type = 0) {
  // The place is compared first, so that the subtraction can't wrap around when a damaged file
  // points behind the end.
  if (place > stream.size() || stream.size() - place < kHeader) return {};
  const ByteFields header(stream.subspan(place));
  // Type 0 accepts a record of any type, which is how GetObject asks.
  if (type && header.Get<uint16_t>(2) != type) return {};
  // A record that claims more than the stream holds is cut short, not refused: at place 90 of 100
  // bytes, a length of 20 gives min(28, 10) = 10 bytes, header included.
  return stream.subspan(place, std::min<size_t>(kHeader + size_t{header.Get<uint32_t>(4)}, stream.size() - place));
}

ByteReader ReadBody(Bytes record) { return ByteReader(record, kHeader); }

uint32_t ReadNewestEdit(const CompoundFile& file) {
  const ByteSpan user = file.Read("Current User");
  const Bytes record = FindRecord(user.bytes, 0, SlideRecord::current_user);
  QOX_REQUIRE(!record.empty(), "Invalid CurrentUserAtom, cannot open this file!");
  ByteReader reader = ReadBody(record);
  const auto mark = reader.Peek<uint32_t>(4);
  // Both marks are accepted. Whether to decrypt is decided later, by the length of the newest edit
  // and not by this mark.
  if (mark != kPlainMark && mark != kEncryptedMark)
    QOX_FAIL(("File doesn't seem to be a PPT file. Magic Bytes = " + std::to_string(mark)).c_str());
  return reader.Peek<uint32_t>(8);
}

// Decrypts the picture stream in place, record after record, with m_at as the place reached. The
// length of a record can be read only after its header is decrypted, so the records have to be
// taken in order from the start.
class PictureCipher {
public:
  PictureCipher(const OldPassword& password, Data& stream) : m_password(password), m_stream(stream) {}

  // m_at never passes the end of the stream, so the subtraction can't wrap. Each round moves on by
  // at least the 8 bytes of a header, even if the length is 0, so the loop ends.
  void DecryptAll() {
    while (m_stream.size() - m_at > kHeader) DecryptRecord();
  }

private:
  // Each call starts again with block 0, so a field must be decrypted by exactly one call: joining
  // two fields or splitting one would give wrong bytes. The size is cut to what the stream still
  // holds.
  void Decrypt(size_t size) {
    size = std::min(size, m_stream.size() - m_at);
    m_password.Decrypt(std::span(m_stream).subspan(m_at, size), 0);
    m_at += size;
  }

  void DecryptRecord() {
    constexpr size_t kIdentifier = 16, kMetafileHeader = 34;
    constexpr uint16_t kLastMetafile = 0xF01C;
    // These fields look into the stream itself and aren't a copy, so their values make sense only
    // after the next line has decrypted the header.
    const ByteFields header(Bytes(m_stream).subspan(m_at));
    Decrypt(kHeader);
    // m_at already stands behind the header here, so the length counts from the body.
    const size_t end = std::min(m_at + size_t{header.Get<uint32_t>(4)}, m_stream.size());
    // The lowest bit of the instance, bit 4 of the first field, tells of a second identifier. The
    // loop runs from that bit down to 0: twice if it is set, otherwise once.
    for (int i = header.Get<uint16_t>(0) >> 4 & 1; i >= 0; --i) Decrypt(kIdentifier);
    // Types up to kLastMetafile have a header of 34 bytes before their data, the others a single
    // byte. Either is a field of its own, and so is the data behind it.
    Decrypt(header.Get<uint16_t>(2) <= kLastMetafile ? kMetafileHeader : 1);
    if (m_at < end) Decrypt(end - m_at);
    m_at = end;
  }

  const OldPassword& m_password;
  Data& m_stream;
  size_t m_at = 0;
};

std::string ReadName(Bytes text) { return CleanText(DecodeText(text, e_page_utf16)); }

}  // namespace

OldDeck::OldDeck(const CompoundFile& file, StringRef password, RunInfo& info)
    : m_stream(file.Read("PowerPoint Document")), m_pictures(file.Read("Pictures")) {
  const uint32_t place = ReadNewestEdit(file);
  const ByteReader edit = ReadBody(FindRecord(m_stream.bytes, place, SlideRecord::edit));
  QOX_REQUIRE(!edit.AtEnd(), "The last edit of the presentation can't be read");
  const auto document = edit.Peek<uint32_t>(16), encryption = edit.Peek<uint32_t>(28);
  // The place of the description takes bytes 28 to 31 of the edit, so only a body of at least 32
  // bytes has it. In shorter ones `encryption` means nothing and isn't used.
  const bool is_encrypted = edit.GetLeft() >= 32;
  m_edit_version = edit.Peek<uint16_t>(4);
  // Must come before Decrypt, which finds the description and all objects through m_places.
  ReadObjectLists(place);
  if (is_encrypted) Decrypt(encryption, password);

  m_document_records = std::make_unique<const RecordTree>(GetObject(document));
  m_document = m_document_records->GetRoot().Child(SlideRecord::document);
  QOX_REQUIRE(m_document, "The presentation has no document");
  const OfficeRecord* data = m_document->Child(SlideRecord::document_data);
  const ByteFields fields(data ? data->body : Bytes());
  // At 576 to the inch this is 10 by 7.5 inches.
  constexpr Size kUsual{5760, 4320};
  m_size = {fields.Get<int32_t>(0), fields.Get<int32_t>(4)};
  if (m_size.width <= 0 || m_size.height <= 0) {
    info.Warn("The presentation doesn't say how large its slides are");
    m_size = kUsual;
  }
  // Without this record the first number stays 1.
  if (data) m_first_number = fields.Get<uint16_t>(32);
  ReadSheets();
  ReadLinks();
  ReadNumberings();
  // The fonts are kept in the order of the file, since GetFont takes their index as the number. A
  // name fills 64 bytes, which is 32 units of UTF-16.
  if (const OfficeRecord* environment = m_document->Child(SlideRecord::environment))
    if (const OfficeRecord* fonts = environment->Child(SlideRecord::fonts))
      for (const OfficeRecord& font : fonts->Children(SlideRecord::font))
        m_fonts.push_back(ReadName(font.Read().ReadBytes(64)));
  ReadPictureStore();
}

// Walks from the given edit back to older ones until the place is 0, was seen before or holds no
// edit. Going from new to old matters, as ReadObjectList keeps the first place it finds for an
// object.
void OldDeck::ReadObjectLists(uint32_t edit) {
  std::set<uint32_t> known;  // damaged files may lead back
  while (edit && known.insert(edit).second) {
    const Bytes record = FindRecord(m_stream.bytes, edit, SlideRecord::edit);
    if (record.empty()) return;
    const ByteReader reader = ReadBody(record);
    if (const auto list = reader.Peek<uint32_t>(12); known.insert(list).second) ReadObjectList(list);
    edit = reader.Peek<uint32_t>(8);
  }
}

// Adds the places of one list to m_places without replacing any that a newer list has set.
void OldDeck::ReadObjectList(uint32_t place) {
  const Bytes record = FindRecord(m_stream.bytes, place, SlideRecord::object_list);
  for (ByteReader reader = ReadBody(record); !reader.AtEnd();) {
    const auto head = reader.Read<uint32_t>();
    // A head of 0x00300005 stands for 3 objects from number 5 on: 5, 6 and 7. The count is cut to
    // the places that are really left in the record.
    const size_t first = head & (kMostObjects - 1), count = std::min<size_t>(head >> 20, reader.GetLeft() / 4);
    // Gaps between runs are filled with kNowhere, for which FindRecord finds nothing.
    if (m_places.size() < first + count) m_places.resize(first + count, kNowhere);
    for (size_t i = first; i < first + count; ++i) {
      const auto object = reader.Read<uint32_t>();
      if (m_places[i] == kNowhere) m_places[i] = object;
    }
  }
}

// An empty password is never tried: there is no usual one for presentations.
void OldDeck::Decrypt(uint32_t description, StringRef password) {
  if (password.empty()) RaiseWrongPassword();
  const Bytes session = GetObject(description);
  QOX_REQUIRE(!session.empty(), "The description of the encryption is missing");
  // The description is read before the stream is replaced, and it is left out of the objects below
  // because it isn't encrypted itself.
  const OldPassword cipher(ReadBody(session).ReadRest(), password);

  Data stream(m_stream.bytes.begin(), m_stream.bytes.end());
  std::vector<std::pair<uint32_t, uint32_t>> objects;  // place, number
  for (uint32_t i = 0; i < m_places.size(); ++i)
    if (m_places[i] != kNowhere && i != description) objects.emplace_back(m_places[i], i);
  // Sorted by place, so that one `end` is enough to notice overlaps. If two numbers share a place,
  // the lower one comes first and the other is skipped; decrypting the same bytes twice would
  // spoil them.
  std::ranges::sort(objects);
  size_t end = 0;  // objects that lie in each other are damaged
  for (const auto& [place, number] : objects) {
    if (place < end || place > stream.size() || stream.size() - place < kHeader) continue;
    std::array<unsigned char, kHeader> header;
    std::copy_n(stream.begin() + place, kHeader, header.begin());
    // The header is decrypted in a copy just to learn the length. The stream still has it
    // encrypted, so that the whole record can then be decrypted in one call from the start of its
    // block.
    cipher.Decrypt(header, number);
    const size_t size = kHeader + size_t{ByteFields(header).Get<uint32_t>(4)};
    end = place + std::min(size, stream.size() - place);
    cipher.Decrypt(std::span(stream).subspan(place, end - place), number);
  }
  m_stream = ByteSpan(std::move(stream));

  Data pictures(m_pictures.bytes.begin(), m_pictures.bytes.end());
  PictureCipher(cipher, pictures).DecryptAll();
  m_pictures = ByteSpan(std::move(pictures));
}

void OldDeck::ReadSheets() {
  constexpr uint64_t kMostShared = 4;  // damaged lists may name one large object again and again
  // The sizes of all sheets together may reach four times that of the stream. With 1000 bytes
  // there are 4000 to spend: an object of 900 named five times is kept four times, and the fifth
  // finds only 400 left.
  uint64_t left = kMostShared * m_stream.bytes.size();
  for (const OfficeRecord& list : m_document->Children(SlideRecord::slide_list)) {
    if (list.instance >= m_sheets.size()) continue;
    std::vector<Sheet>& sheets = m_sheets[list.instance];
    for (const OfficeRecord& entry : list.Children(SlideRecord::list_entry)) {
      const ByteFields fields(entry.body);
      Sheet sheet{fields.Get<uint32_t>(0), fields.Get<uint32_t>(12), &entry};
      const uint64_t size = GetObject(sheet.object).size();
      // The sheet stays in the list, so its identifier and the positions of others hold, but
      // GetObject gives nothing for it.
      if (size > left) sheet.object = kNowhere;
      left -= std::min(size, left);
      // The first sheet with an identifier wins. Indexes are kept because pointers would break
      // when the vector grows.
      m_sheet_numbers[list.instance].try_emplace(sheet.id, sheets.size());
      sheets.push_back(sheet);
    }
  }
}

void OldDeck::ReadLinks() {
  enum Instance : uint16_t { target = 1, place = 3 };
  const OfficeRecord* list = m_document->Child(SlideRecord::external_objects);
  if (!list) return;
  for (const OfficeRecord& link : list->Children(SlideRecord::link)) {
    const OfficeRecord* data = link.Child(SlideRecord::link_data);
    if (!data) continue;
    std::string address, inside;
    for (const OfficeRecord& text : link.Children(SlideRecord::string)) {
      if (text.instance == target) address = ReadName(text.body);
      if (text.instance == place) inside = ReadName(text.body);
    }
    // A link with only a place inside is dropped. With both, "page" and "top" become "page#top".
    if (address.empty()) continue;
    m_links.push_back({ByteFields(data->body).Get<uint32_t>(0), inside.empty() ? address : address + "#" + inside});
  }
  // GetLink searches by halves and needs this order. Being stable, it leaves the first of several
  // links with one identifier in front.
  std::ranges::stable_sort(m_links, {}, &Link::id);
}

// A header, 0 slide, 4 type of text, stands in front of each.
void OldDeck::ReadNumberings() {
  const OfficeRecord* extras = m_document->Child(SlideRecord::document_extras);
  if (!extras) return;
  for (const OfficeRecord& tags : extras->Children(SlideRecord::tags))
    for (const OfficeRecord& tag : tags.Children(SlideRecord::binary_tag))
      if (const OfficeRecord* data = tag.Child(SlideRecord::binary_tag_data)) {
        const RecordTree records(data->body);
        for (const OfficeRecord& outline : records.GetRoot().Children(SlideRecord::outline_numbering)) {
          // A header holds for all numberings after it until the next one, so the order of the
          // records counts.
          ByteFields header{Bytes()};
          for (const OfficeRecord& record : outline.Children()) {
            if (record.type == SlideRecord::outline_numbering_header) header = ByteFields(record.body);
            if (record.type == SlideRecord::text_numbering)
              m_numberings.push_back({header.Get<uint32_t>(0), header.Get<uint32_t>(4), record.body});
          }
        }
      }
  // GetOutlineNumbering relies on this order for equal_range; among equals the first in the file
  // is found.
  std::ranges::stable_sort(m_numberings, {}, &Numbering::slide);
}

Bytes OldDeck::GetOutlineNumbering(uint32_t slide, uint32_t text_type) const noexcept {
  for (const Numbering& one : std::ranges::equal_range(m_numberings, slide, {}, &Numbering::slide))
    if (one.text_type == text_type) return one.data;
  return {};
}

void OldDeck::ReadPictureStore() {
  const OfficeRecord* drawings = m_document->Child(SlideRecord::drawing_group);
  const OfficeRecord* group = drawings ? drawings->Child(RecordType::drawing_group) : nullptr;
  if (const OfficeRecord* store = group ? group->Child(RecordType::blip_store) : nullptr)
    for (const OfficeRecord& entry : store->Children(RecordType::blip_store_entry)) m_picture_store.push_back(&entry);
}

const OldDeck::Sheet* OldDeck::FindSheet(List list, uint32_t id) const noexcept {
  const auto& numbers = m_sheet_numbers[static_cast<size_t>(list)];
  const auto found = numbers.find(id);
  return found == numbers.end() ? nullptr : &GetSheets(list)[found->second];
}

Bytes OldDeck::GetObject(uint32_t number) const noexcept {
  return number < m_places.size() ? FindRecord(m_stream.bytes, m_places[number]) : Bytes();
}

StringRef OldDeck::GetFont(uint32_t number) const noexcept {
  return number < m_fonts.size() ? StringRef(m_fonts[number]) : StringRef();
}

StringRef OldDeck::GetLink(uint32_t id) const noexcept {
  const auto found = std::ranges::lower_bound(m_links, id, {}, &Link::id);
  return found != m_links.end() && found->id == id ? StringRef(found->address) : StringRef();
}

const OfficeRecord* OldDeck::FindPicture(uint32_t number) const noexcept {
  // Numbers count from 1, so 0 means no picture and number 1 is entry 0.
  return number > 0 && number <= m_picture_store.size() ? m_picture_store[number - 1] : nullptr;
}

Blip OldDeck::ReadPicture(uint32_t number) const {
  const OfficeRecord* entry = FindPicture(number);
  return entry ? ReadStoredBlip(*entry, m_stream.owner, m_pictures) : Blip();
}

Blip OldDeck::DescribePicture(uint32_t number) const {
  const OfficeRecord* entry = FindPicture(number);
  return entry ? DescribeStoredBlip(*entry, m_pictures) : Blip();
}

}  // namespace qox::Legacy
