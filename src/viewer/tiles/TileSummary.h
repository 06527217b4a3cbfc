// What all viewers of the program keep in their tiles, for those who look for memory.
#pragma once

#include <memory>
#include <string>

#include "viewer/tiles/TileStore.h"

namespace qox::View {

// Viewers are numbered from 0 on. Their stores may go at any time.
void AddToTileSummary(const std::shared_ptr<TileStore>& tiles);
std::string WriteTileSummary();  // as JSON; empty before there was any viewer

}  // namespace qox::View
