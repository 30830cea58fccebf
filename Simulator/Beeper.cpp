#include "Beeper.h"

#include <fcntl.h>
#include <unistd.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "RSC_Beep.h"

namespace {

constexpr int SAMPLES_PER_SECOND = 22'050;

struct ToneT {
    /** Hertz. */
    double pitch;
    double seconds;
    double volume;
    int times;
};

ToneT toneOf(int kind)
{
    switch (kind) {
    case RSC::BEEP_REFUSED:
        return {330, 0.25, 0.4, 1};
    case RSC::BEEP_WARNING:
        return {660, 0.15, 0.4, 3};
    case RSC::BEEP_AUTO_POINT:
        return {1760, 0.05, 0.3, 1};
    case RSC::BEEP_TOUCH_SOFT:
        return {1320, 0.02, 0.1, 1};
    case RSC::BEEP_TOUCH_LOUD:
        return {1320, 0.02, 0.4, 1};
    default:
        return {1100, 0.15, 0.4, 1};
    }
}

/** Keeps drivers from complaining on the terminal when the computer has no sound. */
class SilenceC {
public:
    SilenceC() : m_iBefore(dup(STDERR_FILENO))
    {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDERR_FILENO);
        close(nowhere);
    }
    SilenceC(const SilenceC&) = delete;
    SilenceC& operator=(const SilenceC&) = delete;
    ~SilenceC()
    {
        dup2(m_iBefore, STDERR_FILENO);
        close(m_iBefore);
    }

private:
    int m_iBefore;
};

}  // namespace

BeeperC::BeeperC()
{
    SDL_AudioSpec format{};
    format.freq = SAMPLES_PER_SECOND;
    format.format = AUDIO_F32SYS;
    format.channels = 1;
    format.samples = 512;
    const SilenceC silence;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        m_uDevice = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
    if (!m_uDevice) {
        // Left on, SDL would look for sound cards ten times a second.
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return;
    }
    SDL_PauseAudioDevice(m_uDevice, 0);
    RSC::SetBeeper([this](int kind) { sound(kind); });
}

BeeperC::~BeeperC()
{
    if (!m_uDevice)
        return;
    RSC::SetBeeper(nullptr);
    SDL_CloseAudioDevice(m_uDevice);
}

void BeeperC::sound(int kind)
{
    const ToneT tone = toneOf(kind);
    const auto length = static_cast<size_t>(tone.seconds * SAMPLES_PER_SECOND);
    std::vector<float> samples;
    for (int time = 0; time < tone.times; ++time) {
        for (size_t i = 0; i < length; ++i) {
            // The tone swells and fades, so that it does not click.
            const double place = static_cast<double>(i) / static_cast<double>(length);
            const double turns = tone.pitch * static_cast<double>(i) / SAMPLES_PER_SECOND;
            samples.push_back(static_cast<float>(tone.volume * std::sin(std::numbers::pi * place) *
                                                 std::sin(2 * std::numbers::pi * turns)));
        }
        samples.resize(samples.size() + length / 2);
    }
    // When a point is stored as soon as it is measured, both beeps must be heard: one alone says that the
    // point still waits. Only what would last longer is broken off, as the last thing that happened counts.
    constexpr Uint32 HALF_A_SECOND = SAMPLES_PER_SECOND / 2 * sizeof(float);
    if (SDL_GetQueuedAudioSize(m_uDevice) > HALF_A_SECOND)
        SDL_ClearQueuedAudio(m_uDevice);
    SDL_QueueAudio(m_uDevice, samples.data(), static_cast<Uint32>(samples.size() * sizeof(float)));
}
