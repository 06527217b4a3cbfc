/*
 * Finds, removes and replaces the properties of a packet in memory. A property is looked up by a
 * linear search for its name and URI, and the first match wins. The two setters reach their target
 * through Get, which appends an empty simple property when the packet has none, so they also work
 * on a packet that was just made.
 */
#include "tools/conformance/xmp/XmpPacket.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::PDF::PDFA {
namespace {

constexpr char kDefault[] = "x-default";

template <class Values>
auto FindIn(Values& values, StringRef uri, StringRef name) {
  const auto found = std::ranges::find_if(values, [&](const XmpValue& v) { return name == v.name && uri == v.uri; });
  return found == values.end() ? nullptr : &*found;
}

}  // namespace

bool XmpValue::IsInLanguages() const noexcept {
  return kind == e_alt && std::ranges::any_of(parts, [](const XmpValue& part) { return !part.language.empty(); });
}

const XmpValue* XmpValue::Find(StringRef field_uri, StringRef field_name) const noexcept {
  return FindIn(parts, field_uri, field_name);
}

const XmpValue* XmpValue::FindDefaultText() const {
  // The languages are tested before the search, so one text without language is an error even when
  // another is the default.
  for (const XmpValue& part : parts)
    QOX_REQUIRE(!part.language.empty(), "The metadata has a text without language among those of %s", name.c_str());
  for (const XmpValue& part : parts)
    if (part.language == kDefault) return &part;
  return parts.empty() ? nullptr : &parts[0];
}

const XmpValue* XmpPacket::Find(StringRef uri, StringRef name) const noexcept { return FindIn(properties, uri, name); }

void XmpPacket::Erase(StringRef uri, StringRef name) {
  std::erase_if(properties, [&](const XmpValue& v) { return name == v.name && uri == v.uri; });
}

XmpValue& XmpPacket::Get(const char* uri, const char* name) {
  if (XmpValue* const found = FindIn(properties, uri, name)) return *found;
  return properties.emplace_back(XmpValue{.uri = uri, .name = name});
}

void XmpPacket::SetText(const char* uri, const char* name, std::string text) {
  Get(uri, name) = {.uri = uri, .name = name, .text = std::move(text)};
}

void XmpPacket::SetDefaultText(const char* uri, const char* name, std::string text) {
  XmpValue& value = Get(uri, name);
  // A value with no language in it is dropped whole. Otherwise texts for "de" or "fr" stay, while
  // the old default and texts without language make room for the new default in front.
  if (!value.IsInLanguages()) value = {.uri = uri, .name = name, .kind = XmpValue::e_alt};
  std::erase_if(value.parts, [](const XmpValue& part) { return part.language.empty() || part.language == kDefault; });
  value.parts.insert(value.parts.begin(), XmpValue{.text = std::move(text), .language = kDefault});
}

}  // namespace qox::PDF::PDFA
