// How the host's other folders take part in the life of features.
#pragma once

#include <memory>
#include <vector>

class QORAttributeKey;
class QORBaseUnknown_Associations;
class QORFeature;

// Data of another folder inside the record: copied, deleted and undone with the feature.
class QORFeatureData {
 public:
  virtual ~QORFeatureData() = default;
  virtual std::shared_ptr<QORFeatureData> Copy() const = 0;
  // On a pasted copy: replace what this points at by its copy, where there is one.
  virtual void Remap(const QORBaseUnknown_Associations&) {}
};

// Told of every change of every record, synchronously. Make one static object of the derived class.
class QORFeatureListener {
 public:
  QORFeatureListener();
  virtual void ValueChanged(QORFeature&, QORAttributeKey&) {}      // written, unset or removed from a list
  virtual void AttributeChanged(QORFeature&, QORAttributeKey&) {}  // an attribute was added or removed
  virtual void DataChanged(QORFeature&) {}                         // by Changed()
  virtual void Deleting(QORFeature&) {}                            // still whole
  virtual void Updated(QORFeature&) {}                             // Build has succeeded in an update

  static const std::vector<QORFeatureListener*>& GetAll();
  inline static int muted = 0;  // nobody is told while this is not 0

 protected:
  ~QORFeatureListener() = default;
};
