// Notes that point at something.
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "host/drawing/annotation_parts.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"

// Gives the note a leader, whose tip lies there on the target.
inline QORIDrwLeader_var AddLeader(const QORBaseUnknown_var& note, const QORMathPoint2D& tip,
                                   const QORBaseUnknown_var& target) {
  const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(QORISpecObject_var(note)->GetFeatContainer());
  leader->SetPoint(0, tip.x, tip.y);
  QORIDrwEltWithLeader_var(note)->AddLeader(leader);
  EXPECT_EQ(leader->SetPointedElement(target), S_OK);
  return leader;
}

// Somewhere on the line that is drawn, but not in its middle. None: it is no curve.
inline std::optional<QORMathPoint2D> FindPlaceOn(const QORBaseUnknown_var& line) {
  const IDMCurve2D_var curve = line;
  double low = 0, high = 0;
  if (!curve || FAILED(curve->GetParamExtents(&low, &high))) return {};
  double parameter = low + 0.3 * (high - low);
  QORMathPoint2D place;
  curve->GetPointAtParam(1, &parameter, &place.x);
  return place;
}

// Writes a text above that place, which points there.
inline QORIDrwLeader_var WriteNote(const QORIView_var& view, const QORMathPoint2D& tip,
                                   const QORBaseUnknown_var& target) {
  QORUnicodeString words = "Deburr";
  return AddLeader(QORDrwSimpleTextFactory(view).CreateFeatText(tip.x, tip.y + 90, JustifyLeft, 5, 1, &words, nullptr),
                   tip, target);
}
