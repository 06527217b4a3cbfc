/*
 * Checks a document's XMP packet against its /Info entries and the level of the run, and rewrites
 * both in a conversion. CheckMetadata runs MetadataCheck once to report; if that finds something
 * and the run converts, a second object parses the stream again, mends its copy of the packet and
 * writes it as a new stream. Both passes share their code, with Report telling each step whether
 * to mend. Metadata of other objects are dropped when they aren't sound, and the accessibility
 * check adds a title and its own identifier. GetDeclaredLevel reads back which level a packet
 * claims.
 */
#include "tools/conformance/xmp/Metadata.h"

#include <algorithm>
#include <chrono>

#include "base/core/Ascii.h"
#include "base/core/StringConcat.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/xmp/ExtensionSchemas.h"
#include "tools/conformance/xmp/XmpTypes.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// What the metadata of each level say, from PDF/A-1a on. PDF/A-4 has no letter.
struct Claim {
  const char *part, *conformance;
};
// Indexed by level minus one, so the order must follow the level values: level 4 is the fourth
// entry, part 2 with B. The empty letter of plain PDF/A-4 makes Write leave conformance out.
constexpr Claim kClaims[] = {{"1", "A"}, {"1", "B"}, {"2", "A"}, {"2", "B"}, {"2", "U"}, {"3", "A"},
                             {"3", "B"}, {"3", "U"}, {"4", ""},  {"4", "E"}, {"4", "F"}};
constexpr char kRevision[] = "2020";

std::string ReadPacket(const Obj& stream) {
  // This is 67,108,864 bytes, the bound given to ReadAll, since a small compressed stream can
  // decode to a huge one.
  constexpr size_t kLargest = 1 << 26;
  const std::vector<unsigned char> bytes = Filters::ReadAll(*stream.GetDecodedStream(), kLargest);
  return std::string(bytes.begin(), bytes.end());
}

void Unpack(Obj& stream) {
  // Decoded first, as that needs the filter entries that are erased next. Left in place, they
  // would make readers decode plain text.
  const std::string text = ReadPacket(stream);
  stream.Erase(N::Filter);
  stream.Erase(N::DecodeParms);
  stream.SetStreamData(reinterpret_cast<const unsigned char*>(text.data()), text.size(), nullptr);
}

void PutPacket(PDFDoc& doc, const XmpPacket& packet) {
  const std::string text = packet.Write();
  Obj* const stream = doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr);
  stream->PutName(N::Type, N::Metadata);
  stream->PutName(N::Subtype, "XML");
  doc.GetRoot()->Put(N::Metadata, stream);
}

// Control characters are no XML, and some blanks are none for every reader.
UString WithPlainBlanks(const UString& text) {
  // Trailing nulls are dropped. Each of the other characters becomes one space, so that a tab
  // between two words still separates them.
  std::u16string plain(text.View().View());
  while (!plain.empty() && plain.back() == 0) plain.pop_back();
  for (char16_t& c : plain) {
    if (c < 0x20 || c == 0xA0 || (c >= 0x2000 && c <= 0x200F) || (c >= 0x2028 && c <= 0x202F) ||
        (c >= 0x206A && c <= 0x206F))
      c = ' ';
  }
  return UString(UStringRef(plain));
}

// Gives minutes since 1970 in UTC. A month or day of 0 counts as 1. Days are added as a duration,
// so 31 February 2021 becomes 3 March instead of an invalid date. The offset is subtracted: 01:00
// at +02:00 is 60 - 120 minutes, which is 23:00 of the day before.
std::chrono::minutes ToInstant(int year, int month, int day, int hour, int minute, int offset) {
  using namespace std::chrono;
  const sys_days start = sys_days(std::chrono::year(year) / std::max(month, 1) / 1);
  return start.time_since_epoch() + days(std::max(day, 1) - 1) + hours(hour) + minutes(minute - offset);
}
std::chrono::seconds ToInstant(const XmpDate& date) {
  return ToInstant(date.year, date.month, date.day, date.hour, date.minute, date.offset) +
         std::chrono::seconds(date.second);
}
// In minutes, +05:30 as 330 and -05:30 as -330. A date without a zone counts as UTC.
int OffsetOf(const Date& date) {
  const int minutes = date.m_UT_hour * 60 + date.m_UT_minutes;
  return date.m_UT == '+' ? minutes : date.m_UT == '-' ? -minutes : 0;
}
std::chrono::seconds ToInstant(const Date& date) {
  return ToInstant(date.m_year, date.m_month, date.m_day, date.m_hour, date.m_minute, OffsetOf(date)) +
         std::chrono::seconds(date.m_second);
}

bool IsReal(const Date& date) {
  const bool has_offset = date.m_UT == '+' || date.m_UT == '-';
  return date.IsValid() && date.m_hour <= 23 && date.m_minute <= 59 && date.m_second <= 59 && date.m_month >= 1 &&
         date.m_month <= 12 && date.m_day >= 1 && date.m_day <= 31 && date.m_UT_minutes < 60 &&
         (has_offset ? date.m_UT_hour <= 23 : !date.m_UT_hour && !date.m_UT_minutes);
}

std::string ToText(const Date& date) {
  const std::string zone = date.m_UT == '+' || date.m_UT == '-'
                               ? StringPrintf("%c%02d:%02d", date.m_UT, date.m_UT_hour, date.m_UT_minutes)
                               : "Z";
  return StringPrintf("%04d-%02d-%02dT%02d:%02d:%02d", date.m_year, date.m_month, date.m_day, date.m_hour,
                      date.m_minute, date.m_second) +
         zone;
}

Date ToDate(const XmpDate& date) {
  Date result;
  result.m_year = static_cast<uint16_t>(date.year);
  result.m_month = static_cast<uint8_t>(std::max(date.month, 1));
  result.m_day = static_cast<uint8_t>(std::max(date.day, 1));
  result.m_hour = static_cast<uint8_t>(date.hour);
  result.m_minute = static_cast<uint8_t>(date.minute);
  result.m_second = static_cast<uint8_t>(date.second);
  // An offset of -90 becomes '-', 1 and 30: the sign is kept apart, so hours and minutes are taken
  // from the absolute value.
  result.m_UT = date.offset > 0 ? '+' : date.offset < 0 ? '-' : 'Z';
  result.m_UT_hour = static_cast<uint8_t>(std::abs(date.offset) / 60);
  result.m_UT_minutes = static_cast<uint8_t>(std::abs(date.offset) % 60);
  return result;
}

enum class Form : uint8_t { text, text_in_languages, first_of_list };
struct TextPair {
  const char *info, *uri, *name;
  Form form;
  Finding difference;
};
constexpr TextPair kTexts[] = {{"Title", Uri::kDC, "title", Form::text_in_languages, Finding::title_differs},
                               {"Author", Uri::kDC, "creator", Form::first_of_list, Finding::author_differs},
                               {"Subject", Uri::kDC, "description", Form::text_in_languages, Finding::subject_differs},
                               {"Keywords", Uri::kPDF, "Keywords", Form::text, Finding::keywords_differ},
                               {"Creator", Uri::kXMP, "CreatorTool", Form::text, Finding::creator_differs},
                               {"Producer", Uri::kPDF, "Producer", Form::text, Finding::producer_differs}};

struct DatePair {
  const char *info, *name;
  Finding difference;
};
constexpr DatePair kDates[] = {{"CreationDate", "CreateDate", Finding::creation_date_differs},
                               {"ModDate", "ModifyDate", Finding::modification_date_differs}};

// Goes through the metadata once to report what is wrong, and in a conversion once more to mend it.
class MetadataCheck {
public:
  MetadataCheck(ConformanceRun& run, Obj& stream, bool mends)
      : m_run(run),
        m_stream(&stream),
        m_info(run.doc.GetDocument().GetObj(0)),
        m_packet(ReadPacket(stream)),
        m_mends(mends) {}
  // For a document without metadata that can be used
  explicit MetadataCheck(ConformanceRun& run) : m_run(run), m_info(run.doc.GetDocument().GetObj(0)), m_mends(true) {}

  // CheckForm goes first: when mending, it removes values that make the type check throw and gives
  // known list properties the list that FindText demands. CheckDescribed follows CheckInfo, so it
  // judges the properties that are left by then.
  void CheckAll() {
    CheckForm();
    CheckInfo();
    CheckDescribed();
    CheckIdentifier();
  }

  // Of the packet alone
  void CheckForm() {
    if (m_packet.has_old_attributes) Report(Finding::packet_header);
    if (!m_packet.has_wrapper) Report(Finding::no_packet_wrapper);
    if (m_run.IsPart4() && !m_packet.is_utf8) Report(Finding::bad_metadata);
    if (m_mends) {
      RemoveBadDates();
      MendForms();
    }
    if (!m_run.IsPart4()) CheckBasicProperties();
  }

  void CheckDescribed() {
    if (m_run.IsPart4()) return;
    // Gaps that can be filled are filled first, so that properties aren't removed because of them.
    if (m_mends) CompleteDescriptions(m_packet);
    const std::vector<SchemaProblem> problems = CheckDescriptions(m_packet, m_run.IsPart1());
    for (const SchemaProblem& problem : problems) Report(problem.finding);
    if (m_mends && !problems.empty()) RemoveUndescribed(m_packet, problems, m_run.IsPart1());
  }

  void CheckInfo() {
    // Dates come before texts, for CheckDate sets m_is_packet_older, which helps CheckText decide
    // whose text wins.
    for (const DatePair& pair : kDates) CheckDate(pair);
    const XmpValue* const identifier = m_packet.Find(Uri::kXMP, "Identifier");
    if (identifier && !identifier->IsList() && Report(Finding::wrong_property_type))
      m_packet.Erase(Uri::kXMP, "Identifier");
    for (const TextPair& pair : kTexts) CheckText(pair);
  }

  void CheckIdentifier() {
    const Claim& claim = kClaims[m_run.GetLevel() - 1];
    const XmpValue* const part = m_packet.Find(Uri::kId, "part");
    if (!part)
      Report(Finding::no_identifier);
    else if (part->text != claim.part)
      Report(Finding::wrong_part);
    const XmpValue* const conformance = m_packet.Find(Uri::kId, "conformance");
    // Only plain PDF/A-4 may go without a letter, and there Accepts refuses any letter.
    if (conformance ? !Accepts(conformance->text) : m_run.GetLevel() != e_4)
      Report(conformance ? Finding::wrong_conformance : Finding::no_identifier);
    CheckPrefix();
    if (!m_run.IsPart4()) return;
    const XmpValue* const revision = m_packet.Find(Uri::kId, "rev");
    if (!revision || revision->text.size() != 4 || !std::ranges::all_of(revision->text, IsDigit))
      Report(Finding::wrong_revision);
  }

  bool NeedsMending() const noexcept { return m_needs_mending; }

  void Write() {
    const Claim& claim = kClaims[m_run.GetLevel() - 1];
    m_packet.SetText(Uri::kId, "part", claim.part);
    // Erased first, for plain PDF/A-4 must not keep a letter from an earlier claim.
    m_packet.Erase(Uri::kId, "conformance");
    if (*claim.conformance) m_packet.SetText(Uri::kId, "conformance", claim.conformance);
    if (m_run.IsPart4()) m_packet.SetText(Uri::kId, "rev", kRevision);
    PutPacket(m_run.doc, m_packet);
  }

private:
  // True when the caller is to mend it.
  bool Report(Finding finding) {
    // Both passes set the flag, but only the checking one reports, so the mending pass doesn't
    // report the same things again.
    m_needs_mending = true;
    if (!m_mends) m_run.Report(finding, m_stream);
    return m_mends;
  }

  // Else the whole packet would be unreadable for a check.
  void RemoveBadDates() {
    std::erase_if(m_packet.properties, [&](const XmpValue& property) {
      const char* const type = FindKnownType(property.uri, property.name, m_run.IsPart1());
      try {
        // Only an exception counts here. A value that merely has another type stays, for MendForms
        // and CheckDescribed.
        if (type) HasType(property, type, m_run.IsPart1());
        return false;
      } catch (const Common::Exception&) {
        Report(Finding::bad_metadata);
        return true;
      }
    });
  }

  // Values of known properties that lack their list, or are in one of another kind, keep their texts.
  void MendForms() {
    for (XmpValue& property : m_packet.properties) {
      const char* const known = FindKnownType(property.uri, property.name, m_run.IsPart1());
      const StringRef type = known ? known : "";
      const bool is_in_languages = type == "lang alt";
      const XmpValue::Kind kind = type.StartsWith("bag ")                      ? XmpValue::e_bag
                                  : type.StartsWith("seq ")                    ? XmpValue::e_seq
                                  : is_in_languages || type.StartsWith("alt ") ? XmpValue::e_alt
                                                                               : XmpValue::e_simple;
      // Unknown properties end up as e_simple too and stay as they are, like structures, which
      // have no single text to wrap.
      if (kind == XmpValue::e_simple || property.kind == XmpValue::e_structure) continue;
      if (property.IsSimple()) {
        // A plain Ann in a property of a seq type becomes a sequence with the one item Ann. The
        // item keeps its language and qualifiers but loses uri and name, which stay with the
        // property.
        XmpValue item = std::exchange(property, {.uri = property.uri, .name = property.name});
        item.uri.clear();
        item.name.clear();
        property.parts.push_back(std::move(item));
      }
      property.kind = kind;
      // Items of a language alternative must name a language, and x-default marks the text for
      // readers without a better match.
      for (XmpValue& text : property.parts)
        if (is_in_languages && text.language.empty()) text.language = "x-default";
    }
  }

  void CheckBasicProperties() {
    static constexpr const char* kNames[] = {"Advisory",   "BaseURL", "CreateDate",   "CreatorTool",
                                             "Identifier", "Label",   "MetadataDate", "ModifyDate",
                                             "Nickname",   "Rating",  "Thumbnail"};
    // While checking, Report returns false, so this only reports and erases nothing.
    std::erase_if(m_packet.properties, [&](const XmpValue& property) {
      if (property.uri != Uri::kXMP ||
          std::ranges::any_of(kNames, [&](const char* name) { return property.name.starts_with(name); }))
        return false;
      return Report(Finding::unknown_property);
    });
  }

  bool Accepts(const std::string& conformance) const {
    const int32_t level = m_run.GetLevel();
    const bool is_basic = level == e_1b || level == e_2b || level == e_3b;  // which higher levels include
    // For 2b and 3b the letters A, B and U all do, for 1b only A and B, as part 1 has no U. Other
    // levels take their own letter alone.
    if (is_basic) return conformance == "A" || conformance == "B" || (level != e_1b && conformance == "U");
    return level != e_4 && conformance == kClaims[level - 1].conformance;
  }

  void CheckPrefix() {
    const auto prefix = m_packet.prefixes.find(Uri::kId);
    if (prefix != m_packet.prefixes.end() && prefix->second != "pdfaid") Report(Finding::identifier_namespace);
  }

  void CheckDate(const DatePair& pair) {
    Obj* const entry = m_info.FindInfoEntry(pair.info);
    Date date;
    if (entry && entry->IsString()) date.Attach(entry);
    // An entry that is no string or no real date gives way to the current time, though only when
    // mending.
    if (entry && !IsReal(date)) {
      m_needs_mending = true;
      if (m_mends) {
        date.SetCurrentTime();
        m_info.SetDate(pair.info, date);
      }
    }
    const XmpValue* const value = m_packet.Find(Uri::kXMP, pair.name);
    const std::optional<XmpDate> other = value ? ParseDate(value->text) : std::nullopt;
    // Throws and so ends the pass. After checking, CheckMetadata then still takes it that mending
    // is needed, and after a failed mending it starts from an empty packet.
    QOX_REQUIRE(!value || other || m_run.IsPart4(), "The metadata have a date that is none: %s", pair.name);
    if (!entry) return;
    if (!m_run.IsPart1()) {
      if (NeedsCopy(value)) m_packet.SetText(Uri::kXMP, pair.name, ToText(date));
      return;
    }
    // Compared as instants, so 12:00+02:00 and 10:00Z are the same.
    const bool is_same = other && ToInstant(*other) == ToInstant(date);
    if (is_same && date.m_UT) return;
    m_needs_mending = true;
    // The same instant without a zone in /Info is no finding, but the zone is added when the
    // metadata are mended.
    if (is_same ? !m_mends : !Report(pair.difference)) return;
    // The later date wins and goes to both places. ModDate is handled after CreationDate, so when
    // both get here its result is the one that CheckText sees.
    m_is_packet_older = other && ToInstant(*other) < ToInstant(date);
    if (other && !m_is_packet_older) date = ToDate(*other);
    if (!date.m_UT) date.m_UT = 'Z';  // else some readers take it for local time
    m_info.SetDate(pair.info, date);
    m_packet.SetText(Uri::kXMP, pair.name, ToText(date));
  }

  // Later parts need not say things twice. But what only /Info says goes into new metadata, and into those of PDF/A-4,
  // which has no /Info.
  bool NeedsCopy(const XmpValue* value) {
    // In parts 2 and 3 a value missing from the packet is no reason to mend by itself; it is
    // copied only when the mending pass runs anyway.
    m_needs_mending |= !value && m_run.IsPart4();
    return !value && m_mends;
  }

  // Null when the property is missing. An error when it has another form than it should.
  const XmpValue* FindText(const TextPair& pair, bool& has_wrong_form) const {
    const XmpValue* const value = m_packet.Find(pair.uri, pair.name);
    if (!value) return nullptr;
    switch (pair.form) {
      case Form::text:
        has_wrong_form = !value->IsSimple();
        return value;
      case Form::text_in_languages: {
        const XmpValue* const text = value->kind == XmpValue::e_alt ? value->FindDefaultText() : nullptr;
        // An alternative without a default text is wrong for a title; for a description it counts
        // as a missing value.
        has_wrong_form = !text && (value->kind != XmpValue::e_alt || StringRef(pair.name) == "title");
        return text;
      }
      case Form::first_of_list:
        QOX_REQUIRE(value->IsList(), "The metadata have %s that is no list", pair.name);
        has_wrong_form = value->parts.empty() ? false : !value->parts[0].IsSimple();
        return value->parts.empty() ? nullptr : &value->parts[0];
    }
    return nullptr;
  }

  void CheckText(const TextPair& pair) {
    bool has_wrong_form = false;
    const XmpValue* const value = FindText(pair, has_wrong_form);
    const UString text = m_info.GetText(pair.info);
    if (has_wrong_form) {
      const XmpValue& wrong = *m_packet.Find(pair.uri, pair.name);
      // Used only when /Info has no text for this property.
      const UString own{StringRef(wrong.IsList() && !wrong.parts.empty() ? wrong.parts[0].text : wrong.text)};
      if (Report(Finding::wrong_property_type)) Settle(pair, text.Empty() ? own : text);
      return;
    }
    if (!m_run.IsPart1()) {
      if (!text.Empty() && NeedsCopy(value)) Settle(pair, text);
      return;
    }
    if (!m_info.FindInfoEntry(pair.info)) return;
    if (!value) {
      m_needs_mending = true;
      // An empty /Info entry with nothing in the packet is no finding, but Settle removes the
      // entry when mending.
      if (text.Empty() ? m_mends : Report(pair.difference)) Settle(pair, text);
      return;
    }
    const UString other{StringRef(value->text)};
    if (text != other) {
      // The packet's text wins unless the packet is older or its text is empty. Settle can move or
      // remove properties, so value must not be used after it.
      if (Report(pair.difference)) Settle(pair, m_is_packet_older || other.Empty() ? text : other);
      return;
    }
    const XmpValue* const all = m_packet.Find(pair.uri, pair.name);
    // The texts agree by now. What is left to report is an author list that is a bag or doesn't
    // have exactly one item.
    if (pair.form != Form::first_of_list || (all->parts.size() == 1 && all->kind != XmpValue::e_bag)) return;
    if (!Report(Finding::wrong_property_type)) return;
    if (all->parts.size() > 1)
      m_info.GetSDFObj()->Erase(pair.info);  // it has room for one author only
    else
      Settle(pair, text);
  }

  // Both get this text.
  void Settle(const TextPair& pair, const UString& wanted) {
    const UString text = WithPlainBlanks(wanted);
    if (text.Empty()) {
      m_packet.Erase(pair.uri, pair.name);
    } else if (pair.form == Form::text_in_languages) {
      m_packet.SetDefaultText(pair.uri, pair.name, text.ConvertToUtf8());
    } else if (pair.form == Form::text) {
      m_packet.SetText(pair.uri, pair.name, text.ConvertToUtf8());
    } else {
      m_packet.Erase(pair.uri, pair.name);
      m_packet.properties.push_back({.uri = pair.uri,
                                     .name = pair.name,
                                     .kind = XmpValue::e_seq,
                                     .parts = {XmpValue{.text = text.ConvertToUtf8()}}});
    }
    // Entries in /Info are changed or removed here but never created.
    if (!m_info.FindInfoEntry(pair.info)) return;
    if (text.Empty())  // which some readers miss in the metadata then
      m_info.GetSDFObj()->Erase(pair.info);
    else
      m_info.SetText(pair.info, text);
  }

  ConformanceRun& m_run;
  Obj* m_stream = nullptr;
  PDFDocInfo m_info;
  XmpPacket m_packet;
  bool m_mends;
  bool m_needs_mending = false;
  bool m_is_packet_older = false;
};

Obj* FindMetadata(ConformanceRun& run, const Obj& owner) {
  Obj* const stream = SDF::FindLive(&owner, N::Metadata);
  if (stream && stream->IsStream()) return stream;
  run.Report(Finding::no_metadata, &owner);
  return nullptr;
}

}  // namespace

void CheckMetadata(ConformanceRun& run) {
  Obj* const stream = FindMetadata(run, *run.doc.GetRoot());
  // Stays true when an exception ends the check before its last line.
  bool needs_mending = true;
  if (stream) {
    run.Try(Finding::bad_metadata, stream, [&] {
      // Part 1 allows no filter on metadata. The stream is unpacked in place before it is parsed.
      if (run.IsPart1() && stream->FindObj(N::Filter) && run.Report(Finding::packed_metadata, stream)) Unpack(*stream);
      MetadataCheck check(run, *stream, false);
      check.CheckAll();
      needs_mending = check.NeedsMending();
    });
  }
  if (!run.Converts() || !needs_mending) return;
  try {
    if (stream) {
      MetadataCheck check(run, *stream, true);
      check.CheckAll();
      return check.Write();
    }
  } catch (const Common::Exception&) {  // then only what /Info says is left
  }
  // Reached without a stream or after a failed mending. The packet is empty, so there is no form
  // or description to check; /Info fills it and Write adds the identifier.
  MetadataCheck anew(run);
  anew.CheckInfo();
  anew.Write();
}

void CheckMetadataOf(ConformanceRun& run, Obj& owner) {
  // Unlike the document, other objects may do without metadata, so this returns before
  // FindMetadata would report them missing.
  if (!run.IsPDFA() || !SDF::FindLive(&owner, N::Metadata)) return;
  Obj* const stream = FindMetadata(run, owner);
  bool is_sound = false;
  if (stream) {
    run.Try(Finding::bad_metadata, stream, [&] {
      MetadataCheck check(run, *stream, false);
      check.CheckForm();
      check.CheckDescribed();
      is_sound = !check.NeedsMending();
    });
  }
  // These metadata are removed rather than mended. The flag is also false when an exception ended
  // the check.
  if (!is_sound && run.Converts()) owner.Erase(N::Metadata);
}

// Gives the first language of the title other than x-default, or an empty string.
std::string CheckAccessibleMetadata(ConformanceRun& run) {
  Obj* const stream = FindMetadata(run, *run.doc.GetRoot());
  std::string language;
  XmpPacket packet;
  bool has_found = !stream;
  const auto report = [&](Finding finding) {
    has_found = true;
    run.Report(finding, stream);
  };
  // Points into packet, so it must not be read once the packet has changed.
  const XmpValue* title = nullptr;
  if (stream) {
    run.Try(Finding::bad_metadata, stream, [&] {
      // True while parsing, so that an exception leaves it set and the metadata are written anew
      // from the empty packet.
      has_found = true;
      packet = XmpPacket(ReadPacket(*stream));
      has_found = false;
      const XmpValue* const texts = packet.Find(Uri::kDC, "title");
      title = texts && texts->kind == XmpValue::e_alt ? texts->FindDefaultText() : nullptr;
      if (!title) report(Finding::no_title_ua);
      for (size_t i = 0; title && i < texts->parts.size() && language.empty(); ++i)
        if (texts->parts[i].language != "x-default") language = texts->parts[i].language;
      const XmpValue* const part = packet.Find(Uri::kAccessibilityId, "part");
      const auto prefix = packet.prefixes.find(Uri::kAccessibilityId);
      if (!part)
        report(Finding::no_identifier_ua);
      else if (part->text != "1")
        report(Finding::wrong_part_ua);
      if (part && prefix != packet.prefixes.end() && prefix->second != "pdfuaid")
        report(Finding::identifier_namespace_ua);
    });
  }
  if (!has_found || !run.Converts()) return language;
  if (!title || title->text.empty()) {
    UString text = WithPlainBlanks(PDFDocInfo(run.doc.GetDocument().GetObj(0)).GetText("Title"));
    if (text.Empty()) {
      const std::string path = run.doc.GetDocument().file_name.ConvertToUtf8();
      // Turns /a/report.pdf into report.pdf. Without a slash, npos + 1 wraps to 0 and the whole
      // name is kept.
      text = UString(StringRef(path.substr(path.find_last_of('/') + 1)));
    }
    packet.SetDefaultText(Uri::kDC, "title", text.Empty() ? "No Title" : text.ConvertToUtf8());
  }
  packet.SetText(Uri::kAccessibilityId, "part", "1");
  PutPacket(run.doc, packet);
  return language;
}

// Here 0 stands for no claim or one that fits no level. Errors in reading the packet go to the
// caller.
int32_t GetDeclaredLevel(const PDFDoc& doc) {
  const Obj* const stream = SDF::FindLive(doc.GetRoot(), N::Metadata);
  if (!stream) return 0;
  const XmpPacket packet(ReadPacket(*stream));
  const XmpValue* const part = packet.Find(Uri::kId, "part");
  const XmpValue* const conformance = packet.Find(Uri::kId, "conformance");
  if (!part) return 0;
  for (int32_t level = e_1a; level <= e_4f; ++level) {
    const Claim& claim = kClaims[level - 1];
    // Without a conformance property only an entry with an empty letter fits, so part 4 alone
    // gives plain PDF/A-4 and part 1 alone gives 0. A property with empty text fits none.
    const bool fits =
        conformance ? !conformance->text.empty() && conformance->text == claim.conformance : !*claim.conformance;
    if (fits && part->text == claim.part) return level;
  }
  return 0;
}

}  // namespace qox::PDF::PDFA
