/*
 * Puts a server under load for a limited time, by keeping one thread busy or by holding memory.
 * RunLoadTest picks the kind of load from "type" and reads the numbers from the same arguments;
 * the work is done on the calling thread, so the operation answers only when the load is over. The
 * type "fuzz_test" goes elsewhere, to the exercise that undoes and edits.
 */
#include "convert/context/run/LoadTests.h"

#include <algorithm>
#include <chrono>
#include <random>
#include <thread>

#include "base/core/Exception.h"
#include "convert/context/exercise/UndoExercise.h"

namespace qox::PDF {

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

// Times are held between 0 and 86400 seconds, so a negative one becomes 0 and a huge one ends
// after a day.
double GetSeconds(const OperationInput& input, const char* name) {
  constexpr double kMost = 86400;
  return std::clamp(input.args.Get(name).GetDouble(), 0.0, kMost);
}

JSONValue UseProcessor(double seconds) {
  JSONValue answer = JSONValue::NewDict();
  std::minstd_rand numbers(std::random_device{}());
  for (const auto begin = Clock::now(); Clock::now() - begin < Seconds(seconds);) {
    // Many numbers are drawn between two looks at the clock, so that the time goes into computing.
    // With 0 seconds the loop never runs and the answer has no "ret".
    numbers.discard(10000);
    answer.Put("ret", static_cast<double>(numbers()) / decltype(numbers)::max());
  }
  return answer;
}

JSONValue UseMemory(double ramp, double seconds, double gigabytes) {
  constexpr size_t kSteps = 1024;
  std::vector<std::vector<char>> blocks(kSteps);
  // Each of the 1024 blocks gets an equal share: 1.5 gigabytes make blocks of 1572864 bytes.
  const auto size = static_cast<size_t>(std::clamp(gigabytes, 0.0, 1024.0) * (1 << 30) / kSteps);
  for (std::vector<char>& block : blocks) {
    // Writing a 1 to each byte makes the system provide the pages; memory that is only reserved
    // might not count.
    block.assign(size, 1);
    std::this_thread::sleep_for(Seconds(ramp / kSteps));
  }
  // The blocks live until the function returns, so the full amount is held for this time after the
  // ramp.
  std::this_thread::sleep_for(Seconds(seconds));
  return JSONValue::NewDict();
}

}  // namespace

JSONValue RunLoadTest(const OperationInput& input) {
  const std::string type = input.GetText("type");
  if (type == "fuzz_test") return RunUndoExercise(input);
  if (type == "eat_cpu") return UseProcessor(GetSeconds(input, "time"));
  // Whatever is left must be "eat_mem"; other types fail here, before memory is taken.
  QOX_REQUIRE_AS("op_is_ok", type == "eat_mem", "debug");
  return UseMemory(GetSeconds(input, "ramp_time"), GetSeconds(input, "time"), input.args.Get("num_gb").GetDouble());
}

}  // namespace qox::PDF
