/*
 * Turns a stored connector into form fields and the edited fields back into columns to save.
 * Numbers stay as typed text in the form and are read only on the way back. Both the edited and
 * the known form go through the same conversion before they are compared, so only real differences
 * are returned.
 */
import type { Columns } from '../../../../../../shared/ipc/playlists';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { LegacyTransitionRow } from '../../../../../../shared/playlists/playlist-rows';
import { changedMembers } from '../../../../../../shared/values/changed-members';
import { type PadForm, padFormOf, padSettingsText } from './pad-form';
import { type NumberRange, typedNumber } from './typed-number';

/** What stands in the fields of a connector: seconds as they are typed. */
export interface ConnectorForm extends PadForm {
  readonly type: LegacyTransitionRow['type'];
  readonly overlap: string;
  /** The two slides fade at their own pace; a blank one as long as the crossfade. */
  readonly ownFades: boolean;
  readonly fadeOut: string;
  readonly fadeIn: string;
  readonly presenterNotes: string;
}

/**
 * A typed length beyond these bounds is brought to the nearer one: "31" is stored as 30.
 */
export const OVERLAP_SEC: NumberRange = { min: 0.5, max: 30 };
export const FADE_SEC: NumberRange = { min: 0, max: 30 };
export const USUAL_OVERLAP_SEC = 2;

/**
 * A slide without a transition reads as a cut with an overlap of 2 seconds and blank fades.
 */
export function connectorFormOf({ transition }: Pick<SlideRow, 'transition'>): ConnectorForm {
  // Compared with null further down, not tested for truth: a stored fade of 0 still counts as the
  // slide's own.
  const fadeOut = transition?.fade_out_duration_seconds ?? null;
  const fadeIn = transition?.fade_in_duration_seconds ?? null;
  return {
    ...padFormOf(transition?.auto_pad_config ?? null),
    type: transition?.type ?? 'cut',
    overlap: String(transition?.overlap_duration_seconds ?? USUAL_OVERLAP_SEC),
    ownFades: fadeOut !== null || fadeIn !== null,
    fadeOut: String(fadeOut ?? ''),
    fadeIn: String(fadeIn ?? ''),
    presenterNotes: transition?.presenter_notes ?? '',
  };
}

/** The columns in which a form differs from the one that is stored. */
export function changedConnectorColumns(
  form: ConnectorForm,
  known: ConnectorForm,
  { transition }: Pick<SlideRow, 'transition'>,
): Columns {
  // Both sides are given the same stored settings, so what the conversion merely tidies in them is
  // no change. With an overlap of 5 made blank, only the overlap comes back, as 2.
  const settings = transition?.auto_pad_config ?? null;
  return changedMembers(connectorColumns(form, settings), connectorColumns(known, settings));
}

const connectorColumns = (form: ConnectorForm, settings: string | null): Columns => ({
  type: form.type,
  overlap_duration_seconds: typedNumber(form.overlap, OVERLAP_SEC) ?? USUAL_OVERLAP_SEC,
  fade_out_duration_seconds: form.ownFades ? typedNumber(form.fadeOut, FADE_SEC) : null,
  fade_in_duration_seconds: form.ownFades ? typedNumber(form.fadeIn, FADE_SEC) : null,
  auto_pad_config: padSettingsText(form, settings),
  presenter_notes: form.presenterNotes.trim() ? form.presenterNotes : null,
});

/** A change with what goes with it. */
export function withConnectorFollowing(
  change: Partial<ConnectorForm>,
  { padMode }: Pick<ConnectorForm, 'padMode'>,
): Partial<ConnectorForm> {
  // Clears the texts too, so fades that are opened again start blank.
  if (change.ownFades === false) return { ...change, fadeOut: '', fadeIn: '' };
  // Without a mode the pad's settings would be written as null. A mode already chosen is kept, so
  // a timed pad stays timed.
  return change.type === 'auto_pad' ? { ...change, padMode: padMode ?? 'hold' } : change;
}
