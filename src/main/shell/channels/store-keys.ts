import { OLD_APP_MONO_KEY } from '../../../shared/settings/speakers';

const SESSION_KEYS = ['auth.accessToken', 'auth.refreshToken', 'auth.accessTokenEnc', 'auth.refreshTokenEnc'];

/** Whether a window may read a key of the settings file: the session's tokens are nobody's but the main process's. */
export const isReadable = (key: string): boolean => !SESSION_KEYS.some((held) => overlaps(key, held));

export const isWritable = (key: string): boolean => isReadable(key) && !overlaps(key, OLD_APP_MONO_KEY);

/** Keys are paths: one that leads to a held key, or through it, reaches it too. */
const overlaps = (key: string, held: string) => `${held}.`.startsWith(`${key}.`) || `${key}.`.startsWith(`${held}.`);
