import type { FieldFacts, Log } from '../../../../shared/log';
import { attempt } from '../../../../shared/values/attempt';
import { type DisplayOptions, resolveOutputDisplay } from './choose-display';
import type { DisplayRecord } from './display';

export interface DisplayLogPorts {
  readonly log: Log;
  readonly listDisplays: () => readonly DisplayRecord[];
  readonly onBattery: () => boolean;
}

/** The field log for what happens on displays: each line begins with the power and the displays of its moment. */
export function createDisplayLog({ log, listDisplays, onBattery }: DisplayLogPorts): Log {
  const withDisplays = <Facts extends object>(facts: Facts) => ({
    onBattery: attempt(onBattery, null),
    displays: listDisplays(),
    ...facts,
  });
  return {
    event: (name, facts) => log.event(name, withDisplays(facts)),
    warn: (name, facts) => log.warn(name, withDisplays(facts)),
    error: (name, facts) => log.error(name, withDisplays(facts)),
  };
}

export function logDisplayTopology(displayLog: Log, context: string, extra: FieldFacts = {}): void {
  displayLog.event('playback.display.topology', { context, ...extra });
}

/** What every decision about the output's display is taken from. */
export interface DisplayInputs {
  readonly displays: readonly DisplayRecord[];
  readonly options: DisplayOptions;
}

/** Writes which displays there were as a service began, and why the output went where it did. */
export function createPlayStartTopologyLogger(displayLog: Log, inputs: () => DisplayInputs) {
  return (context: string, extra: FieldFacts): void => {
    const choice = attempt(() => choiceOf(inputs()), NO_CHOICE);
    logDisplayTopology(displayLog, context, { ...extra, ...choice });
  };
}

const NO_CHOICE = { selectedId: null, savedId: null, forcedDual: false, reason: null };

function choiceOf({ displays, options }: DisplayInputs) {
  const { display, reason } = resolveOutputDisplay(displays, options);
  return {
    selectedId: display?.id ?? null,
    savedId: options.savedDisplayId,
    forcedDual: options.forceDualOutput,
    reason,
  };
}
