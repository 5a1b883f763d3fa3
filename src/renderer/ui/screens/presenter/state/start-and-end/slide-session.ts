import { isSongEditPreviewSlideId } from '../../../../../../shared/songs/slide/unstored-slide-ids';
import { playbackRateOf } from '../../../../../../shared/timing/key-tempo';
import { sameJson } from '../../../../../../shared/values/carry-over';
import type { Keeper } from '../../../../window/leaving/leaving';
import {
  type SlideLevels,
  type SlideSessionEnd,
  slideSessionEndPort,
} from '../../../../window/ports/slide-session-end-port';
import { isStill } from '../../facts/slide-facts';
import type { StoreContext } from '../context';
import { selectKeyTempoLive } from '../selectors';
import type { PlaybackState } from '../state';

/** Tells the playlists' screen at which levels a slide was left that was played on its own: it stores what was moved. */
export interface SlideSession extends Keeper {
  /** Notes the levels that the slide has come with. */
  opened(): void;
  /** Before the session leaves the state. Told once. */
  report(): void;
}

interface Opening {
  readonly slideId: string;
  readonly sessionId: string;
  readonly levels: SlideLevels;
}

export function createSlideSession({ get }: Pick<StoreContext, 'get'>): SlideSession {
  let opening: Opening | null = null;
  const end = () => opening && endOf(get(), opening);

  function opened(): void {
    const { snapshot, currentSlide } = get();
    if (!snapshot || !currentSlide) return;
    const isSame = opening?.slideId === currentSlide.id && opening.sessionId === snapshot.sessionId;
    if (!isSame) opening = { slideId: currentSlide.id, sessionId: snapshot.sessionId, levels: levelsOf(get()) };
  }
  function report(): void {
    const ended = end();
    opening = null;
    if (ended) slideSessionEndPort.report(ended);
  }

  return {
    opened,
    report,
    // The window goes while the slide plays.
    holds: () => opening !== null && end() !== null && !sameJson(levelsOf(get()), opening.levels),
    async settle() {
      report();
      opened();
      return true;
    },
  };
}

/** A mute is for now: the slide keeps the level that unmuting goes back to. */
function levelsOf({ volumePercent, premuteVolume, keyOffset, tempoPercent }: PlaybackState): SlideLevels {
  return {
    volume: (premuteVolume ?? volumePercent) / 100,
    keyOffset,
    playbackRate: playbackRateOf(tempoPercent),
  };
}

function endOf(state: PlaybackState, { slideId, levels: opened }: Opening): SlideSessionEnd | null {
  const { snapshot, currentSlide } = state;
  if (snapshot?.singleSlideId !== slideId || currentSlide?.id !== slideId) return null;
  if (isSongEditPreviewSlideId(slideId)) return null;
  const { volume, ...keyTempo } = levelsOf(state);
  return {
    slideId,
    noAudio: isStill(currentSlide),
    song: currentSlide.slideType === 'song',
    opened,
    volume,
    ...(selectKeyTempoLive(state) && keyTempo),
  };
}
