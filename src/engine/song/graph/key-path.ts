import { fadeLeadSec } from '../../media/fade-to';
import { type KeyShiftShortfall, keyShiftLatency } from '../key-shift/key-shift-messages';
import type { KeyStages, LentStage } from '../key-shift/key-stages';
import type { SongPath } from '../routing/song-path';
import { keyTempoTuning } from './key-tempo-tuning';

/** The way of a song's buses: straight on, or through a key stage while the song has another key or tempo. */
export interface KeyPath {
  /** The speed of the deck, as a multiple of the recorded one. */
  readonly rate: number;
  /** By how many output frames every sound is held back. */
  readonly latency: number;
  /** Settles once they are on their way to be heard, or can't be: then the song goes on as recorded. */
  setKeyTempo(keyOffset: number, tempoPercent: number): Promise<void>;
  /** For a moment of silence: what then sounds is level again, or goes straight on as recorded. */
  realign(): void;
  close(): void;
}

export interface KeyPathHost {
  isSounding(): boolean;
  /** Has the deck play at another speed, and so many frames ahead of what is heard. */
  setRate(rate: number, how: { readonly heldBack: number; readonly fromFrame: number }): void;
  /** There is no stage, or it has died. */
  unavailable(reason: string): void;
  starved(shortfall: KeyShiftShortfall): void;
}

/** What the page says has reached every part of the audio thread by then. */
const TOLD_SEC = 0.02;
const AT_ONCE = 0;
/** A stage that begins at the recorded speed is in step with what was heard before, and stays so at another. */
const IN_STEP_FRAMES = 1024;

export function createKeyPath(
  context: BaseAudioContext,
  stages: KeyStages,
  path: Pick<SongPath, 'layout' | 'buses' | 'connectBus'>,
  host: KeyPathHost,
): KeyPath {
  const { straight, pitched, unpitched } = path.buses;
  const channels = path.layout?.channels ?? 2;
  const holdFrames = keyShiftLatency(context.sampleRate);
  let isStraight = false;
  setStraight(true);

  let wanted = { keyOffset: 0, tempoPercent: 0 };
  /** What the deck was last told. */
  let rate = 1;
  let playsAhead = false;
  let stage: LentStage | null = null;
  let preparing: Promise<boolean> | null = null;
  let closed = false;
  // The first change of key is then heard at once.
  void prepare();

  /** Answers whether a stage can be had. */
  function prepare(): Promise<boolean> {
    preparing ??= stages.ready(channels).then((reason) => {
      preparing = null;
      if (reason !== null && !closed) host.unavailable(reason);
      return reason === null;
    });
    return preparing;
  }

  /** Out of use it is taken off, for silence takes its time, too. */
  function setStraight(isUsed: boolean) {
    if (isUsed === isStraight) return;
    isStraight = isUsed;
    if (isUsed) path.connectBus(straight.gain);
    else straight.gain.disconnect();
  }

  function isAsRecorded(): boolean {
    return wanted.keyOffset === 0 && wanted.tempoPercent === 0;
  }

  /** The one way to another speed or pitch: the deck and the key stage turn on the same frame. */
  function play(keyOffset: number, tempoPercent: number, fromFrame: number) {
    const tuning = keyTempoTuning(keyOffset, tempoPercent);
    const isHeldBack = stage !== null;
    stage?.tune(tuning, fromFrame);
    if (tuning.rate !== rate || isHeldBack !== playsAhead)
      host.setRate(tuning.rate, { heldBack: isHeldBack ? holdFrames : 0, fromFrame });
    rate = tuning.rate;
    playsAhead = isHeldBack;
  }

  function goStraight() {
    stage = null;
    setStraight(true);
    play(0, 0, AT_ONCE);
  }

  /** Puts a stage on the way; false when none lies ready. */
  function enter(): boolean {
    const lent = stages.lend(channels, {
      failed(reason) {
        goStraight();
        host.unavailable(reason);
      },
      starved: host.starved,
    });
    if (!lent) return false;
    pitched.gain.connect(lent.node, 0, 0);
    unpitched.gain.connect(lent.node, 0, 1);
    path.connectBus(lent.node);
    stage = lent;
    // It holds back from now on: nothing that the deck plays ahead of the room may get through.
    lent.tune(keyTempoTuning(wanted.keyOffset, 0), AT_ONCE);
    return true;
  }

  function giveBack() {
    if (!stage) return;
    pitched.gain.disconnect(stage.node);
    unpitched.gain.disconnect(stage.node);
    stage.giveBack();
    stage = null;
  }

  return {
    get rate() {
      return rate;
    },
    get latency() {
      return stage ? holdFrames : 0;
    },
    async setKeyTempo(keyOffset, tempoPercent) {
      wanted = { keyOffset, tempoPercent };
      const enters = !stage;
      while (!stage) {
        if (closed || isAsRecorded()) return;
        if (!enter() && !(await prepare())) return;
      }
      if (!host.isSounding()) {
        play(wanted.keyOffset, wanted.tempoPercent, AT_ONCE);
        return;
      }
      const toldSec = context.currentTime + fadeLeadSec(context) + TOLD_SEC;
      const toldFrame = Math.round(toldSec * context.sampleRate);
      if (enters) play(wanted.keyOffset, 0, toldFrame);
      play(wanted.keyOffset, wanted.tempoPercent, enters ? toldFrame + IN_STEP_FRAMES : toldFrame);
    },
    realign() {
      if (!stage) return;
      if (isAsRecorded()) {
        giveBack();
        goStraight();
        return;
      }
      setStraight(false);
      stage.realign();
      play(wanted.keyOffset, wanted.tempoPercent, AT_ONCE);
    },
    close() {
      closed = true;
      giveBack();
    },
  };
}
