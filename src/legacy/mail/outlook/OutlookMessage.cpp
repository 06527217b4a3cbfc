/*
 * Turns the compound file of an Outlook message into a Message. MessageReader first finds the code
 * pages, which the texts depend on, then reads the head, the body and the attachments. The body
 * must come before the attachments, because pictures among them are put into its RTF: m_rtf
 * collects the rewritten part, m_read tells how far the body was used, and Read joins the rest at
 * the end. Attached messages are written as compound files of their own by SaveStorage, with what
 * they need from the outer file.
 */
#include "legacy/mail/outlook/OutlookMessage.h"

#include <algorithm>
#include <ctime>
#include <optional>

#include "base/core/Exception.h"
#include "legacy/cfb/CompoundWriter.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/mail/outlook/CompressedRtf.h"
#include "legacy/mail/outlook/HtmlInRtf.h"

namespace qox::Legacy {

namespace {

constexpr StringRef kNumbers = "__properties_version1.0";
constexpr StringRef kAttachment = "__attach_version1.0_";
constexpr StringRef kNames = "__nameid_version1.0";

// Their ids [MS-OXPROPS]
enum Property : uint16_t {
  e_importance = 0x0017,
  e_subject = 0x0037,
  e_sent_time = 0x0039,
  e_represented_name = 0x0042,
  e_represented_address = 0x0065,
  e_sender_name = 0x0C1A,
  e_to_bcc = 0x0E02,
  e_to_cc = 0x0E03,
  e_to = 0x0E04,
  e_text = 0x1000,
  e_packed_rtf = 0x1009,
  e_html = 0x1013,
  e_display_name = 0x3001,
  e_data = 0x3701,
  e_short_file_name = 0x3704,
  e_file_name = 0x3707,
  e_file_type = 0x370E,
  e_content_id = 0x3712,
  e_content_location = 0x3713,
  e_html_code_page = 0x3FDE,
  e_code_page = 0x3FFD,
  e_sender_address = 0x5D01,
};

enum Type : uint16_t {
  e_number = 0x0003,
  e_storage = 0x000D,
  e_bytes_text = 0x001E,
  e_utf16 = 0x001F,
  e_time = 0x0040,
  e_binary = 0x0102
};

// The subject as UTF-16, for example, is "__substg1.0_0037001F": 20 characters and the closing
// zero, which fit into 24.
std::string GetName(Property property, Type type) {
  char name[24];
  std::snprintf(name, sizeof name, "__substg1.0_%04X%04X", property, type);
  return name;
}

// A message or an object that lies in a storage as a file of its own. A message gets the header of numbers that outer
// ones have, and the names of properties, which the outermost one keeps for all.
ByteSpan SaveStorage(const CompoundFile& file, const CompoundFile::Entry& storage) {
  std::vector<CompoundItem> items = CopyItems(file, storage);
  const auto numbers =
      std::ranges::find(items, kNumbers, [](const CompoundItem& item) { return StringRef(item.name); });
  const CompoundFile::Entry* names = file.Find(kNames);
  // Only a storage with numbers directly in it is treated as a message. Other objects, and
  // messages in a file without names, are copied as they are.
  if (numbers != items.end() && numbers->parent == 0 && numbers->data.bytes.size() >= 24 && names) {
    const Bytes old = numbers->data.bytes;
    std::vector<unsigned char> data(old.begin(), old.begin() + 24);
    // Eight zero bytes lengthen the header from 24 to 32, where FindNumber starts. A stream of 40
    // bytes with one number becomes 48 bytes long.
    data.resize(32);
    data.insert(data.end(), old.begin() + 24, old.end());
    // Has to happen before items are added below, as push_back may move them all and leave
    // `numbers` dangling.
    numbers->data = ByteSpan(std::move(data));
    const size_t first = items.size();
    for (CompoundItem& item : CopyItems(file, *names)) {
      // The copied items count their parents from their own first one, so these are shifted: with
      // 10 items before, parent 2 becomes 12. The first one is the storage of names itself and
      // goes under the root.
      item.parent = items.size() == first ? 0 : first + item.parent;
      if (items.size() == first) item.name = names->name;
      items.push_back(std::move(item));
    }
  }
  return ByteSpan(WriteCompoundFile(items));
}

// A bitmap file as RTF, in its own size
std::string MakeRtfPicture(Bytes file) {
  constexpr double kTwipsOfMetre = 1440 / .0254, kUsualResolution = 96 / .0254;
  constexpr size_t kSmallest = 54;
  const ByteReader head(file);
  // The smallest size also covers the reads below, the last of which ends at byte 46. An empty
  // result tells ShowObject that this is no picture.
  if (file.size() < kSmallest || !AsText(file).StartsWith("BM")) return {};
  std::string words = "{\\pict";
  // `size` and `resolution` are offsets in the file, not values.
  const auto add = [&](const char* word, size_t size, size_t resolution) {
    const double pixels = std::abs(static_cast<double>(head.Peek<int32_t>(size)));  // rows may stand upside down
    const auto stated = head.Peek<int32_t>(resolution);
    // Without a stated resolution, 96 pixels become 96 * 1440 / 96 = 1440 twips, one inch.
    const double twips = pixels * kTwipsOfMetre / (stated > 0 ? stated : kUsualResolution);
    words += word + std::to_string(static_cast<int32_t>(std::clamp(twips, 1., 1e6)));
  };
  add("\\picwgoal", 18, 38);
  add("\\pichgoal", 22, 42);
  // The count must match the raw bytes exactly, since readers of RTF skip that many without
  // looking for braces in them.
  return words + "\\bin" + std::to_string(file.size()) + " " + AsText(file).ToStdString() + "}";
}

class MessageReader {
public:
  explicit MessageReader(const CompoundFile& file)
      : m_file(file), m_left(file.GetSize()), m_numbers(file.Read(kNumbers)) {
    // Comes first, as it is what the page of the texts falls back on.
    m_html_page = GetCodePage(e_html_code_page).value_or(e_page_western);
    m_page = GetCodePage(e_code_page).value_or(m_html_page);
  }

  Message Read() {
    Message message;
    ReadHead(message);
    ReadBody(message);
    std::vector<const CompoundFile::Entry*> files;
    for (const CompoundFile::Entry& entry : m_file.GetEntries(m_file.GetRoot()))
      if (entry.is_storage && StringRef(entry.name).StartsWith(kAttachment)) files.push_back(&entry);
    // The names end in the attachment's number, so this gives their order, whatever the order in
    // the file. ShowObject needs it to match objects with places.
    std::ranges::sort(files, {}, &CompoundFile::Entry::name);
    for (const CompoundFile::Entry* file : files) AddFile(message, *file);
    // m_read stays 0 unless an object was looked for in RTF, and then the body is left as it is.
    if (m_read > 0) message.body = m_rtf + message.body.substr(m_read);
    return message;
  }

private:
  std::optional<uint64_t> FindNumber(Property property, Type type) const {
    ByteReader reader(m_numbers.bytes, 32);
    // An incomplete number at the end is ignored.
    while (reader.GetLeft() >= 16) {
      const auto of_type = reader.Read<uint16_t>(), id = reader.Read<uint16_t>();
      reader.Skip(4);
      const auto value = reader.Read<uint64_t>();
      if (id == property && of_type == type) return value;
    }
    return {};
  }

  std::optional<uint32_t> GetCodePage(Property property) const {
    const auto page = static_cast<uint32_t>(FindNumber(property, e_number).value_or(0));
    // The latter says that all texts are UTF-16. Those that aren't have another one.
    return page == 0 || page == e_page_utf16 ? std::nullopt : std::optional(page);
  }

  // UTF-16 wins where both forms exist. Texts of attachments use the code page of the message too.
  std::string GetText(const CompoundFile::Entry& storage, Property property) const {
    if (const auto* entry = m_file.Find(storage, GetName(property, e_utf16)))
      return CleanText(DecodeText(m_file.Read(*entry).bytes, e_page_utf16));
    const auto* entry = m_file.Find(storage, GetName(property, e_bytes_text));
    return entry ? CleanText(DecodeText(m_file.Read(*entry).bytes, m_page)) : std::string();
  }
  std::string GetText(Property property) const { return GetText(m_file.GetRoot(), property); }

  void ReadHead(Message& message) const {
    message.from = GetText(e_sender_name);
    message.behalf = GetText(e_represented_name);
    // A message without a sender takes the represented name, and the next line then clears
    // `behalf`, so it is filled just when two different names are known.
    if (message.from.empty()) message.from = message.behalf;
    if (message.behalf == message.from) message.behalf.clear();
    message.address = GetText(e_sender_address);
    if (message.address.empty()) message.address = GetText(e_represented_address);
    if (!StringRef(message.address).Contains('@')) message.address.clear();  // one within a company
    message.sent = GetSentTime();
    message.to = GetText(e_to);
    message.cc = GetText(e_to_cc);
    message.bcc = GetText(e_to_bcc);
    message.subject = GetText(e_subject);
    const uint64_t importance = FindNumber(e_importance, e_number).value_or(1);
    // 0 is low and 2 is high; 1, which also stands for a missing number, leaves the default of
    // Message.
    if (importance % 2 == 0) message.importance = importance ? Message::Importance::high : Message::Importance::low;
  }

  // In the time of this machine, in English
  std::string GetSentTime() const {
    constexpr int64_t kTicks = 10'000'000, kSecondsFrom1601To1970 = 11'644'473'600;
    const std::optional<uint64_t> ticks = FindNumber(e_sent_time, e_time);
    if (!ticks) return {};
    // Dividing first brings any 64 bit value into the range of int64_t. 116'444'736'000'000'000
    // ticks give 0, the start of 1970.
    const std::time_t time = static_cast<int64_t>(*ticks / kTicks) - kSecondsFrom1601To1970;
    std::tm local{};
    if (time < 0 || !localtime_r(&time, &local) || local.tm_year > 1100) return {};  // beyond the year 3000
    constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                       "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    char text[64];
    // Hours go from 24 to 12: 0 gives 11 % 12 + 1 = 12 AM, and 13 gives 24 % 12 + 1 = 1 PM.
    std::snprintf(text, sizeof text, "%s %s %02d, %d %02d:%02d %s", kDays[local.tm_wday], kMonths[local.tm_mon],
                  local.tm_mday, local.tm_year + 1900, (local.tm_hour + 11) % 12 + 1, local.tm_min,
                  local.tm_hour < 12 ? "AM" : "PM");
    return text;
  }

  std::string GetHtml() const {
    const ByteSpan bytes = m_file.Read(GetName(e_html, e_binary));
    return bytes.bytes.empty() ? GetText(e_html) : DecodeText(bytes.bytes, m_html_page);
  }

  // RTF shows most of what its writer saw, unless it was made of HTML.
  void ReadBody(Message& message) const {
    std::string rtf = UnpackRtf(m_file.Read(GetName(e_packed_rtf, e_binary)).bytes);
    // A view into `rtf`, so it may be used only until that is moved into the message.
    const Bytes bytes(reinterpret_cast<const unsigned char*>(rtf.data()), rtf.size());
    std::string html = GetHtml();
    if (html.empty() && HoldsHtml(bytes)) html = TakeHtml(bytes);
    // HTML is taken when there is no RTF or when the RTF was itself made of HTML. Otherwise RTF
    // wins, even over an HTML text, and the plain text is the last choice. With none of them the
    // body stays empty.
    if (!html.empty() && (rtf.empty() || HoldsHtml(bytes))) {
      message.kind = MailBody::html;
      message.body = std::move(html);
    } else if (!rtf.empty()) {
      message.kind = MailBody::rtf;
      message.body = std::move(rtf);
    } else if (std::string text = GetText(e_text); !text.empty()) {
      message.kind = MailBody::text;
      message.body = std::move(text);
    }
  }

  void AddFile(Message& message, const CompoundFile::Entry& storage) {
    MailFile file;
    for (const Property property : {e_file_name, e_short_file_name})
      if (file.name.empty()) file.name = GetText(storage, property);
    if (const auto* data = m_file.Find(storage, GetName(e_data, e_binary))) {
      file.data = m_file.Read(*data);
    } else if (const auto* inner = m_file.Find(storage, GetName(e_data, e_storage))) {
      // A picture shown in the text is not listed as a file as well.
      if (message.kind == MailBody::rtf && ShowObject(message.body, *inner)) return;
      if (file.name.empty()) file.name = GetText(storage, e_display_name) + ".msg";
      file.data = SaveStorage(m_file, *inner);
    }
    if (file.data.bytes.empty()) return;
    file.id = GetText(storage, e_content_id);
    file.location = GetText(storage, e_content_location);
    file.type = GetText(storage, e_file_type);
    CountBytes(file.data.bytes.size());
    message.files.push_back(std::move(file));
  }

  // The text has a place for each object, in their order. Those that are pictures are shown there.
  bool ShowObject(const std::string& rtf, const CompoundFile::Entry& object) {
    constexpr StringRef kPlace = "\\objattph";
    // All places are used up, so the remaining objects become files.
    if (m_read == rtf.size()) return false;
    const size_t place = std::min(rtf.find(kPlace.View(), m_read), rtf.size());
    m_rtf.append(rtf, m_read, place - m_read);
    m_read = place;
    // No place was left: the rest of the text has been copied, and m_read at its end makes later
    // calls return at once.
    if (place == rtf.size()) return false;
    const CompoundFile::Entry* contents = m_file.Find(object, "CONTENTS");
    const std::string picture = contents ? MakeRtfPicture(m_file.Read(*contents).bytes) : std::string();
    // The place is used up even when the object is no picture, so that the next object gets the
    // next place. The word itself is then put back into the text.
    m_read += kPlace.size();
    m_rtf += picture.empty() ? kPlace.View() : picture;
    if (picture.empty()) return false;
    if (rtf[m_read] == ' ') ++m_read;  // it belonged to the word
    CountBytes(picture.size());
    return true;
  }

  void CountBytes(size_t size) {
    // Checked before the size is taken off, so the file that uses up the rest still passes. With
    // 100 bytes, two files of 60 leave 40 and then 0, and a third one throws.
    QOX_REQUIRE(m_left > 0, "The message is damaged");  // its files share their bytes
    m_left -= std::min(m_left, size);
  }

  // Only referred to, so the file must outlive the reader.
  const CompoundFile& m_file;
  std::string m_rtf;  // with its pictures, as far as it was read
  size_t m_read = 0;
  size_t m_left;  // that all files may have together
  const ByteSpan m_numbers;
  uint32_t m_page, m_html_page;
};

}  // namespace

bool IsOutlookMessage(const CompoundFile& file) { return file.Find(kNumbers); }

Message ReadOutlookMessage(const CompoundFile& file) { return MessageReader(file).Read(); }

}  // namespace qox::Legacy
