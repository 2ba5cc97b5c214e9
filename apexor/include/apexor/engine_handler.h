#pragma once

#include <memory>
#include <string_view>

#include "apexor/char_type.h"
#include "apexor/ink.h"

namespace SCRB {

class ClassifierManager;
class Context;
class InkSetRO;
class PostClassifierManager;
class PostprocessorManager;
class PreClassifierManager;
class PreprocessorManager;
class TemplateMatchingContext;

// The template-matching engine's front door: recognises one handwritten character at a time.
//
//   EngineHandler engine;
//   engine.SetTemplate(blocks);            // once
//   engine.SetLang(language, type, 0);
//   engine.SetType(type);
//   engine.Clear();                        // for each character
//   engine.Add(x, y); ... engine.EndStroke();
//   engine.Run(codes, distances, 10, &count);
//
// Results come in ascending distance; lower is better.
class EngineHandler : public Object {
 public:
  EngineHandler();
  ~EngineHandler() override;
  EngineHandler(const EngineHandler&) = delete;
  EngineHandler& operator=(const EngineHandler&) = delete;

  // SetLang comes before SetType, which also chooses the preprocessors.
  ResultCode SetLang(uint32_t language, uint32_t type, uint32_t language2);
  ResultCode SetType(uint32_t type);
  CharType GetCharType() const;

  // Candidates further away than this are dropped. 0 and 0xFFFFFFFF are refused.
  ResultCode SetCutoff(uint32_t cutoff);
  // How many of the nearest templates give candidates. Several may be of the same character. 0 is refused.
  ResultCode SetNearest(uint32_t count);

  // How much it counts, in percent, whether candidates look like people's characters as a whole. 0 at first. Known are
  // the letters of Hebrew where SetLang names it, else the characters of ASCII.
  void LookAtShapes(uint32_t trust);

  // The area the user writes in, in input coordinates. Lets small marks be told from dots.
  ResultCode SetArea(uint16_t left, uint16_t top, uint16_t right, uint16_t bottom);

  // Adds the characters of a zero-terminated text to those that the languages' templates may answer.
  ResultCode SetCodeSet(const WideChar* codes);
  // Replaces the characters that the caller wants; they narrow only the scripts and cases they belong to.
  ResultCode SetUserCodes(std::u16string_view codes);

  // Whether a template may answer this character, of those below 0x2000.
  bool CanAnswer(WideChar character);

  ResultCode Clear();
  ResultCode Add(uint16_t x, uint16_t y);
  ResultCode EndStroke();

  ResultCode Run(Ink* ink);
  ResultCode Run();
  // Copies at most max results; count may be null.
  ResultCode Run(uint16_t* codes, uint32_t* distances, uint32_t max, uint32_t* count);

  // The distance from the current ink to the nearest template of any type, whatever the current language; languages
  // with bits above 0x800 don't take part.
  ResultCode ComputeSimilarity(int32_t* best);

  // The images and sets stay the caller's and must outlive their use here.
  ResultCode ClearTemplate();
  ResultCode SetTemplate(const InkSetRO* set);
  ResultCode SetTemplate(const uint8_t* image, uint32_t size);
  ResultCode SetTemplate(const vector<TemplateData>& blocks);

  // The user's own way of writing a character: the current ink becomes a template for the label. Refused when it lies
  // too close to a template that's there already.
  ResultCode RegisterUserTemplate(const WideChar* label, const CharType* type);
  ResultCode RegisterUserTemplate(const WideChar* label);
  ResultCode UnregisterUserTemplate(uint16_t index);
  ResultCode ClearUserTemplate();
  // The image belongs to the engine and lives until the next change of the user templates.
  ResultCode StoreUserTemplate(const uint8_t** image, uint32_t* size);
  ResultCode LoadUserTemplate(const uint8_t* image, uint32_t size);

  ResultCode GetUserTemplateSize(uint16_t* count);
  // Room needed for the points of a user template: its points and one separator per stroke.
  ResultCode GetUserTemplateInkPointSize(uint16_t index, uint32_t* size);
  // After each stroke comes a separator: x = 0xFFFF, y = the stroke's number from 0. Label and points may be null.
  ResultCode GetUserTemplateInkPoint(uint16_t index, const WideChar** label, tagPoint* points);

 private:
  // Not so when there was no memory for them.
  bool HasStages() const;
  ResultCode SetCandidate(Ink* ink);
  TemplateMatchingContext* Templates();
  const Ink* UserTemplate(uint16_t index);

  std::unique_ptr<Context> m_pContext;
  std::unique_ptr<PreprocessorManager> m_preprocessors;
  std::unique_ptr<PreClassifierManager> m_preClassifier;
  std::unique_ptr<ClassifierManager> m_classifier;
  std::unique_ptr<PostClassifierManager> m_postClassifier;
  std::unique_ptr<PostprocessorManager> m_postprocessor;

  Ink m_ink;
  uint32_t m_lang = 0xFFFFFFFF;  // unset
  uint32_t m_lang2 = 0xFFFFFFFF;
  uint32_t m_cutoff = 0xFFFFFFFF;
  uint32_t m_shapeTrust = 0;
};

}  // namespace SCRB
