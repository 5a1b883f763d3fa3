import { type IncomingReference, SLIDESHOW_SLOTS, type SlideshowSlot } from '../../../shared/slides/awaited-files';
import { isObject, type JsonRecord, nonEmptyString, parseJson, recordOf } from '../../../shared/values/json';

/** The references of the files behind a slideshow, from its settings' text; null when it names none that can be told. */
export function buildGroupBackgroundRefs(
  settings: unknown,
  referenceOf: (fileId: string, slot: SlideshowSlot) => IncomingReference | null,
): JsonRecord | null {
  const { background } = settingsIn(settings);
  const references = SLIDESHOW_SLOTS.flatMap((slot) => {
    const { file_id: fileId } = recordOf(recordOf(background)[slot]);
    const reference = nonEmptyString(fileId) ? referenceOf(fileId, slot) : null;
    return reference ? [[slot, reference] as const] : [];
  });
  return references.length > 0 ? Object.fromEntries(references) : null;
}

/** The settings with another file behind the slideshow; as they were where they have no such place. */
export function rewriteGroupConfigFileId(settings: string | null, slot: SlideshowSlot, fileId: string): string | null {
  const config = settingsIn(settings);
  const background = recordOf(config.background);
  const behind = background[slot];
  if (!isObject(behind)) return settings;
  return JSON.stringify({ ...config, background: { ...background, [slot]: { ...behind, file_id: fileId } } });
}

const settingsIn = (settings: unknown) => recordOf(typeof settings === 'string' ? parseJson(settings) : settings);
