// A drawing whose drafting standard has the default content of a version, and what a test adds to it.
#pragma once

#include <gtest/gtest.h>

#include "host/drawing/toolboxes.h"
#include "host/standard/tree.h"
#include "host/standard/values.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "interfaces/text.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"
#include "tests/scene.h"

class StandardTest : public testing::Test {
 protected:
  // Makes it a standard of that version. Default content of a version replaces what is there.
  void Fill(const char* parentName, int version, int defaultContent = 0) {
    parentName_ = parentName;
    QORIDftStandard_var(standard)->SetParentName(QORUnicodeString(parentName).View().data());
    standard->GetAttribute("Version")->SetInt(version);
    if (defaultContent) {
      tree.DecodeXML(QORAnnStandardXMLParser().SaveInText(), 0);
      Add({"Dimension.TXTLeaderGap:float:2.5", "DressUp"});
      for (const UpgradeStep& step : UpgradeSteps) {
        if (step.version > defaultContent) break;
        StandardEditor editor = Edit();
        step.upgrade(editor);
      }
    }
    QORIDftAnnDataFromStd_var(standard)->ResetCache();
  }
  // Records of a list: {"Name:string:Mine", "Type:int:22"}.
  void AddRecord(const char* list, StandardLines values) {
    Edit().AddRecord(std::string("Root.") + list, "Record", values);
  }
  void Add(StandardLines lines) { Edit().Add("Root", lines); }
  StandardEditor Edit() { return StandardEditor(tree, parentName_, true); }

  const Scene scene;
  const QORISpecObject_var standard = QORAnnModelToolbox::GetStandard(scene.view);
  const QORISpecObject_var note = scene.Add("DrwSimpleText");
  const QORIContainer_var drawing = scene.GetContainer();
  QORAnnStandardXMLParser& tree = *QORGetStandardTree(drawing);

 private:
  QORUnicodeString parentName_ = "ISO";
};
