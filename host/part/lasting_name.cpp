/*
 * Turns labels and shapes of cells into 32-bit numbers, and shows a face as another revision of
 * its part would have it. A label is split into its faces: the feature of each is looked up in the
 * tool behind the access, Identify names it by document and place, and all names go into one
 * digest. QORSeeFrom instead looks for the counterpart of the whole tool in the revision and
 * renumbers the face to match it.
 */
#include "host/part/lasting_name.h"

#include <set>

#include "host/features/revisions.h"
#include "host/modeler/renumbered.h"
#include "host/part/outline.h"
#include "host/part/tool.h"
#include "host/part/translation.h"
#include "host/runtime/digest.h"

// Unique among all features. With a revision of the part: as that has it, also when it is gone there.
static std::string Identify(const QORFeature& tool, const QORFeature& feature, QORDocument* revision) {
  const QORFeature* const there = revision ? QORRevisions::FindCounterpart(feature, *revision) : nullptr;
  const std::string former = revision && !there ? QORRevisions::FindPlaceOfGone(feature, *revision) : std::string();
  // A feature with neither a counterpart nor a former place in the revision still gets the
  // revision's identifier if part::IsFree holds, but then with its own place.
  const bool isThere = there || !former.empty() || (revision && part::IsFree(tool, feature, *revision));
  const QORDocument& document = isThere ? *revision : *feature.GetContainer()->GetDocument();
  return document.GetIdentifier().ConvertToChar() + (former.empty() ? (there ? *there : feature).GetPlace() : former);
}

std::uint32_t QORNumberCellName(const QORIBRepAccess_var& access, const QORCellName& label, QORDocument* revision) {
  const QORFeature* const tool = part::GetToolOf(access);
  std::set<std::string> names;  // in another order than the numbers
  for (const std::string& face : label.GetFaces()) {
    const int number = QORFaceName(face).feature;
    const QORISpecObject_var feature = tool ? part::FindFeature(*tool, number) : nullptr;
    if (!feature) return 0;
    const QORFeature* const there =
        revision ? QORRevisions::FindCounterpart(*QORFeature::Of(feature), *revision) : nullptr;
    const QORFaceName::Twin twin = there ? part::FindTwin(*QORFeature::Of(feature), *there, number) : number;
    // As many characters are cut off the front as the feature number has digits, two for 12:
    // Identify's text stands in for that number.
    names.insert(Identify(*tool, *QORFeature::Of(feature), revision) + '\n' +
                 QORFaceName(face).Renumber({{number, twin}}).Write().substr(std::to_string(number).size()));
  }
  QORDigest digest;
  // The closing zero is counted in, so that "ab" and "c" don't give the same bytes as "a" and
  // "bc".
  for (const std::string& name : names) digest.Add(name.c_str(), name.size() + 1);
  return names.empty() ? 0 : static_cast<std::uint32_t>(digest.Get() >> 32);
}

std::uint32_t QORNumberShape(const QORCell_var& cell) {
  return cell ? static_cast<std::uint32_t>(cell->GetShapeTrace()) : 0;
}

QORSeenFace QORSeeFrom(QORDocument& revision, const QORIBRepAccess_var& access, const QORFace_var& face) {
  const QORFeature* const tool = part::GetToolOf(access);
  const QORDocument::Reading reading(revision);
  const QORFeature* const there = tool ? QORRevisions::FindCounterpart(*tool, revision) : nullptr;
  if (!there) return {face, face->GetAxesOfPart()};
  const part::ToolElsewhere other(revision.GetIdentifier().ConvertToChar(), there->GetPlace());
  // Numbers are matched for the whole tool, not for this face's feature alone.
  const QORFace_var seen = QORSeeRenumbered(face, part::SeeFromHere(other, *tool, part::FindAllNumbers(*tool, other)));
  return {seen, seen->GetAxesOfPart()};
}
