// How long units are. Whoever converts lengths takes them from here.
#pragma once

constexpr double MillimetresInMetre = 1000, MillimetresInInch = 25.4;
constexpr double MetresInInch = 0.0254, MetresInFoot = 0.3048;
