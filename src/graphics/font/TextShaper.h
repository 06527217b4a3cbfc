// Turns text into positioned glyphs, with every glyph mapped back to the characters that it stands for.
#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "graphics/font/FreeTypeFace.h"
#include "graphics/font/ShapedGlyph.h"

struct hb_buffer_t;
struct hb_feature_t;
struct hb_font_t;

namespace qox {

// A face at its size, as HarfBuzz reads it. Any number of threads may use one.
class ShaperFont {
public:
  ShaperFont(FT_FaceRec_* face, std::shared_ptr<const FT::FontData> data);

  hb_font_t* get() const noexcept { return m_font.get(); }
  bool NeedsFace() const noexcept { return m_needs_face; }  // shape with it only while the face is locked

private:
  std::shared_ptr<const FT::FontData> m_data;
  std::shared_ptr<hb_font_t> m_font;
  bool m_needs_face;
};

// Features to switch on, and in the upper half features to switch off: a bit for each of liga, rlig, dlig, smcp, sups,
// subs, falt, hist, init, hlig, ccmp, locl, mark, mkmk, rclt, curs, kern, calt, clig, half, mset, abvm.
using FeatureKey = uint64_t;
constexpr FeatureKey kDefaultFeatures = 0x33C07;
constexpr FeatureKey kPositioningOnly = 0x13000 | FeatureKey{0x20C07} << 32;

struct ShapeSettings {
  double scale_x = 1, scale_y = 1;  // from 1/64 pixel to the units of the caller
  int32_t origin_x = 0, origin_y = 0;
  int32_t spacing = 0;  // between letters, in the units of the caller
  FeatureKey features = kDefaultFeatures;
  bool right_to_left = false;
  StringRef before = {}, behind = {};  // the text around, which letters may be joined with
};

struct ShapedRun {  // valid until the next run
  StringRef text;   // what was shaped: text for symbol fonts is converted first
  std::span<const ShapedGlyph> glyphs;
  uint32_t script = 0;   // a tag of ISO 15924; 0 when nothing tells it
  char direction = 'L';  // 'L': shaped from right to left, 'R': from left to right, 'N': there is no script
};

// How much of the text can be shaped at once: scripts whose letters change with their neighbours have rules of their
// own.
uint32_t FindScriptEnd(StringRef utf8);

// For one thread at a time.
class TextShaper {
public:
  TextShaper();
  ~TextShaper();

  ShapedRun Shape(StringRef utf8, const FT::FreeTypeFace& face, const ShapeSettings& settings = {});

private:
  struct CharacterMap;
  struct Cluster {
    uint32_t start;
    uint32_t length;  // 0: the glyph belongs to the cluster before
  };

  const std::vector<hb_feature_t>& GetFeatures(FeatureKey key);
  void FindClusters(uint32_t text_length, bool right_to_left);
  void PlaceGlyphs(StringRef text, const ShapeSettings& settings, const CharacterMap& characters);

  std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> m_buffer;
  std::map<FeatureKey, std::vector<hb_feature_t>> m_features;
  std::vector<Cluster> m_clusters;  // by glyph
  std::vector<ShapedGlyph> m_glyphs;
  std::string m_symbol_text;
};

}  // namespace qox
