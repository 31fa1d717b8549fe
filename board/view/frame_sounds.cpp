/*
 * Plays a sound at most once a frame, by keeping for each name the frame that last asked for it.
 * The map holds only views of the names, so their characters must outlive it, as those of string
 * literals do.
 */
#include "board/view/frame_sounds.h"
#include "engine/base/clock.h"
#include "engine/base/global.h"
#include "services/sound_manager.h"
#include <map>

static constinit engine::Global<std::map<std::string_view, std::int64_t>> lastFrames;

void PlayOnceAFrame(std::string_view sound) {
    auto now = engine::Time->Frame();
    if (std::exchange((*lastFrames)[sound], now) != now) SoundManager::PlaySFX(sound);
}
