import { readPadSettings } from '../../../../../../shared/pads/pad-label';
import { PAD_PURPOSE_DEFAULT_MODE, padPurposeOf, storedPadPurpose } from '../../../../../../shared/pads/pad-purpose';
import type { PadPurpose } from '../../../../../../shared/playback/prepared-slide';
import { resolveImageFit } from '../../../../../../shared/slides/look/appearance';
import {
  BACKGROUND_NONE,
  type BackgroundValue,
  colourBackground,
  fileBackground,
} from '../../../../../../shared/slides/look/background-value';
import {
  sanitiseTextOverlay,
  type TextOverlay,
  trimmedOverlay,
} from '../../../../../../shared/slides/look/text-overlay';
import { sameJson } from '../../../../../../shared/values/carry-over';
import { type JsonRecord, recordOf, textOrNull } from '../../../../../../shared/values/json';
import { type NumberRange, typedNumber } from './typed-number';

/** What stands in the fields of an automatic pad: its seconds as they are typed. */
export interface PadForm extends TextOverlay {
  /** Null when its mode alone tells it. */
  readonly padPurpose: PadPurpose | null;
  /** Null while nothing is stored of the pad: it holds. */
  readonly padMode: 'hold' | 'timed' | null;
  /** Of a timed pad. */
  readonly padTotal: string;
  /** Before a held pad changes its key. */
  readonly padHold: string;
  readonly padBackground: BackgroundValue;
}

export const PAD_TOTAL_SEC: NumberRange = { min: 10, max: 600 };
export const PAD_HOLD_SEC: NumberRange = { min: 1, max: 600 };
export const USUAL_TOTAL_SEC = 30;
export const USUAL_HOLD_SEC = 10;
/** What a held pad is given when it is to end by itself. */
const FIRST_TOTAL_SEC = 15;

export function padFormOf(stored: string | null): PadForm {
  const settings = recordOf(readPadSettings(stored));
  const isTimed = settings.mode === 'timed';
  const total = String(settings.totalTime ?? (isTimed ? USUAL_TOTAL_SEC : FIRST_TOTAL_SEC));
  return {
    ...sanitiseTextOverlay(settings),
    padPurpose: storedPadPurpose(settings.purpose),
    padMode: isTimed ? 'timed' : Object.keys(settings).length > 0 ? 'hold' : null,
    padTotal: String(wholeSeconds(total, USUAL_TOTAL_SEC, PAD_TOTAL_SEC)),
    padHold: String(settings.pad1Duration ?? USUAL_HOLD_SEC),
    padBackground: backgroundOf(settings.background),
  };
}

function backgroundOf(stored: unknown): BackgroundValue {
  const { type, color, file_id, image_fit } = recordOf(stored);
  if (!type) return BACKGROUND_NONE;
  if (type === 'color') return colourBackground(textOrNull(color));
  const fileId = textOrNull(file_id);
  if (!fileId) return BACKGROUND_NONE;
  if (type === 'video') return fileBackground('video', fileId);
  return { ...fileBackground('image', fileId), fit: resolveImageFit(image_fit, 'cover') };
}

const OWN_MEMBERS: ReadonlySet<string> = new Set([
  'purpose',
  'mode',
  'totalTime',
  'pad1Duration',
  'background',
  ...Object.keys(sanitiseTextOverlay(null)),
]);

/**
 * The settings as they are stored; null while there are none. What another version has written stays, and stays first; so
 * does a choice of its own, until another is made here.
 */
export function padSettingsText(form: PadForm, stored: string | null): string | null {
  const { padPurpose, padMode, padTotal, padHold, padBackground } = form;
  if (padMode === null) return null;
  const settings = recordOf(readPadSettings(stored));
  const others = Object.entries(settings).filter(([name]) => !OWN_MEMBERS.has(name));
  const purpose = padPurpose ?? textOrNull(settings.purpose);
  const background = backgroundStays(padBackground, settings.background)
    ? recordOf(settings.background)
    : storedBackground(padBackground);
  return JSON.stringify({
    ...Object.fromEntries(others),
    ...(purpose && { purpose }),
    mode: padMode === 'hold' && settings.mode !== 'timed' ? (textOrNull(settings.mode) ?? padMode) : padMode,
    ...(padMode === 'timed'
      ? { totalTime: wholeSeconds(padTotal, USUAL_TOTAL_SEC, PAD_TOTAL_SEC) }
      : { pad1Duration: wholeSeconds(padHold, USUAL_HOLD_SEC, PAD_HOLD_SEC) }),
    ...(background && { background }),
    ...trimmedOverlay(form),
  });
}

const wholeSeconds = (text: string, usual: number, range: NumberRange): number =>
  Math.trunc(typedNumber(text, range) ?? usual);

function storedBackground({ kind, colour, fileId, fit }: BackgroundValue): JsonRecord | null {
  if (kind === 'colour') return colour ? { type: 'color', color: colour } : null;
  if (!fileId) return null;
  return { type: kind, file_id: fileId, ...(kind === 'image' && { image_fit: fit ?? 'cover' }) };
}

/** Of a kind that only another version knows, and shown as this one can. */
function backgroundStays(shown: BackgroundValue, stored: unknown): boolean {
  const type = textOrNull(recordOf(stored).type);
  const isKnown = type === null || ['none', 'color', 'image', 'video'].includes(type);
  return !isKnown && sameJson(shown, backgroundOf(stored));
}

export const shownPurpose = ({ padPurpose, padMode }: PadForm): PadPurpose =>
  padPurpose ?? padPurposeOf({ mode: padMode });

/** A pad to speak over is held, a bridge ends by itself; either can be chosen otherwise afterwards. */
export const withPurpose = (padPurpose: PadPurpose): Partial<PadForm> => ({
  padPurpose,
  padMode: PAD_PURPOSE_DEFAULT_MODE[padPurpose],
});
