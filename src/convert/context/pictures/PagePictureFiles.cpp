/*
 * Draws pages into files, either whole as JPEG or cut into tiles, and lists the names of the
 * tiles. The constructor of TileRun checks the arguments, picks one of the set zooms and works out
 * which tiles the shown rectangle touches; Run lists them all and draws those whose files are not
 * there yet. Tiles are drawn in groups into one buffer, from which Write cuts each file. Places
 * and sizes of tiles are in pixels of the page at m_zoom, not at the client's zoom.
 */
#include "convert/context/pictures/PagePictureFiles.h"

#include <algorithm>
#include <filesystem>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "convert/context/base/OutputFiles.h"
#include "convert/context/pictures/RasterWishes.h"
#include "io/images/ImageCodecs.h"
#include "render/draw/PDFDraw.h"

namespace qox::PDF {

namespace {

constexpr int kLongestSide = 16384;  // in pixels

struct Tile {
  int64_t left, top;
  int width, height;
  std::string path;
};

class TileRun {
public:
  explicit TileRun(const OperationInput& input)
      : m_input(input), m_page(input.GetPage()), m_root(input.GetText("root")), m_dest(input.GetText("dest")) {
    const JSONValue& args = input.args;
    const int parts = args.Get("m").GetInt();
    // With "m" 0 this gives infinity or NaN rather than stopping the program; the check of parts
    // and wanted turns both away.
    const double wanted = args.Get("z").GetDouble() / parts;
    QOX_REQUIRE_AS("arr.is_array()", args.Get("r").GetType() == JSONValue::eArray, "No Viewport in tile arguments");
    QOX_REQUIRE_AS("actual_zoom > 0", parts > 0 && wanted > 0 && std::isfinite(wanted), "Invalid zoom");
    m_size = args.Get("size").GetInt();
    QOX_REQUIRE_AS("tile_size > 0", m_size > 0 && m_size <= kLongestSide, "Invalid tile size");
    GetClientPath(m_dest, m_root);
    QOX_REQUIRE_AS("pg.IsValid()", m_page.IsValid(), "Invalid page number during tile generation");
    const int step = ChooseStep(input.zooms, wanted, parts);
    m_zoom = static_cast<double>(step) / parts;
    m_width = std::ceil(m_page.GetPageWidth() * m_zoom);
    m_height = std::ceil(m_page.GetPageHeight() * m_zoom);
    m_prefix = "." + std::to_string(step) + "_";
    const bool is_png = args.Get("png").GetBool();
    // -1 tells Write to make PNG. JPEG gets 1 to 100, or 90 where "q" is no number.
    m_quality = is_png ? -1 : args.Get("q").IsNumber() ? std::clamp(args.Get("q").GetInt(), 1, 100) : 90;
    m_suffix = "_" + std::to_string(parts) + (is_png ? ".png" : ".jpeg");
    // Has to come last, as AddTile needs the page size, prefix and suffix. The factor brings
    // client pixels to the chosen zoom: from 1.5 to 2, 300 becomes 400.
    FindTiles(args.Get("r"), m_zoom / wanted);
  }

  JSONValue Run() {
    JSONValue names = JSONValue::NewArray(), answer = JSONValue::NewDict();
    std::vector<Tile> missing;
    for (const Tile& tile : m_tiles) {
      names.SetAt(names.ArraySize(), JSONValue(StringRef(GetClientPath(tile.path, m_root))));
      if (!std::filesystem::exists(tile.path)) missing.push_back(tile);
    }
    Draw(missing);
    answer.Put("tiles", names);
    return answer;
  }

private:
  // The first one that is as large as wanted, or else the largest
  static int ChooseStep(const ZoomSteps& zooms, double wanted, int parts) {
    // The steps must rise, or the first match is not the smallest and the last entry not the
    // largest. Take steps 1, 2, 4 with zooms.parts 1, and a client with "z" 3 and "m" 2: more is
    // 2, 1 * 2 is below 3, 2 * 2 is enough. The step is then 4 and m_zoom 4 / 2 = 2.
    const int more = std::max(parts / zooms.parts, 1);  // the client counts in smaller parts
    const auto found =
        std::ranges::find_if(zooms.steps, [&](int step) { return int64_t{step} * more >= wanted * parts; });
    const int64_t step = int64_t{found == zooms.steps.end() ? zooms.steps.back() : *found} * more;
    QOX_REQUIRE_AS("actual_zoom > 0", step > 0 && step < INT32_MAX, "Invalid zoom");
    return static_cast<int>(step);
  }

  void FindTiles(const JSONValue& shown, double scale) {
    constexpr size_t kMost = 100000;
    const auto limit = [](double place, double end) { return std::clamp(place, 0.0, end); };
    const auto get = [&](uint32_t i) { return shown.GetAt(i).GetDouble() * scale; };
    // Rounded outward, so that a tile counts even if only part of a pixel of it shows.
    const double left = limit(std::floor(get(0)), m_width), top = limit(std::floor(get(1)), m_height);
    const double right = limit(std::ceil(get(2)), m_width), bottom = limit(std::ceil(get(3)), m_height);
    // A rectangle beside the page has been clamped to a single edge and ends here, with an empty
    // list as the answer.
    if (!(right > left && bottom > top)) return;
    const auto first_column = static_cast<int64_t>(left) / m_size, first_row = static_cast<int64_t>(top) / m_size;
    for (int64_t row = first_row; static_cast<double>(row * m_size) < bottom; ++row) {
      for (int64_t column = first_column; static_cast<double>(column * m_size) < right; ++column) {
        QOX_REQUIRE(m_tiles.size() < kMost, "Too many tiles");
        AddTile(column, row);
      }
    }
  }

  void AddTile(int64_t column, int64_t row) {
    // A page 1224 pixels wide in tiles of 256 ends with column 4, which starts at 1024 and is 200
    // wide.
    const auto get_size = [&](int64_t at, double end) {
      return static_cast<int>(std::min(end - static_cast<double>(at), static_cast<double>(m_size)));
    };
    Tile tile{column * m_size, row * m_size, 0, 0, {}};
    tile.width = get_size(tile.left, m_width);
    tile.height = get_size(tile.top, m_height);
    // What follows the last dot of the name in "dest" is replaced; m_prefix brings the new dot.
    tile.path = std::filesystem::path(m_dest).replace_extension(
        m_prefix + std::to_string(tile.width) + "_" + std::to_string(tile.height) + "_" + std::to_string(column) + "_" +
        std::to_string(row) + m_suffix);
    m_tiles.push_back(std::move(tile));
  }

  // As many tiles at once as fit into some memory: each drawing reads the whole page.
  void Draw(std::span<const Tile> tiles) {
    // At 4 bytes a pixel this is 64 MiB, or 256 full tiles of 256 by 256.
    constexpr int64_t kMostPixels = 1 << 24;
    PDFRasterizer rasterizer;
    ReadRasterWishes(m_input.args.Get("rastOptions"), rasterizer.GetOptions());
    while (!tiles.empty()) {
      Tile all = tiles.front();
      size_t count = 1;
      // The limit is tested from the second tile on, so a single tile of 5000 by 5000 is still
      // drawn, alone. The joined rectangle may also cover tiles that have files already; they are
      // drawn along but not written.
      for (; count < tiles.size(); ++count) {
        const Tile more = Join(all, tiles[count]);
        if (int64_t{more.width} * more.height > kMostPixels) break;
        all = more;
      }
      const std::vector<uint8_t> pixels = DrawPart(rasterizer, all);
      for (const Tile& tile : tiles.first(count)) Write(tile, all, pixels);
      tiles = tiles.subspan(count);
    }
  }

  static Tile Join(const Tile& a, const Tile& b) {
    const int64_t left = std::min(a.left, b.left), top = std::min(a.top, b.top);
    return {left,
            top,
            static_cast<int>(std::max(a.left + a.width, b.left + b.width) - left),
            static_cast<int>(std::max(a.top + a.height, b.top + b.height) - top),
            {}};
  }

  std::vector<uint8_t> DrawPart(PDFRasterizer& rasterizer, const Tile& part) const {
    std::vector<uint8_t> pixels(size_t{4} * static_cast<size_t>(part.width) * static_cast<size_t>(part.height), 255);
    // The shift is in device pixels and so comes after the zoom: at zoom 2, in a part that starts
    // at 512, 300 lands at 600 - 512 = 88.
    const Matrix2D device =
        Matrix2D(m_zoom, 0, 0, m_zoom, -static_cast<double>(part.left), -static_cast<double>(part.top)) *
        m_page.GetDefaultMatrix(true);
    rasterizer.Rasterize(m_page, {pixels.data(), part.width, part.height, ptrdiff_t{4} * part.width, 4}, device,
                         nullptr);
    return pixels;
  }

  void Write(const Tile& tile, const Tile& part, const std::vector<uint8_t>& pixels) const {
    const auto width = static_cast<uint32_t>(tile.width), height = static_cast<uint32_t>(tile.height);
    const ptrdiff_t stride = ptrdiff_t{4} * part.width;
    // A tile at 512 in a part from 256 begins 256 pixels, or 1024 bytes, into its row. The next
    // row is one stride of the part further, not one of the tile.
    const uint8_t* const first = pixels.data() + (tile.top - part.top) * stride + 4 * (tile.left - part.left);
    const Filters::ImageLayout layout(width, height, 4, 8);
    const double resolution = m_zoom * 72;
    MakeFileOnce(tile.path, [&](Filters::Filter& file) {
      // The buffer holds blue, green, red and alpha, while the encoders take red first; for JPEG
      // the alpha is left out.
      Filters::ChannelSelectedBitmapFilter rows(
          layout, stride, first, m_quality < 0 ? std::vector<int>{2, 1, 0, 3} : std::vector<int>{2, 1, 0});
      Filters::FilterReader reader(rows);
      if (m_quality >= 0)
        return Filters::JPEG::JPEGCompress(file, reader, height, width, size_t{3} * width, Filters::JPEG::e_rgb,
                                           m_quality, resolution);
      Filters::FilterWriter writer(file);
      Filters::PNG::PNGCompress(writer, reader, height, width, size_t{4} * width, Filters::PNG::e_rgba, 8, nullptr,
                                resolution);
      writer.FlushAll();
    });
  }

  const OperationInput& m_input;
  const Page m_page;
  const std::string m_root, m_dest;
  int m_size, m_quality;
  double m_zoom, m_width, m_height;  // of the page, in pixels
  std::string m_prefix, m_suffix;    // of what stands behind the names
  std::vector<Tile> m_tiles;
};

}  // namespace

JSONValue MakePageImage(const OperationInput& input) {
  MakeFileOnce(input.GetText("dest"), [&](Filters::Filter& file) {
    const Page page = input.GetPage();
    QOX_REQUIRE_AS("pg.IsValid()", page.IsValid(), "Invalid page number");
    const int size = input.args.Get("size").GetInt();
    const double width = page.GetPageWidth(), height = page.GetPageHeight();
    QOX_REQUIRE_AS("w> 0 && h > 0 && largest_side > 2", width > 0 && height > 0 && size > 2 && size <= kLongestSide,
                   "Invalid render page arguments");
    // The resolution at which the longer side gets size pixels: 1100 for a page 792 high gives 100
    // dots per inch.
    PDFDraw drawing(size / std::max(width, height) * 72);
    const JSONValue wishes = input.args.Get("rastOptions");
    ReadRasterWishes(wishes, drawing.GetRasterizer().GetOptions());
    drawing.SetPageTransparent(wishes.Get("pageTransparent").GetBool());
    SDF::Dict hints;
    hints.PutNumber("Quality", 95);
    Filters::FilterWriter writer(file);
    drawing.ExportStream(page, writer, "JPG", &hints);
    writer.FlushAll();
  });
  return JSONValue::Null();
}

JSONValue MakeTiles(const OperationInput& input) { return TileRun(input).Run(); }

}  // namespace qox::PDF
