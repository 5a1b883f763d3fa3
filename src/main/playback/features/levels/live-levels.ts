import { type Log, reasonOf } from '../../../../shared/log';
import type { LiveLevels, SessionForFeatures } from '../../session/ports/features';
import type { Timers } from '../../session/ports/session-ports';
import { changeSlides } from '../change-slides';
import type { TakenPlaylist } from '../live-edit/taken-playlist';
import { bedOf, changeBed, incomingSlide } from './queued-beds';
import { createSettlingLevel } from './settling-level';

export interface LiveLevelPorts {
  readonly session: SessionForFeatures;
  readonly timers: Pick<Timers, 'after'>;
  readonly taken: Pick<TakenPlaylist, 'takeBedLevel' | 'takeVocalLevel'>;
  /** These two may throw. A slideshow without a bed gets none. */
  readonly storeBedLevel: (slideshowId: string, level: number) => void;
  readonly storeVocalLevel: (slideId: string, level: number) => void;
  readonly log: Log;
}

interface BedLevel {
  readonly groupId: string;
  readonly level: number;
}

/** What puts stored slides back as they were. */
export interface AroundRevert {
  /**
   * Keeps a drag that hasn't settled from being stored over what is put back, which holds its level already. When `revert`
   * throws, the drag is stored after all.
   */
  aroundRevert(revert: () => void): void;
}

/** The bed of a slideshow and the vocals of a slide: what is heard is stored, and is no edit that waits to be applied. */
export function createLiveLevels(ports: LiveLevelPorts): LiveLevels & AroundRevert {
  const { session, timers, taken, log } = ports;
  const bedLevel = createSettlingLevel(timers, {
    store(groupId, level) {
      ports.storeBedLevel(groupId, level);
      stored = { groupId, level };
      log.event('playback.bed.level-persisted', { groupId, bedLevel: level });
    },
    failed: (groupId, _, failure) =>
      log.warn('playback.bed.level-persist-failed', { groupId, reason: reasonOf(failure) }),
  });
  const vocalLevel = createSettlingLevel(timers, {
    store: ports.storeVocalLevel,
    failed: (slideId, rightVolume, failure) =>
      log.warn('playback.vocal-level.save-failed', { slideId, rightVolume, reason: reasonOf(failure) }),
  });

  /** The level that a slideshow's other slides have yet to take: a drag through thousands of them would be heard late. */
  let turned: BedLevel | null = null;
  /** The bed that the operator turns, as it is stored. Silence never is: the next service is to be heard. */
  let stored: BedLevel | null = null;

  return {
    setBedVolume(level) {
      const live = session.live();
      const onAir = bedOf(live?.slides[live.currentIndex]);
      if (!live || !onAir || onAir.bed.volume === level) return;
      const { groupId } = onAir;
      // A bed that fades out with its slideshow is not the one that the operator turns.
      if (live.crossfade && incomingSlide(live)?.groupId !== groupId) return;
      if (stored?.groupId !== groupId) {
        bedLevel.store();
        stored = { groupId, level: onAir.bed.volume };
      }
      changeBed(
        session,
        groupId,
        (bed) => ({ ...bed, volume: level }),
        (index) => index === live.currentIndex,
      );
      turned = { groupId, level };
      if (level > 0) {
        bedLevel.drag(groupId, level, taken.takeBedLevel(groupId, level));
      } else {
        bedLevel.take();
        taken.takeBedLevel(groupId, stored.level);
      }
    },
    dragVocal(rowId, level) {
      changeSlides(session, (slide) =>
        (slide.isPseudo ? slide.groupChildSourceId : slide.id) === rowId
          ? { ...slide, splitTrack: true, rightVolume: level }
          : slide,
      );
      vocalLevel.drag(rowId, level, taken.takeVocalLevel(rowId, level));
    },
    leaving(coming) {
      const live = session.live();
      const left = bedOf(live?.slides[live.currentIndex]);
      const leavesSilence = left?.bed.volume === 0 && left.groupId !== coming.groupId;
      if (leavesSilence && left.groupId === stored?.groupId) turned = stored;
      if (!turned) return;
      const { groupId, level } = turned;
      turned = null;
      changeBed(session, groupId, (bed) => ({ ...bed, volume: level }));
    },
    flush() {
      turned = null;
      bedLevel.store();
      stored = null;
      vocalLevel.store();
    },
    aroundRevert(revert) {
      const storeAfterAll = [bedLevel.take(), vocalLevel.take()];
      try {
        revert();
      } catch (failure) {
        for (const store of storeAfterAll) store();
        throw failure;
      }
    },
  };
}
