// What a document stores, as text, so that tests can tell whether undo, redo or loading gives it back.
#pragma once

#include <sstream>
#include <string>

#include "host/drawing/generated.h"
#include "host/features/feature.h"
#include "host/modeler/geometry.h"

// Everything that a document stores, but for the stamps, which are numbers of this session.
inline std::string Save(const QORBaseUnknown_var& anyFeature) {
  std::ostringstream text;
  QORListValQORBaseUnknown_var members;
  // Any feature will do to name the document: all members of its container are written, in the
  // order in which they are listed.
  QORISpecObject_var(anyFeature)->GetFeatContainer()->ListMembers("QORISpecObject", members);
  for (const QORBaseUnknown_var& member : members) {
    const QORFeature& feature = *QORFeature::Of(member);
    text << feature.GetNumber() << ' ' << feature.GetMetaObject()->GetName();
    for (const QORFeatureAttribute& attribute : feature.GetAttributes()) {
      if (*attribute.key->name == "Stamps") continue;
      text << ' ' << attribute.key->name->ConvertToChar() << ':';
      for (const QORFeatureValue& value : attribute.values) {
        if (value.IsLink()) {
          // A link that leads to a feature is written as the number of that feature. Otherwise its
          // stored name is written, so that links into documents that aren't loaded are compared
          // too. The length is passed along, as the bytes needn't end with a zero.
          const _SEQUENCE_octet name = QORFeature::LinkName(&value);
          if (const QORFeature* target = value.GetFeature())
            text << '#' << target->GetNumber() << ',';
          else
            text << std::string(reinterpret_cast<const char*>(name.GetBuffer()), name.length()) << ',';
        } else {
          // Written both as a number and as text, whatever the type of the value. The stream
          // prints six significant digits, so smaller differences don't show.
          text << QORValueAs<double>(&value)
               << QORUnicodeString(QORValueAs<std::u16string>(&value).c_str()).ConvertToChar() << ',';
        }
      }
    }
    if (const QORIDrawItem_var item = member) {
      const QORGeometry_var geometry = item->GetGeometry();
      if (const QORPoint_var point = geometry) text << " at " << point->GetPoint().x << ' ' << point->GetPoint().y;
      if (const QORPCurve_var curve = geometry) {
        // The middle tells apart curves that share their ends but bulge differently; the lower
        // limit of the box tells apart those that share a middle but differ in extent.
        const QORMathPoint2D middle = curve->EvalUV(0.5 * (curve->GetLimits().GetLow() + curve->GetLimits().GetHigh()));
        text << " through " << middle.x << ' ' << middle.y << " from " << curve->GetUVBox().GetLow().GetU();
      }
    }
    text << '\n';
  }
  return text.str();
}
