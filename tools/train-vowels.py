#!/usr/bin/env python3
"""Prints the weights of SungVowels.cs. Needs ffmpeg and Debian's gcin-voice.

It learns from the speaker 3.ogg alone; the speaker 5.ogg, whom the program and its tests use, only measures it.
"""
import array, cmath, glob, math, subprocess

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


examples = [(vowel, features(power, scale)) for vowel, power in clips(3) for scale in (1, 1.15, 1.3, 1.45, 1.6)]
weights = [[0] * (VALUES + 1) for _ in SYLLABLES]
for _ in range(150):
    for vowel, x in sorted(examples, key=lambda example: example[1][5] * 1e4 % 1):
        odds = [math.exp(score) for score in scores(weights, x)]
        for c, row in enumerate(weights):
            error = (c == vowel) - odds[c] / sum(odds)
            row[:] = [w + 0.03 * (error * v - 0.003 * w) for w, v in zip(row, x)]
for row in weights:
    print("[" + ", ".join(f"{w:.2f}f" for w in row) + "],")
unheard = clips(5)
for scale in (1, 1.2):
    guesses = [(vowel, scores(weights, features(power, scale))) for vowel, power in unheard]
    print(f"// raised by {scale}: {sum(s[vowel] == max(s) for vowel, s in guesses)} of {len(unheard)} right")
