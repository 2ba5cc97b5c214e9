#pragma once

#include "common/records.h"
#include "hwr/context/settingobject.h"

namespace umber {

// What the settings ask for, in the engine's terms. Loads the Hangul letters when Korean is among the languages.
void MSetRecogMode(const kavrin::hwr::SettingObject::Settings& settings, tagKAVRC& rc);

// Adds a European language, by its id in the C interface; false when the id isn't one.
bool SetEuroLang(int32_t id, tagKAVRC& rc);

}  // namespace umber
