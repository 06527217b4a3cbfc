/*
 * Turns the group of a picture into a part of the package with its size, crops and rule. Read
 * gathers words and bytes, GetSize settles the uncropped size in twips, and ReadRtfPicture derives
 * points and crops from it before MakeFile takes the bytes over and finds out their format. That
 * order matters, since GetSize may have to look into the bytes, and a metafile is given the size
 * found there.
 */
#include "legacy/rtf/objects/RtfPictures.h"

#include <cmath>

#include "base/core/Ascii.h"
#include "graphics/image/ImageFile.h"
#include "io/images/MetafileKind.h"
#include "io/streams/ExtBufInputFilter.h"
#include "legacy/drawing/Blip.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/rtf/read/RtfText.h"

namespace qox::Legacy {

namespace {

// An inch is 1440 twips, 96 pixels or 2540 hundredths of a millimetre.
constexpr double kTwipsOfPoint = 20, kTwipsOfPixel = 15, kTwipsOfHundredth = 1440 / 2540.;  // of a millimetre
constexpr int32_t kUnitsOfTwip = 635;                                                       // 1/12700 points

struct PictureWords {
  // Of both directions, first across
  std::array<int32_t, 2> size{}, goal{}, scale{100, 100};
  std::array<int32_t, 4> crops{};  // top, bottom, left, right, in twips
  bool is_metafile = false;
  TextRule rule;
  std::vector<unsigned char> data;
};

// Digits may be divided by line breaks anywhere.
class HexBytes {
public:
  explicit HexBytes(std::vector<unsigned char>& bytes) : m_bytes(bytes) {}

  // m_high outlives the call, so the digits of a byte may come in two tokens: 4, then D, make
  // 0x4D. A last digit without a partner is dropped.
  void Add(StringRef text) {
    m_bytes.reserve(m_bytes.size() + text.size() / 2);
    for (const char c : text) {
      const int digit = HexDigit(c);
      if (digit < 0) continue;
      if (m_high >= 0) m_bytes.push_back(static_cast<unsigned char>(m_high << 4 | digit));
      m_high = m_high >= 0 ? -1 : digit;
    }
  }

private:
  std::vector<unsigned char>& m_bytes;
  int m_high = -1;
};

void ReadWord(PictureWords& picture, const RtfToken& token) {
  const auto take = [&token](StringRef word, int32_t& into) {
    if (token.text == word) into = token.number;
  };
  take("picw", picture.size[0]);
  take("pich", picture.size[1]);
  take("picwgoal", picture.goal[0]);
  take("pichgoal", picture.goal[1]);
  take("picscalex", picture.scale[0]);
  take("picscaley", picture.scale[1]);
  take("piccropt", picture.crops[0]);
  take("piccropb", picture.crops[1]);
  take("piccropl", picture.crops[2]);
  take("piccropr", picture.crops[3]);
  if (token.text == "wmetafile" || token.text == "emfblip") picture.is_metafile = true;
}

PictureWords Read(RtfReader& reader) {
  PictureWords picture;
  HexBytes hex(picture.data);
  std::string property;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->kind == RtfToken::word) ReadWord(picture, *token);
    if (token->Is("sn")) {
      property = ReadRtfText(reader, e_page_western);
    } else if (token->Is("sv")) {
      picture.rule.Set(property, ReadRtfText(reader, e_page_western));
    } else if (token->Is("blipuid")) {
      reader.SkipGroup();
    }
    // Deeper groups hold other text, and letters from a to f in it would pass for digits.
    if (token->kind == RtfToken::letters && group.GetDepth() == 0) hex.Add(token->text);
    // Binary data takes the place of digits read before.
    if (token->kind == RtfToken::data) picture.data.assign(token->text.begin(), token->text.end());
  }
  return picture;
}

constexpr uint32_t kPlaceableMetafile = 0x9AC6CDD7;

bool IsEmf(const ByteReader& head) {
  constexpr uint32_t kMark = 0x464D4520;
  return head.Peek<uint32_t>(0) == 1 && head.Peek<uint32_t>(40) == kMark;
}

// What the file is, whatever the words say: many are wrong.
Blip MakeFile(ByteSpan file, const std::array<double, 2>& twips) {
  const Bytes data = file.bytes;
  Blip blip{{}, std::move(file)};
  constexpr std::pair<Img::ImageFile::Type, StringRef> kEndings[] = {{Img::ImageFile::e_jpeg, "jpeg"},
                                                                     {Img::ImageFile::e_png, "png"},
                                                                     {Img::ImageFile::e_gif, "gif"},
                                                                     {Img::ImageFile::e_tiff, "tiff"},
                                                                     {Img::ImageFile::e_bmp, "bmp"}};
  const Img::ImageFile::Type type = Img::ImageFile::DetectFormat(data.data(), data.size());
  for (const auto& [known, ending] : kEndings)
    if (type == known) blip.ending = ending;
  const ByteReader head(data);
  // Only what is none of these formats is tried as a metafile or a bare bitmap.
  if (!blip.ending.empty()) return blip;
  if (IsEmf(head)) {
    blip.ending = "emf";
  } else if (PDF::EMF::IsWMFData(data)) {
    blip.ending = "wmf";
    // The clamp keeps the product within 32 bits: 1440 twips give 914400, the limit gives
    // 63500000. MakePlaceableMetafile gets both sides in blip.
    blip.width = static_cast<int32_t>(std::clamp(twips[0], 0., 100000.)) * kUnitsOfTwip;
    blip.height = static_cast<int32_t>(std::clamp(twips[1], 0., 100000.)) * kUnitsOfTwip;
    blip.file = MakePlaceableMetafile(blip);
  } else if (const auto description = head.Peek<uint32_t>(0);
             description == 12 || (description >= 40 && description <= 124)) {
    // The data starts with the size of a bitmap header, 12 or 40 to 124, so it has no file header
    // yet.
    blip.ending = "bmp";
    blip.file = MakeBitmapFile(data);
  }
  return blip;
}

// What the file says of its own size, in twips
std::array<double, 2> AskFile(const std::vector<unsigned char>& data) {
  const ByteReader head(data);
  const auto measure = [&head]<class Number>(Number, size_t begin, size_t end, double unit) {
    return (static_cast<double>(head.Peek<Number>(end)) - head.Peek<Number>(begin)) * unit;
  };
  if (IsEmf(head))
    return {measure(int32_t{}, 24, 32, kTwipsOfHundredth), measure(int32_t{}, 28, 36, kTwipsOfHundredth)};
  if (head.Peek<uint32_t>(0) == kPlaceableMetafile) {
    // Byte 14 has the units of an inch: 96 make 15 twips each. At least 1 avoids a division by
    // zero.
    const double unit = 1440. / std::max<uint16_t>(head.Peek<uint16_t>(14), 1);
    return {measure(int16_t{}, 6, 10, unit), measure(int16_t{}, 8, 12, unit)};
  }
  int width = 0, height = 0;
  double rotation = 0;
  if (Img::ImageFile::DetectFormat(data.data(), data.size()) != Img::ImageFile::e_jp2)  // nobody shows those
    Img::ImageFile::GetWidthAndHeight(std::make_unique<Filters::ExtBufInputFilter>(data.data(), data.size()), width,
                                      height, rotation);
  return {width * kTwipsOfPixel, height * kTwipsOfPixel};
}

// The size that is wanted, else that of the picture. What the file knows of itself is asked last.
std::array<double, 2> GetSize(const PictureWords& picture) {
  const auto is_missing = [&](size_t i) { return picture.goal[i] <= 0 && picture.size[i] <= 0; };
  std::array<double, 2> twips{};
  // One missing direction is enough to ask the file, but the loop overwrites the direction that
  // the words do give. A goal goes before a size. A metafile's size of 2540 is 1440 twips.
  if (is_missing(0) || is_missing(1)) twips = AskFile(picture.data);
  for (size_t i = 0; i < twips.size(); ++i)
    if (!is_missing(i))
      twips[i] = picture.goal[i] > 0 ? picture.goal[i]
                                     : picture.size[i] * (picture.is_metafile ? kTwipsOfHundredth : kTwipsOfPixel);
  return twips;
}

}  // namespace

RtfPicture ReadRtfPicture(RtfReader& reader, opc::Package& package) {
  PictureWords words = Read(reader);
  RtfPicture picture;
  if (words.data.empty()) return picture;
  const std::array<double, 2> twips = GetSize(words);
  // Crops come off before scaling: 2880 twips less 720 on both sides are 1440, at 50 percent 720,
  // so 36 points.
  const double across = twips[0] - words.crops[2] - words.crops[3], down = twips[1] - words.crops[0] - words.crops[1];
  picture.width = across * words.scale[0] / 100 / kTwipsOfPoint;
  picture.height = down * words.scale[1] / 100 / kTwipsOfPoint;
  picture.rule = words.rule;
  // The rule is set by now, so a picture without extent still passes it on.
  if (picture.width <= 0 || picture.height <= 0) return picture;
  // Shares of the uncropped side in 65536ths: 720 of 2880 is 16384. The index i < 2 picks the
  // height for top and bottom, the width for left and right.
  for (size_t i = 0; i < picture.crops.size(); ++i)
    picture.crops[i] = static_cast<int32_t>(std::clamp(words.crops[i] / twips[i < 2] * 65536, -1e8, 1e8));
  Blip blip = MakeFile(ByteSpan(std::move(words.data)), twips);
  // Without an ending the format is unknown, and file stays null.
  if (!blip.ending.empty()) picture.file = &AddPicture(package, std::move(blip.file), blip.ending);
  return picture;
}

}  // namespace qox::Legacy
