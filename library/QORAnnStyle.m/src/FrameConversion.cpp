/*
 * Helps annotations keep their look when the standard behind them is replaced. ListStandardFrames
 * reads the frames that a standard defines, MatchFrames pairs old ones with new ones of the same
 * type and size, and RenameFrame gives an annotation the name found for its frame type. The lists
 * of both standards are thus needed before an annotation can be renamed. AlignUprightOrientation
 * works apart from these: it inverts the reference of a vertical text where the two run against
 * each other.
 */
#include "library/QORAnnStyle.m/LocalInterfaces/FrameConversion.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/annotation_parts.h"
#include "host/features/fields.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"

namespace {

enum Size : unsigned { Length = 1, Height = 2, Radius = 4, Offset = 8 };
constexpr unsigned Box = Length | Height, Flag = Box | Offset, Ring = Radius | Offset;
// Those that make the frame, by its type.
constexpr unsigned DefiningSizes[] = {0,   Box, Length, Radius, Radius, Length, Box, Flag,   Flag, Flag, Box,
                                      Box, Box, Box,    Radius, Ring,   Radius, Box, Radius, Ring, Box,  Flag};
// One entry for each built-in frame, in the order of the types: HasSameShape takes the distance
// from FirstStandardFrame as the index.
static_assert(std::size(DefiningSizes) == std::size(BuiltInFrames));

bool HasSameShape(const QORDrwFrameData& a, const QORDrwFrameData& b) {
  // A type below FirstStandardFrame gives a negative distance, which turns into a huge unsigned
  // number and so fails the range check below.
  const std::size_t shape = static_cast<std::size_t>(a.Type - FirstStandardFrame);
  if (a.Type != b.Type || shape >= std::size(DefiningSizes)) return false;
  const auto isSame = [&](Size size, double QORDrwFrameData::*member) {
    // A size that doesn't define the frame may differ: entry 2 has Length alone, so two such
    // frames match even with heights 5 and 8.
    return !(DefiningSizes[shape] & size) || std::abs(a.*member - b.*member) <= GetDrwTolerance(DrwLength);
  };
  return isSame(Length, &QORDrwFrameData::Length) && isSame(Height, &QORDrwFrameData::Height) &&
         isSame(Radius, &QORDrwFrameData::Radius) && isSame(Offset, &QORDrwFrameData::Offset);
}

}  // namespace

std::vector<StandardFrame> ListStandardFrames(QORIDftAnnDataFromStd& data) {
  std::vector<StandardFrame> frames;
  QORListValQORUnicodeString names;
  data.GetFrameNameList(names);
  for (const QORUnicodeString& name : names) {
    QORDrwFrameData frame;
    int type = FrameNone;
    if (FAILED(data.GetFrameValues(name, type, frame.Behavior, frame.Length, frame.Height, frame.Radius, frame.Offset,
                                   frame.VerticalMargin, frame.HorizontalMargin)))
      continue;
    frame.Type = static_cast<QORDrwFrameType>(type);
    // The first standard type itself stays out: its table entry is 0, so two frames of it would
    // match whatever their sizes.
    if (type > FirstStandardFrame) frames.push_back({name, frame});
  }
  return frames;
}

FrameNames MatchFrames(const std::vector<StandardFrame>& oldFrames, const std::vector<StandardFrame>& newFrames) {
  FrameNames names;
  for (const StandardFrame& old : oldFrames) {
    const auto found = std::find_if(newFrames.begin(), newFrames.end(),
                                    [&](const StandardFrame& each) { return HasSameShape(old.data, each.data); });
    // Names go by type alone, so among several old frames of one type the first that has a match
    // decides.
    if (found != newFrames.end()) names.try_emplace(old.data.Type, found->name);
  }
  return names;
}

void RenameFrame(const QORBaseUnknown_var& annotation, const FrameNames& names) {
  const QORIDrwTextProperties_var text = annotation;
  const QORIDrwEltWithLeader_var withLeader = annotation;
  QORDrwFrameType type = FrameNone;
  if (names.empty() || !text || !withLeader || FAILED(text->GetFrameType(type))) return;
  const auto found = names.find(type);
  if (found == names.end()) return;

  struct Anchored {
    QORIDrwLeader_var leader;
    int anchor = 0;
  };
  std::vector<Anchored> leaders;
  for (int i = 1; i <= withLeader->GetNbLeader(); ++i) {
    Anchored each{withLeader->GetLeader(i)};
    int unused = 0;
    // All anchors are read before anything is set, so a leader that fails here leaves the
    // annotation unchanged.
    if (AnnFails(each.leader && SUCCEEDED(each.leader->GetAnchor(each.anchor, unused)))) return;
    leaders.push_back(each);
  }
  text->SetFrameName(found->second);
  for (const auto& [leader, anchor] : leaders) leader->SetAnchorPoint(anchor);
}

void AlignUprightOrientation(const QORBaseUnknown_var& annotation) {
  constexpr int FirstModeWithoutDirection = 3;
  const QORIDrwAnnotation_var placed = annotation;
  QORIDrwAssociativeOrientation_var orientation;
  if (!placed || FAILED(placed->GetAssociativeOrientation(orientation)) || !orientation) return;
  // Once it was drawn along its element, it knows its sides: it may run against that to be read, and would go over to
  // the other one.
  if (QORFields(orientation).IsValued("Sides")) return;
  int mode = orientation->GetOrientationMode();
  if (mode < 0 || mode >= FirstModeWithoutDirection || orientation->MustBeDeleted()) return;
  const double radians = placed->GetOrientation() * QORDegreeToRadian;
  // Both +90 and -90 degrees pass, within the tolerance; texts at other angles are left alone.
  if (std::abs(std::abs(radians) - QORPIBY2) > GetDrwTolerance(DrwAngular)) return;

  QORMathPoint2D position, point;
  double parameter = 0;
  placed->GetPosition(position.x, position.y);
  orientation->GetPointAndParameter(position, point, parameter);
  orientation->Reevaluate();
  if (orientation->MustBeDeleted()) return;
  const QORMathVector2D direction = GetReferenceDirection(orientation, point, parameter, mode);
  if (direction == QORMathVector2D()) return;
  // Opposite signs mean opposite ways: a text at +90 degrees with a direction at -90 gives a
  // negative product and is inverted, while +90 for both stays.
  if (QORMathVector2D(1, 0).GetAngleTo(direction) * radians < 0) orientation->Invert();
}
