#pragma once

#include "hwr/context/languageconverter.h"
#include "hwr/context/resultobject.h"
#include "hwr/context/settingobject.h"
#include "hwr/enginehandler/abstractenginehandler.h"

namespace kavrin::hwr {

// The library's engine. It keeps a chain of processors wired for the languages of the last request, rewires it when
// they change, and takes an ink along that chain into the result object.
class UmberEngineHandler : public AbstractEngineHandler {
 public:
  UmberEngineHandler* Clone() const override { return new UmberEngineHandler(*this); }

  Result Run(const Trace& trace) override;
  // Recognises a gesture instead of text.
  virtual Result Gesture(const Trace& trace);

  // Takes the languages of the next request; 2 for an empty map.
  Result set_range(const lm::LanguageRangeMap& map) override;
  void set_library_path(const char* path) override;
  void set_resource_path(const char* path) override;
  Result Update() override;

  // The directory that recognised inks are written to; empty turns writing off.
  Result SetOutputInkPath(const String& path);
  // 7 while writing is off.
  Result GetOutputInkPath(String& path) const;

  // The codes of the installed languages, separated by commas. Valid until the next call.
  const WideString* available_language();

  const LanguageConverter& language_converter() const { return language_converter_; }

 private:
  using Candidate = Recognizer::Candidate;
  using Candidates = Recognizer::Candidates;

  // Makes a block of the result for each position, with its texts as they are. More ink can't change what is complete.
  Result AppendBlocks(MutableArray<Candidates>& positions, bool complete);
  // Lets the language model join the lists into ranked readings. They point to the candidates, whose texts they take.
  Result RunLanguageModel(MutableArray<Candidates>& lines);
  // Makes a block of the result for each position of the best reading: its text, then the position's other candidates.
  Result UpdateResultContext();

  String output_ink_path_;
  String library_path_;
  WideString available_language_;
  LanguageConverter language_converter_;
};

}  // namespace kavrin::hwr
