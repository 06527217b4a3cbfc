/*
 * Translates between the codes of symbol fonts, their private use pages and real Unicode
 * characters. An EncodingTable maps 256 codes to characters, filled from a list here or from a
 * code page of ICU, and 0 stands for no character. A font name leads to a number, and the number
 * to a table and to a private use page. The functions at the end move whole texts onto such pages
 * and back; they replace the text in place.
 */
#include "graphics/font/SymbolFonts.h"

#include <unicode/ucnv.h>

#include <memory>

#include "base/text/Unicode.h"

namespace qox::FontSupport {
namespace {

// The characters of the codes from 0x20 on. A space behind the first one is a code without a character.
// clang-format off
constexpr char32_t kSymbol[] =
    U" !∀#∃%&∍()*+,−./0123456789:;<=>?"
    U"≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_"
    U"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}~ "
    U"                                "
    U"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵"
    U"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓"
    U"◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪\uF8FF〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭ ";
constexpr char32_t kDingbats[] =
    U" ✁✂✃✄☎✆✇✈✉☛☞✌✍✎✏✐✑✒✓✔✕✖✗✘✙✚✛✜✝✞✟"
    U"✠✡✢✣✤✥✦✧★✩✪✫✬✭✮✯✰✱✲✳✴✵✶✷✸✹✺✻✼✽✾✿"
    U"❀❁❂❃❄❅❆❇❈❉❊❋●❍■❏❐❑❒▲▼◆❖◗❘❙❚❛❜❝❞ "
    U"                                "
    U" ❡❢❣❤❥❦❧♣♦♥♠①②③④⑤⑥⑦⑧⑨⑩❶❷❸❹❺❻❼❽❾❿"
    U"➀➁➂➃➄➅➆➇➈➉➊➋➌➍➎➏➐➑➒➓➔→↔↕➘➙➚➛➜➝➞➟"
    U"➠➡➢➣➤➥➦➧➨➩➪➫➬➭➮➯ ➱➲➳➴➵➶➷➸➹➺➻➼➽➾ ";
constexpr char32_t kWebdings[] =
    U" 🕷🕸🕲🕶🏆🎖🖇🗨🗩🗰🗱🌶🎗🙾🙼🗕🗖🗗⏴⏵⏶⏷⏪⏩⏮⏭⏸⏹⏺🗚🗳"
    U"🛠🏗🏘🏙🏚🏜🏭🏛🏠🏖🏝🛣🔍🏔👁👂🏞🏕🛤🏟🛳🕬🕫🕨🔈🎔🎕🗬🙽🗭🗪🗫"
    U"⮔✔🚲⬜🛡📦🛱⬛🚑🛈🛩🛰🟈🕴⬤🛥🚔🗘🗙❓🛲🚇🚍⛳⦸⊖🚭🗮⏐🗯🗲 "
    U"🚹🚺🛉🛊🚼👽🏋⛷🏂🏌🏊🏄🏍🏎🚘🗠🛢💰🏷💳👪🗡🗢🗣✯🖄🖅🖃🖆🖹🖺🖻"
    U"🕵🕰🖽🖾📋🗒🗓🕮📚🗞🗟🗃🗂🖼🎭🎜🎘🎙🎧💿🎞📷🎟🎬📽📹📾📻🎚🎛📺💻"
    U"🖥🖦🖧🕹🎮🕻🕼📟🖁🖀🖨🖩🖿🖪🗜🔒🔓🗝📥📤🕳🌣🌤🌥🌦☁🌨🌧🌩🌪🌬🌫"
    U"🌜🌡🛋🛏🍽🍸🛎🛍Ⓟ♿🛆🖈🎓🗤🗥🗦🗧🛪🐿🐦🐟🐕🐈🙬🙮🙭🙯🗺🌍🌏🌎🕊";
constexpr char32_t kWingdings[] =
    U" 🖉✂✁👓🕭🕮🕯☎✆🖂🖃📪📫📬📭🗀🗁🗎🗏🗐🗄⌛🖮🖰🖲🖳🖴🖫🖬✇✍"
    U"🖎✌🖏👍👎☜☞☝☟🖐☺😐☹💣🕱🏳🏱✈☼🌢❄🕆✞🕈✠✡☪☯🕉☸♈♉"
    U"♊♋♌♍♎♏♐♑♒♓🙰🙵⚫🔾◼🞏🞐❑❒🞟⧫◆❖⬩⌧⮹⌘🏵🏶🙶🙷▯"
    U"🄋➀➁➂➃➄➅➆➇➈➉🄌➊➋➌➍➎➏➐➑➒➓🙢🙠🙡🙣🙞🙜🙝🙟∙•"
    U"⬝⭘🞆🞈🞊🞋🔿▪🞎🟁🟅★🟋🟏🟓🟑⯐⌖⯎⯏⯑✪✰🕐🕑🕒🕓🕔🕕🕖🕗🕘"
    U"🕙🕚🕛⮰⮱⮲⮳⮴⮵⮶⮷🙪🙫🙕🙔🙗🙖🙐🙑🙒🙓⌫⌦⮘⮚⮙⮛⮈⮊⮉⮋🡨"
    U"🡪🡩🡫🡬🡭🡯🡮🡸🡺🡹🡻🡼🡽🡿🡾⇦⇨⇧⇩⬄⇳⬁⬀⬃⬂🢬🢭🗶✓🗷🗹⊞";
constexpr char32_t kWingdings2[] =
    U" 🖊🖋🖌🖍✄✀🕾🕽🗅🗆🗇🗈🗉🗊🗋🗌🗍📋🗑🗔🖵🖶🖷🖸🖭🖯🖱🖒🖓🖘🖙"
    U"🖚☛👈👉🖜🖝🖞🖟🖠🖡👆👇🖢🖣🖑🗴🗸🗵☑⮽☒⮾⮿🛇⦸🙱🙴🙲🙳‽🙹🙺"
    U"🙻🙦🙤🙥🙧🙚🙘🙙🙛⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿ "
    U"☉🌕☽☾⸿✝🕇🕜🕝🕞🕟🕠🕡🕢🕣🕤🕥🕦🕧🙨🙩⋅🞄⦁●○🞅🞇🞉⊙⦿🞌"
    U"🞍◾■□🞑🞒🞓🞔▣🞕🞖🞗🞘⬩⬥◇🞚◈🞛🞜🞝🞞⬪⬧◊🞠◖◗⯊⯋⯀⯁"
    U"⬟⯂⬣⬢⯃⯄🞡🞢🞣🞤🞥🞦🞧🞨🞩🞪🞫🞬🞭🞮🞯🞰🞱🞲🞳🞴🞵🞶🞷🞸🞹🞺"
    U"🞻🞼🞽🞾🞿🟀🟂🟄🟆🟉🟊✶🟌🟎🟐🟒✹🟃🟇✯🟍🟔⯌⯍※⁂      ";
constexpr char32_t kWingdings3[] =
    U" ⭠⭢⭡⭣⭦⭧⭩⭨⭰⭲⭱⭳⭶⭸⭻⭽⭤⭥⭪⭬⭫⭭⭍⮠⮡⮢⮣⮤⮥⮦⮧"
    U"⮐⮑⮒⮓⮀⮃⭾⭿⮄⮆⮅⮇⮏⮍⮎⮌⭮⭯⎋⌤⌃⌥␣⍽⇪⮸🢠🢡🢢🢣🢤🢥"
    U"🢦⇨🢨🢩🢪🢫🡐🡒🡑🡓🡔🡕🡗🡖🡘🡙▲▼△▽◀▶◁▷◣◢◤◥🞀🞂🞁 "
    U"🞃⯅⯆⯇⯈⮜⮞⮝⮟🠐🠒🠑🠓🠔🠖🠕🠗🠘🠚🠙🠛🠜🠞🠝🠟🠀🠂🠁🠃🠄🠆🠅"
    U"🠇🠈🠊🠉🠋🠠🠢🠤🠦🠨🠪🠬🢜🢝🢞🢟🠮🠰🠲🠴🠶🠸🠺🠹🠻🢘🢚🢙🢛🠼🠾🠽"
    U"🠿🡀🡂🡁🡃🡄🡆🡅🡇⮨⮩⮪⮫⮬⮭⮮⮯🡠🡢🡡🡣🡤🡥🡧🡦🡰🡲🡱🡳🡴🡵🡷"
    U"🡶🢀🢂🢁🢃🢄🢅🢇🢆🢐🢒🢑🢓🢔🢖🢕🢗               ";
constexpr char32_t kAdobeStandard[] =
    U" !\"#$%&’()*+,-./0123456789:;<=>?"
    U"@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_"
    U"‘abcdefghijklmnopqrstuvwxyz{|}~ "
    U"                                "
    U" ¡¢£⁄¥ƒ§¤'“«‹›ﬁﬂ –†‡· ¶•‚„”»…‰ ¿"
    U" `´ˆ˜¯˘˙¨ ˚¸ ˝˛ˇ—               "
    U" Æ ª    ŁØŒº     æ   ı  łøœß    ";
// clang-format on

struct SymbolFont {
  StringRef name;
  uint32_t number;
};
// Fonts with e_enc_no_table are known as symbol fonts, though no list tells their characters.
constexpr SymbolFont kSymbolFonts[] = {
    {"Bookshelf Symbol 3", e_enc_no_table},
    {"Bookshelf Symbol 7", e_enc_no_table},
    {"Keystrokes MT", e_enc_no_table},
    {"Marlett", e_enc_no_table},
    {"Monotype Sorts", e_enc_dingbats},
    {"Monotype Sorts 2", e_enc_no_table},
    {"MS Reference 1", e_enc_no_table},
    {"MS Reference 2", e_enc_no_table},
    {"MS Reference Specialty", e_enc_no_table},
    {"MT Extra", e_enc_no_table},
    {"Parties MT", e_enc_no_table},
    {"Symbol", e_enc_symbol},
    {"Webdings", e_enc_webdings},
    {"Wingdings", e_enc_wingdings},
    {"Wingdings 2", e_enc_wingdings2},
    {"Wingdings 3", e_enc_wingdings3},
};

const char32_t* ListedCharacters(uint32_t number) {
  switch (number) {
    case e_enc_symbol:
      return kSymbol;
    case e_enc_dingbats:
      return kDingbats;
    case e_enc_webdings:
      return kWebdings;
    case e_enc_wingdings:
      return kWingdings;
    case e_enc_wingdings2:
      return kWingdings2;
    case e_enc_wingdings3:
      return kWingdings3;
    case e_enc_adobe_standard:
      return kAdobeStandard;
    default:
      return nullptr;
  }
}

std::string CodePageName(uint32_t number) {
  if (number == e_enc_ibm850) return "ibm-850";
  if (number == e_enc_cp874) return "windows-874";
  if (number == e_enc_macintosh) return "macintosh";
  // The numbers of these code pages must follow each other as their names do: two above
  // e_enc_cp1250 is "windows-1252".
  return "windows-" + std::to_string(1250 + number - e_enc_cp1250);
}

void ReadCodePage(const std::string& name, std::array<uint32_t, 256>& unicode) {
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<UConverter, void (*)(UConverter*)> converter(ucnv_open(name.c_str(), &error), ucnv_close);
  QOX_REQUIRE(U_SUCCESS(error), "There is no code page %s", name.c_str());
  // Code 0 is left out, as 0 means no character.
  for (uint32_t code = 1; code < 256; ++code) {
    const char byte = static_cast<char>(code);
    UChar unit = 0;
    // ICU functions do nothing when they are given an earlier error, so one bad byte would spoil
    // all later ones.
    error = U_ZERO_ERROR;
    // There is room for one unit only. A result that fills it brings just a warning about the
    // missing terminator, which counts as success; a longer one is an error and leaves the code
    // without a character.
    ucnv_toUChars(converter.get(), &unit, 1, &byte, 1, &error);
    if (U_SUCCESS(error) && unit != 0xFFFD) unicode[code] = unit;
  }
}

// The space, 0x20, is left out, so it stays a plain space when a text moves to a symbol page.
bool IsSymbolCode(uint32_t c) { return (c >= 0x21 && c <= 0xFF) || IsPrivateUse(c); }

}  // namespace

EncodingTable::EncodingTable(uint32_t number) {
  if (const char32_t* listed = ListedCharacters(number)) {
    // The lists need 224 characters each, for the codes 0x20 to 0xFF. Their spaces hold the place
    // of codes without a character; taking one out would shift all codes behind it.
    for (uint32_t code = 0x20; code < 256; ++code)
      if (listed[code - 0x20] != U' ') m_unicode[code] = listed[code - 0x20];
    // In the fonts Wingdings and Wingdings 2 even the space is no character.
    if (number != e_enc_wingdings && number != e_enc_wingdings2) m_unicode[0x20] = 0x20;
  } else if (number >= e_enc_ibm850 && number < e_enc_end) {
    ReadCodePage(CodePageName(number), m_unicode);
  }
}

// A byte without a character makes the whole result empty, except at the very end, where it is
// dropped: of three bytes, a bad second one gives nothing, a bad third one the first two.
std::string EncodingTable::DecodeBytes(StringRef bytes) const {
  std::u32string text;
  text.reserve(bytes.size());
  for (const char& byte : bytes) {
    // Without the cast, bytes from 0x80 on could be negative and turn into huge indexes.
    const uint32_t c = (*this)[static_cast<unsigned char>(byte)];
    if (c != 0)
      text += static_cast<char32_t>(c);
    else if (&byte + 1 != bytes.end())
      return {};
  }
  return Uni::FromUTF32(reinterpret_cast<const uint32_t*>(text.data()), text.size(), false);
}

// The whole name must match, whatever its case, so "Wingdings 2" isn't taken for "Wingdings". The
// result 0 means no symbol font.
uint32_t GetSymbolFontNumber(StringRef font_name) {
  for (const SymbolFont& font : kSymbolFonts)
    if (font.name.size() == font_name.size() && font.name.EqualsIgnoreCase(font_name)) return font.number;
  return 0;
}

uint32_t GetSymbolPageOfFont(StringRef font_name) {
  const uint32_t number = GetSymbolFontNumber(font_name);
  // The number goes into the high byte and leaves the low one for the code: a number of 3 would
  // give the page 0xE300.
  return number ? (number | 0xE0) << 8 : 0;
}

const EncodingTable* GetSymbolTable(uint32_t number) {
  // The first call builds all six tables, whichever is asked for. They are static, so callers may
  // keep the pointers.
  static const EncodingTable wingdings3(e_enc_wingdings3), webdings(e_enc_webdings), symbol(e_enc_symbol),
      wingdings(e_enc_wingdings), wingdings2(e_enc_wingdings2), dingbats(e_enc_dingbats);
  switch (number) {
    case e_enc_wingdings3:
      return &wingdings3;
    case e_enc_webdings:
      return &webdings;
    case e_enc_dingbats:
      return &dingbats;
    case e_enc_symbol:
      return &symbol;
    case e_enc_wingdings:
      return &wingdings;
    case e_enc_wingdings2:
      return &wingdings2;
    default:
      return nullptr;
  }
}

// Characters outside these pages, or on a page without a table, come back unchanged. On a page
// with a table, a code without a character becomes a space.
uint32_t FromSymbolPage(uint32_t c) {
  const EncodingTable* table = c > 0xE000 && c < kSymbolPage ? GetSymbolTable(TableOfSymbolPage(c)) : nullptr;
  if (!table) return c;
  const uint32_t character = (*table)[c];
  return character ? character : ' ';
}

void ToSymbolPrivateUse(std::string& text) {
  // Only the low byte is kept, so text that is already on this page stays the same when it is
  // mapped again.
  MapCodePoints(text, [](uint32_t c) { return IsSymbolCode(c) ? kSymbolPage + (c & 0xFF) : c; });
}

void ToSymbolPage(std::string& text, uint32_t page, const EncodingTable* table) {
  MapCodePoints(text, [=](uint32_t c) {
    if (!IsSymbolCode(c)) return c;
    // With a table, codes that have no character there all become 0xF8FF. Without one, each code
    // moves to the page unchecked.
    return table && (*table)[c] == 0 ? 0xF8FF : page + (c & 0xFF);
  });
}

void FromSymbolPrivateUse(std::string& text) {
  // The page is lost here: 0xE341 and 0xF041 both become 0x41. The 0xF8FF from ToSymbolPage comes
  // out as 0xFF.
  MapCodePoints(text, [](uint32_t c) { return c >= 0xE000 && c <= 0xF8FF ? c & 0xFF : c; });
}

}  // namespace qox::FontSupport
