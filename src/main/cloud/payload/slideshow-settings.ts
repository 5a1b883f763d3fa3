import { SET_APART, type SlideDocument } from '../../../shared/slides/document';
import { projectGroupConfig, readGroupConfig } from '../../../shared/slides/slideshow/settings';
import { carryOver } from '../../../shared/values/carry-over';
import { isObject, parseJson, recordOf } from '../../../shared/values/json';

/** A slideshow's settings as they are now, with all that only the version could read that they came from. */
export function settingsToSend(layers: SlideDocument, settings: unknown): unknown {
  const { group_config: text } = recordOf(layers[SET_APART]);
  const came = typeof text === 'string' ? parseJson(text) : null;
  if (!isObject(came) || typeof settings !== 'string') return settings;
  const { rotation, backdrop, bed, text: words } = readGroupConfig(came);
  const read = projectGroupConfig({ rotation, backdrop }, bed, words);
  return JSON.stringify(carryOver(recordOf(parseJson(read)), recordOf(parseJson(settings)), came));
}
