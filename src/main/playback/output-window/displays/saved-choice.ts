import { codeOf, type Log } from '../../../../shared/log';
import { numberOrNull } from '../../../../shared/values/json';
import type { DisplayRecord } from './display';
import { readSavedFacts, type SavedDisplayFacts, savedFactsOf } from './saved-facts';

/** The display that the operator chose for the output, as the settings keep it. A full disk keeps no service from starting. */
export interface SavedChoice {
  id(): number | null;
  facts(): SavedDisplayFacts | null;
  /** Answers false when it can't be saved. */
  save(display: DisplayRecord): boolean;
  /** While its id still names the display, its facts are kept for the day when the ids have changed. */
  keepFacts(display: DisplayRecord): void;
  /** The display had another id until now. A choice of another one, which may be away for now, stays the operator's. */
  renumber(formerId: number, display: DisplayRecord): void;
}

export interface SavedChoicePorts {
  readonly settings: {
    get(key: string): unknown;
    set(key: string, value: unknown): void;
  };
  readonly log: Pick<Log, 'warn'>;
}

const ID = 'display.outputDisplayId';
const FACTS = 'display.outputDisplayFacts';

export function createSavedChoice({ settings, log }: SavedChoicePorts): SavedChoice {
  const id = () => numberOrNull(settings.get(ID));
  const facts = () => readSavedFacts(settings.get(FACTS));

  function write(change: () => void): boolean {
    try {
      change();
      return true;
    } catch (failure) {
      log.warn('playback.display.choice-not-saved', { reason: codeOf(failure) });
      return false;
    }
  }

  function setFacts(display: DisplayRecord): void {
    const next = savedFactsOf(display);
    if (JSON.stringify(next) !== JSON.stringify(facts())) settings.set(FACTS, next);
  }

  const save = (display: DisplayRecord) =>
    write(() => {
      settings.set(ID, display.id);
      setFacts(display);
    });

  return {
    id,
    facts,
    save,
    keepFacts: (display) => void write(() => setFacts(display)),
    renumber(formerId, display) {
      const chosenId = id();
      if (chosenId === null || chosenId === formerId) save(display);
    },
  };
}
