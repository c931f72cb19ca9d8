namespace DravikMusical;

public enum EMusicalType
{
    Piano, Djembe, Triangle, Violin, Cello, Viola, Clarinet, Oboe, Saxophone, Violoncello, Ukulele,
    Guitar, Harp, Trumpet, Trombone, Tuba, Horn, Flute, Basson, Maraca, Timbrel, Xylophone,
}
