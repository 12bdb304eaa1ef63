// The arms of an angle by its sector, for plain arithmetic.
#pragma once

#include <cmath>

struct Arms {
  bool isFirstReversed, isSecondReversed, areExchanged;
  // In degrees, counter-clockwise from the first arm to the second.
  double GetAngle(double first, double second) const {
    first += isFirstReversed ? 180 : 0;
    second += isSecondReversed ? 180 : 0;
    return std::fmod((areExchanged ? first - second : second - first) + 720, 360);
  }
};
constexpr Arms armsOfSectors[] = {{false, false, false}, {false, true, true},  {true, true, false},
                                  {true, false, true},   {false, false, true}, {false, true, false},
                                  {true, true, true},    {true, false, false}};
