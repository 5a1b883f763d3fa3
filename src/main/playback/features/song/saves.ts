import { type Log, reasonOf } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { StripItem } from '../../../../shared/playback/song-on-air';
import { sameStripOrder } from '../../../../shared/songs/strip/strip-order';
import type { SessionForFeatures } from '../../session/ports/features';
import { changeSlides } from '../change-slides';
import type { SavedSongSlide, SongChanges } from '../playback-features';
import { changeRecord } from './song-in-play';

/** What a save changes of a queued slide. */
export type SavedSong = Pick<
  PreparedSlide,
  'song' | 'keyOffset' | 'playbackRate' | 'audioBackdrop' | 'fileDurationSeconds'
>;

export interface SavePorts {
  readonly session: SessionForFeatures;
  /** The slide as the queue would hold it: a new key brings its pad. */
  readonly asQueued: (slide: PreparedSlide) => PreparedSlide;
  /** The save was heard or will be, and is no edit that waits to be applied. */
  readonly savedInService: (slideId: string, saved: SavedSong, slot: unknown) => void;
  /** A queued song sounds in another key, tempo or order: the pads beside it follow. */
  readonly renewBridges: () => void;
  readonly log: Log;
}

/** Brings a song that was saved during the service into its queue. */
export interface Saves extends Pick<SongChanges, 'takeFullMixer'> {
  takeSave(...save: Parameters<SongChanges['takeSave']>): void;
  /** The items of orders that saves have replaced while this play had them. */
  replacedItems(): readonly StripItem[];
  /** The song leaves the air: its queued slide takes what this play was not to hear. */
  leaving(): void;
  forget(): void;
}

/** A save that the song on air isn't to hear: its slide stays as it plays until it leaves. */
interface UnheardSave {
  readonly saved: SavedSong;
  readonly playedAt: Pick<PreparedSlide, 'keyOffset' | 'playbackRate'>;
}

export function createSaves({ session, asQueued, savedInService, renewBridges, log }: SavePorts): Saves {
  let unheard: UnheardSave | null = null;
  let replaced: readonly StripItem[] = [];

  function readSave(slideId: string, read: () => SavedSongSlide | null) {
    let reason: string | null = null;
    try {
      const stored = read();
      const slide = stored && asQueued(stored.slide);
      if (slide?.song) return { saved: savedSongOf(slide), slot: stored?.slot };
    } catch (failure) {
      reason = reasonOf(failure);
    }
    log.warn('playback.song-save.unread', { slideId, reason });
    return null;
  }

  /** The faders are the saved ones again, and so is the order, unless the save left it as the taps found it. */
  function hear(before: PreparedSlide, saved: SavedSong): void {
    const itemsBefore = before.song?.content?.arrangement.items ?? [];
    const order = session.live()?.song.order ?? null;
    const keepsOrder = sameStripOrder(itemsBefore, saved.song?.content?.arrangement.items ?? []);
    if (!keepsOrder) replaced = [...replaced, ...itemsBefore, ...(order?.items ?? [])];
    changeRecord(session, { order: keepsOrder ? order : null, live: null, capo: null });
    session.retime();
  }

  return {
    takeSave(slideId, read, { heard = true } = {}) {
      const live = session.live();
      // A played slide that an edit has moved ahead of the service is queued twice.
      const isCopy = (slide: PreparedSlide) => slide.id === slideId && slide.song !== undefined;
      if (!live?.slides.some(isCopy)) return;
      const save = readSave(slideId, read);
      if (!save) return;
      const { saved, slot } = save;
      const onAir = live.slides.find((slide, index) => index === live.currentIndex && isCopy(slide));
      const { currentIndex } = live;

      if (onAir) {
        const { keyOffset, playbackRate } = onAir;
        unheard = heard ? null : { saved, playedAt: { keyOffset, playbackRate } };
        // At the same place of the music.
        if (heard && saved.playbackRate !== playbackRate) session.changeRate(saved.playbackRate);
      }
      const changes = changeSlides(session, (slide, index) =>
        isCopy(slide) && (heard || index !== currentIndex) ? { ...slide, ...saved } : slide,
      );
      savedInService(slideId, saved, slot);
      renewBridges();

      const shown = onAir ? changes.get(currentIndex) : [...changes.values()][0];
      if (shown) session.push('playback:song-content', { slide: shown });
      if (onAir && heard) return hear(onAir, saved);
      // The next song may be counted in over another time.
      if (changes.has(currentIndex + 1)) session.replan();
      session.broadcast();
    },
    takeFullMixer(slideId, on) {
      const changes = changeSlides(session, (slide) => (slide.id === slideId ? withFullMixer(slide, on) : slide));
      for (const slide of changes.values()) session.push('playback:song-content', { slide });
      session.broadcast();
    },
    replacedItems: () => replaced,
    leaving() {
      const live = session.live();
      if (!live || !unheard) return;
      const { saved, playedAt } = unheard;
      changeSlides(session, (slide, index) => {
        if (index !== live.currentIndex) return slide;
        const { keyOffset, playbackRate } = slide;
        return {
          ...slide,
          // Its pad may have landed since.
          ...savedSongOf(asQueued({ ...slide, ...saved })),
          // What the operator has moved since stays.
          ...(keyOffset !== playedAt.keyOffset && { keyOffset }),
          ...(playbackRate !== playedAt.playbackRate && { playbackRate }),
        };
      });
    },
    forget() {
      unheard = null;
      replaced = [];
    },
  };
}

function withFullMixer(slide: PreparedSlide, fullMixer: boolean): PreparedSlide {
  const { song } = slide;
  if (!song?.content) return slide;
  const { content } = song;
  return { ...slide, song: { ...song, content: { ...content, arrangement: { ...content.arrangement, fullMixer } } } };
}

function savedSongOf({ song, keyOffset, playbackRate, audioBackdrop, fileDurationSeconds }: PreparedSlide): SavedSong {
  return { ...(song && { song }), keyOffset, playbackRate, audioBackdrop, fileDurationSeconds };
}
