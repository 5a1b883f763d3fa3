import { padBackdropFileId, withPadBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { wireText } from '../../../shared/playlists/wire-text';
import type { IncomingReference } from '../../../shared/slides/awaited-files';
import { isObject, type JsonRecord, num, recordOf, textOrNull } from '../../../shared/values/json';
import type { TransitionRow } from '../../db/schema';
import type { PendingReference } from '../references/download-reference';
import { buildFileReference, type FileLookup, resolveFileReference } from '../references/file-references';

/** A connector without the slide that it leaves. */
export type Transition = Pick<
  TransitionRow,
  | 'type'
  | 'overlapDurationSeconds'
  | 'fadeOutDurationSeconds'
  | 'fadeInDurationSeconds'
  | 'fadeOutStartSeconds'
  | 'autoPadConfig'
  | 'presenterNotes'
>;

export interface DeserializedTransition {
  readonly transition: Transition;
  /** The slide is held until the operator advances, which a pause after it meant. */
  readonly forcesHoldOnSlide: boolean;
  readonly pending: readonly PendingReference[];
}

const DEFAULT_OVERLAP_SEC = 2;

/** A connector as the account keeps it. `awaitedBackdrop` is the reference of a backdrop that hasn't come. */
export function serializeTransition(
  fromPosition: number,
  transition: Transition,
  lookup: FileLookup,
  awaitedBackdrop: IncomingReference | null = null,
): JsonRecord {
  const { autoPadConfig: settings, presenterNotes: notes } = transition;
  const type = transition.type || 'cut';
  const hasFades = type !== 'cut' && type !== 'pause_until_advanced';
  // Also one that only a later version knows.
  const isPad = hasFades && type !== 'crossfade';
  const backdropId = isPad ? padBackdropFileId(settings) : null;
  const backdrop = backdropId === null ? null : (buildFileReference(lookup.byId(backdropId)) ?? awaitedBackdrop);
  return {
    from_position: fromPosition,
    type,
    ...(hasFades && {
      overlap_duration_seconds: transition.overlapDurationSeconds ?? DEFAULT_OVERLAP_SEC,
      fade_out_duration_seconds: transition.fadeOutDurationSeconds,
      fade_in_duration_seconds: transition.fadeInDurationSeconds,
      fade_out_start_seconds: transition.fadeOutStartSeconds,
    }),
    ...(isPad && settings && { auto_pad_config: settings }),
    ...(backdrop && { auto_pad_background_ref: backdrop }),
    ...(isPad && notes && { presenter_notes: notes }),
  };
}

/** `isStaticTarget` tells whether the slide that it leaves shows nothing that runs. */
export function deserializeTransitionEntry(
  entry: IncomingReference,
  { isStaticTarget, lookup }: { readonly isStaticTarget: boolean; readonly lookup: FileLookup },
): DeserializedTransition {
  const type = textOrNull(entry.type) ?? 'cut';
  const forcesHoldOnSlide = type === 'pause_until_advanced' && isStaticTarget;
  const { settings, pending } = padSettings(entry, lookup);
  return {
    transition: {
      type: forcesHoldOnSlide ? 'cut' : type,
      overlapDurationSeconds: num(entry.overlap_duration_seconds) ?? DEFAULT_OVERLAP_SEC,
      fadeOutDurationSeconds: num(entry.fade_out_duration_seconds),
      fadeInDurationSeconds: num(entry.fade_in_duration_seconds),
      fadeOutStartSeconds: num(entry.fade_out_start_seconds),
      autoPadConfig: settings,
      presenterNotes: wireText(entry.presenter_notes),
    },
    forcesHoldOnSlide,
    pending,
  };
}

/** The settings with the backdrop of this computer; one that isn't here stays the writer's, and a colour as it is. */
function padSettings(
  entry: IncomingReference,
  lookup: FileLookup,
): { readonly settings: string | null; readonly pending: readonly PendingReference[] } {
  const settings = textOrNull(entry.auto_pad_config);
  const ref = entry.auto_pad_background_ref;
  if (entry.type !== 'auto_pad' || settings === null || !isObject(ref)) return { settings, pending: [] };
  const file = resolveFileReference(recordOf(ref), lookup);
  if (!file) return { settings, pending: [{ ref, slot: 'auto_pad_background' }] };
  const namesFile = padBackdropFileId(settings) !== null;
  return { settings: namesFile ? withPadBackdropFileId(settings, file.fileId) : settings, pending: [] };
}
