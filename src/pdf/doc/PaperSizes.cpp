// The paper sizes that have a code in printer settings, in millimetres.
#include "pdf/doc/Page.h"

namespace qox::PDF {
namespace {

constexpr double kInch = 25.4;

struct Size {
  double width, height;
};

// By code, from 1. A size of nothing: the code is reserved.
constexpr Size kSizes[] = {
    {215.9, 279.4},                  // Letter
    {215.9, 279.4},                  // Letter small
    {279.4, 431.8},                  // Tabloid
    {431.8, 279.4},                  // Ledger
    {215.9, 355.6},                  // Legal
    {139.7, 215.9},                  // Statement
    {7.25 * kInch, 10.5 * kInch},    // Executive
    {297, 420},                      // A3
    {210, 297},                      // A4
    {210, 297},                      // A4 small
    {148, 210},                      // A5
    {257, 364},                      // JIS B4
    {182, 257},                      // JIS B5
    {8.5 * kInch, 13 * kInch},       // Folio
    {215, 275},                      // Quarto
    {10 * kInch, 14 * kInch},        //
    {11 * kInch, 17 * kInch},        //
    {215.9, 279.4},                  // Note
    {3.875 * kInch, 8.875 * kInch},  // envelope 9
    {4.125 * kInch, 9.5 * kInch},    // envelope 10
    {4.5 * kInch, 10.375 * kInch},   // envelope 11
    {4.75 * kInch, 11 * kInch},      // envelope 12
    {5 * kInch, 11.5 * kInch},       // envelope 14
    {17 * kInch, 22 * kInch},        // C sheet
    {22 * kInch, 34 * kInch},        // D sheet
    {34 * kInch, 44 * kInch},        // E sheet
    {110, 220},                      // envelope DL
    {162, 229},                      // envelope C5
    {324, 458},                      // envelope C3
    {229, 324},                      // envelope C4
    {114, 162},                      // envelope C6
    {114, 229},                      // envelope C65
    {250, 353},                      // envelope B4
    {176, 250},                      // envelope B5
    {176, 125},                      // envelope B6
    {110, 230},                      // envelope Italy
    {3.875 * kInch, 7.5 * kInch},    // envelope Monarch
    {3.625 * kInch, 6.5 * kInch},    // envelope 6 3/4
    {14.875 * kInch, 11 * kInch},    // US fanfold
    {8.5 * kInch, 12 * kInch},       // German fanfold
    {8.5 * kInch, 13 * kInch},       // German legal fanfold
    {250, 353},                      // ISO B4
    {100, 148},                      // Japanese postcard
    {9 * kInch, 11 * kInch},         //
    {10 * kInch, 11 * kInch},        //
    {15 * kInch, 11 * kInch},        //
    {220, 220},                      // envelope Invite
    {0, 0},                          //
    {0, 0},                          //
    {9.5 * kInch, 12 * kInch},       // Letter extra
    {9.5 * kInch, 15 * kInch},       // Legal extra
    {11.69 * kInch, 18 * kInch},     // Tabloid extra
    {9.27 * kInch, 12.69 * kInch},   // A4 extra
    {215.9, 279.4},                  // Letter transverse
    {210, 297},                      // A4 transverse
    {9.5 * kInch, 12 * kInch},       // Letter extra transverse
    {227, 356},                      // Super A
    {305, 487},                      // Super B
    {8.5 * kInch, 12.69 * kInch},    // Letter plus
    {210, 330},                      // A4 plus
    {148, 210},                      // A5 transverse
    {182, 257},                      // JIS B5 transverse
    {322, 445},                      // A3 extra
    {174, 235},                      // A5 extra
    {201, 276},                      // ISO B5 extra
    {420, 594},                      // A2
    {297, 420},                      // A3 transverse
    {322, 445},                      // A3 extra transverse
    {200, 148},                      // Japanese double postcard
    {105, 148},                      // A6
    {240, 332},                      // Japanese envelope Kaku 2
    {216, 277},                      // Kaku 3
    {120, 235},                      // Chou 3
    {90, 205},                       // Chou 4
    {279.4, 215.9},                  // from here to 87, sizes of above on their side: Letter
    {420, 297},                      // A3
    {297, 210},                      // A4
    {210, 148},                      // A5
    {364, 257},                      // JIS B4
    {257, 182},                      // JIS B5
    {148, 100},                      // postcard
    {148, 200},                      // double postcard
    {148, 105},                      // A6
    {332, 240},                      // Kaku 2
    {277, 216},                      // Kaku 3
    {235, 120},                      // Chou 3
    {205, 90},                       // Chou 4
    {128, 182},                      // JIS B6
    {182, 128},                      // JIS B6 on its side
    {12 * kInch, 11 * kInch},        //
    {105, 235},                      // Japanese envelope You 4
    {235, 105},                      // You 4 on its side
    {146, 215},                      // Chinese 16K
    {97, 151},                       // Chinese 32K
    {97, 151},                       // Chinese 32K, big
    {102, 165},                      // Chinese envelopes 1 to 10
    {102, 176},
    {125, 176},
    {110, 208},
    {110, 220},
    {120, 230},
    {160, 230},
    {120, 309},
    {229, 324},
    {324, 458},
    {215, 146},  // the same thirteen on their side
    {151, 97},
    {151, 97},
    {165, 102},
    {176, 102},
    {176, 125},
    {208, 110},
    {220, 110},
    {230, 120},
    {230, 160},
    {309, 120},
    {324, 229},
    {458, 324},
};
static_assert(std::size(kSizes) == 118);

}  // namespace

PaperSize GetPaperSize(int32_t code) {
  if (code == 0) return {0, 0, 0};
  if (code < 0 || code > static_cast<int32_t>(std::size(kSizes))) code = 1;
  const Size& size = kSizes[code - 1];
  return {code, size.width, size.height};
}

}  // namespace qox::PDF
