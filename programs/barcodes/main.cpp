// Finds barcodes on a picture of a page, for addons/bridges/Barcodes.cpp.
//
//   barcodes REQUEST
//
// The request is a file in JSON that addons/bridges/Barcodes.cpp writes. QOX_BarcodeModule.h tells what its numbers
// mean, and what is in the result:
//
//   {"page": {"barcodes": [{"type": "QRCode", "value": "...", "rect": [left, top, right, bottom],
//                           "corners": [[x, y], ...], "angle": 90}]}}
#define ZX_USE_UTF8
#include <ZXing/ReadBarcode.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <string>
#include <vector>

#include "PageRequest.h"

namespace {

using ZXing::BarcodeFormat;

struct Request {
  uint32_t kinds, directions, format;
  int profile, width, height, stride, dots_per_inch;
  std::string picture, result;
  double points_across, points_down;  // of a pixel
};

// The braces fill the fields by position, so the order must be that of Request. The two scalars
// must be texts: a JSON number reads as empty, atof makes 0 of it, and all corners in the result
// become 0.
Request ReadRequest(const char* path) {
  const PageRequest in(path);
  return {in.GetBits("searchTypeGroups"),
          in.GetBits("searchDirections"),
          in.GetBits("outputFormat"),
          in.GetNumber("profile"),
          in.GetNumber("width"),
          in.GetNumber("height"),
          in.GetNumber("stride"),
          in.GetNumber("dpi"),
          in.GetText("bitmapPath"),
          in.GetText("resultPath"),
          std::atof(in.GetText("scalarW")),
          std::atof(in.GetText("scalarH"))};
}

struct Picture {
  int width, height, stride;
  std::vector<uint8_t> pixels;

  const uint8_t* Row(int y) const { return &pixels[size_t(y) * stride]; }
};

struct Box {
  int left, top, right, bottom;  // the last two behind it

  int GetWidth() const { return right - left; }
  int GetHeight() const { return bottom - top; }
};

Picture ReadPicture(const Request& request) {
  return {request.width, request.height, request.stride,
          ReadPixels(request.picture, request.width, request.height, request.stride)};
}

Picture Cut(const Picture& from, const Box& box) {
  Picture part{box.GetWidth(), box.GetHeight(), box.GetWidth(), {}};
  for (int y = box.top; y < box.bottom; ++y)
    part.pixels.insert(part.pixels.end(), from.Row(y) + box.left, from.Row(y) + box.right);
  return part;
}

// Bars that are thinner than two pixels run into each other.
Picture Enlarge(const Picture& from) {
  Picture twice{from.width * 2, from.height * 2, from.width * 2, {}};
  twice.pixels.resize(size_t(twice.stride) * twice.height);
  for (int y = 0; y < twice.height; ++y) {
    const uint8_t *const row = from.Row(y / 2), *const other = from.Row(std::min((y + 1) / 2, from.height - 1));
    uint8_t* const out = &twice.pixels[size_t(y) * twice.stride];
    for (int x = 0; x < twice.width; ++x) {
      // Even columns repeat a pixel, odd ones are the mean of two, and the last one stays at the
      // edge: 10, 20 becomes 10, 15, 20, 20. Rows work likewise. The 2 rounds to the nearest.
      const int left = x / 2, right = std::min((x + 1) / 2, from.width - 1);
      out[x] = static_cast<uint8_t>((row[left] + row[right] + other[left] + other[right] + 2) / 4);
    }
  }
  return twice;
}

// Small modules of large codes are sharper, and specks are gone.
Picture Reduce(const Picture& from) {
  // An odd last row or column is dropped: 301 pixels become 150.
  Picture half{from.width / 2, from.height / 2, from.width / 2, {}};
  half.pixels.resize(size_t(half.stride) * half.height);
  for (int y = 0; y < half.height; ++y) {
    const uint8_t *const row = from.Row(2 * y), *const other = from.Row(2 * y + 1);
    uint8_t* const out = &half.pixels[size_t(y) * half.stride];
    for (int x = 0; x < half.width; ++x)
      out[x] = static_cast<uint8_t>((row[2 * x] + row[2 * x + 1] + other[2 * x] + other[2 * x + 1] + 2) / 4);
  }
  return half;
}

// The places that have ink, apart from each other by a millimetre or so. The library finds several kinds of codes only
// in the middle of a picture.
class Places {
public:
  // Members are set in the order of their declaration, so m_side must stay before the counts that
  // need it. At 300 dots per inch a tile has 12 pixels, and a width of 100 takes (100 + 11) / 12 =
  // 9 tiles, the last one cut off by the edge.
  Places(const Picture& picture, int dots_per_inch)
      : m_picture(picture),
        m_side(std::max(dots_per_inch / 25, 2)),
        m_across((picture.width + m_side - 1) / m_side),
        m_down((picture.height + m_side - 1) / m_side),
        m_has_ink(size_t(m_across) * m_down) {
    for (int y = 0; y < m_down; ++y)
      for (int x = 0; x < m_across; ++x) m_has_ink[size_t(y) * m_across + x] = HasInk(x, y);
  }

  // The first tile with ink that comes up lets Collect take its whole group. That uses up
  // m_has_ink, so a second call would find nothing.
  std::vector<Box> List() {
    constexpr int kFewest = 4;  // tiles of a side
    std::vector<Box> places;
    for (int y = 0; y < m_down; ++y) {
      for (int x = 0; x < m_across; ++x) {
        if (!m_has_ink[size_t(y) * m_across + x]) continue;
        const Box tiles = Collect(x, y);
        // At 300 dots per inch this drops what is less than 48 pixels wide or high, thin lines of
        // any length among them.
        if (std::min(tiles.GetWidth(), tiles.GetHeight()) < kFewest) continue;
        // One more tile on each side, as far as the picture goes, leaves paper around the code.
        // With tiles of 12 pixels, columns 5 up to 9 become pixels 48 up to 120.
        places.push_back({std::max(tiles.left - 1, 0) * m_side, std::max(tiles.top - 1, 0) * m_side,
                          std::min((tiles.right + 1) * m_side, m_picture.width),
                          std::min((tiles.bottom + 1) * m_side, m_picture.height)});
      }
    }
    return places;
  }

private:
  // Ink means contrast within the tile, not darkness: an evenly black tile has none. Levels of 200
  // and 160 differ by 40, which isn't enough yet.
  bool HasInk(int tile_x, int tile_y) const {
    constexpr int kLeast = 40;  // levels between paper and ink
    uint8_t darkest = 255, lightest = 0;
    for (int y = tile_y * m_side; y < std::min((tile_y + 1) * m_side, m_picture.height); ++y) {
      const uint8_t* const row = m_picture.Row(y);
      for (int x = tile_x * m_side; x < std::min((tile_x + 1) * m_side, m_picture.width); ++x) {
        darkest = std::min(darkest, row[x]);
        lightest = std::max(lightest, row[x]);
      }
    }
    return lightest - darkest > kLeast;
  }

  // All tiles that hang together with this one, which are done with then
  Box Collect(int x, int y) {
    Box box{x, y, x + 1, y + 1};
    std::vector<std::pair<int, int>> open{{x, y}};
    m_has_ink[size_t(y) * m_across + x] = false;
    while (!open.empty()) {
      const auto [at_x, at_y] = open.back();
      open.pop_back();
      box = {std::min(box.left, at_x), std::min(box.top, at_y), std::max(box.right, at_x + 1),
             std::max(box.bottom, at_y + 1)};
      for (int near_y = std::max(at_y - 1, 0); near_y < std::min(at_y + 2, m_down); ++near_y) {
        for (int near_x = std::max(at_x - 1, 0); near_x < std::min(at_x + 2, m_across); ++near_x) {
          const size_t tile = size_t(near_y) * m_across + near_x;
          if (!m_has_ink[tile]) continue;
          // Cleared when it goes on the list, not when it leaves it, so no tile gets there twice.
          m_has_ink[tile] = false;
          open.emplace_back(near_x, near_y);
        }
      }
    }
    return box;
  }

  const Picture& m_picture;
  const int m_side, m_across, m_down;
  std::vector<bool> m_has_ink;  // a tile
};

// Bit i of `kinds` chooses row i, so the order of the rows belongs to the format of the request.
// 129 has bits 0 and 7: EAN and UPC, and the QR codes. Unused places in a row are zero, which is
// no format and adds nothing.
ZXing::BarcodeFormats GetFormats(uint32_t kinds) {
  constexpr std::array<std::array<BarcodeFormat, 4>, 12> kGroups{{
      {BarcodeFormat::EAN8, BarcodeFormat::EAN13, BarcodeFormat::UPCA, BarcodeFormat::UPCE},
      {BarcodeFormat::Code39},
      {BarcodeFormat::Code93},
      {BarcodeFormat::Code128},
      {BarcodeFormat::Codabar},
      {BarcodeFormat::ITF},
      {BarcodeFormat::DataBar, BarcodeFormat::DataBarExpanded},
      {BarcodeFormat::QRCode, BarcodeFormat::MicroQRCode},
      {BarcodeFormat::DataMatrix},
      {BarcodeFormat::Aztec},
      {BarcodeFormat::PDF417},
      {BarcodeFormat::MaxiCode},
  }};
  ZXing::BarcodeFormats formats;
  for (size_t i = 0; i < kGroups.size(); ++i)
    if (kinds >> i & 1)
      for (const BarcodeFormat format : kGroups[i]) formats |= format;
  return formats;
}

struct Barcode {
  std::string type, value;
  std::array<std::array<double, 2>, 4> corners;  // in pixels of the page's picture
  int angle;

  std::array<double, 2> GetMiddle() const {
    std::array<double, 2> middle{};
    for (const auto& corner : corners) middle[0] += corner[0] / 4, middle[1] += corner[1] / 4;
    return middle;
  }
  // Half the diagonal, 25 for a code of 30 by 40 pixels. Add measures with it whether two finds
  // are one code.
  double GetReach() const { return std::hypot(corners[2][0] - corners[0][0], corners[2][1] - corners[0][1]) / 2; }
};

class Search {
public:
  // Keeps a reference to the request, which must outlive the search.
  explicit Search(const Request& request) : m_request(request) {
    const ZXing::BarcodeFormats formats = GetFormats(request.kinds);
    // ZXing takes an empty set of formats for all of them, so it mustn't be asked then. Without a
    // direction, each find would be discarded anyway.
    m_is_empty = formats.empty() || !(request.directions & 15);
    // 10 is bits 1 and 3 of the directions, codes turned by about 90 and 270 degrees. Only they
    // switch on the search in rotated pictures.
    m_hints.setFormats(formats)
        .setTryHarder(request.profile > 0)
        .setTryRotate((request.directions & 10) != 0)
        .setTryDownscale(false);  // it fails an assertion for some pages
  }

  // Profile 0 looks at the page once, 1 tries harder and adds the places with ink, and 2 or more
  // also adds the enlarged page. Add keeps the first find of a code, so the corners from the whole
  // page win over those from a place.
  void Read(const Picture& page) {
    if (m_is_empty) return;
    Read(page, {}, 1);
    if (m_request.profile > 1) Read(Enlarge(page), {}, 2);
    if (m_request.profile < 1) return;
    for (const Box& place : Places(page, m_request.dots_per_inch).List()) {
      constexpr int kSmall = 400, kLarge = 300;  // pixels
      const Picture part = Cut(page, place);
      const int shorter = std::min(part.width, part.height);
      // Sizes are tried until one has a code. The limits overlap: a shorter side of 350 pixels may
      // go through all three, one of 300 is never reduced, and one of 400 never enlarged.
      if (Read(part, place, 1)) continue;
      if (shorter < kSmall && Read(Enlarge(part), place, 2)) continue;
      if (shorter > kLarge) Read(Reduce(part), place, 0.5);
    }
  }

  const std::vector<Barcode>& GetFound() const { return m_found; }

private:
  // False when there is none. The picture is a place on the page, so many times larger.
  bool Read(const Picture& picture, const Box& place, double scale) {
    const ZXing::ImageView view(picture.pixels.data(), picture.width, picture.height, ZXing::ImageFormat::Lum,
                                picture.stride);
    bool has_any = false;
    for (const ZXing::Result& found : ZXing::ReadBarcodes(view, m_hints)) {
      // An orientation of -90 becomes 270. Adding 45 rounds to the nearest quarter: 45 gives 1,
      // and 350 gives 395 / 90 = 4, which the remainder turns into 0.
      const int angle = (found.orientation() % 360 + 360) % 360, quarter = (angle + 45) / 90 % 4;
      // Doesn't depend on the direction or on whether Add knows the code already: an unwanted one
      // also spares its place the other sizes.
      has_any |= found.isValid();
      if (found.isValid() && m_request.directions >> quarter & 1) Add(found, angle, place, scale);
    }
    return has_any;
  }

  void Add(const ZXing::Result& found, int angle, const Box& place, double scale) {
    constexpr uint32_t kHexadecimal = 1;
    Barcode code{
        ToString(found.format()), m_request.format == kHexadecimal ? ToHex(found.bytes()) : found.text(), {}, angle};
    // First the scale is undone, then the cut: x = 100 in a doubled place that begins at 48 is 48
    // + 50 = 98 on the page, in a halved one 48 + 200 = 248.
    for (size_t i = 0; i < 4; ++i)
      code.corners[i] = {place.left + found.position()[i].x / scale, place.top + found.position()[i].y / scale};
    // The passes overlap, so a code can come up again with slightly different corners. Equal
    // labels whose middles are at least the larger reach apart both stay.
    const bool is_known = std::any_of(m_found.begin(), m_found.end(), [&](const Barcode& other) {
      const auto a = code.GetMiddle(), b = other.GetMiddle();
      const double distance = std::hypot(a[0] - b[0], a[1] - b[1]);
      return other.type == code.type && other.value == code.value &&
             distance < std::max(code.GetReach(), other.GetReach());
    });
    if (!is_known) m_found.push_back(std::move(code));
  }

  const Request& m_request;
  ZXing::DecodeHints m_hints;
  bool m_is_empty;
  std::vector<Barcode> m_found;
};

std::string Describe(const Request& request, const std::vector<Barcode>& codes) {
  rapidjson::StringBuffer text;
  rapidjson::Writer out(text);
  const auto put_text = [&](const char* name, const std::string& value) {
    out.Key(name);
    // The size is given because a value may contain zero bytes. The writer escapes them, so they
    // don't cut off the text that is returned below.
    out.String(value.c_str(), static_cast<rapidjson::SizeType>(value.size()));
  };
  out.StartObject();
  out.Key("page");
  out.StartObject();
  out.Key("barcodes");
  out.StartArray();
  for (const Barcode& code : codes) {
    auto corners = code.corners;
    for (auto& [x, y] : corners) x *= request.points_across, y *= request.points_down;
    // Upright, so around a tilted code it is larger than the code itself. It is taken from the
    // scaled corners and thus in the same unit.
    const auto [left, right] = std::minmax({corners[0][0], corners[1][0], corners[2][0], corners[3][0]});
    const auto [top, bottom] = std::minmax({corners[0][1], corners[1][1], corners[2][1], corners[3][1]});
    out.StartObject();
    put_text("type", code.type);
    put_text("value", code.value);
    out.Key("rect");
    out.StartArray();
    for (const double side : {left, top, right, bottom}) out.Double(side);
    out.EndArray();
    out.Key("corners");
    out.StartArray();
    for (const auto& [x, y] : corners) {
      out.StartArray();
      out.Double(x);
      out.Double(y);
      out.EndArray();
    }
    out.EndArray();
    out.Key("angle");
    out.Int(code.angle);
    out.EndObject();
  }
  out.EndArray();
  out.EndObject();
  out.EndObject();
  return text.GetString();
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) Fail("Wrong arguments");
  const Request request = ReadRequest(arguments[1]);
  const Picture picture = ReadPicture(request);
  Search search(request);
  search.Read(picture);
  // Also written when nothing was found, with an empty list, and the program still ends with 0.
  // Only Fail ends it with 1.
  WriteResult(request.result, Describe(request, search.GetFound()));
}
