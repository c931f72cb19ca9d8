#!/usr/bin/env python3
"""Prints the patterns of SungVowels.cs. Needs ffmpeg and Debian's gcin-voice.

They are learnt from the speaker whose clips are free to use with credit, and from none of the note names, so those in content/voice can
test them. The other speaker's clips are only measured here.
"""
import array, cmath, math, os, re, subprocess

RATE, SIZE, BANDS, VALUES = 16000, 512, 14, 6
CLIPS = "/usr/share/gcin-voice/ogg/"
# The vowel in which a syllable ends, and the class of the note names that it stands for.
ENDS = {"ㄛ": 0, "ㄡ": 0, "ㄧ": 1, "ㄟ": 1, "ㄝ": 1, "ㄚ": 2}
NOTE_NAMES = ["ㄉㄨㄛ", "ㄉㄡ", "ㄙㄨㄛ", "ㄙㄡ", "ㄌㄟ", "ㄖㄨㄟ", "ㄇㄧ", "ㄒㄧ", "ㄈㄚ", "ㄌㄚ"]
# As in SungVowels.cs.
THROATS = [0.55 + 0.05 * i for i in range(20)]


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
    # Names as "dui" glide to their vowel.
    for frame in loud[len(loud) // 2:len(loud) - len(loud) // 10]:
        bins = fft([s * (0.5 - 0.5 * math.cos(2 * math.pi * i / SIZE)) for i, s in enumerate(frame)])
        total = [t + abs(b) ** 2 for t, b in zip(total, bins)]
    return total


def features(power, throat):
    mel = lambda hertz: math.log(1 + hertz / 700)
    places = [(mel(i * RATE / SIZE * throat) - mel(150)) / (mel(4500) - mel(150)) * (BANDS + 1) - 1 for i in range(len(power))]
    bands = [sum(p * max(0, 1 - abs(place - band)) for p, place in zip(power, places)) for band in range(BANDS)]
    levels = [math.log(band / max(bands) + 1e-4) for band in bands]
    return [sum(v * math.cos(math.pi * k * (b + 0.5) / BANDS) for b, v in enumerate(levels)) / BANDS for k in range(1, VALUES + 1)]


def clips(speaker):
    """By syllable without its tone, for those that end in a plain vowel."""
    names = [name for name in sorted(os.listdir(CLIPS)) if re.sub(r"\d", "", name)[-1] in ENDS and "ㄧㄡ" not in name]
    paths = [(re.sub(r"\d", "", name), f"{CLIPS}{name}/{speaker}.ogg") for name in names]
    return [(name, spectrum(path)) for name, path in paths if os.path.exists(path)]


def learn(spoken):
    """The mean of each vowel, in values that vary by one and independently of each other, and the way to such values."""
    examples = [(name[-1], features(power, 1)) for name, power in spoken]
    means = {}
    for end in ENDS:
        own = [x for e, x in examples if e == end]
        means[end] = [sum(column) / len(own) for column in zip(*own)]
    rests = [[v - m for v, m in zip(x, means[end])] for end, x in examples]
    spread = [[sum(r[i] * r[j] for r in rests) / len(rests) * (1.1 if i == j else 1) for j in range(VALUES)] for i in range(VALUES)]
    lower = [[0] * VALUES for _ in range(VALUES)]
    for i in range(VALUES):
        for j in range(i + 1):
            rest = spread[i][j] - sum(lower[i][k] * lower[j][k] for k in range(j))
            lower[i][j] = math.sqrt(rest) if i == j else rest / lower[j][j]
    columns = []
    for unit in range(VALUES):
        z = []
        for i in range(VALUES):
            z.append(((i == unit) - sum(lower[i][k] * z[k] for k in range(i))) / lower[i][i])
        columns.append(z)
    way = [list(row) for row in zip(*columns)]
    return way, {end: apply(way, mean) for end, mean in means.items()}


def apply(way, x):
    return [sum(w * v for w, v in zip(row, x)) for row in way]


def distances(model, power, throat):
    way, means = model
    x = apply(way, features(power, throat))
    return [min(sum((v - m) ** 2 for v, m in zip(x, means[end])) for end in ENDS if ENDS[end] == vowel) for vowel in range(3)]


def numbers(row):
    return "[" + ", ".join(f"{v:.2f}f" for v in row) + "]"


taught = [(name, power) for name, power in clips(5) if name not in NOTE_NAMES]
model = way, means = learn(taught)
print("whitening:", *map(numbers, way), sep="\n")
print("patterns:", *(f"({ENDS[end]}, {numbers(mean)})," for end, mean in means.items()), sep="\n")

sung = [(name, power) for name, power in clips(3) if name in NOTE_NAMES]
trials = [[distances(model, power, throat) for _, power in sung] for throat in THROATS]
best = min(trials, key=lambda trial: sum(map(min, trial)))
right = sum(ENDS[name[-1]] == d.index(min(d)) for (name, _), d in zip(sung, best))
print(f"// {right} of {len(sung)} note names of the other speaker")
