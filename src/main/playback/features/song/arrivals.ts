import type { Log } from '../../../../shared/log';
import { offsetOfPad } from '../../../../shared/pads/pad-key';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { SongMixes } from '../../../../shared/playback/song-on-air';
import type { SongControls } from '../../channels/ports';
import type { SessionForFeatures } from '../../session/ports/features';
import { changeSlides, tellNextSlide } from '../change-slides';
import type { SongChanges } from '../playback-features';

/** Takes what is downloaded during the service into its queued songs: pads, and the mixes of their packages. */
export interface Arrivals extends Pick<SongChanges, 'takeMixes' | 'padLanded'>, Pick<SongControls, 'missingPadKeys'> {
  /** The song leaves the air: its queued slides take the mixes that it was held back from. */
  leaving(): void;
  forget(): void;
}

export interface ArrivalPorts {
  readonly session: SessionForFeatures;
  readonly asQueued: (slide: PreparedSlide) => PreparedSlide;
  readonly renewBridges: () => void;
  readonly log: Log;
}

export function createArrivals({ session, asQueued, renewBridges, log }: ArrivalPorts): Arrivals {
  /** By package. A song plays on as it was opened, and opens another mix at its next Play. */
  const heldBack = new Map<string, SongMixes>();

  return {
    takeMixes(packageFileId, mixes) {
      const live = session.live();
      if (!live) return;
      const { currentIndex } = live;
      const onAir = live.slides[currentIndex];
      const isHeldBack = onAir !== undefined && withMixes(onAir, packageFileId, mixes) !== onAir;
      // The last change wins, also one back to what the song on air has.
      if (isHeldBack || heldBack.has(packageFileId)) heldBack.set(packageFileId, mixes);
      const changes = changeSlides(session, (slide, index) =>
        index === currentIndex ? slide : withMixes(slide, packageFileId, mixes),
      );
      if (isHeldBack) session.push('playback:song-mixes', { packageFileId, mixes });
      tellNextSlide(session, changes);
      const slides = changes.size + (isHeldBack ? 1 : 0);
      if (slides > 0) log.event('playback.song-mixes.taken', { fileId: packageFileId, hasFull: mixes.hasFull, slides });
    },

    padLanded() {
      const live = session.live();
      if (!live) return;
      const padUrls = new Map<string, string | null>();
      const changes = changeSlides(session, (slide) => {
        const { song, musicKey, keyOffset } = slide;
        if (!song || song.padKey === null || song.padUrl !== null) return slide;
        // A song that has been moved since moves its pad along.
        const asPrepared = { ...slide, keyOffset: offsetOfPad(musicKey, song.padKey) ?? keyOffset };
        const padUrl = padUrls.get(song.padKey) ?? asQueued(asPrepared).song?.padUrl ?? null;
        padUrls.set(song.padKey, padUrl);
        return padUrl === null ? slide : { ...slide, song: { ...song, padUrl } };
      });
      if (changes.size === 0) return;
      const landed = new Map([...changes.values()].map(({ id, song }) => [id, song?.padUrl ?? '']));
      for (const [slideId, padUrl] of landed) session.push('playback:song-pad-landed', { slideId, padUrl });
      log.event('playback.song-pad.taken', { slides: landed.size });
      tellNextSlide(session, changes);
      renewBridges();
      // The song on air may hold on its pad now.
      if (changes.has(live.currentIndex)) session.retime();
      else session.broadcast();
    },

    missingPadKeys() {
      const slides = session.live()?.slides ?? [];
      const keys = slides.flatMap(({ song }) => (song?.padUrl === null && song.padKey !== null ? song.padKey : []));
      return [...new Set(keys)];
    },

    leaving() {
      for (const [packageFileId, mixes] of heldBack) {
        changeSlides(session, (slide) => withMixes(slide, packageFileId, mixes));
      }
    },
    forget: () => heldBack.clear(),
  };
}

/** The slide itself when it plays another package, or has these mixes. */
export function withMixes(slide: PreparedSlide, packageFileId: string, mixes: SongMixes): PreparedSlide {
  const download = slide.song?.download;
  if (!download || download.fileId !== packageFileId) return slide;
  if (download.mixes.hasSimple === mixes.hasSimple && download.mixes.hasFull === mixes.hasFull) return slide;
  return { ...slide, song: { ...slide.song, download: { ...download, mixes } } };
}
