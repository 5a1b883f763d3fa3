import { loopFadeLimit, loopFadePlan } from '../../../../../../engine/media/loop-plan';
import type { SlideForm } from './slide-form';
import { resolveTrim, type TrimmedRow } from './trim';

/** In the field's own steps. */
const STEP_SEC = 0.5;

/** Why a loop starts over in a cut, whatever crossfade is set; null for one that crosses. */
export function loopNotice(form: SlideForm, row: TrimmedRow): string | null {
  const { startSec, endSec } = resolveTrim(form, row);
  const end = endSec ?? row.duration_seconds;
  const fadeSec = Number.parseFloat(form.loopCrossfade);
  if (!end || !(fadeSec > 0) || loopFadePlan(end - startSec, fadeSec) > 0) return null;
  const fitsSec = Math.ceil(loopFadeLimit(end - startSec) / STEP_SEC - 1) * STEP_SEC;
  return fitsSec > 0
    ? `Too long for this clip, which will start over with a cut. ${fitsSec}s would fit.`
    : 'This clip is too short to crossfade, and will start over with a cut.';
}
