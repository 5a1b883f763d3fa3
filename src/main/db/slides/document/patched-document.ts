import { applyPatch, type SlotPatch } from '../../../../shared/slides/apply-patch';
import { defaultTiming } from '../../../../shared/slides/default-timing';
import { audioOf, type SlideDocument } from '../../../../shared/slides/document';
import { isObject } from '../../../../shared/values/json';
import { sameList } from '../../../../shared/values/lists/same-list';

const PATCHABLE_ROOTS = ['visual', 'audio', 'text', 'timing', 'song'];

/**
 * A slide's document after a change of some of its slots. Where the change gives it other slots, its length is decided
 * anew, unless the change states one or the operator has chosen one that still means something.
 */
export function patchedDocument(before: SlideDocument, patch: SlotPatch, isChild: boolean): SlideDocument {
  const roots = rootsOf(patch);
  const after = applyPatch(before, patch);
  const lengthStands = roots.includes('timing') || sameList(slotsOf(before), slotsOf(after)) || hasChosenLength(after);
  return lengthStands ? after : applyPatch(after, { timing: defaultTiming(after, { isChild }) });
}

function rootsOf(patch: SlotPatch): string[] {
  const paths = Object.keys(patch);
  if (paths.length === 0) throw new Error('A layers patch names at least one slot');
  return paths.map((path) => {
    const root = path.split('.', 1)[0] ?? '';
    if (PATCHABLE_ROOTS.includes(root)) return root;
    throw new Error(
      `"${path}" is not a patchable slot — the document is written slot by slot, never whole (${PATCHABLE_ROOTS.join(', ')})`,
    );
  });
}

/** Which slots the document has, and of what kind. */
function slotsOf({ visual, audio, text, song }: SlideDocument): unknown[] {
  const { primary, background } = audioOf({ audio });
  const sources = [primary?.source ?? null, background?.source ?? null];
  return [isObject(visual) && visual.kind, ...sources, isObject(text), isObject(song)];
}

function hasChosenLength({ visual, audio, timing }: SlideDocument): boolean {
  if (!isObject(timing) || timing.authored !== true) return false;
  if (timing.decided_by === null) return true;
  return timing.decided_by === 'visual' ? isObject(visual) : audioOf({ audio }).primary !== null;
}
