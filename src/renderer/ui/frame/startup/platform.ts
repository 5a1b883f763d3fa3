const WORDS = [
  ['Windows', 'win32'],
  ['Mac', 'darwin'],
  ['Linux', 'linux'],
] as const;

/** The platform as Node names it; null when the browser doesn't say. */
export const platformOf = (userAgent: string) => WORDS.find(([word]) => userAgent.includes(word))?.[1] ?? null;
