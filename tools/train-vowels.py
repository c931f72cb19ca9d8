#!/usr/bin/env python3
"""Prints the weights of SungVowels.cs. Needs ffmpeg and Debian's gcin-voice.

They are learnt from both of its speakers. As a measure, each speaker is also tried on what the other alone has taught.
"""
import array, cmath, glob, math, random, subprocess

RATE, SIZE, BANDS, VALUES = 16000, 512, 14, 6
SYLLABLES = [["ㄉㄨㄛ", "ㄉㄡ", "ㄙㄨㄛ", "ㄙㄡ"], ["ㄌㄟ", "ㄖㄨㄟ", "ㄇㄧ", "ㄒㄧ"], ["ㄈㄚ", "ㄌㄚ"]]


def fft(x):
    if len(x) == 1:
        return x
    even, odd = fft(x[::2]), fft(x[1::2])
    turned = [o * cmath.exp(-2j * math.pi * k / len(x)) for k, o in enumerate(odd)]
    return [e + t for e, t in zip(even, turned)] + [e - t for e, t in zip(even, turned)]


def spectrum(path):
    raw = subprocess.check_output(["ffmpeg", "-v", "quiet", "-i", path, "-f", "f32le", "-ac", "1", "-ar", str(RATE), "-"])
    sound = array.array("f", raw)
    frames = [sound[i:i + SIZE] for i in range(0, len(sound) - SIZE + 1, SIZE // 2)]
    powers = [sum(s * s for s in frame) for frame in frames]
    loud = [frame for frame, power in zip(frames, powers) if power >= max(powers) / 4]
    total = [0] * (SIZE // 2)
    for frame in loud[len(loud) // 4:len(loud) - len(loud) // 4]:
        bins = fft([s * (0.5 - 0.5 * math.cos(2 * math.pi * i / SIZE)) for i, s in enumerate(frame)])
        total = [t + abs(b) ** 2 for t, b in zip(total, bins)]
    return total


def features(power, scale):
    mel = lambda hertz: math.log(1 + hertz / 700)
    places = [(mel(i * RATE / SIZE * scale) - mel(150)) / (mel(4500) - mel(150)) * (BANDS + 1) - 1 for i in range(len(power))]
    bands = [sum(p * max(0, 1 - abs(place - band)) for p, place in zip(power, places)) for band in range(BANDS)]
    levels = [math.log(band / max(bands) + 1e-4) for band in bands]
    return [sum(v * math.cos(math.pi * k * (b + 0.5) / BANDS) for b, v in enumerate(levels)) / BANDS for k in range(1, VALUES + 1)] + [1]


def clips(speaker):
    return [(vowel, spectrum(path)) for vowel, names in enumerate(SYLLABLES) for name in names for tone in ("", "2", "3", "4")
            for path in glob.glob(f"/usr/share/gcin-voice/ogg/{name}{tone}/{speaker}.ogg")]


def scores(weights, x):
    return [sum(w * v for w, v in zip(row, x)) for row in weights]


def learn(spoken):
    examples = [(vowel, features(power, scale)) for vowel, power in spoken for scale in (0.85, 1, 1.15, 1.3, 1.45)]
    random.Random(1).shuffle(examples)
    weights = [[0] * (VALUES + 1) for _ in SYLLABLES]
    for vowel, x in examples * 150:
        odds = [math.exp(score) for score in scores(weights, x)]
        for c, row in enumerate(weights):
            error = (c == vowel) - odds[c] / sum(odds)
            row[:] = [w + 0.02 * (error * v - 0.001 * w) for w, v in zip(row, x)]
    return weights


first, second = clips(3), clips(5)
for row in learn(first + second):
    print("[" + ", ".join(f"{w:.2f}f" for w in row) + "],")
trials = [(weights, vowel, power) for weights, unheard in ((learn(first), second), (learn(second), first)) for vowel, power in unheard]
for scale in (1, 1.2):
    guesses = [(vowel, scores(weights, features(power, scale))) for weights, vowel, power in trials]
    print(f"// raised by {scale}: {sum(s[vowel] == max(s) for vowel, s in guesses)} of {len(trials)} right")
