import { isObject, nonEmptyString, parseJson } from '../values/json';

/** The file behind an automatic pad, from its connector's stored settings; null for a colour and for none. */
export function padBackdropFileId(autoPadConfig: string | null): string | null {
  const background = backgroundOf(autoPadConfig);
  return background && background.type !== 'color' && nonEmptyString(background.file_id) ? background.file_id : null;
}

/** The settings with another file as their backdrop, everything else in its place; settings without one stay as they are. */
export function withPadBackdropFileId(autoPadConfig: string, fileId: string): string {
  const config = parseJson(autoPadConfig);
  if (!isObject(config) || !isObject(config.background)) return autoPadConfig;
  return JSON.stringify({ ...config, background: { ...config.background, file_id: fileId } });
}

function backgroundOf(autoPadConfig: string | null) {
  const config = parseJson(autoPadConfig ?? '');
  return isObject(config) && isObject(config.background) ? config.background : null;
}
