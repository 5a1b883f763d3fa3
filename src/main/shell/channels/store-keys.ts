const SESSION_KEYS = ['auth.accessToken', 'auth.refreshToken', 'auth.accessTokenEnc', 'auth.refreshTokenEnc'];
/** Read for the choice that earlier versions stored, and never written again. */
const RETIRED_KEY = 'audio.monoOutput';

/** Whether a window may read a key of the settings file: the session's tokens are nobody's but the main process's. */
export const isReadable = (key: string): boolean => !SESSION_KEYS.some((held) => overlaps(key, held));

export const isWritable = (key: string): boolean => isReadable(key) && !overlaps(key, RETIRED_KEY);

/** Keys are paths: one that leads to a held key, or through it, reaches it too. */
const overlaps = (key: string, held: string) => `${held}.`.startsWith(`${key}.`) || `${key}.`.startsWith(`${held}.`);
