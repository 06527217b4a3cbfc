/*
 * Decides whether a property is known and whether a value has the form that its type asks for.
 * FindKnownType looks a property up by URI and name and gives its type as text; HasType tests a
 * value against such a text, going through lists and structures down to HasSimpleType for plain
 * texts. The types come from strings like "name: type, name: type", and the maps built from them
 * keep views into those strings. In both functions is_part_1 selects the rules of the first part.
 */
#include "tools/conformance/xmp/XmpTypes.h"

#include <algorithm>
#include <cctype>
#include <unordered_map>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"

namespace qox::PDF::PDFA {
namespace {

constexpr char kMedia[] = "http://ns.adobe.com/xmp/1.0/DynamicMedia/";
constexpr char kExif[] = "http://ns.adobe.com/exif/1.0/";
constexpr char kPhotoshop[] = "http://ns.adobe.com/photoshop/1.0/";
constexpr char kPagedText[] = "http://ns.adobe.com/xap/1.0/t/pg/";

using TypesByName = std::unordered_map<std::string_view, std::string>;

// "name: type, name: type"
TypesByName ParseTypes(std::string_view list) {
  // For "w: real, h: real" the first round finds the colon at 1 and the end at 7, stores "w" with
  // "real" and drops 9 characters. The last entry has no ", " behind it, so it ends with the list.
  // The keys are views into the list, which must outlive the result, and an entry needs its ": ".
  TypesByName types;
  while (!list.empty()) {
    const size_t colon = list.find(": "), end = std::min(list.find(", "), list.size());
    types.emplace(list.substr(0, colon), list.substr(colon + 2, end - colon - 2));
    list.remove_prefix(std::min(end + 2, list.size()));
  }
  return types;
}

// Built at the first call and never deleted, so the strings that FindKnownType hands out as
// pointers stay valid until the program ends.
const std::unordered_map<std::string_view, TypesByName>& GetKnownProperties() {
  static const auto* const all = [] {
    static constexpr std::pair<const char*, const char*> kProperties[] = {
#include "tools/conformance/xmp/KnownProperties.inc"
    };
    auto* const read = new std::unordered_map<std::string_view, TypesByName>;
    for (const auto& [uri, list] : kProperties) read->emplace(uri, ParseTypes(list));
    return read;
  }();
  return *all;
}

// Where the first part of the standard differs from the later ones; null for what it doesn't know.
struct Difference {
  const char *uri, *name, *type;
};
// FindKnownType asks these before the common table. A null type hides a property that the table
// may have, and another type replaces the one from there.
constexpr Difference kPart1[] = {{Uri::kXMP, "Label", nullptr},
                                 {Uri::kXMP, "Rating", nullptr},
                                 {kPagedText, "Colorants", nullptr},
                                 {kPagedText, "Fonts", nullptr},
                                 {kPagedText, "PlateNames", nullptr},
                                 {Uri::kId, "corr", nullptr},
                                 {kExif, "GPSMeasureMode", "integer"},
                                 {kExif, "MakerNote", "text"},
                                 {kPhotoshop, "SupplementalCategories", "text"}};
constexpr const char* kNotInPart1[] = {kMedia, "http://ns.adobe.com/exif/1.0/aux/",
                                       "http://ns.adobe.com/camera-raw-settings/1.0/"};

struct Structure {
  const char* type;
  bool is_in_part_1;
  const char *uri, *fields;
};
constexpr Structure kStructures[] = {
    {"media", false, kMedia,
     "duration: time, path: uri, managed: boolean, startTime: time, track: text, webStatement: uri"},
    {"timecode", false, kMedia, "timeValue: text, timeFormat: text"},
    {"beatsplicestretch", false, kMedia, "riseInDecibel: real, useFileBeatsMarker: boolean, riseInTimeDuration: time"},
    {"projectlink", false, kMedia, "type: text, path: uri"},
    {"timescalestretch", false, kMedia, "frameSize: real, frameOverlappingPercentage: real, quality: text"},
    {"colorant", false, "http://ns.adobe.com/xap/1.0/g/",
     "swatchName: text, mode: text, type: text, cyan: real, magenta: real, yellow: real, black: real, red: integer, "
     "green: integer, blue: integer, L: real, A: integer, B: integer"},
    {"resamplestretch", false, kMedia, "quality: text"},
    {"marker", false, kMedia,
     "startTime: time, duration: time, comment: text, name: text, location: uri, target: text, type: text"},
    {"time", false, kMedia, "value: integer, scale: rational"},
    {"font", false, "http://ns.adobe.com/xap/1.0/sType/Font#",
     "fontName: text, fontFamily: text, fontFace: text, fontType: text, versionString: text, composite: boolean, "
     "fontFileName: text, childFontFiles: seq text"},
    {"resourceref", true, "http://ns.adobe.com/xap/1.0/sType/ResourceRef#",
     "instanceID: uri, documentID: uri, versionID: text, renditionClass: renditionclass, renditionParams: text, "
     "manager: agentname, managerVariant: text, manageTo: uri, manageUI: uri"},
    {"devicesettings", true, kExif, "Columns: integer, Rows: integer, Settings: seq text"},
    {"thumbnail", true, "http://ns.adobe.com/xap/1.0/g/img/",
     "height: integer, width: integer, format: text, image: text"},
    {"cfapattern", true, kExif, "Columns: integer, Rows: integer, Values: seq integer"},
    {"version", true, "http://ns.adobe.com/xap/1.0/sType/Version#",
     "comments: text, event: resourceevent, modifyDate: date, modifier: propername, version: text"},
    {"resourceevent", true, "http://ns.adobe.com/xap/1.0/sType/ResourceEvent#",
     "action: text, instanceID: uri, parameters: text, softwareAgent: agentname, when: date"},
    {"oecf/sfr", true, kExif, "Columns: integer, Rows: integer, Names: seq text, Values: seq rational"},
    {"job", true, "http://ns.adobe.com/xap/1.0/sType/Job#", "name: text, id: text, url: url"},
    {"dimensions", true, "http://ns.adobe.com/xap/1.0/sType/Dimensions#", "w: real, h: real, unit: text"},
    {"flash", true, kExif, "Fired: boolean, Return: text, Mode: text, Function: boolean, RedEyeMode: boolean"}};

bool IsInteger(StringRef text) {
  if (text.Front() == '+' || text.Front() == '-') text.TakeFront(1);
  return !text.empty() && std::ranges::all_of(text, IsDigit);
}

bool IsReal(StringRef text) {
  if (text.Front() == '+' || text.Front() == '-') text.TakeFront(1);
  const uint32_t digits = text.TakeWhile(IsDigit).size();
  const bool has_point = text.ConsumePrefix(".");
  // At least one digit must stand before or after the point: "5." and "-.5" pass, "." doesn't. The
  // left side has to run first, since TakeWhile takes the decimals off and text can be empty only
  // afterwards. "1e5" fails because "e5" is left.
  return digits + (has_point ? text.TakeWhile(IsDigit).size() : 0) > 0 && text.empty();
}

// 48,51.23N
bool IsCoordinate(StringRef text) {
  constexpr std::string_view kForm = "99,99.99N";
  if (text.size() != kForm.size()) return false;
  for (uint32_t i = 0; i < text.size(); ++i) {
    const char c = text[i], form = kForm[i];
    // The point may also be a comma, so 48,51,23N fits as well; the first comma may not be a
    // point.
    const bool fits = form == '9'   ? IsDigit(c)
                      : form == 'N' ? StringRef("NSEW").Contains(c)
                                    : c == form || (form == '.' && c == ',');
    if (!fits) return false;
  }
  return true;
}

bool HasSimpleType(StringRef text, StringRef type) {
  if (type == "integer") return IsInteger(text);
  if (type == "real") return IsReal(text);
  if (type == "boolean") return text == "True" || text == "False";
  if (type == "gpscoordinate") return IsCoordinate(text);
  if (type == "mimetype") return IsMIMEType(text);
  // Other types answer false for a wrong text, but a wrong date raises an error that shows it.
  if (type == "date") {
    QOX_REQUIRE(ParseDate(text), "The metadata have a date that is none: %s", text.ToStdString().c_str());
    return true;
  }
  // These types accept whatever text there is. A type that isn't among them or above gives false.
  static constexpr const char* kAnyText[] = {"locale",    "renditionclass", "propername", "text", "rational",
                                             "agentname", "xpath",          "uri",        "url"};
  return std::ranges::find(kAnyText, type) != std::end(kAnyText);
}

bool HasFields(const XmpValue& value, const Structure& type, bool is_part_1) {
  const TypesByName fields = ParseTypes(type.fields);
  return std::ranges::all_of(value.parts, [&](const XmpValue& part) {
    // A field with empty text passes whatever its name. A field that is a list or a structure
    // needs only a known name and the right URI; its parts aren't looked at. Other plain text must
    // also fit its type, so Settings of "devicesettings" written as plain text fails against "seq
    // text".
    if (part.IsSimple() && part.text.empty()) return true;
    const auto field = fields.find(part.name);
    return field != fields.end() && part.uri == type.uri &&
           (!part.IsSimple() || HasType(part, field->second, is_part_1));
  });
}

// The kind must match exactly, so a seq doesn't pass for a bag. A list without items passes, and
// so do items that are empty or not simple.
bool HasItems(const XmpValue& value, XmpValue::Kind kind, StringRef type, bool is_part_1) {
  return value.kind == kind && std::ranges::all_of(value.parts, [&](const XmpValue& item) {
           return !item.IsSimple() || item.text.empty() || HasType(item, type, is_part_1);
         });
}

}  // namespace

bool IsMIMEType(StringRef text) {
  const auto is_word = [](unsigned char c) {
    return std::isalnum(c) || StringRef("_-+.").Contains(static_cast<char>(c));
  };
  // Each step takes its part off the front and relies on the one before: "image/png" loses
  // "image", "/" and "png" and ends empty, while "image/" fails for lack of a second word.
  return !text.TakeWhile(is_word).empty() && text.ConsumePrefix("/") && !text.TakeWhile(is_word).empty() &&
         text.empty();
}

const char* FindKnownType(StringRef uri, StringRef name, bool is_part_1) {
  if (is_part_1) {
    if (std::ranges::find(kNotInPart1, uri) != std::end(kNotInPart1)) return nullptr;
    for (const Difference& difference : kPart1)
      if (name == difference.name && uri == difference.uri) return difference.type;
  }
  const auto properties = GetKnownProperties().find(uri.View());
  if (properties == GetKnownProperties().end()) return nullptr;
  const auto found = properties->second.find(name.View());
  return found == properties->second.end() ? nullptr : found->second.c_str();
}

bool IsKnownValueType(StringRef type) {
  static constexpr const char* kTypes[] = {
      "Alt",           "Bag",        "Seq",       "Boolean",    "Choice",         "Colorant",
      "Date",          "Dimensions", "Font",      "Integer",    "Lang Alt",       "Locale",
      "MIMEType",      "ProperName", "Real",      "Text",       "Thumbnail",      "URI",
      "URL",           "XPath",      "AgentName", "Part",       "RenditionClass", "ResourceEvent",
      "ResourceRef",   "Version",    "Job",       "CFAPattern", "DeviceSettings", "Flash",
      "GPSCoordinate", "OECF/SFR",   "Rational"};
  // Only the beginning is compared, so "Bag Text" passes by "Bag" and the rest isn't examined.
  return std::ranges::any_of(kTypes, [&](const char* known) { return type.StartsWith(known); });
}

bool HasType(const XmpValue& value, StringRef type, bool is_part_1) {
  if (type == "lang alt") return value.IsInLanguages() || (value.kind == XmpValue::e_alt && value.parts.empty());
  // ConsumePrefix leaves the type of the items: "seq date" goes to HasItems as "date", which comes
  // back here with each simple item that isn't empty.
  if (type.ConsumePrefix("bag ")) return HasItems(value, XmpValue::e_bag, type, is_part_1);
  if (type.ConsumePrefix("seq ")) return HasItems(value, XmpValue::e_seq, type, is_part_1);
  if (type.ConsumePrefix("alt ")) return HasItems(value, XmpValue::e_alt, type, is_part_1);
  for (const Structure& structure : kStructures) {
    if (type != structure.type) continue;
    return value.kind == XmpValue::e_structure && (structure.is_in_part_1 || !is_part_1) &&
           HasFields(value, structure, is_part_1);
  }
  return value.IsSimple() && HasSimpleType(value.text, type);
}

std::optional<XmpDate> ParseDate(StringRef text) {
  XmpDate date;
  // Takes exactly the given count of digits off the front and adds them to number, which must be 0
  // before: "59" gives 5, then 5 * 10 + 9 = 59. It fails on too few digits or a number over most.
  const auto take = [&](uint32_t digits, int& number, int most) {
    const StringRef taken = text.TakeFront(digits);
    if (taken.size() != digits || !std::ranges::all_of(taken, IsDigit)) return false;
    for (const char digit : taken) number = number * 10 + (digit - '0');
    return number <= most;
  };
  if (!take(4, date.year, 9999)) return std::nullopt;
  // Month and day may be missing and then stay 0, but a separator needs its digits: "2021-03"
  // passes, "2021-" doesn't.
  if (text.ConsumePrefix("-")) {
    if (!take(2, date.month, 12)) return std::nullopt;
    if (text.ConsumePrefix("-") && !take(2, date.day, 31)) return std::nullopt;
  }
  if (text.ConsumePrefix("T")) {
    // An hour needs its minutes, while seconds, fraction and zone may be missing. The fraction is
    // skipped and not kept.
    if (!take(2, date.hour, 23) || !text.ConsumePrefix(":") || !take(2, date.minute, 59)) return std::nullopt;
    if (text.ConsumePrefix(":") && !take(2, date.second, 59)) return std::nullopt;
    if (text.ConsumePrefix(".")) text.TakeWhile(IsDigit);
    const char sign = text.Front();
    if (sign == 'Z' || sign == '+' || sign == '-') {
      text.TakeFront(1);
      int hours = 0, minutes = 0;
      if (sign != 'Z' && !take(2, hours, 23)) return std::nullopt;
      if (text.ConsumePrefix(":") && !take(2, minutes, 59)) return std::nullopt;
      // The sign covers hours and minutes together: -05:30 gives -(5 * 60 + 30) = -330. Z gives 0,
      // which has_zone tells apart from a time without zone.
      date.offset = (sign == '-' ? -1 : 1) * (hours * 60 + minutes);
      date.has_zone = true;
    }
  }
  return text.empty() ? std::optional(date) : std::nullopt;
}

}  // namespace qox::PDF::PDFA
