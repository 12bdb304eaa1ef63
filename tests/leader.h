// Notes that point at something.
#pragma once

#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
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
