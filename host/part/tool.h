// A tool and the body that its features make. For the sources of this folder alone.
#pragma once

#include <optional>

#include "host/features/fields.h"
#include "host/part/part.h"
#include "host/part/tech_results.h"

namespace part {

struct FeatureKind;

// What one feature contributes to the body: equal steps give equal bodies.
struct Step {
  const FeatureKind* kind;
  int key;  // labels its faces
  int remove;
  std::vector<std::vector<double>> values;  // in the order of the kind's attributes
  friend bool operator==(const Step&, const Step&) = default;
};

// The tool that a feature belongs to, or the feature itself when it is one; null when there is none.
QORFeature* ToolOf(const QORBaseUnknown* feature);
const QORFeature* GetToolOf(const QORIBRepAccess_var& access);    // null: it is no access
const QORFeatureAttribute* FindFeatures(const QORFeature& tool);  // in the order in which they work
QORISpecObject_var FindFeature(const QORFeature& tool, int key);  // null: it is gone
// Unique in the tool for ever, as no number of a container is given twice.
int NewKey(const QORFeature& tool, const QORFeature& feature);
int GetNumber(const QORFeature& tool, int key);  // of the feature that got the key so, also when it is gone

// What the feature would be without the others: null where it makes nothing. Whoever asks for it removes it.
QORBody_var MakeAlone(const QORFeature& feature, const QORGeoFactory_var& factory);

// Finds an access by the text of its link name.
QORBaseUnknown_var FindAccess(QORDocument* document, const std::string& text);
// The tool has a new body: what depends on accesses to its cells is out of date.
void MarkDependentsOfCells(const QORFeature& tool);

// As the modeler takes a profile.
QORRawColldouble ListNumbers(const std::vector<double>& profile);

}  // namespace part

class QORPartTool : public QORSpecObjectExt,
                    public QORImplements<QORIMechanicalTool, QORIBasicTool, QORIGeometricalElement,
                                         QORIShapeFeatureBody, QORITerTechResBody, QORIBodyRequest> {
  QOR_CLASS(QORPartTool, QORSpecObjectExt, QORDataExtension, "PrtTool")
 public:
  int Build() override;  // not 0: the features make no body
  QORBody_var GetBody() override;
  QORISpecObject_var GetResult() override { return this; }
  HRESULT ListResults(const char* context, QORListValQORBaseUnknown_var& results) override;
  HRESULT ChangeComponentState(int from, int to, void* context) override;

 private:
  // Consecutive features that all add or all cut: the kernel does them in one go.
  struct Stage {
    std::vector<part::Step> steps;
    QORBody_var body;  // what stands after it, near the origin
  };

  bool HaveFeaturesChanged();                            // since the last call
  std::optional<std::vector<Stage>> ReadStages() const;  // nothing when two features have one key
  void NumberSides(std::vector<Stage>& stages) const;
  void BuildStages(std::vector<Stage> wanted);
  [[noreturn]] void ThrowMakesNothing(const part::Step& step) const;
  void RemoveBody();

  // When the body was last compared with the features: the changes of the tool and of these, and of all around them.
  std::pair<int, int> changes_{-1, -1};
  int allChanges_ = -1;
  std::vector<Stage> stages_;
  QORBody_var body_;  // the last one of the stages, moved to where the first feature stands
  bool failed_ = false;
  bool isDropped_ = false;
};
