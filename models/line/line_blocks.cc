// Makes the character models of the line engine; common/block_program.h tells how it is used.

#include "line/scripts.h"

int main(int argc, char** argv) {
  return models::RunBlockProgram(argc, argv,
                                 {models::BlockOf(models::kChinesePlan), models::BlockOf(models::kThaiPlan)});
}
