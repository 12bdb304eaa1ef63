// How long units are, what they are called, and how standards write numbers in them. Whoever needs any of it takes it
// from here.
#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "host/math/math2d.h"

constexpr double MillimetresInMetre = 1000, MillimetresInInch = 25.4;
constexpr double MetresInInch = 0.0254, MetresInFoot = 0.3048;

// What users choose to read values in.
struct QORUnitOfValues {
  enum Quantity { Length, Angle };
  enum Counted { Millimetres = 1, Inches, Radians, Degrees, Grads };
  Quantity quantity;
  std::string_view name;
  const char* symbol;
  double size;  // in metres or radians
  int format;   // its number in value formats; -1: none
  int control;  // and in the controls of panels
  // What standards count in for it, as they number that, and their format for it; null: none.
  Counted counted;
  const char* standardFormat;
};
// The first one of a quantity is the usual one.
inline constexpr QORUnitOfValues QORUnitsOfValues[] = {
    {QORUnitOfValues::Length, "MM", "mm", 0.001, 0, 45, QORUnitOfValues::Millimetres, "NUM.DIMM"},
    {QORUnitOfValues::Length, "METER", "m", 1, 2, 43, QORUnitOfValues::Millimetres, "NUM.DIMM"},
    {QORUnitOfValues::Length, "CM", "cm", 0.01, 3, 46, QORUnitOfValues::Millimetres, "NUM.DIMM"},
    {QORUnitOfValues::Length, "KM", "km", 1000, 4, 47, QORUnitOfValues::Millimetres, "NUM.DIMM"},
    {QORUnitOfValues::Length, "INCH", "in", MetresInInch, 1, 48, QORUnitOfValues::Inches, "NUM.DINC"},
    {QORUnitOfValues::Length, "FOOT", "ft", MetresInFoot, 5, 49, QORUnitOfValues::Inches, "NUM.DINC"},
    {QORUnitOfValues::Length, "F_I_F64", "ft", MetresInFoot, 6, 50, QORUnitOfValues::Inches, "NUM.DINC"},
    {QORUnitOfValues::Length, "F_I_F16", "ft", MetresInFoot, 7, 51, QORUnitOfValues::Inches, "NUM.DINC"},
    {QORUnitOfValues::Length, "F_I_DEC", "ft", MetresInFoot, 8, 52, QORUnitOfValues::Inches, "NUM.DINC"},
    {QORUnitOfValues::Angle, "DEGREE", "deg", QORDegreeToRadian, 10, 12, QORUnitOfValues::Degrees, "NUM.ADMS"},
    {QORUnitOfValues::Angle, "RADIAN", "rad", 1, 11, 11, QORUnitOfValues::Radians, "NUM.ARAD"},
    {QORUnitOfValues::Angle, "GRADE", "grad", QORDegreeToRadian * 0.9, 12, 15, QORUnitOfValues::Grads, "NUM.ADMS"},
    {QORUnitOfValues::Angle, "DEGMINSEC", "deg", QORDegreeToRadian, -1, 12, QORUnitOfValues::Degrees, nullptr},
};

// The one that fits; null when none does.
template <class F>
constexpr const QORUnitOfValues* QORFindUnitOfValues(F fits) {
  const auto* found = std::ranges::find_if(QORUnitsOfValues, fits);
  return found == std::end(QORUnitsOfValues) ? nullptr : found;
}
constexpr const QORUnitOfValues& QORGetUsualUnit(QORUnitOfValues::Quantity quantity) {
  return *QORFindUnitOfValues([quantity](const QORUnitOfValues& each) { return each.quantity == quantity; });
}
