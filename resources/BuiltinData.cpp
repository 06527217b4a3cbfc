// Puts the data files that the build has made into the library.
#include "base/core/BuiltinData.h"

// The assembler places the files that the build names in read-only data, and the functions below
// hand out pointers straight into it, so nothing is opened, copied or freed at run time. Where a
// file has an end label, its size is the distance between its two labels. The outlines, the ink
// grid and the office schema have none, so their readers must know by other means where to stop.
asm(".pushsection .rodata\n"
    ".balign 16\n"
    "lumosa_resource_file: .incbin \"" RESOURCE_FILE
    "\"\n"
    "lumosa_resource_file_end:\n"
    ".balign 16\n"
    "lumosa_outlines: .incbin \"" OUTLINES
    "\"\n"
    ".balign 16\n"
    "lumosa_cmyk_profile: .incbin \"" CMYK_PROFILE
    "\"\n"
    "lumosa_cmyk_profile_end:\n"
    ".balign 16\n"
    "lumosa_ink_grid: .incbin \"" INK_GRID
    "\"\n"
    ".balign 16\n"
    "lumosa_box_fonts: .incbin \"" BOX_FONTS
    "\"\n"
    "lumosa_box_fonts_end:\n"
    ".balign 16\n"
    "lumosa_office_schema: .incbin \"" OFFICE_SCHEMA
    "\"\n"
    "lumosa_preset_shapes: .incbin \"" PRESET_SHAPES
    "\"\n"
    "lumosa_preset_shapes_end:\n"
    "lumosa_old_shapes: .incbin \"" OLD_SHAPES
    "\"\n"
    "lumosa_old_shapes_end:\n"
    "lumosa_hyphens: .incbin \"" HYPHENS
    "\"\n"
    "lumosa_hyphens_end:\n"
    "lumosa_table_styles: .incbin \"" TABLE_STYLES
    "\"\n"
    "lumosa_table_styles_end:\n"
    "lumosa_sheet_table_styles: .incbin \"" SHEET_TABLE_STYLES
    "\"\n"
    "lumosa_sheet_table_styles_end:\n"
    "lumosa_document_root: .incbin \"" DOCUMENT_ROOT
    "\"\n"
    "lumosa_document_root_end:\n"
    ".popsection\n");

// The labels have no .globl, so these declarations must stay in the same file as the asm. They are
// arrays because a label is the address of the data itself; a pointer would take the file's first
// bytes for an address.
extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_resource_file[], lumosa_resource_file_end[];
extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_outlines[];
extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_cmyk_profile[], lumosa_cmyk_profile_end[];
// Numbers of 16 bits need an even address, which .balign gives whatever the size of the file
// before.
extern "C" __attribute__((visibility("hidden"))) const uint16_t lumosa_ink_grid[];
extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_box_fonts[], lumosa_box_fonts_end[];
extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_office_schema[];
extern "C" __attribute__((visibility("hidden"))) const char lumosa_preset_shapes[], lumosa_preset_shapes_end[];
extern "C" __attribute__((visibility("hidden"))) const char lumosa_old_shapes[], lumosa_old_shapes_end[];
extern "C" __attribute__((visibility("hidden"))) const char lumosa_hyphens[], lumosa_hyphens_end[];
extern "C" __attribute__((visibility("hidden"))) const char lumosa_table_styles[], lumosa_table_styles_end[];
extern "C" __attribute__((visibility("hidden"))) const char lumosa_sheet_table_styles[], lumosa_sheet_table_styles_end[];
extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_document_root[], lumosa_document_root_end[];

namespace qox {

// The end label stands before the next .balign, so padding doesn't count: a file of 1001 bytes
// gives a span of 1001, though the next label is 1008 bytes on.
std::span<const unsigned char> BuiltinResourceFile() noexcept {
  return {lumosa_resource_file, lumosa_resource_file_end};
}

const unsigned char* BuiltinOutlines() noexcept { return lumosa_outlines; }

std::span<const unsigned char> BuiltinCMYKProfile() noexcept { return {lumosa_cmyk_profile, lumosa_cmyk_profile_end}; }

// make_ink_grid writes the numbers in the byte order of its own machine and nothing converts them
// here, so the machine that builds and the one that runs must agree on it.
const uint16_t* BuiltinInkGrid() noexcept { return lumosa_ink_grid; }

std::span<const unsigned char> BuiltinBoxFonts() noexcept { return {lumosa_box_fonts, lumosa_box_fonts_end}; }

const unsigned char* BuiltinOfficeSchema() noexcept { return lumosa_office_schema; }

// .incbin adds no closing zero and the next file follows at once, so callers must go by the
// length.
StringRef BuiltinHyphens() noexcept {
  return {lumosa_hyphens, static_cast<size_t>(lumosa_hyphens_end - lumosa_hyphens)};
}

StringRef BuiltinTableStyles() noexcept {
  return {lumosa_table_styles, static_cast<size_t>(lumosa_table_styles_end - lumosa_table_styles)};
}

StringRef BuiltinSheetTableStyles() noexcept {
  return {lumosa_sheet_table_styles, static_cast<size_t>(lumosa_sheet_table_styles_end - lumosa_sheet_table_styles)};
}

StringRef BuiltinPresetShapes() noexcept {
  return {lumosa_preset_shapes, static_cast<size_t>(lumosa_preset_shapes_end - lumosa_preset_shapes)};
}

StringRef BuiltinOldShapes() noexcept {
  return {lumosa_old_shapes, static_cast<size_t>(lumosa_old_shapes_end - lumosa_old_shapes)};
}

std::span<const unsigned char> BuiltinDocumentRoot() noexcept {
  return {lumosa_document_root, lumosa_document_root_end};
}

const char* ResourcePassword() noexcept { return RESOURCE_PASSWORD; }

}  // namespace qox
