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
    names.insert(Identify(*tool, *QORFeature::Of(feature), revision) + '\n' +
                 QORFaceName(face).Renumber({{number, twin}}).Write().substr(std::to_string(number).size()));
  }
  QORDigest digest;
  for (const std::string& name : names) digest.Add(name.c_str(), name.size() + 1);
  return names.empty() ? 0 : static_cast<std::uint32_t>(digest.Get() >> 32);
}

// How the part would lie there, by all that both have. None: the same features tell it as there. A tube looks the same
// however it is turned about its axis: only its bores tell that then, which no axes go by.
static std::optional<QORMath3x3Matrix> TurnAxesOfPart(const QORFeature& there, const QORFeature& tool,
                                                      const QORFace_var& seen) {
  constexpr int facesOnly = 2;
  QORListValQORBaseUnknown_var faces;
  if (const QORBody_var body = QORIGeometricalElement_var(&there)->GetBody()) body->ListCells(facesOnly, faces);
  const QORFace_var any = faces[1];
  if (!any || (seen->GetHand() && QORPartAxes::Find(any).tellers == QORPartAxes::Find(seen).tellers)) return {};
  for (const QORBaseUnknown_var& each : QORFields(&there).GetObjects("Features")) {
    const QORFeature& feature = *QORFeature::Of(each);
    if (const QORFeature* const twin = QORRevisions::FindCounterpart(feature, *tool.GetContainer()->GetDocument()))
      return QORRevisions::FindTurn(feature, *twin) * any->GetAxesOfPart();
  }
  return {};
}

QORSeenFace QORSeeFrom(QORDocument& revision, const QORIBRepAccess_var& access, const QORFace_var& face) {
  const QORFeature* const tool = part::GetToolOf(access);
  const QORDocument::Reading reading(revision);
  const QORFeature* const there = tool ? QORRevisions::FindCounterpart(*tool, revision) : nullptr;
  if (!there) return {face, face->GetAxesOfPart()};
  const part::ToolElsewhere other(revision.GetIdentifier().ConvertToChar(), there->GetPlace());
  const QORFace_var seen = QORSeeRenumbered(face, part::FindAllNumbers(*tool, other));
  return {seen, TurnAxesOfPart(*there, *tool, seen).value_or(seen->GetAxesOfPart())};
}
