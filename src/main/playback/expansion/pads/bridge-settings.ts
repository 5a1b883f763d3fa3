import { type Log, reasonOf } from '../../../../shared/log';
import { padPurposeOf } from '../../../../shared/pads/pad-purpose';
import type { PadPurpose } from '../../../../shared/playback/prepared-slide';
import { type JsonRecord, numberOrNull, recordOf, textOrNull } from '../../../../shared/values/json';
import { textFacts } from '../../prepare/stored/text-facts';

/** What the operator chose for the pads of a connector; whatever isn't stored takes its default. */
export interface BridgeSettings {
  readonly purpose: PadPurpose;
  /** How long the bridge lasts; null holds it until the operator goes on. */
  readonly totalSec: number | null;
  /** In a bridge that holds, how long the first of two pads sounds alone. */
  readonly firstPadSec: number;
  /** Behind the pads; null leaves them on black. */
  readonly background: BridgeBackground | null;
  readonly text: ReturnType<typeof textFacts>;
}

export interface BridgeBackground {
  readonly color: string | null;
  readonly file: { readonly kind: 'image' | 'video'; readonly fileId: string } | null;
  readonly fit: string;
}

const USUAL_TOTAL_SEC = 30;
const USUAL_FIRST_PAD_SEC = 10;

/** The settings of every bridge that an operator asks for at the desk, whatever the connector says. */
export const HELD_BRIDGE = JSON.stringify({ mode: 'hold', pad1Duration: USUAL_FIRST_PAD_SEC });

/** Null for a connector without settings, or with a text that holds none. */
export function readBridgeSettings(stored: string | null, log: Log): BridgeSettings | null {
  if (stored === null) return null;
  try {
    const settings: unknown = JSON.parse(stored);
    return typeof settings === 'object' && settings !== null ? settingsOf(recordOf(settings)) : null;
  } catch (failure) {
    log.warn('playback.auto-pad.config-unreadable', { reason: reasonOf(failure) });
    return null;
  }
}

function settingsOf(settings: JsonRecord): BridgeSettings {
  const { mode, totalTime, pad1Duration, background } = settings;
  return {
    purpose: padPurposeOf(settings),
    totalSec: mode === 'timed' ? (numberOrNull(totalTime) ?? USUAL_TOTAL_SEC) : null,
    firstPadSec: Math.max(0, numberOrNull(pad1Duration) ?? USUAL_FIRST_PAD_SEC),
    background: background ? backgroundOf(recordOf(background)) : null,
    text: textFacts(settings),
  };
}

function backgroundOf({ type, color, file_id, image_fit }: JsonRecord): BridgeBackground {
  const fileId = textOrNull(file_id);
  return {
    color: type === 'color' ? textOrNull(color) : null,
    file: fileId !== null && (type === 'image' || type === 'video') ? { kind: type, fileId } : null,
    fit: textOrNull(image_fit) ?? 'cover',
  };
}
