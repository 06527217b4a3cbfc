/*
 * Turns a program's handshake answer into what each page must supply: pictures of given sizes,
 * words, quads and boxes. Read checks the JSON and fills one entry per page of the range, or keeps
 * a single side length for pages without an entry; UseSquares sets that side with no answer at
 * all. Get then hands out a page's entry, and for old programs adds the words and works out a
 * missing size from the page itself. A Get before either of them finds only empty needs.
 */
#include "addons/extract/PageNeeds.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/values/JSONValue.h"

namespace qox::PDF {

namespace {

constexpr char kIncomplete[] = "Handshake JSON file is missing the necessary data.\n";

bool IsInteger(const JSONValue& value) { return value.GetType() == JSONValue::eInt; }

// An answer can ask for anything.
PictureSize ReadSize(const JSONValue& width, const JSONValue& height) {
  // The bound is checked before the casts below, so a negative or huge side never becomes an
  // unsigned size. A picture of 16384 by 16384 with three bytes a pixel takes 805306368 bytes,
  // which still fits 32 bits.
  constexpr int kMost = 16384;
  const auto fits = [](const JSONValue& side) {
    return IsInteger(side) && side.GetInt() > 0 && side.GetInt() <= kMost;
  };
  QOX_REQUIRE(fits(width) && fits(height), "Handshake error: No picture has this size.\n");
  return {static_cast<uint32_t>(width.GetInt()), static_cast<uint32_t>(height.GetInt())};
}

}  // namespace

// Both ends belong to the range: 3 to 5 gives 5 + 1 - 3 = 3 entries. The sum is unsigned, so a
// first page beyond last + 1 would wrap around to a huge count.
PageNeeds::PageNeeds(uint32_t first, uint32_t last, bool needs_boxes)
    : m_first(first), m_pages(last + 1 - first), m_needs_boxes(needs_boxes) {}

void PageNeeds::Read(const std::string& text) {
  QOX_REQUIRE(!text.empty(), "The handshake json file is empty.\n");
  const JSONValue answer = JSONValue::ParseJSON(text);
  QOX_REQUIRE(answer.GetType() == JSONValue::eDict, "Malformed handshake json file.\n");
  const JSONValue version = answer.Get("handshakeVersion");
  // An answer without a version counts as version 1.
  m_is_old = version.GetType() == JSONValue::eUndefined || version.GetInt() == 1;
  QOX_REQUIRE(m_is_old || version.GetInt() == 2, "Unsupported handshake version.\n");
  if (answer.Contains("pages")) return ReadPages(answer.Get("pages"));
  // Only old programs may leave out "pages", and then both of these keys are needed.
  QOX_REQUIRE(m_is_old && answer.Contains("imageSize") && answer.Contains("keepAspectRatio"), "%s", kIncomplete);
  // One number serves as both sides; ReadSize is used here for its check of the range.
  m_side = ReadSize(answer.Get("imageSize"), answer.Get("imageSize")).width;
  m_keeps_ratio = answer.Get("keepAspectRatio").GetBool();
}

void PageNeeds::UseSquares(uint32_t side) {
  m_is_old = true;
  m_side = side;
}

void PageNeeds::ReadPages(const JSONValue& pages) {
  QOX_REQUIRE(pages.GetType() == JSONValue::eArray, "%s", kIncomplete);
  for (uint32_t i = 0; i < pages.ArraySize(); ++i) {
    const JSONValue& page = pages.GetAt(i);
    // Entries go by their number and not by their order: with m_first 3, page 5 has place 2. In 64
    // bits a number below m_first gives a negative place, which the check below refuses.
    const int64_t place = int64_t{page.Get("pageNumber").GetInt()} - m_first;
    QOX_REQUIRE(IsInteger(page.Get("pageNumber")) && place >= 0 && place < static_cast<int64_t>(m_pages.size()), "%s",
                kIncomplete);
    // Of two entries for one page the later one wins. A page that no entry names keeps an empty
    // need.
    PageNeed& need = m_pages[static_cast<size_t>(place)];
    if (m_is_old) {
      QOX_REQUIRE(page.Contains("imageWidth") && page.Contains("imageHeight"), "%s", kIncomplete);
      need.pictures = {ReadSize(page.Get("imageWidth"), page.Get("imageHeight"))};
    } else if (page.Contains("requirements")) {
      need = ReadNeed(page.Get("requirements"));
    }
  }
}

PageNeed PageNeeds::ReadNeed(const JSONValue& requirements) const {
  constexpr uint32_t kMost = 64;  // of one page
  // An empty list is an error, while a page without the key simply needs nothing.
  QOX_REQUIRE(requirements.ArraySize() != 0 && requirements.ArraySize() <= kMost, "%s", kIncomplete);
  PageNeed need;
  for (uint32_t i = 0; i < requirements.ArraySize(); ++i) {
    const JSONValue& one = requirements.GetAt(i);
    const bool is_mandatory = one.Get("mandatory").GetBool();
    const std::string type = one.Get("type").GetString();
    if (!one.Contains("type")) continue;
    if (type == "image") {
      if (one.Contains("width") && one.Contains("height"))
        need.pictures.push_back(ReadSize(one.Get("width"), one.Get("height")));
      else
        QOX_REQUIRE(!is_mandatory, "Handshake error: Image requirement missing width, height.\n");
      continue;
    }
    // Quads belong to letters, so asking for them brings the words along. The flags only ever get
    // set, so order and repetition do not matter.
    const bool has_quads = type == "words_chars_quad_glyph", is_known = has_quads || type == "words_content";
    need.words |= is_known;
    need.quads |= has_quads;
    need.boxes |= type == "words_rect";
    QOX_REQUIRE(is_known || type == "words_rect" || !is_mandatory, "Handshake error: Unknown requirement type.\n");
  }
  return need;
}

// The number must lie in the range of the constructor. With m_first 3, page 2 wraps around to
// 4294967295, and at() throws.
PageNeed PageNeeds::Get(const Page& page, uint32_t number) const {
  PageNeed need = m_pages.at(number - m_first);
  if (!m_is_old) return need;
  need.words = need.quads = true;
  need.boxes = m_needs_boxes;
  if (!need.pictures.empty()) return need;
  QOX_REQUIRE(m_side != 0, "Missing protocol requirements");
  const double width = page.GetPageWidth(), height = page.GetPageHeight(), longer = std::max(width, height);
  const auto scale = [&](double side) {
    // With a side of 800, a page of 400 by 200 gives 800 by 400 if the ratio is kept, else 800 by
    // 800. The lower bound matters for thin pages: 5 by 10000 would round 0.4 down to a width of
    // 0.
    return m_keeps_ratio ? std::max(static_cast<uint32_t>(std::lround(side * m_side / longer)), 1u) : m_side;
  };
  need.pictures = {{scale(width), scale(height)}};
  return need;
}

}  // namespace qox::PDF
