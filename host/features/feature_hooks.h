// How the host's other folders take part in the life of features.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/runtime/object.h"

class QORAttributeKey;
class QORBaseUnknown_Associations;
class QORFeature;
class QORFeatureContainer;

// Data of another folder inside the record: copied, deleted and undone with the feature.
class QORFeatureData {
 public:
  virtual ~QORFeatureData() = default;
  virtual std::shared_ptr<QORFeatureData> Copy() const = 0;
  // On a pasted copy: replace what this points at by its copy, where there is one.
  virtual void Remap(const QORBaseUnknown_Associations&) {}
};

// Many features own a part that hardly anybody looks at, and that is made of one number. It is made when somebody first
// asks for the attribute that holds it: until then the number stands there in its place.
class QORPartMaker {
 public:
  virtual ~QORPartMaker() = default;
  virtual QORBaseUnknown_var Make(QORFeatureContainer* container, double value) const = 0;
  virtual void SetValue(QORFeature& part, double value) const = 0;  // undone with the part, told to nobody

  virtual bool Answers(const char* interfaceName) const = 0;  // whether a part will
  static bool AnyAnswers(const char* interfaceName);

  // The makers of parts that features start with, by the type of the part; null: these are made with their owner.
  static const QORPartMaker*& OfStart(const std::string& type);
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
