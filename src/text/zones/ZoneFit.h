// Fits recognized zones to the text of their page, and takes the text out that they stand for.
#pragma once

#include <span>
#include <vector>

#include "text/layout/Blocks.h"
#include "text/zones/Zone.h"

namespace qox::PDF::Text {

// The blocks of one direction, a quarter turn or none. Zones are on the page, the blocks in their frame.
struct Layer {
  Matrix2D to_frame;
  std::vector<Block>* blocks;
};

// What stands for a zone among the text: a run with one glyph
constexpr char16_t kZoneUnit = 0xFFFF;
constexpr int32_t kZonePosition = -3;  // of the first zone; the others count down from there
constexpr uint32_t GetZoneIndex(int32_t position) noexcept { return static_cast<uint32_t>(kZonePosition - position); }
inline bool IsZone(const Run& run) noexcept { return run.fragments[0].glyphs[0].position <= kZonePosition; }

// One figure often comes in pieces, and two recognizers may find the same one.
void JoinZones(std::vector<Zone>& zones);
// Zones grow over lines that mostly belong to them, and their edges move off lines that they only touch.
void FitZones(std::vector<Zone>& zones, std::span<const Layer> layers);
// Takes out the lines that lie in the zone. What stands above and below them in their paragraph stays, as paragraphs of
// its own.
void TakeText(const Zone& zone, const Layer& layer);
// Puts what stands for a small zone, such as a formula, into the line that it interrupts. False when there is none.
bool InsertIntoLine(RunPtr& zone, const Layer& layer);
// The distances of such zones from the text around them
void FindMargins(const Line& line, std::vector<Zone>& zones);
// Text that runs in quarter turns against the page as it is displayed has rows and columns of its own.
void TurnTable(Table& table, uint32_t turns);
// Lines outside of what the cells hold push the edges of the table away from them.
void TrimTable(Table& table, const Rect& content, std::span<const Layer> layers);

}  // namespace qox::PDF::Text
