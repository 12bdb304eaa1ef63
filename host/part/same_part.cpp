/*
 * Tells whether two tools have bodies of the same shape, and by which motion the one becomes the
 * other, so that cells can be carried between them. Find does the comparison and keeps its outcome
 * with the container of the first tool, as it is asked again for the same pair. FindFrom first
 * looks up the counterpart in a revision and then goes through Find; Carry and CarryBack use the
 * motion that was found.
 */
#include "host/part/same_part.h"

#include <map>

#include "host/features/revisions.h"
#include "host/modeler/same_shape.h"
#include "host/part/outline.h"
#include "host/part/tool.h"

namespace {

// By the other tool and the own one.
struct KnownMotions {
  struct Known {
    int tag = 0, otherTag = 0;               // of the bodies that were compared
    std::optional<QORMath3x3Matrix> placed;  // as it was told then
    std::optional<QORMathTransformation> motion;
  };
  std::map<std::string, Known> all;
};

// Two missing turns are the same, but a missing one differs from a given one, even from the
// identity.
bool AreSame(const std::optional<QORMath3x3Matrix>& turn, const std::optional<QORMath3x3Matrix>& other) {
  return turn && other ? (turn->Inverse() * *other).IsIdentity() : turn.has_value() == other.has_value();
}

// A mere shift leaves all three axes parallel to themselves and is no turn.
bool IsTurned(const QORMathTransformation& motion) {
  const QORMath3x3Matrix matrix = motion.GetMatrix();
  const auto keepsAxis = [&](const QORMathVector& axis) { return (matrix * axis).IsParallel(axis); };
  return !keepsAxis({1, 0, 0}) || !keepsAxis({0, 1, 0}) || !keepsAxis({0, 0, 1});
}

// What all others were added to.
bool HasBodyStayed(const QORFeature& tool, QORDocument& other) {
  // The first feature stands for the body. Without features the answer is false, and Find keeps
  // its motion.
  const std::vector<QORBaseUnknown_var> features = QORFields(&tool).GetObjects("Features");
  const QORFeature* const there =
      features.empty() ? nullptr : QORRevisions::FindCounterpart(*QORFeature::Of(features[0]), other);
  return there && QORRevisions::AreAlikeFromAbove(*QORFeature::Of(features[0]), *there);
}

}  // namespace

std::optional<QORSamePart> QORSamePart::Find(const QORFeature& tool, const QORFeature& other) {
  const QORIGeometricalElement_var own = &tool, there = &other;
  const QORBody_var body = own->GetBody(), otherBody = there->GetBody();
  if (!body || !otherBody) return {};
  QORDocument& document = *other.GetContainer()->GetDocument();
  // The line break keeps place and number apart: a place ending in 1 with tool 23 would otherwise
  // read like one ending in 12 with tool 3.
  const std::string key =
      document.GetIdentifier().ConvertToChar() + other.GetPlace() + '\n' + std::to_string(tool.GetNumber());
  // These names refer into the stored entry, so what is assigned to them is there at the next
  // call. A new entry has tags of 0 and no motion.
  auto& [tag, otherTag, placed, motion] = tool.GetContainer()->GetFindings<KnownMotions>().all[key];
  // The new placement is stored at once, while the former one is still needed for the test below.
  const std::optional<QORMath3x3Matrix> former = std::exchange(placed, QORRevisions::FindPlaced(tool, other));
  // An empty motion is kept too: a pair that didn't match is not compared again until a tag or the
  // placement changes.
  if (tag != body->GetTag() || otherTag != otherBody->GetTag() || !AreSame(former, placed)) {
    motion = QORFindMotion(body, otherBody, part::ListTwins(tool, other), placed);
    // A square part has the same shape on its side. But where its body has stayed, what that bears has moved.
    if (motion && !placed && IsTurned(*motion) && HasBodyStayed(tool, document)) motion.reset();
  }
  tag = body->GetTag();
  otherTag = otherBody->GetTag();
  return motion ? std::optional(QORSamePart{body, otherBody, *motion}) : std::nullopt;
}

std::optional<QORSamePart> QORSamePart::FindFrom(QORDocument& revision, const QORIBRepAccess_var& access) {
  const QORFeature* const tool = part::GetToolOf(access);
  const QORDocument::Reading reading(revision);
  const QORFeature* const former = tool ? QORRevisions::FindCounterpart(*tool, revision) : nullptr;
  // The counterpart goes first, so Carry leads from the revision to the part of the access, and
  // CarryBack into the revision.
  return former ? Find(*former, *tool) : std::nullopt;
}

QORCell_var QORSamePart::Carry(const QORCell_var& cell) const { return QORFindAfterMotion(cell, motion, other); }
QORCell_var QORSamePart::CarryBack(const QORCell_var& cell) const {
  return QORFindAfterMotion(cell, motion.Inverse(), body);
}
