/*
 * Turns a preset pattern into a small picture that serves as a tile, or into one colour.
 * BuildPatternImage finds the preset, works out the size from its rows and resolves both colours,
 * but leaves the pixels to a function stored in the image source, which calls Paint. Paint writes
 * RGB samples into memory and packs them as PNG. GetBlendedColor uses the same table and mixes the
 * two colours by the preset's share. For a pattern that isn't in the table, the first returns an
 * empty tile and the second an even mix.
 */
#include "ooxml/drawing/paint/PatternPicture.h"

#include <algorithm>

#include "graphics/pixel/Color32.h"
#include "io/images/ImageCodecs.h"
#include "io/schema/office/Tokens.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;

struct Preset {
  XML::Token name;
  double share;    // of the foreground, as it looks from afar
  StringRef rows;  // from the top, with a slash between them
};
// Rows of one pattern must be equally long, with no slash at the end, since the size is worked out
// from the count of slashes. `share` isn't counted from the rows: ltVert has one pixel of five in
// ink and a share of 0.25. Whoever changes a pattern must look at both.
constexpr Preset kPresets[] = {
    {tok::pct5, 0.05, "......../......../*......./......../......../......../....*.../........"},
    {tok::pct10, 0.1, ".*..../....../....*./......"},
    {tok::pct20, 0.2, "*.../..../..*./...."},
    {tok::pct25, 0.25, "*.../..*."},
    {tok::pct30, 0.3, "..*./.*.*/*.../.*.*"},
    {tok::pct40, 0.4, ".*.*.*.*/*.*.*.*./...*.*.*/*.*.*.*./.*.*.*.*/*.*.*.*./.*.*...*/*.*.*.*."},
    {tok::pct50, 0.5, ".*/*."},
    {tok::pct60, 0.6, ".*.*/*.**/.*.*/***."},
    {tok::pct70, 0.7, ".***/**.*"},
    {tok::pct75, 0.75, ".***/****/**.*/****"},
    {tok::pct80, 0.8, "*.****/******/****.*/******"},
    {tok::pct90, 0.9, "********/********/.*******/********/********/********/****.***/********"},
    {tok::ltDnDiag, 0.25, "..*./...*/*.../.*.."},
    {tok::ltUpDiag, 0.25, "..*./.*../*.../...*"},
    {tok::dkDnDiag, 0.5, "..**/*..*/**../.**."},
    {tok::dkUpDiag, 0.5, "**../*..*/..**/.**."},
    {tok::wdDnDiag, 0.33, "**.....*/***...../.***..../..***.../...***../....***./.....***/*.....**"},
    {tok::wdUpDiag, 0.33, "*.....**/.....***/....***./...***../..***.../.***..../***...../**.....*"},
    {tok::ltVert, 0.25, "....*"},
    {tok::ltHorz, 0.25, "././././*"},
    {tok::narVert, 0.5, ".*/.*"},
    {tok::narHorz, 0.5, "**/.."},
    {tok::dkVert, 0.75, ".***.."},
    {tok::dkHorz, 0.75, "./././*/*/*"},
    {tok::dashDnDiag, 0.15, "...*/..../..../..../..../*.../.*../..*."},
    {tok::dashUpDiag, 0.15, "..../.*../*.../...*/..*./..../..../...."},
    {tok::dashHorz, 0.2, "**....**/......../......../......../..****../......../......../........"},
    {tok::dashVert, 0.2, "....*.../*......./*......./*......./*......./....*.../....*.../....*..."},
    {tok::smConfetti, 0.2, ".*....../....*.../.......*/..*...../......*./...*..../*......./.....*.."},
    {tok::lgConfetti, 0.2, "...**.../*......*/*...**.*/.**.**../.**...../.....**./**...**./**.**..."},
    {tok::zigZag, 0.25, "**....../..*....*/...*..*./....**.."},
    {tok::wave, 0.2, ".....**./......../**....../..*.*..*"},
    {tok::diagBrick, 0.15, ".*..*.../*....*../......**/......*./.....*../....*.../...*..../..**...."},
    {tok::horzBrick, 0.25, ".......*/.......*/.......*/********/...*..../...*..../...*..../********"},
    {tok::weave, 0.3, "...*...*/..*.*.../.*...*../*.*...*./...*...*/*.*.*.../.*...*../*...*.*."},
    {tok::plaid, 0.5, ".*.*.*.*/..****../..****../..****../..****../*.*.*.*./.*.*.*.*/*.*.*.*."},
    {tok::divot, 0.1, ".......*/......*./.......*/......../..*...../...*..../..*...../........"},
    {tok::dotGrid, 0.1, "......../......*./......../......*./......../......*./......../*.*.*.*."},
    {tok::dotDmnd, 0.1, "..*...../......../*...*.../......../......*./......../*...*.../........"},
    {tok::shingle, 0.1, "...**.../.....**./.......*/*......./*......./*......*/.*....*./..*..*.."},
    {tok::trellis, 0.7, ".**./****/*..*/****"},
    {tok::sphere, 0.6, "..**...*/****...*/****...*/***.***./...*..**/...*****/...*****/***.***."},
    {tok::smGrid, 0.2, "...*/...*/...*/****"},
    {tok::lgGrid, 0.1, ".....*../.....*../.....*../.....*../.....*../********/.....*../.....*.."},
    {tok::smCheck, 0.5, "..**/..**/**../**.."},
    {tok::lgCheck, 0.5, "....****/....****/....****/....****/****..../****..../****..../****...."},
    {tok::openDmnd, 0.5, ".....*.*/*...*.../.*.*..../..*...../.*.*..../*...*.../.....*.*/......*."},
    {tok::solidDmnd, 0.5, ".*******/..*****./...***../....*.../......../....*.../...***../..*****."},
    {tok::vert, 0.5, ".......*"},
    {tok::horz, 0.5, "./././././././*"},
};

const Preset* FindPreset(XML::Token name) {
  const Preset* preset = std::ranges::find(kPresets, name, &Preset::name);
  return preset == std::end(kPresets) ? nullptr : preset;
}

std::unique_ptr<Filters::Filter> Paint(StringRef rows, uint32_t width, uint32_t height, uint32_t ink, uint32_t paper) {
  Filters::MemoryFilter samples(size_t{width} * height * 3, false);
  {
    Filters::FilterWriter writer(samples);
    // Slashes write nothing. The shifts 16, 8 and 0 take red, green and blue out of ARGB, so alpha
    // doesn't reach the picture.
    for (const char pixel : rows)
      for (int shift = 16; pixel != '/' && shift >= 0; shift -= 8)
        writer.WriteUChar(static_cast<unsigned char>((pixel == '*' ? ink : paper) >> shift));
    writer.Flush();
  }
  // The block above ends first, so that the writer is flushed and gone before the same memory is
  // switched from writing to reading.
  samples.SetAsInputFilter();
  Filters::FilterReader reader(samples);
  auto file = std::make_unique<Filters::MemoryFilter>(256, false);
  {
    Filters::FilterWriter writer(*file);
    // Height stands before width in this call, unlike in Paint's own parameters; the bytes of a
    // row follow, three for a pixel without padding.
    Filters::PNG::PNGCompress(writer, reader, height, width, size_t{width} * 3, Filters::PNG::e_rgb);
    writer.Flush();
  }
  file->SetAsInputFilter();
  return file;
}

}  // namespace

PatternTile BuildPatternImage(const FlowPatternFillProperties& pattern, const ColorContext& colors) {
  const Preset* preset = FindPreset(pattern.preset);
  if (!preset) return {};
  const StringRef rows = preset->rows;
  // For pct25, "*.../..*." has 9 characters and one slash: height 2 and width (9 + 1) / 2 - 1 = 4.
  // The added 1 stands for the slash that the last row lacks.
  const auto height = static_cast<uint32_t>(std::ranges::count(rows, '/')) + 1;
  const auto width = (static_cast<uint32_t>(rows.size()) + 1) / height - 1;
  // Resolved now rather than in Paint: the lambda below copies the two values and can outlive
  // `colors`, which holds references. The copied `rows` points at a literal of kPresets, which
  // lasts as long as the program.
  const uint32_t ink = Resolve(pattern.foreground, colors), paper = Resolve(pattern.background, colors);
  // Names what the pixels depend on, so that equal patterns get equal keys and another theme
  // colour gives another key.
  const std::string key = "/__pattern/" + std::to_string(static_cast<uint32_t>(pattern.preset)) + "/foreground_color/" +
                          std::to_string(ink) + "/background_color/" + std::to_string(paper);
  auto source = std::make_shared<const Layout::ImageSource>(
      Layout::ImageSource{key, [=] { return Paint(rows, width, height, ink, paper); }});
  // A pixel at 96 to the inch is 0.75 points; the factor 1.05 makes it 0.7875, so a tile 8 pixels
  // wide measures 6.3 points.
  constexpr double kPixel = 1.05 * 72 / 96;  // in points
  return {std::move(source), {Layout::ToUnits({width * kPixel}), Layout::ToUnits({height * kPixel})}};
}

uint32_t GetBlendedColor(const FlowPatternFillProperties& pattern, const ColorContext& colors) {
  // With pct25, black on white blends to a grey of about 191, a quarter of the way from background
  // to foreground.
  const Preset* preset = FindPreset(pattern.preset);
  return Common::LerpRGBA(Resolve(pattern.background, colors), Resolve(pattern.foreground, colors),
                          preset ? preset->share : 0.5);
}

}  // namespace qox::OOXML
