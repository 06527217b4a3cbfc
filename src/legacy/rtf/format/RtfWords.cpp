/*
 * Maps the name of an RTF control word to a constant row that says what the word does. A row names
 * a target, a field or action within it, the way a number is taken, and a value. Small constexpr
 * helpers build the rows, and the enum type of the field picks the target, so the two cannot
 * disagree. FindRtfWord indexes the table by name on its first call and hands out pointers into
 * it. Nothing here changes a format: the caller reads the row and applies it.
 */
#include "legacy/rtf/format/RtfWords.h"

#include <string_view>
#include <unordered_map>

#include "io/schema/office/Tokens.h"

namespace qox::Legacy {

namespace {

namespace tok = XML::tok;
using rtf::Cell, rtf::Document, rtf::Paragraph, rtf::Row, rtf::Section, rtf::Text;
using Action = RtfAction;

// These overloads turn the type of a field into its target at compile time; the value of the
// argument is ignored, which is why it has no name. A further field enum needs its own overload
// here before the helpers below accept it, and a type without one does not compile.
constexpr RtfTarget TargetOf(Text) { return RtfTarget::text; }
// Text and Paragraph both have members such as style, shading and fill_colour. The type keeps them
// apart: cs goes to the style of the text, s to that of the paragraph.
constexpr RtfTarget TargetOf(Paragraph) { return RtfTarget::paragraph; }
// Section words often mirror document words with an s in front: sftnnar sets footnote_format here,
// ftnnar sets the member of the same name in Document.
constexpr RtfTarget TargetOf(Section) { return RtfTarget::section; }
// Choosing Document where Section is meant, or the reverse, still compiles when both have the
// member, so check the enum name in a new row and not only the member.
constexpr RtfTarget TargetOf(Document) { return RtfTarget::document; }
// Row fields hold what is said of the table as well, since PutRtfTable and PutRtfRow both read a
// row format. The tblind and tpos words therefore land here too.
constexpr RtfTarget TargetOf(Row) { return RtfTarget::row; }
// Cell and Row share member names such as top, bottom, width and pattern, so clbrdrt and trbrdrt
// differ in their rows only by name, target and field number.
constexpr RtfTarget TargetOf(Cell) { return RtfTarget::cell; }

// Stores a token as a plain number so that one value member serves tokens, flags and counts alike.
// AsToken in RtfTableProperties.cpp is the way back for table formats, and nothing in the number
// itself says that it was a token.
constexpr int32_t Code(XML::Token token) { return static_cast<int32_t>(token); }
// Lets Sets and Switch call Code on whatever they are given. A flag such as 1 passes through
// unchanged, and so does a token that a row has already converted, as in the rows for super and
// ul.
constexpr int32_t Code(int value) { return value; }
// Packs two tokens into one value, the first in the upper 16 bits and the second in the lower.
// Codes 5 and 9 would give 5 * 65536 + 9 = 327689. The second must lie between 0 and 65535, or its
// bits run into the first; the first must stay below 32768 to keep the result positive. The
// positional tabs use it for alignment and reference point.
constexpr int32_t Pair(XML::Token first, XML::Token second) { return Code(first) << 16 | Code(second); }

// Common base of the helpers whose rows address a format field. It works out the target from the
// field's type, so a row names its enum once. Border parts, tabs and actions have no such field
// and fill in their rows directly.
template <class Field>
constexpr RtfWord Make(const char* name, Field field, RtfWord::Kind kind, int32_t value) {
  // The explicit cast drops higher bits without a warning: a field numbered 256 would become 0 and
  // the word would change the wrong field. Each field enum therefore has to stay within 0 to 255.
  // The name is handed over as a pointer, so it should be a string literal, which lives as long as
  // the program.
  return {name, TargetOf(field), static_cast<uint8_t>(field), kind, value};
}
// For words whose name alone says the value, such as ql, qr and qc, which put three different
// tokens into one alignment field. Pairs like rtlpar and ltrpar do the same with 1 and 0, so the
// later of the two in a document can undo the earlier.
constexpr RtfWord Sets(const char* name, auto field, auto value) {
  // A value of 0 is the way to clear a token field: ulnone stores 0 in the underline and
  // nosupersub stores 0 in the script.
  return Make(name, field, RtfWord::sets, Code(value));
}
// For words that RTF turns on when they stand alone and off when followed by 0, as with b and b0.
// The value is what on means, which need not be 1: ul carries the token for a single line, uldb
// the one for a double line, and both address the same underline field.
constexpr RtfWord Switch(const char* name, auto field, auto value) {
  // Only the kind differs from a row made by Sets. Use this one where the RTF standard lets the
  // word be followed by 0, since a row made by Sets does not tell the reader that the word can be
  // turned off.
  return Make(name, field, RtfWord::is_switch, Code(value));
}
// For words whose number is the value itself. The last argument belongs to the word without a
// number: fs has 24, which is 12 points in the half-points RTF uses, and charscalex has 100
// percent. Where a row leaves it out it is 0, so a word with another default in the RTF standard
// has to state it.
constexpr RtfWord Number(const char* name, auto field, int32_t other = 0) {
  // Several words may address one field: posx and posnegx both fill frame_x, and tposx and
  // tposnegx both fill the x of a row. The row does not record which spelling was used beyond its
  // name.
  return Make(name, field, RtfWord::takes_number, other);
}
// For a word that counts in the other direction from its field. Both up and dn address the
// position of the text, and a row made here asks for the number with its sign turned, so dn6
// lowers text by as much as up6 raises it.
constexpr RtfWord Opposite(const char* name, auto field, int32_t other) {
  // The value is stored as given and not negated: the row for dn holds 6, just as the one for up
  // does. The kind alone tells them apart, so writing -6 in the table would turn the sign twice.
  return Make(name, field, RtfWord::takes_opposite, other);
}
// Starts a border and names its side but says nothing of how the line looks, hence the 0. In RTF
// the looks follow in words of their own, as in clbrdrt, brdrs, brdrw10, so the reader has to
// remember the side begun last.
constexpr RtfWord Border(const char* name, auto field) { return Make(name, field, RtfWord::begins_border, 0); }
// For the parts of a border that are numbers: width, colour and space. These words name no side,
// which is why the target is border and not a format. One row for brdrw therefore serves
// paragraphs, sections, rows, cells and text alike.
constexpr RtfWord Line(const char* name, RtfBorderPart part) {
  // The part is a distance from the side's field and not a field by itself. PutBorders relies on
  // the same layout when it adds e_border_width to a side to find the width. It goes in without a
  // cast, so a part type too wide for the member would not compile.
  return {name, RtfTarget::border, part, RtfWord::takes_number, 0};
}
// For the words that name the kind of line. Several may share a token, as brdrs, brdrsh and
// brdrhair all store single, so the exact RTF word cannot be recovered from the format afterwards.
constexpr RtfWord Line(const char* name, RtfBorderPart part, XML::Token kind) {
  // The row holds a token rather than a number to read. Both brdrnone and brdrnil store nil, the
  // one kind that PutBorders writes even when the width is stated as 0.
  return {name, RtfTarget::border, part, RtfWord::sets, Code(kind)};
}
// Describes a tab stop still to be placed. In the table 0 goes with the alignment words, such as
// tqr and tqc, and 1 with the leader words, such as tldot. A new row has to keep to these two
// numbers, since the bare uint8_t gives the compiler nothing to check.
constexpr RtfWord Tab(const char* name, uint8_t what, XML::Token value) {
  // RTF puts these words ahead of the one that gives the position, so tqr, tldot, tx5000 is a
  // right-aligned stop with dots at 5000 twips. The words with a position, tx and tb, are
  // therefore actions and not tab rows.
  return {name, RtfTarget::tab, what, RtfWord::sets, Code(value)};
}
// For words that make the reader act instead of filling one field. The value tells apart words
// that share an action: header to headerf carry 0 to 3 and footer to footerf 4 to 7, so footerr
// with 6 is 4 for a footer plus 2 for the r variant. That order has to stay as it is.
constexpr RtfWord Does(const char* name, Action action, int32_t value = 0) {
  // The kind is only there to fill the member, as an action row names no field to set. Many rows
  // leave the value at 0; for the character action the name in the row is then all that tells
  // rquote from bullet.
  return {name, RtfTarget::action, static_cast<uint8_t>(action), RtfWord::sets, value};
}

// clang-format off
constexpr RtfWord kWords[] = {
    // Groups
    Does("fonttbl", Action::fonts), Does("colortbl", Action::colours), Does("stylesheet", Action::styles),
    Does("listtable", Action::lists), Does("listoverridetable", Action::list_overrides), Does("info", Action::skip),
    Does("nonshppict", Action::skip), Does("nonesttables", Action::skip), Does("ftnsep", Action::skip),
    Does("ftnsepc", Action::skip), Does("ftncn", Action::skip), Does("aftnsep", Action::skip),
    Does("aftnsepc", Action::skip), Does("aftncn", Action::skip), Does("xe", Action::skip), Does("tc", Action::skip),
    Does("tcn", Action::skip), Does("private", Action::skip), Does("leveltext", Action::skip),
    Does("levelnumbers", Action::skip), Does("listname", Action::skip), Does("listtext", Action::label),
    Does("pntext", Action::label), Does("footnote", Action::note), Does("header", Action::header, 0),
    Does("headerl", Action::header, 1), Does("headerr", Action::header, 2), Does("headerf", Action::header, 3),
    Does("footer", Action::header, 4), Does("footerl", Action::header, 5), Does("footerr", Action::header, 6),
    Does("footerf", Action::header, 7), Does("pict", Action::picture), Does("shppict", Action::shape_picture),
    Does("shp", Action::shape), Does("shpgrp", Action::shape), Does("field", Action::field),
    Does("fldinst", Action::instruction), Does("fldrslt", Action::result), Does("formfield", Action::form_field),
    Does("nesttableprops", Action::nested_row_format),
    // Characters and breaks
    Does("rquote", Action::character), Does("lquote", Action::character), Does("rdblquote", Action::character),
    Does("ldblquote", Action::character), Does("endash", Action::character), Does("emdash", Action::character),
    Does("bullet", Action::character), Does("emspace", Action::character), Does("enspace", Action::character),
    Does("qmspace", Action::character), Does("zwj", Action::character), Does("zwnj", Action::character),
    Does("zwbo", Action::character), Does("zwnbo", Action::character), Does("ltrmark", Action::character),
    Does("rtlmark", Action::character), Does("u", Action::unicode), Does("tab", Action::tab),
    Does("line", Action::line), Does("column", Action::column), Does("page", Action::page),
    Does("par", Action::paragraph), Does("sect", Action::section), Does("cell", Action::cell),
    Does("row", Action::row), Does("nestcell", Action::nested_cell), Does("nestrow", Action::nested_row),
    Does("chftn", Action::note_mark), Does("chpgn", Action::page_number), Does("chdate", Action::date),
    Does("chtime", Action::time), Does("sectnum", Action::section_number),
    Does("pindtabql", Action::positional_tab, Pair(tok::left, tok::indent)),
    Does("pmartabql", Action::positional_tab, Pair(tok::left, tok::margin)),
    Does("pindtabqc", Action::positional_tab, Pair(tok::center, tok::indent)),
    Does("pmartabqc", Action::positional_tab, Pair(tok::center, tok::margin)),
    Does("pindtabqr", Action::positional_tab, Pair(tok::right, tok::indent)),
    Does("pmartabqr", Action::positional_tab, Pair(tok::right, tok::margin)),
    Does("ptabldot", Action::tab_leader, Code(tok::dot)), Does("ptablminus", Action::tab_leader, Code(tok::hyphen)),
    Does("ptabluscore", Action::tab_leader, Code(tok::underscore)),
    Does("ptablmdot", Action::tab_leader, Code(tok::middleDot)),
    // Formats as a whole
    Does("plain", Action::plain), Does("pard", Action::new_paragraph), Does("sectd", Action::new_section),
    Does("trowd", Action::new_row), Does("tcelld", Action::new_cell), Does("cellx", Action::cell_edge),
    Does("tx", Action::tab_place), Does("tb", Action::bar_place), Does("colno", Action::column_number),
    Does("colw", Action::column_width), Does("colsr", Action::column_gap), Does("uc", Action::replaced),
    Does("deleted", Action::deleted), Does("loch", Action::low), Does("hich", Action::high),
    Does("dbch", Action::asian), Does("ltrch", Action::left_to_right), Does("rtlch", Action::right_to_left),
    Does("af", Action::other_font), Does("afs", Action::other_size), Does("f", Action::font),
    Does("defchp", Action::default_text), Does("defpap", Action::default_paragraph), Does("ansicpg", Action::code_page),
    Does("mac", Action::code_page, 10000), Does("pc", Action::code_page, 437), Does("pca", Action::code_page, 850),
    Does("deff", Action::default_font),
    // Texts
    Number("cs", Text::style), Number("fs", Text::size, 24), Number("charscalex", Text::scale, 100),
    Number("kerning", Text::kerning), Number("expnd", Text::quarter_spacing), Number("expndtw", Text::spacing),
    Number("fittext", Text::fit), Number("up", Text::position, 6), Number("ulc", Text::underline_colour),
    Number("cf", Text::colour), Number("highlight", Text::highlight), Number("chshdng", Text::shading),
    Number("chcfpat", Text::pattern_colour), Number("chcbpat", Text::fill_colour), Opposite("dn", Text::position, 6),
    Switch("b", Text::bold, 1), Switch("i", Text::italic, 1), Switch("caps", Text::caps, 1),
    Switch("scaps", Text::small_caps, 1), Switch("strike", Text::strike, 1), Switch("striked", Text::double_strike, 1),
    Switch("outl", Text::outline, 1), Switch("shad", Text::shadow, 1), Switch("embo", Text::emboss, 1),
    Switch("impr", Text::imprint, 1), Switch("v", Text::hidden, 1), Sets("webhidden", Text::web_hidden, 1),
    Sets("noproof", Text::no_proof, 1), Switch("super", Text::script, Code(tok::superscript)),
    Switch("sub", Text::script, Code(tok::subscript)), Sets("nosupersub", Text::script, 0),
    Switch("ul", Text::underline, Code(tok::single)), Switch("ulw", Text::underline, Code(tok::words)),
    Switch("uldb", Text::underline, Code(tok::double_)), Switch("uld", Text::underline, Code(tok::dotted)),
    Switch("ulth", Text::underline, Code(tok::thick)), Switch("uldash", Text::underline, Code(tok::dash)),
    Switch("uldashd", Text::underline, Code(tok::dotDash)), Switch("uldashdd", Text::underline, Code(tok::dotDotDash)),
    Switch("ulwave", Text::underline, Code(tok::wave)), Switch("ulthd", Text::underline, Code(tok::dottedHeavy)),
    Switch("ulthdash", Text::underline, Code(tok::dashedHeavy)),
    Switch("ulthdashd", Text::underline, Code(tok::dashDotHeavy)),
    Switch("ulthdashdd", Text::underline, Code(tok::dashDotDotHeavy)),
    Switch("ulhwave", Text::underline, Code(tok::wavyHeavy)), Switch("ulldash", Text::underline, Code(tok::dashLong)),
    Switch("ululdbwave", Text::underline, Code(tok::wavyDouble)),
    Switch("ulthldash", Text::underline, Code(tok::dashLongHeavy)), Sets("ulnone", Text::underline, 0),
    Border("chbrdr", Text::border),
    // Paragraphs
    Number("s", Paragraph::style), Number("ls", Paragraph::list), Number("ilvl", Paragraph::level),
    Number("fi", Paragraph::first_indent), Number("li", Paragraph::left_indent), Number("ri", Paragraph::right_indent),
    Number("lin", Paragraph::start_indent), Number("rin", Paragraph::end_indent),
    Number("sb", Paragraph::space_before), Number("sa", Paragraph::space_after), Number("sl", Paragraph::line),
    Number("slmult", Paragraph::line_multiple), Number("qk", Paragraph::kashida),
    Number("shading", Paragraph::shading), Number("cfpat", Paragraph::pattern_colour),
    Number("cbpat", Paragraph::fill_colour), Number("itap", Paragraph::table_depth, 1),
    Number("absw", Paragraph::frame_width), Number("absh", Paragraph::frame_height),
    Number("posx", Paragraph::frame_x), Number("posnegx", Paragraph::frame_x), Number("posy", Paragraph::frame_y),
    Number("posnegy", Paragraph::frame_y), Number("dxfrtext", Paragraph::frame_distance),
    Number("dfrmtxtx", Paragraph::frame_distance_x), Number("dfrmtxty", Paragraph::frame_distance_y),
    Number("dropcapli", Paragraph::drop_lines), Number("dropcapt", Paragraph::drop_kind),
    Sets("ql", Paragraph::alignment, tok::left), Sets("qr", Paragraph::alignment, tok::right),
    Sets("qc", Paragraph::alignment, tok::center), Sets("qj", Paragraph::alignment, tok::both),
    Sets("qd", Paragraph::alignment, tok::distribute), Sets("qt", Paragraph::alignment, tok::thaiDistribute),
    Sets("rtlpar", Paragraph::right_to_left, 1), Sets("adjustright", Paragraph::adjust_right, 1),
    Sets("indmirror", Paragraph::mirror_indents, 1), Sets("nosnaplinegrid", Paragraph::no_grid, 1),
    Sets("contextualspace", Paragraph::contextual, 1), Sets("keep", Paragraph::keep, 1),
    Sets("keepn", Paragraph::keep_next, 1), Sets("pagebb", Paragraph::page_break, 1),
    Sets("widctlpar", Paragraph::widow_control, 1), Sets("intbl", Paragraph::in_table, 1),
    Sets("nowrap", Paragraph::frame_no_wrap, 1), Sets("ltrpar", Paragraph::right_to_left, 0),
    Sets("nowidctlpar", Paragraph::widow_control, 0), Switch("sbauto", Paragraph::before_auto, 1),
    Switch("saauto", Paragraph::after_auto, 1), Sets("txbxtwno", Paragraph::tight_wrap, tok::none),
    Sets("txbxtwalways", Paragraph::tight_wrap, tok::allLines),
    Sets("txbxtwfirstlast", Paragraph::tight_wrap, tok::firstAndLastLine),
    Sets("txbxtwfirst", Paragraph::tight_wrap, tok::firstLineOnly),
    Sets("txbxtwlast", Paragraph::tight_wrap, tok::lastLineOnly),
    Sets("phmrg", Paragraph::frame_horizontal, tok::margin), Sets("phpg", Paragraph::frame_horizontal, tok::page),
    Sets("phcol", Paragraph::frame_horizontal, tok::text), Sets("pvmrg", Paragraph::frame_vertical, tok::margin),
    Sets("pvpg", Paragraph::frame_vertical, tok::page), Sets("pvpara", Paragraph::frame_vertical, tok::text),
    Sets("posxc", Paragraph::frame_x_kind, tok::center), Sets("posxi", Paragraph::frame_x_kind, tok::inside),
    Sets("posxo", Paragraph::frame_x_kind, tok::outside), Sets("posxr", Paragraph::frame_x_kind, tok::right),
    Sets("posxl", Paragraph::frame_x_kind, tok::left), Sets("posyil", Paragraph::frame_y_kind, tok::inline_),
    Sets("posyt", Paragraph::frame_y_kind, tok::top), Sets("posyc", Paragraph::frame_y_kind, tok::center),
    Sets("posyb", Paragraph::frame_y_kind, tok::bottom), Sets("posyin", Paragraph::frame_y_kind, tok::inside),
    Sets("posyout", Paragraph::frame_y_kind, tok::outside), Sets("wrapdefault", Paragraph::frame_wrap, tok::auto_),
    Sets("wraparound", Paragraph::frame_wrap, tok::around), Sets("wraptight", Paragraph::frame_wrap, tok::tight),
    Sets("wrapthrough", Paragraph::frame_wrap, tok::through), Border("brdrt", Paragraph::top),
    Border("brdrl", Paragraph::left), Border("brdrb", Paragraph::bottom), Border("brdrr", Paragraph::right),
    // Tab stops and borders
    Tab("tqr", 0, tok::right), Tab("tqc", 0, tok::center), Tab("tqdec", 0, tok::decimal), Tab("tldot", 1, tok::dot),
    Tab("tlmdot", 1, tok::middleDot), Tab("tlhyph", 1, tok::hyphen), Tab("tlul", 1, tok::underscore),
    Tab("tlth", 1, tok::heavy), Line("brdrs", e_border_kind, tok::single), Line("brdrth", e_border_kind, tok::thick),
    Line("brdrsh", e_border_kind, tok::single), Line("brdrdb", e_border_kind, tok::double_),
    Line("brdrdot", e_border_kind, tok::dotted), Line("brdrdash", e_border_kind, tok::dashed),
    Line("brdrhair", e_border_kind, tok::single), Line("brdrdashsm", e_border_kind, tok::dashSmallGap),
    Line("brdrdashd", e_border_kind, tok::dotDash), Line("brdrdashdd", e_border_kind, tok::dotDotDash),
    Line("brdrdashdot", e_border_kind, tok::dotDash), Line("brdrdashdotdot", e_border_kind, tok::dotDotDash),
    Line("brdrinset", e_border_kind, tok::inset), Line("brdrnone", e_border_kind, tok::nil),
    Line("brdrnil", e_border_kind, tok::nil), Line("brdroutset", e_border_kind, tok::outset),
    Line("brdrtriple", e_border_kind, tok::triple), Line("brdrtnthsg", e_border_kind, tok::thinThickSmallGap),
    Line("brdrthtnsg", e_border_kind, tok::thickThinSmallGap),
    Line("brdrtnthtnsg", e_border_kind, tok::thinThickThinSmallGap),
    Line("brdrtnthmg", e_border_kind, tok::thinThickMediumGap),
    Line("brdrthtnmg", e_border_kind, tok::thickThinMediumGap),
    Line("brdrtnthtnmg", e_border_kind, tok::thinThickThinMediumGap),
    Line("brdrtnthlg", e_border_kind, tok::thinThickLargeGap),
    Line("brdrthtnlg", e_border_kind, tok::thickThinLargeGap),
    Line("brdrtnthtnlg", e_border_kind, tok::thinThickThinLargeGap), Line("brdrwavy", e_border_kind, tok::wave),
    Line("brdrwavydb", e_border_kind, tok::doubleWave), Line("brdrdashdotstr", e_border_kind, tok::dashDotStroked),
    Line("brdremboss", e_border_kind, tok::threeDEmboss), Line("brdrengrave", e_border_kind, tok::threeDEngrave),
    Line("brdrw", e_border_width), Line("brdrcf", e_border_colour), Line("brsp", e_border_space),
    // Sections
    Number("pgwsxn", Section::width), Number("pghsxn", Section::height), Number("marglsxn", Section::left),
    Number("margrsxn", Section::right), Number("margtsxn", Section::top), Number("margbsxn", Section::bottom),
    Number("guttersxn", Section::gutter), Number("headery", Section::header), Number("footery", Section::footer),
    Number("cols", Section::columns, 1), Number("colsx", Section::column_space), Number("linemod", Section::line_step),
    Number("linex", Section::line_distance), Number("linestarts", Section::line_start),
    Number("pgnstarts", Section::page_start), Number("pgnhn", Section::chapter_level),
    Number("stextflow", Section::flow), Number("pgbrdropt", Section::border_options),
    Number("sectexpand", Section::grid_space), Number("sectlinegrid", Section::grid_pitch),
    Number("binfsxn", Section::first_tray), Number("binsxn", Section::other_tray),
    Number("sftnstart", Section::footnote_start), Number("saftnstart", Section::endnote_start),
    Sets("margmirsxn", Section::mirror, 1), Sets("lndscpsxn", Section::landscape, 1),
    Sets("titlepg", Section::title_page, 1), Sets("linebetcol", Section::column_line, 1),
    Sets("pgnrestart", Section::page_restart, 1), Sets("rtlsect", Section::right_to_left, 1),
    Sets("sectunlocked", Section::unlocked, 1), Sets("ltrsect", Section::right_to_left, 0),
    Sets("sbknone", Section::kind, tok::continuous), Sets("sbkcol", Section::kind, tok::nextColumn),
    Sets("sbkpage", Section::kind, tok::nextPage), Sets("sbkeven", Section::kind, tok::evenPage),
    Sets("sbkodd", Section::kind, tok::oddPage), Sets("linerestart", Section::line_restart, tok::newSection),
    Sets("lineppage", Section::line_restart, tok::newPage), Sets("linecont", Section::line_restart, tok::continuous),
    Sets("pgndec", Section::page_format, tok::decimal), Sets("pgnucrm", Section::page_format, tok::upperRoman),
    Sets("pgnlcrm", Section::page_format, tok::lowerRoman), Sets("pgnucltr", Section::page_format, tok::upperLetter),
    Sets("pgnlcltr", Section::page_format, tok::lowerLetter), Sets("pgnhnsh", Section::chapter_separator, tok::hyphen),
    Sets("pgnhnsp", Section::chapter_separator, tok::period), Sets("pgnhnsc", Section::chapter_separator, tok::colon),
    Sets("pgnhnsm", Section::chapter_separator, tok::emDash), Sets("pgnhnsn", Section::chapter_separator, tok::enDash),
    Sets("vertal", Section::vertical, tok::bottom), Sets("vertalb", Section::vertical, tok::bottom),
    Sets("vertalt", Section::vertical, tok::top), Sets("vertalc", Section::vertical, tok::center),
    Sets("vertalj", Section::vertical, tok::both), Sets("sectspecifyl", Section::grid, tok::lines),
    Sets("sectspecifycl", Section::grid, tok::linesAndChars), Sets("sectspecifygenN", Section::grid, tok::snapToChars),
    Sets("sectdefaultcl", Section::grid, 0), Border("pgbrdrt", Section::border_top),
    Border("pgbrdrl", Section::border_left), Border("pgbrdrb", Section::border_bottom),
    Border("pgbrdrr", Section::border_right), Sets("sftntj", Section::footnotes_below, tok::beneathText),
    Sets("sftnbj", Section::footnotes_below, tok::pageBottom),
    Sets("sftnrstcont", Section::footnote_restart, tok::continuous),
    Sets("sftnrestart", Section::footnote_restart, tok::eachSect),
    Sets("sftnrstpg", Section::footnote_restart, tok::eachPage),
    Sets("saftnrstcont", Section::endnote_restart, tok::continuous),
    Sets("saftnrestart", Section::endnote_restart, tok::eachSect),
    Sets("sftnnar", Section::footnote_format, tok::decimal),
    Sets("sftnnruc", Section::footnote_format, tok::upperRoman),
    Sets("sftnnrlc", Section::footnote_format, tok::lowerRoman),
    Sets("sftnnauc", Section::footnote_format, tok::upperLetter),
    Sets("sftnnalc", Section::footnote_format, tok::lowerLetter),
    Sets("saftnnar", Section::endnote_format, tok::decimal),
    Sets("saftnnruc", Section::endnote_format, tok::upperRoman),
    Sets("saftnnrlc", Section::endnote_format, tok::lowerRoman),
    Sets("saftnnauc", Section::endnote_format, tok::upperLetter),
    Sets("saftnnalc", Section::endnote_format, tok::lowerLetter),
    Sets("ftntj", Document::footnotes_below, tok::beneathText),
    Sets("ftnbj", Document::footnotes_below, tok::pageBottom),
    Sets("ftnrstcont", Document::footnote_restart, tok::continuous),
    Sets("ftnrestart", Document::footnote_restart, tok::eachSect),
    Sets("ftnrstpg", Document::footnote_restart, tok::eachPage),
    Sets("aftnrstcont", Document::endnote_restart, tok::continuous),
    Sets("aftnrestart", Document::endnote_restart, tok::eachSect),
    Sets("ftnnar", Document::footnote_format, tok::decimal),
    Sets("ftnnruc", Document::footnote_format, tok::upperRoman),
    Sets("ftnnrlc", Document::footnote_format, tok::lowerRoman),
    Sets("ftnnauc", Document::footnote_format, tok::upperLetter),
    Sets("ftnnalc", Document::footnote_format, tok::lowerLetter),
    Sets("aftnnar", Document::endnote_format, tok::decimal),
    Sets("aftnnruc", Document::endnote_format, tok::upperRoman),
    Sets("aftnnrlc", Document::endnote_format, tok::lowerRoman),
    Sets("aftnnauc", Document::endnote_format, tok::upperLetter),
    Sets("aftnnalc", Document::endnote_format, tok::lowerLetter),
    // Documents
    Number("deftab", Document::tab_width, 720), Number("paperw", Document::width, 12240),
    Number("paperh", Document::height, 15840), Number("margl", Document::left), Number("margr", Document::right),
    Number("margt", Document::top), Number("margb", Document::bottom), Number("gutter", Document::gutter),
    Number("ftnstart", Document::footnote_start), Number("aftnstart", Document::endnote_start),
    Sets("facingp", Document::facing_pages, 1), Sets("widowctrl", Document::widow_control, 1),
    Sets("htmautsp", Document::auto_spacing, 1), Sets("nolnhtadjtbl", Document::no_table_lines, 1),
    Sets("dontadjustlineheightintable", Document::no_table_lines, 1), Sets("noultrlspc", Document::no_blank_lines, 1),
    Sets("linkstyles", Document::link_styles, 1),
    Sets("aendnotes", Document::endnotes_place, tok::sectEnd), Sets("aenddoc", Document::endnotes_place, tok::docEnd),
    // Rows
    Number("trleft", Row::left), Number("trgaph", Row::gap), Number("trrh", Row::height),
    Number("trautofit", Row::auto_fit), Number("trwWidth", Row::width), Number("trftsWidth", Row::width_unit),
    Number("tblind", Row::indent), Number("tblindtype", Row::indent_unit), Number("trshdng", Row::shading),
    Number("trcfpat", Row::pattern_colour), Number("trcbpat", Row::fill_colour),
    Number("tdfrmtxtLeft", Row::from_left), Number("tdfrmtxtRight", Row::from_right),
    Number("tdfrmtxtTop", Row::from_top), Number("tdfrmtxtBottom", Row::from_bottom), Number("tposx", Row::x),
    Number("tposnegx", Row::x), Number("tposy", Row::y), Number("tposnegy", Row::y),
    Number("trpaddt", Row::margin_top), Number("trpaddft", Row::margin_top_unit), Number("trspdt", Row::space_top),
    Number("trspdft", Row::space_top_unit), Number("trpaddl", Row::margin_left),
    Number("trpaddfl", Row::margin_left_unit), Number("trspdl", Row::space_left),
    Number("trspdfl", Row::space_left_unit), Number("trpaddb", Row::margin_bottom),
    Number("trpaddfb", Row::margin_bottom_unit), Number("trspdb", Row::space_bottom),
    Number("trspdfb", Row::space_bottom_unit), Number("trpaddr", Row::margin_right),
    Number("trpaddfr", Row::margin_right_unit), Number("trspdr", Row::space_right),
    Number("trspdfr", Row::space_right_unit), Sets("rtlrow", Row::right_to_left, 1), Sets("trkeep", Row::keep, 1),
    Sets("trhdr", Row::header, 1), Sets("lastrow", Row::last, 1), Sets("tabsnoovrlp", Row::no_overlap, 1),
    Sets("ltrrow", Row::right_to_left, 0), Sets("trql", Row::alignment, tok::left),
    Sets("trqc", Row::alignment, tok::center), Sets("trqr", Row::alignment, tok::right),
    Sets("tphcol", Row::horizontal, tok::text), Sets("tphmrg", Row::horizontal, tok::margin),
    Sets("tphpg", Row::horizontal, tok::page), Sets("tpvmrg", Row::vertical, tok::margin),
    Sets("tpvpara", Row::vertical, tok::text), Sets("tpvpg", Row::vertical, tok::page),
    Sets("tposxl", Row::x_kind, tok::left), Sets("tposxr", Row::x_kind, tok::right),
    Sets("tposxc", Row::x_kind, tok::center), Sets("tposxi", Row::x_kind, tok::inside),
    Sets("tposxo", Row::x_kind, tok::outside), Sets("tposyt", Row::y_kind, tok::top),
    Sets("tposyb", Row::y_kind, tok::bottom), Sets("tposyc", Row::y_kind, tok::center),
    Sets("tposyin", Row::y_kind, tok::inside), Sets("tposyout", Row::y_kind, tok::outside),
    Sets("tposyil", Row::y_kind, tok::inline_), Sets("trbghoriz", Row::pattern, tok::thinHorzStripe),
    Sets("trbgvert", Row::pattern, tok::thinVertStripe), Sets("trbgfdiag", Row::pattern, tok::thinDiagStripe),
    Sets("trbgbdiag", Row::pattern, tok::thinReverseDiagStripe), Sets("trbgcross", Row::pattern, tok::thinHorzCross),
    Sets("trbgdcross", Row::pattern, tok::thinDiagCross), Sets("trbgdkhor", Row::pattern, tok::horzStripe),
    Sets("trbgdkvert", Row::pattern, tok::vertStripe), Sets("trbgdkfdiag", Row::pattern, tok::diagStripe),
    Sets("trbgdkbdiag", Row::pattern, tok::reverseDiagStripe), Sets("trbgdkcross", Row::pattern, tok::horzCross),
    Sets("trbgdkdcross", Row::pattern, tok::diagCross), Border("trbrdrt", Row::top),
    Border("trbrdrl", Row::left_border), Border("trbrdrb", Row::bottom), Border("trbrdrr", Row::right),
    Border("trbrdrh", Row::inner_horizontal), Border("trbrdrv", Row::inner_vertical),
    // Cells; the first two margins have each other's words
    Number("clwWidth", Cell::width), Number("clftsWidth", Cell::width_unit), Number("clshdng", Cell::shading),
    Number("clcfpat", Cell::pattern_colour), Number("clcbpat", Cell::fill_colour), Number("clpadl", Cell::margin_top),
    Number("clpadfl", Cell::margin_top_unit), Number("clpadt", Cell::margin_left),
    Number("clpadft", Cell::margin_left_unit), Number("clpadb", Cell::margin_bottom),
    Number("clpadfb", Cell::margin_bottom_unit), Number("clpadr", Cell::margin_right),
    Number("clpadfr", Cell::margin_right_unit), Sets("clhidemark", Cell::hide_mark, 1),
    Sets("clmrg", Cell::is_merged, 1), Sets("clvmgf", Cell::upper, tok::restart),
    Sets("clvmrg", Cell::upper, tok::continue_), Sets("clvertalt", Cell::vertical, tok::top),
    Sets("clvertalc", Cell::vertical, tok::center), Sets("clvertalb", Cell::vertical, tok::bottom),
    Sets("cltxlrtb", Cell::flow, tok::lrTb), Sets("cltxtbrl", Cell::flow, tok::tbRl),
    Sets("cltxbtlr", Cell::flow, tok::btLr), Sets("cltxlrtbv", Cell::flow, tok::lrTbV),
    Sets("cltxtbrlv", Cell::flow, tok::tbRlV), Sets("clbghoriz", Cell::pattern, tok::thinHorzStripe),
    Sets("clbgvert", Cell::pattern, tok::thinVertStripe), Sets("clbgfdiag", Cell::pattern, tok::thinDiagStripe),
    Sets("clbgbdiag", Cell::pattern, tok::thinReverseDiagStripe), Sets("clbgcross", Cell::pattern, tok::thinHorzCross),
    Sets("clbgdcross", Cell::pattern, tok::thinDiagCross), Sets("clbgdkhor", Cell::pattern, tok::horzStripe),
    Sets("clbgdkvert", Cell::pattern, tok::vertStripe), Sets("clbgdkfdiag", Cell::pattern, tok::diagStripe),
    Sets("clbgdkbdiag", Cell::pattern, tok::reverseDiagStripe), Sets("clbgdkcross", Cell::pattern, tok::horzCross),
    Sets("clbgdkdcross", Cell::pattern, tok::diagCross), Border("clbrdrt", Cell::top), Border("clbrdrl", Cell::left),
    Border("clbrdrb", Cell::bottom), Border("clbrdrr", Cell::right),
};
// clang-format on

}  // namespace

// Takes the bare word, without the backslash and without its number: fs for a run size of fs24.
// Upper and lower case differ, so trwWidth is found and trwwidth is not. The pointer refers to the
// constant table, stays valid for the life of the program and must not be freed.
const RtfWord* FindRtfWord(StringRef name) {
  // Built once, on the first call, and only read after that. The language makes other threads wait
  // while a static local is being initialised, so no lock is needed here. The keys are views, so
  // no names are copied; they point at the literals in the table, which outlive the map.
  static const std::unordered_map<std::string_view, const RtfWord*> index = [] {
    std::unordered_map<std::string_view, const RtfWord*> rows;
    // The loop variable must be a reference: with a copy, the stored address would point at a
    // local that is gone after each round. If a name is listed twice, emplace keeps the first row
    // and ignores the later one without any notice, so search the table before adding a word.
    for (const RtfWord& word : kWords) rows.emplace(word.name, &word);
    return rows;
  }();
  // The view is needed only during this search, so the caller's text may go away as soon as the
  // function returns.
  const auto found = index.find(name.View());
  // An unlisted word gives null rather than an error, because RTF expects readers to pass over
  // words they do not know. An empty name gives null as well, as no row has one. The caller has to
  // test for null before using the row.
  return found == index.end() ? nullptr : found->second;
}

}  // namespace qox::Legacy
