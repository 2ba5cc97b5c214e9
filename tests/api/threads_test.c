/* Two threads recognise while another changes everything that the first works with: threads_test MODEL_FOLDER */

#define _GNU_SOURCE
#include <pthread.h>
#include <sched.h>
#include <stdatomic.h>
#include <unistd.h>

#include "common.h"

static const char* models;
static SCRBSetting setting;
/* The handles are atomic because main swaps those of the first page while its thread reads them.
   The second page keeps its ink and result throughout. */
static struct Page {
  _Atomic(SCRBInk) ink;
  _Atomic(SCRBResult) result;
} pages[2];
/* A request counts either as a refusal, if the engine was locked, or as a call; texts are the
   calls that gave SCRB_OK. */
static atomic_int calls, texts, refusals;
static atomic_bool done;

static void* Recognize(void* own) {
  struct Page* page = own;
  while (!done) {
    const uint32_t code = SCRBRecognize(page->ink, page->result);
    ++*(code == SCRB_LOCKED ? &refusals : &calls);
    if (code == SCRB_OK) ++texts;
    /* The ink, a setting or the engine may be gone for a moment. */
    if (code > SCRB_NO_ENGINE && code != SCRB_LOCKED) EXPECT(code, SCRB_EMPTY_INK);
    SCRBGetLanguageStatus(102, NULL, NULL);
    /* Else the other threads hardly find the engine free. */
    usleep(500);
  }
  return NULL;
}

/* A recognition in progress can hold the engine, so a locked one is asked again until it is free. */
static void Install(void) {
  uint32_t code;
  while ((code = SCRBSetAttribute(setting)) == SCRB_LOCKED) sched_yield();
  EXPECT(code, SCRB_OK);
}

/* The new setting has no language until main adds one after this returns. */
static void ReplaceSetting(void) {
  SCRBDestroySettingObject(setting);
  setting = SCRBCreateSettingObject();
  SCRBSetRecognitionMode(setting, SCRB_MULTI_CHARACTER);
  Install();
}

/* A new engine knows neither the models nor the setting, so both are handed over again. */
static void ReplaceEngine(void) {
  uint32_t code;
  EXPECT(SCRBClose(), SCRB_OK);
  while ((code = SCRBCreate()) == SCRB_LOCKED) sched_yield();
  EXPECT(code, SCRB_OK);
  EXPECT(SCRBSetExternalResourcePath(models), SCRB_OK);
  Install();
}

static void ReplacePaths(void) {
  EXPECT(SCRBSetExternalResourcePath(models), SCRB_OK);
  EXPECT(SCRBSetExternalLibraryPath(models), SCRB_OK);
  EXPECT(SCRBSetParam(SCRB_INK_DIRECTORY, "/dev/null/"), SCRB_OK); /* no file can be made there */
}

/* The new ink is in place before the old one goes, though the thread may have fetched the old
   handle just before. Until main writes into the new one, SCRB_EMPTY_INK is a right answer. */
static void ReplaceInk(void) {
  SCRBInk old = pages[0].ink;
  pages[0].ink = SCRBCreateInkObject();
  EXPECT(SCRBDestroyInkObject(old), SCRB_OK);
}

static void ReplaceResult(void) {
  SCRBResult old = pages[0].result;
  pages[0].result = SCRBCreateResultObject();
  EXPECT(SCRBDestroyResultObject(old), SCRB_OK);
}

int main(int argc, char** argv) {
  if (argc != 2) return 2;
  models = argv[1];
  SCRBCreate();
  ReplaceSetting();
  const char16_t* package = NULL;
  SCRBGetLanguageStatus(0, &package, NULL);
  pthread_t recognisers[2];
  for (int i = 0; i < 2; ++i) {
    pages[i].ink = SCRBCreateInkObject();
    pages[i].result = SCRBCreateResultObject();
    Write(pages[i].ink, "vz", 100, 0);
    pthread_create(&recognisers[i], NULL, Recognize, &pages[i]);
  }

  static void (*const kReplace[])(void) = {ReplaceEngine, ReplacePaths, ReplaceInk, ReplaceResult, ReplaceSetting};
  /* Two recognitions meet sooner or later. */
  for (int round = 0; round < 100 || (refusals == 0 && round < 5000); ++round) {
    /* Five replacements against a language that changes every third round: all pairs come up
       within 15 rounds. */
    kReplace[round % 5]();
    SCRBClearLanguage(setting);
    SCRBAddLanguage(setting, round % 3 == 0 ? 131 : 0, 0);
    Write(pages[0].ink, "vz", 100, 0);
    /* Waits for two more requests that weren't refused, so that changes and recognitions keep
       overlapping. */
    for (const int before = calls; calls < before + 2;) sched_yield();
  }
  done = 1;
  for (int i = 0; i < 2; ++i) {
    pthread_join(recognisers[i], NULL);
    SCRBDestroyResultObject(pages[i].result);
    SCRBDestroyInkObject(pages[i].ink);
  }
  EXPECT(texts > 0, 1);
  /* Without a text and a refusal the run would have shown nothing about threads that meet. */
  EXPECT(refusals > 0, 1);
  EXPECT(package[strlen("com.brv.android.scrb.addon.")], 'e'); /* each thread has its own */
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return failures != 0;
}
