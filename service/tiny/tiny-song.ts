/*
 * Builds a song's product from a score and three ready sounds. The score is laid out once, the
 * manifest is made from that layout, and both packs are written from this one manifest. Its file
 * names have to match the names under which `make` hands over the sounds. A pack only describes
 * how it is made; the workshop obtains the sounds in `from` first and then passes their paths on.
 */
import type { Asset, Product } from '../catalogue/content';
import { manifestOf } from '../content/songs/manifest';
import { writeFullPack, writeStandardPack } from '../content/songs/packages';
import { type SongParts, songProduct } from '../content/songs/product';
import { layOut } from '../content/songs/score';
import type { Material } from '../workshop/workshop';

/**
 * `packs` and `slug` are left out because `tinySong` works them out itself, the slug from `id`.
 */
export interface TinySong extends Omit<SongParts, 'packs' | 'slug'> {
  readonly id: string;
  /** A stock film's id. */
  readonly background: string;
  /** What each part of the band sounds like, as `.m4a`. */
  readonly sounds: Readonly<Record<'vocals' | 'piano' | 'drums', Material>>;
}

/** A song of three parts that is there in no time, with everything else that a song has. */
export function tinySong({ id, background, sounds, ...shown }: TinySong): Product {
  const { score, thumbnail } = shown;
  const song = layOut(score);
  const manifest = manifestOf(song, {
    id,
    background,
    audio: {
      coreTier: [
        { file: 'sum-vocals', role: 'vocals' },
        { file: 'sum-drums', role: 'drums' },
        { file: 'sum-pitched', role: 'pitched' },
      ],
      coreTierGain: 1,
      groups: [
        { id: 'vocals', title: 'Vocals', order: 0 },
        { id: 'piano', title: 'Piano', order: 1 },
        { id: 'drums', title: 'Drums', order: 2 },
      ],
      fullStems: [
        { file: 'lead', label: 'Lead', group: 'vocals', pitched: true, cueOnly: false },
        { file: 'piano', label: 'Piano', group: 'piano', pitched: true, cueOnly: false },
        { file: 'drums', label: 'Drums', group: 'drums', pitched: false, cueOnly: false },
      ],
    },
  });
  // The name keeps the packs apart: for `first-light` they are `first-light-standard.zip` and
  // `first-light-full.zip`.
  const packOf = (name: string, write: typeof writeStandardPack): Asset => ({
    id: `${id}-${name}`,
    title: score.title,
    filename: `${id}-${name}.zip`,
    type: 'multitrack',
    seconds: song.seconds,
    poster: thumbnail,
    from: [sounds.vocals, sounds.piano, sounds.drums],
    // The paths come in the order of `from`, so both lists must change together. Each sound serves
    // twice, once as a sum and once as a stem: the vocals are `sum-vocals` and also `lead`.
    make(path, [vocals = '', piano = '', drums = '']) {
      const sums = { 'sum-vocals': vocals, 'sum-pitched': piano, 'sum-drums': drums };
      return write(path, manifest, { ...sums, lead: vocals, piano, drums });
    },
  });
  // Every hyphen is replaced, so `first-light` becomes `first_light`.
  return songProduct({
    ...shown,
    slug: id.replaceAll('-', '_'),
    packs: [packOf('standard', writeStandardPack), packOf('full', writeFullPack)],
  });
}
