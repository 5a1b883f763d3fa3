import { reasonOf } from '../../../shared/log';
import type { PitchEngine } from '../../pitch/pitch-engine';
import { AS_RECORDED, type KeyShiftState } from './key-shift-messages';
import { createKeyShiftStage, type KeyShiftListener, type KeyShiftStage } from './key-shift-stage';

/**
 * The key stages of an audio graph, lent to whichever songs sound in another key or tempo. A stage takes long to make and
 * has threads of its own, while most songs that are prepared never need one.
 */
export interface KeyStages {
  /** Settles once a stage of this width lies ready, with null, or with the reason why there can't be one. */
  ready(channels: number): Promise<string | null>;
  /** Null while none lies ready. */
  lend(channels: number, listener: KeyShiftListener): LentStage | null;
}

export interface LentStage {
  readonly node: AudioNode;
  /** Shifts what enters from a frame of the output on. What it changes of a sound that it shifts already, it does in place. */
  tune(scales: KeyScales, fromFrame: number): void;
  /** Starts the shift afresh, exactly level with what isn't shifted; for a moment of silence. */
  realign(): void;
  giveBack(): void;
}

export type KeyScales = Pick<KeyShiftState, 'pitchScale' | 'formantScale'>;

const stagesOf = new WeakMap<BaseAudioContext, KeyStages>();

export function keyStagesIn(context: BaseAudioContext, pitch: Pick<PitchEngine, 'rubberBandFor'>): KeyStages {
  const stages = stagesOf.get(context) ?? createKeyStages(context, pitch);
  stagesOf.set(context, stages);
  return stages;
}

interface OwnStage {
  readonly stage: KeyShiftStage;
  readonly channels: number;
  borrower: KeyShiftListener | null;
  state: KeyShiftState;
}

function createKeyStages(context: BaseAudioContext, pitch: Pick<PitchEngine, 'rubberBandFor'>): KeyStages {
  let idle: OwnStage[] = [];
  const making = new Map<number, Promise<string | null>>();

  context.addEventListener('statechange', () => {
    if (context.state !== 'closed') return;
    for (const { stage } of idle) stage.close();
    idle = [];
  });

  async function make(channels: number): Promise<string | null> {
    const library = await pitch.rubberBandFor(context);
    if (!library) return 'Rubber Band could not be loaded';
    let own: OwnStage | null = null;
    try {
      const stage = await createKeyShiftStage(context, library, channels, {
        failed(reason) {
          if (!own) return;
          const { borrower } = own;
          own.borrower = null;
          idle = idle.filter((other) => other !== own);
          own.stage.close();
          borrower?.failed(reason);
        },
        starved: (shortfall) => own?.borrower?.starved(shortfall),
      });
      own = { stage, channels, borrower: null, state: AS_RECORDED };
      rest(own);
      return null;
    } catch (failure) {
      return reasonOf(failure);
    }
  }

  /** Keeps a stage for the next song, unless there is one for that already. */
  function rest(own: OwnStage) {
    const isSpare = idle.some(({ channels }) => channels === own.channels);
    if (isSpare || context.state === 'closed') own.stage.close();
    else idle.push(own);
  }

  function store(own: OwnStage, change: Partial<KeyShiftState>) {
    own.state = { ...own.state, ...change };
    own.stage.store(own.state);
  }

  return {
    async ready(channels) {
      // All songs lie on the same outputs: a stage of another width waits for nobody.
      for (const { stage } of idle.filter((own) => own.channels !== channels)) stage.close();
      idle = idle.filter((own) => own.channels === channels);
      if (idle.length > 0) return null;
      const made = making.get(channels) ?? make(channels).finally(() => making.delete(channels));
      making.set(channels, made);
      return made;
    },
    lend(channels, listener) {
      const own = idle.find((candidate) => candidate.channels === channels);
      if (!own) return null;
      idle = idle.filter((other) => other !== own);
      own.borrower = listener;
      return {
        node: own.stage.node,
        tune: ({ pitchScale, formantScale }, fromFrame) =>
          store(own, { engaged: true, pitchScale, formantScale, fromFrame }),
        realign: () => store(own, { epoch: own.state.epoch + 1, fromFrame: 0 }),
        giveBack() {
          if (own.borrower !== listener) return;
          own.borrower = null;
          own.stage.node.disconnect();
          store(own, { ...AS_RECORDED, epoch: own.state.epoch + 1 });
          rest(own);
        },
      };
    },
  };
}
