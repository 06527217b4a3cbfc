/*
 * Turns a picture fill into a Picture with its source, place and tiles. MakePicture finds the
 * source through FindPicture, has it recoloured, and then either lets SetTiles repeat it at its
 * natural size or stretches it over the area less its margins. A Picture whose source is null is
 * the common answer for nothing to draw, be it because the file is missing, the tiles are too
 * small or the margins leave no room.
 */
#include "ooxml/drawing/pictures/PictureFill.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "io/schema/office/Tokens.h"
#include "ooxml/drawing/pictures/PictureEffects.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
using Layout::Area;
using Layout::Direction;
using Layout::Picture;
using Layout::Unit;
using Layout::Vec;

constexpr double kUsualResolution = 96;  // of a file that doesn't say it, in dots per inch
constexpr Unit kLeastTile = 2;

// Pixels become points by way of the resolution: 96 pixels at 96 dots per inch are 72 points, as
// are 300 at 300. A file that can't be recognised gives a size of 0, which SetTiles then treats as
// too small. The picture is opened for this, so the cost arises for tiles alone.
Vec GetNaturalSize(const Layout::ImageSource& source) {
  const std::unique_ptr<Img::ImageFile> file = Img::ImageFile::Create(source.open());
  if (!file) return {};
  const auto get = [](uint32_t pixels, double resolution) {
    return Layout::ToUnits({pixels * 72 / (resolution > 0 ? resolution : kUsualResolution)});
  };
  return {get(file->m_width, file->m_dpi_x), get(file->m_height, file->m_dpi_y)};
}

struct Row {  // of tiles, in one direction
  Unit begin;
  int32_t count;  // below 0: every second one is mirrored
};

// The first tile reaches to the beginning of the area or beyond it, so that all are whole. Of mirrored ones, every
// second one may begin. `place`: 0 at the beginning, 1 in the middle, 2 at the end.
Row FindTiles(Unit length, Unit tile, bool is_mirrored, Unit moved_by, int place) {
  // With length 100, tile 30, moved by 10 and place 0, `first` is 10 - 30 = -20, and (100 + 20 +
  // 29) / 30 gives 4 tiles, from -20 to 100. Mirrored, the period is 60, so `first` is -50 and the
  // count 5, stored as -5. The 64 bits leave room for the sums.
  const int64_t begin = int64_t{moved_by} + int64_t{length - tile} * place / 2,
                period = int64_t{tile} * (is_mirrored ? 2 : 1);
  // The remainder of a negative number is negative in C++, so the period is added and the
  // remainder taken again: -10 becomes 20, and `first` is -10.
  const int64_t first = (begin % period + period) % period - period, count = (length - first + tile - 1) / tile;
  return {static_cast<Unit>(first), static_cast<int32_t>(is_mirrored ? -count : count)};
}

void SetTiles(const FlowTile& tile, Area area, Picture& picture) {
  constexpr TokenRow<int> kAcross[] = {{tok::tl, 0}, {tok::l, 0}, {tok::bl, 0},
                                       {tok::tr, 2}, {tok::r, 2}, {tok::br, 2}};
  constexpr TokenRow<int> kDown[] = {{tok::tl, 0}, {tok::t, 0}, {tok::tr, 0}, {tok::bl, 2}, {tok::b, 2}, {tok::br, 2}};
  const Vec natural = GetNaturalSize(*picture.source);
  const auto width = static_cast<Unit>(std::lround(natural.x * std::clamp(tile.across, 0.0, 100.0))),
             height = static_cast<Unit>(std::lround(natural.y * std::clamp(tile.down, 0.0, 100.0)));
  // This must come before FindTiles, which divides by the size of a tile and would get a vast
  // count from a tiny one.
  if (width < kLeastTile || height < kLeastTile) {  // nothing that could be seen
    picture.source = nullptr;
    return;
  }
  const bool flips_across = tile.flip == tok::x || tile.flip == tok::xy,
             flips_down = tile.flip == tok::y || tile.flip == tok::xy;
  // An alignment that a table leaves out is in the middle of that direction: t is centred across
  // but at the top going down.
  const Row across = FindTiles(area.width, width, flips_across, ToUnits(tile.left), Map(kAcross, tile.alignment, 1)),
            down = FindTiles(area.height, height, flips_down, ToUnits(tile.top), Map(kDown, tile.alignment, 1));
  // The area is that of the first tile, not of the whole fill; the counts say how far it is
  // repeated.
  picture.area = {area.x + across.begin, area.y + down.begin, width, height};
  picture.tiles_across = across.count;
  picture.tiles_down = down.count;
}

}  // namespace

std::shared_ptr<const Layout::ImageSource> MakeImageSource(const opc::Part& file) {
  return std::make_shared<const Layout::ImageSource>(
      Layout::ImageSource{.key = file.Name().ToStdString(), .open = file.GetReader(), .is_as_stored = true});
}

// A replacement goes before the embedded file. Without a part, an id or a related part the result
// is null, which callers must check.
std::shared_ptr<const Layout::ImageSource> FindPicture(const FlowBlipFillProperties& fill) {
  if (fill.replacement) return fill.replacement;
  const opc::Part* part = fill.part && !fill.embed.empty() ? fill.part->Related(fill.embed) : nullptr;
  return part ? MakeImageSource(*part) : nullptr;
}

Picture MakePicture(const FlowBlipFillProperties& fill, const ColorContext& colors, Area area) {
  const auto source = FindPicture(fill);
  if (!source) return {};
  Picture picture{.source = RecolorPicture(source, fill.effects, colors), .crop = fill.source, .opacity = fill.opacity};
  if (fill.tile) {
    SetTiles(*fill.tile, area, picture);
    // Tiles show the whole picture, so the crop that was set above is dropped.
    picture.crop = {};
    return picture;
  }
  const auto& free = fill.target;
  // The limit is applied while the value is still a double, because converting one that doesn't
  // fit in a Unit is undefined.
  const auto part_of = [](double share, Unit length) {
    return static_cast<Unit>(std::clamp<double>(share * length, -Layout::kMostUnits, Layout::kMostUnits));
  };
  const Unit left = part_of(free[Direction::left], area.width), top = part_of(free[Direction::up], area.height);
  // The shares are margins, and negative ones reach outside: -0.1 on the left of a width of 1000
  // moves the edge by -100 and widens the picture by 100. Margins of 0.6 and 0.5 leave -100, which
  // the next check turns into nothing to draw.
  picture.area = {area.x + left, area.y + top, area.width - left - part_of(free[Direction::right], area.width),
                  area.height - top - part_of(free[Direction::down], area.height)};
  if (picture.area.width <= 0 || picture.area.height <= 0) picture.source = nullptr;
  return picture;
}

}  // namespace qox::OOXML
