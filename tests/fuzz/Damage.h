// What becomes of files on bad days.
#pragma once

#include <random>
#include <string>

void Damage(std::string& data, std::mt19937& random);
