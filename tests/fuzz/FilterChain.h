// Filters by name, with their parameters: "Flate,png:4:3:8" is a list of stages, in the order in which data pass them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "io/streams/Filter.h"

struct Stage {
  std::string name;
  std::vector<int> parameters;
};

std::vector<Stage> ParseStages(const std::string& text);

// Numbers that are not given take the usual values. Both raise on a name that they don't know.
std::unique_ptr<qox::Filters::Filter> MakeDecoder(const Stage& stage, std::unique_ptr<qox::Filters::Filter> source);
std::unique_ptr<qox::Filters::Filter> MakeEncoder(const Stage& stage, std::unique_ptr<qox::Filters::Filter> sink);
