/*
 * Runs the fifteen-second advert as one task, which moves through the slides and the countdown and
 * calls rewarded at the end, whereas closing it stops the task and calls closedEarly.
 */
#include "game/menu/store/house_advert.h"

#include "engine/scene/entity.h"
#include "engine/ui/text.h"

namespace Kestrum::Ad {

void HouseAdvert::Show() {
    if (!playing.IsRunning()) {
        playing = Start(Play());
    }
}

Task<> HouseAdvert::Play() {
    screen->SetActive(true);
    for (int second = 0; second < LengthSeconds; ++second) {
        // With 3 slides, seconds 0 to 4 give slide 0, 5 to 9 slide 1 and 10 to 14 slide 2.
        ShowSlide(second * slides.size() / LengthSeconds);
        countdownText->SetText(std::to_string(LengthSeconds - second));
        co_await Delay(1);
    }
    screen->SetActive(false);
    rewarded.Call();
}

void HouseAdvert::ShowSlide(std::size_t shown) {
    for (std::size_t index = 0; index < slides.size(); ++index) {
        slides[index]->SetActive(index == shown);
    }
}

void HouseAdvert::OnClickClose() {
    if (playing.IsRunning()) {
        playing.Stop();
        screen->SetActive(false);
        closedEarly.Call();
    }
}

}  // namespace Kestrum::Ad
