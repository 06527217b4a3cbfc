/*
 * Searches one page with a single expression for addresses of the web, of files and of mail, and
 * returns them with their places. Each hit of the TextSearch brings its text and its highlights.
 * The quads of these become upright boxes with one link for each, so an address over two lines
 * makes two links with the same text.
 */
#include "text/search/WebLinks.h"

#include <algorithm>

#include "text/search/TextSearch.h"

namespace qox::PDF::Text {
namespace {

// Addresses end neither in a full stop nor in other marks of the sentence around them, but in a bracket if they have
// its partner.
#define QOX_ADDRESS_CHARACTERS u"-a-zA-Z0-9+&@#/%=~_|$?!:,."
constexpr char16_t kAddress[] =
    u"((?:(?:https?|ftp|file)://|www\\.|ftp\\.)"
    u"(?:\\([" QOX_ADDRESS_CHARACTERS u"]*\\)|[" QOX_ADDRESS_CHARACTERS u"])*"
    u"(?:\\([" QOX_ADDRESS_CHARACTERS u"]*\\)|[a-zA-Z0-9+&@#/%=~_|$]))"
    u"|([a-z0-9!#$%&'*+/=?^_`{|}~-]+(?:\\.[a-z0-9!#$%&'*+/=?^_`{|}~-]+)*@"
    u"(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\\.)+[a-z0-9](?:[a-z0-9-]*[a-z0-9])?)";
#undef QOX_ADDRESS_CHARACTERS

Rect GetBox(const Quad& quad) {
  const auto [left, right] = std::ranges::minmax(quad, {}, &Point::x);
  const auto [bottom, top] = std::ranges::minmax(quad, {}, &Point::y);
  return {left.x, bottom.y, right.x, top.y};
}

}  // namespace

std::vector<WebLink> FindWebLinks(const PDFDoc& doc, uint32_t page, const std::atomic<bool>& is_cancelled) {
  std::vector<WebLink> links;
  const auto number = static_cast<int32_t>(page);
  TextSearch search;
  TextSearch::Match match;
  Highlights places;
  // Without e_match_case the small letters in the mail part of kAddress fit capitals too.
  if (!search.Begin(doc, kAddress, e_expression | e_highlights | e_stop_at_page_end, number, number)) return links;
  // The flag is read before each hit, so what was found until then is still returned.
  while (!is_cancelled && search.Run(match, places) == TextSearch::Result::found) {
    const std::vector<Quad> quads = places.CollectQuads(doc)[number];
    for (const Quad& quad : quads) links.push_back({GetBox(quad), match.text.ConvertToUtf8()});
    places.Clear();
  }
  return links;
}

}  // namespace qox::PDF::Text
