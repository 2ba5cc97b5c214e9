/*
 * Two constant sets of settings let shared code that is given a Script work differently for
 * Chinese and Thai; ProjectDense, for one, overwrites its features only where projects_in_place is
 * set.
 */
#include "line_engine/script.h"

namespace line_engine {

const Script kChinese{
    .version_text_size = 32,
    .cluster_start_size = 4,
    .segments_share_ends = false,
    .spread_factor = 1024,
    .spread_scale = 528,
    .right_before_top = true,
    .central_square = true,
    .projects_in_place = true,
    .levels_scores = true,
    .return_ends_left = true,
    .bracket_slack = 15,
    .brackets = {{6071, 7, 25}, {6071, 8, 17}, {6071, 5, 20}, {6071, 8, 12}},
};

// Every flag has the opposite value of the one in kChinese.
const Script kThai{
    .version_text_size = 16,
    .cluster_start_size = 2,
    .segments_share_ends = true,
    .spread_factor = 1216,
    .spread_scale = 576,
    .right_before_top = false,
    .central_square = false,
    .projects_in_place = false,
    .levels_scores = false,
    .return_ends_left = false,
    .bracket_slack = 0,
    .brackets = {{2048, 7, 10}, {4096, 12, 17}, {2048, 5, 7}, {4096, 8, 12}},
};

}  // namespace line_engine
